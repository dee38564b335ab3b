/*
 * Lets several programs work on one database at the same moment and die at different times,
 * wherever each happens to be. Afterwards every code that a program printed must be found in the
 * database. The rounds run either without a database, so that the programs have to make it
 * together, or on one that exists already.
 */
#include <signal.h>

#include <algorithm>
#include <iterator>
#include <thread>

#include "platform/Launch.h"
#include "tests/pimdb/PimDbFixture.h"
#include "tests/support/Database.h"
#include "yelmutils/StringUtils.h"

namespace {

// The tasks of program.c. One program for each uses the database, all at once, and they are killed
// one after the other.
constexpr const char* kTasks[] = {"install",       "write nothing", "install two", "read",
                                  "write nothing", "trespass",      "install",     "read"};

class PimDbPrograms : public test::PimDbFixture {
 protected:
  // Other users may look into the machine's folder.
  PimDbPrograms() { std::filesystem::permissions(machine.path, std::filesystem::perms(0755)); }

  // Whatever a program recorded has to be there afterwards.
  void runAll(int round) {
    std::string outputs[std::size(kTasks)];
    std::vector<std::jthread> threads;
    for (std::size_t i = 0; i < std::size(kTasks); ++i) {
      threads.emplace_back([&, i] {
        // Unique across rounds and tasks, such as "3.0" for the first task of round 3.
        const std::string name = std::to_string(round) + "." + std::to_string(i);
        // Staggers the ends: the first task gets 50 and the eighth 50 + 30 * 7 = 260.
        const std::string lifetime = std::to_string(50 + 30 * i);
        const platform::RunResult result =
            platform::run(PROGRAM, {PLUGIN, kTasks[i], name, lifetime}, {.output = &outputs[i]});
        // The program has to be ended by its alarm; one that crashes or gives up earlier has
        // another status.
        EXPECT_EQ(result.exitStatus, 128 + SIGALRM) << kTasks[i];
      });
    }
    // Destroying the threads joins them, and only then are the outputs complete.
    threads.clear();

    // The binary search below needs the sorted order.
    const auto stored = test::Database(databasePath)
                            .run("SELECT SAPCode FROM product_installation_info ORDER BY SAPCode");
    for (const std::string& output : outputs) {
      std::vector<std::string> lines;
      StringUtils::SplitStrings(lines, output, "\n");
      for (const std::string& code : lines) {
        EXPECT_TRUE(code.empty() || std::ranges::binary_search(stored, code)) << code;
      }
    }
  }

  void makeTogether(int rounds) {
    for (int round = 0; round < rounds; ++round) {
      runAll(round);
      // Takes the database away, so that the next round has to make it again.
      std::filesystem::remove_all(machine / "Library");
    }
  }

  void useTogether(int rounds) {
    install("A", "1.0");
    for (int round = 0; round < rounds; ++round) runAll(round);
  }
};

TEST_F(PimDbPrograms, MakeADatabaseTogether) {
  makeTogether(5);
}
TEST_F(PimDbPrograms, UseADatabaseTogether) {
  useTogether(5);
}

using PimDbProgramsLong = PimDbPrograms;
// The alias gives the long runs a suite name of their own, by which they can be selected or left
// out.
TEST_F(PimDbProgramsLong, MakeADatabaseTogether) {
  makeTogether(50);
}
TEST_F(PimDbProgramsLong, UseADatabaseTogether) {
  useTogether(50);
}

}  // namespace
