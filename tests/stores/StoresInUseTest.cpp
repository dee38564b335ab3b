#include <algorithm>
#include <csignal>
#include <random>
#include <sstream>
#include <thread>

#include "platform/Launch.h"
#include "tests/stores/StoresFixture.h"
#include "tests/support/EngineClock.h"
#include "tests/support/Patience.h"

namespace velto::ProductsPanel {
namespace {

using testing::IsEmpty;

// What several programs do with the same store at the same time.
class StoresInUse : public test::StoresFixture {};
using StoresInUseThreads = StoresInUse;

TEST_F(StoresInUse, AStoreOpensAtOnceWhileAnotherProgramWrites) {
  const test::EngineClock clock;
  for (const Store store :
       {Store::Media, Store::Payloads, Store::DomainData, Store::DomainCache, Store::Caps}) {
    create(store);
    test::Database other(pathOf(store));
    other.run("BEGIN IMMEDIATE");
    create(store);
    EXPECT_EQ(clock.waitedMs(), 0) << pathOf(store);
  }
}

// What it began would keep a lock from its next read on, and no other program could commit.
TEST_F(StoresInUse, WhoeverIsRefusedLocksNobodyOut) {
  const test::EngineClock clock;
  create(Store::Payloads);
  const struct {
    const char* lock;  // of another program, for the time of the change
    const char* change;
    int result;
  } cases[] = {
      {"BEGIN IMMEDIATE", "INSERT INTO payloads (PayloadID) VALUES ('{Draw}')", 14},
      {"BEGIN", "INSERT INTO payload_data VALUES ('{Unknown}', '0', 'key', 'value')", 6},
      {"BEGIN", "INSERT INTO missing VALUES (1)", 12},
  };
  for (const auto& [lock, change, result] : cases) {
    SCOPED_TRACE(change);
    StoreSession* session = nullptr;
    ASSERT_EQ(openSession(Store::Payloads, &session, dbcore::kOpenOrCreate), 0);
    test::Database other(pathOf(Store::Payloads));
    other.run(lock);
    EXPECT_EQ(queryNR(session, change), result);
    const char* count = nullptr;
    EXPECT_EQ(querySingle(session, &count, "SELECT COUNT(*) FROM payloads"), 0);
    EXPECT_THAT(other.run("INSERT INTO payloads (PayloadID) VALUES (random())"), IsEmpty());
    EXPECT_THAT(other.run("COMMIT"), IsEmpty());
    EXPECT_EQ(closeSession(session), 0);
  }
}

// The first tables of a media database tell no version.
TEST_F(StoresInUseThreads, WhoeverOpensANewStoreFindsAllTables) {
  for (int round = 0; round < 20; ++round) {
    std::thread threads[4];
    int results[4];
    for (int i = 0; i < 4; ++i) {
      threads[i] = std::thread([&result = results[i]] {
        StoreSession* session = nullptr;
        const char* count = nullptr;
        result = openSession(Store::Media, &session, dbcore::kOpenOrCreate);
        if (result == 0) result = querySingle(session, &count, "SELECT COUNT(*) FROM EULA_Version");
        closeSession(session);
      });
    }
    for (std::thread& thread : threads) thread.join();
    ASSERT_THAT(results, testing::Each(0)) << round;
    std::filesystem::remove(pathOf(Store::Media));
  }
}

// --- Real programs ---

// Products are installed by several programs, which are killed now and then, while others clean up,
// read, change nothing or were refused. Each installed product is named after its installer.
class StoresInUseByPrograms : public test::StoresFixture {
 protected:
  static constexpr int kProductCount = 5;  // of each installer

  StoresInUseByPrograms() {
    for (const std::string name : {"A", "B", "C"}) {
      std::filesystem::create_directory(machine / name);
      StoreSession* session = nullptr;
      EXPECT_EQ(openSessionWithPath(Store::Media, (machine / name).c_str(), true, &session), 0);
      EXPECT_EQ(closeSession(session), 0);
      test::Database medium(machine / name + "/Media_db.db");
      for (int number = 1; number <= kProductCount; ++number) {
        const std::string id = "'" + name + std::to_string(number) + "'";
        medium.run("INSERT INTO Suites VALUES (" + id + ", 'g', 'f', 'n')");
        medium.run("INSERT INTO Payloads VALUES (" + id + ", 'f', 'n', '1', 'normal')");
        medium.run("INSERT INTO SuitePayloads VALUES (" + id + ", " + id + ")");
      }
    }
  }

