#include <thread>

#include "tests/stores/StoresFixture.h"
#include "tests/support/EngineClock.h"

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

}  // namespace
}  // namespace velto::ProductsPanel
