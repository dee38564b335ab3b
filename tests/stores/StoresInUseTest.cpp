#include <thread>

#include "tests/stores/StoresFixture.h"
#include "tests/support/EngineClock.h"

namespace velto::ProductsPanel {
namespace {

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
