// Several programs and threads use the database at once, each with sessions of its own.

#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <thread>

#include "pimdb/PIMDBInterface.h"
#include "tests/pimdb/PimDbFixture.h"

namespace {

using test::k64;
using test::Session;

// Only a lock that another writer holds for long may keep a write back, and then nothing is lost.
template <typename Write>
void untilDone(Write write) {
  // A lock held by another writer only means another try, without a limit. Any other status ends
  // the loop and then has to be success.
  int result;
  do {
    result = write();
  } while (result == PIMDB_BUSY);
  EXPECT_EQ(result, PIMDB_SUCCESS);
}

// Runs in a thread with a session of its own. Product names such as "ax0" differ between writers,
// but all of them append to the one InstallLang value of SHARED, where a lost update would show.
void installProducts(const std::string& writer, int number) {
  const Session session;
  for (int i = 0; i < number; ++i) {
    const std::string name = writer + std::to_string(i);
    untilDone(
        [&] { return pimDbAddProduct(session, name.c_str(), "1.0", k64, ZV_STATUS_INSTALLED); });
    untilDone([&] {
      return pimDbAddProductMetaInfo(session, "SHARED", "1.0", k64, ProductMetaInfoKey::InstallLang,
                                     (name + ";").c_str(), true);
    });
    char* languages = nullptr;
    untilDone([&] {
      return pimDbGetProductMetaInfo(session, "SHARED", "1.0", k64, ProductMetaInfoKey::InstallLang,
                                     &languages);
    });
    // Other writers may have added texts around this one, so only its own is looked for. The
    // semicolon keeps "ax1" from matching "ax10".
    EXPECT_THAT(languages, testing::HasSubstr(name + ";"));
  }
}

class PimDbThreads : public test::PimDbFixture {
 protected:
  // Two threads of this program write, and two of another one.
  void writeAtOnce(int productsOfEach) {
    // The fork comes before the threads start, because a child process gets only the thread that
    // called it.
    const pid_t other = ::fork();
    {
      // The threads join at the end of this block, so both writers are done before the child exits
      // or the parent waits.
      const std::string program = other == 0 ? "a" : "b";
      const std::jthread first(installProducts, program + "x", productsOfEach);
      const std::jthread second(installProducts, program + "y", productsOfEach);
    }
    // Leaves at once, so the child neither cleans up the fixture that the parent still uses nor
    // runs further tests. A failed check becomes exit status 1.
    if (other == 0) ::_exit(HasFailure());
    int exitStatus = -1;
    ::waitpid(other, &exitStatus, 0);
    EXPECT_EQ(exitStatus, 0);

    const Session session(DB_READ_ONLY);
    int* count = nullptr;
    ZVProdRefStruct** list = nullptr;
    ASSERT_EQ(pimDbGetAllProducts(session, &list, &count), 0);
    // Two programs with two threads each: 10 products of each make 40. SHARED is not among them,
    // as it has only meta information.
    EXPECT_EQ(*count, 4 * productsOfEach);
    char* languages = nullptr;
    ASSERT_EQ(pimDbGetProductMetaInfo(session, "SHARED", "1.0", k64,
                                      ProductMetaInfoKey::InstallLang, &languages),
              0);
    EXPECT_EQ(std::ranges::count(std::string(languages), ';'), 4 * productsOfEach);
  }
};

class PimDbThreadsLong : public PimDbThreads {};

TEST_F(PimDbThreads, WritersLoseNothing) {
  writeAtOnce(10);
}

TEST_F(PimDbThreadsLong, WritersLoseNothing) {
  writeAtOnce(400);
}

TEST_F(PimDbThreads, OpenAndCloseSessions) {
  install("DRAW", "2.0");
  const auto lookUp = [] {
    for (int i = 0; i < 100; ++i) {
      const velto::ProductsPanel::PIMDBInterface database(DB_READ_ONLY);
      EXPECT_TRUE(database.isProductInstalledInLanguage("DRAW", "2.0", "OSX10-64", ""));
    }
  };
  const std::jthread worker(lookUp);
  lookUp();
}

}  // namespace