  // What the installer was told to be installed. It is killed twice on its way.
  Rows install(const std::string& name, unsigned seed) const {
    std::mt19937 random(seed);
    Rows installed;
    for (const bool isKilled : {true, true, false}) {
      const unsigned milliseconds = isKilled ? 100 + random() % 400 : 0;
      std::string output;
      const platform::RunResult result = platform::run(
          BUSY_CLIENT,
          {PLUGIN, "install", machine / name, name, std::to_string(installed.size() + 1),
           std::to_string(kProductCount), std::to_string(milliseconds)},
          {.output = &output});
      EXPECT_TRUE(result.succeeded() || (isKilled && result.exitStatus == 128 + SIGALRM))
          << result.exitStatus;
      std::istringstream lines(output);
      for (std::string line; std::getline(lines, line);) installed.push_back(line);
    }
    return installed;
  }

  // What all installers were told.
  Rows installAmongOthers(unsigned seed) const {
    const std::string end = machine / "end";
    std::vector<std::thread> others, installers;
    for (const char* task : {"clean", "look", "change nothing", "be refused"}) {
      others.emplace_back([&, task] {
        EXPECT_TRUE(platform::run(BUSY_CLIENT, {PLUGIN, task, end}, {}).succeeded()) << task;
      });
    }
    std::map<std::string, Rows> installed{{"A", {}}, {"B", {}}, {"C", {}}};
    for (auto& [name, products] : installed) {
      const auto ownSeed = seed + static_cast<unsigned>(name.front());
      installers.emplace_back([&, ownSeed] { products = install(name, ownSeed); });
    }
    for (std::thread& installer : installers) installer.join();
    machine.write("end", "");
    for (std::thread& other : others) other.join();
    std::filesystem::remove(end);

    Rows all;
    for (const auto& [name, products] : installed) {
      all.insert(all.end(), products.begin(), products.end());
    }
    return all;
  }
};

TEST_F(StoresInUseByPrograms, NobodyLosesWhatWasAnsweredWithSuccess) {
  for (int round = 0; round <= test::patience() && !HasFailure(); ++round) {
    SCOPED_TRACE(round);
    // The first program makes the files, or finds the media of products that are gone. Only root
    // makes the folders.
    for (const Store store : {Store::Payloads, Store::Media}) {
      create(store);
      if (round % 2 == 0) std::filesystem::remove(pathOf(store));
    }
    if (round % 2 == 1) rows(Store::Payloads, "DELETE FROM payloads");
    const Rows installed = installAmongOthers(static_cast<unsigned>(round) * 100);
    EXPECT_THAT(installed, testing::SizeIs(3 * kProductCount));
    EXPECT_THAT(rows(Store::Payloads, "SELECT PayloadID FROM payloads WHERE installState = 2"),
                testing::UnorderedElementsAreArray(installed));
    EXPECT_THAT(rows(Store::Media,
                     "SELECT ProductID FROM SuitePayloads JOIN Suites USING (ProductID) JOIN "
                     "Payloads USING (PayloadID)"),
                testing::IsSupersetOf(installed));
    for (const Store store : {Store::Payloads, Store::Media}) {
      EXPECT_THAT(rows(store, "PRAGMA integrity_check"), testing::ElementsAre("ok"));
    }
  }
}

// They are killed, and their disks are full now and then. Root opens the cache once afterwards.
TEST_F(StoresInUse, ThreeUsersShareTheCache) {
  if (::geteuid() != 0) GTEST_SKIP() << "only root can play several users";
  std::filesystem::permissions(machine.path, std::filesystem::perms(0755));
  create(Store::DomainCache);
  std::mt19937 random;
  std::size_t storedCount = 0;
  for (int round = 0; round < 5 * test::patience() && !HasFailure(); ++round) {
    SCOPED_TRACE(round);
    std::string outputs[3];
    std::vector<std::jthread> programs;
    for (const int user : {0, 1, 2}) {
      const std::string name = std::to_string(round) + "." + std::to_string(user);
      programs.emplace_back([&, user, name, lifetime = std::to_string(100 + random() % 400)] {
        const platform::RunResult result = platform::run(
            BUSY_CLIENT,
            {PLUGIN, "cache", std::to_string(user == 0 ? 0 : 1233 + user), name, lifetime},
            {.output = &outputs[user]});
        EXPECT_EQ(result.exitStatus, 128 + SIGALRM);
      });
    }
    programs.clear();

    create(Store::DomainCache);
    std::istringstream lines(outputs[0] + outputs[1] + outputs[2]);
    Rows stored;
    for (std::string line; std::getline(lines, line);) stored.push_back(line);
    storedCount += stored.size();
    std::ranges::sort(stored);
    Rows found = rows(Store::DomainCache, "SELECT subDomain, key FROM domain_data");
    std::ranges::sort(found);
    EXPECT_TRUE(std::ranges::includes(found, stored));
    EXPECT_THAT(rows(Store::DomainCache, "PRAGMA integrity_check"), testing::ElementsAre("ok"));
    rows(Store::DomainCache, "DELETE FROM domain_data");
  }
  EXPECT_GT(storedCount, 0u);
}

}  // namespace
}  // namespace velto::ProductsPanel
