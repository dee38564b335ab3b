#include "stores/StoreSession.h"

#include <fcntl.h>
#include <sys/stat.h>

#include <thread>

#include "tests/stores/StoresFixture.h"
#include "tests/support/EngineClock.h"

namespace velto::ProductsPanel {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class StoreSessionTest : public test::StoresFixture {
 protected:
  static mode_t modeOf(const std::string& path) {
    struct stat attributes = {};
    ::stat(path.c_str(), &attributes);
    return attributes.st_mode & 07777;
  }
  // The caller closes it.
  static StoreSession* open(Store store) {
    StoreSession* session = nullptr;
    EXPECT_EQ(openSession(store, &session, dbcore::kOpenOrCreate), 0);
    return session;
  }

  const std::string root = machine / "Library/Application Support/Velto/";
  const char* const insert = "INSERT INTO payloads (PayloadID) VALUES ('%q')";
  const std::string payloads = "SELECT PayloadID FROM payloads";
};

// Other programs open the same files.
TEST_F(StoreSessionTest, EachStoreHasItsPlaceAndAccess) {
  const struct {
    Store store;
    const char* folder;
    const char* name;
    mode_t folderMode, fileMode;
  } cases[] = {
      {Store::Media, "caps", "Media_db.db", 0755, 0644},
      {Store::Payloads, "caps", "pdb.db", 0755, 0644},
      {Store::Caps, "caps", "caps.db", 0755, 0644},
      {Store::DomainData, "Velto PCD", "pcd.db", 0755, 0644},
      {Store::DomainCache, "Velto PCD/cache", "cache.db", 01777, 0666},
  };
  for (const auto& [store, folder, name, folderMode, fileMode] : cases) {
    SCOPED_TRACE(name);
    StoreSession* session = nullptr;
    EXPECT_EQ(openSessionNoCreate(store, &session, dbcore::kOpenOrCreate), 8);
    create(store);
    EXPECT_TRUE(std::filesystem::is_regular_file(root + folder + "/" + name));
    EXPECT_EQ(modeOf(root + folder), folderMode);
    EXPECT_EQ(modeOf(root + folder + "/" + name), fileMode);
    EXPECT_EQ(openSessionNoCreate(store, &session, dbcore::kOpenReadOnly), 0);
    EXPECT_EQ(closeSession(session), 0);
  }
}

TEST_F(StoreSessionTest, AFailedOpenGivesNoSession) {
  StoreSession* const unwritten = reinterpret_cast<StoreSession*>(this);
  StoreSession* session = unwritten;
  userId = 501;
  EXPECT_EQ(openSessionNoCreate(Store::Payloads, &session, dbcore::kOpenOrCreate), 8);
  EXPECT_EQ(session, unwritten);
  EXPECT_EQ(openSession(Store::Payloads, &session, dbcore::kOpenOrCreate), 11);
  EXPECT_EQ(session, nullptr);
  userId = 0;

  create(Store::Payloads);
  const test::EngineClock clock;
  test::Database other(pathOf(Store::Payloads));
  other.run("BEGIN EXCLUSIVE");
  session = unwritten;
  EXPECT_EQ(openSessionNoCreate(Store::Payloads, &session, dbcore::kOpenOrCreate), 14);
  EXPECT_EQ(session, nullptr);
}

TEST_F(StoreSessionTest, TheCloseCommitsOrTellsThatItCouldNot) {
  StoreSession* session = open(Store::Payloads);
  EXPECT_EQ(queryNR(session, insert, "kept"), 0);
  EXPECT_EQ(commitSession(session), 0);
  EXPECT_EQ(queryNR(session, insert, "undone"), 0);
  EXPECT_EQ(rollbackSession(session), 0);
  EXPECT_EQ(queryNR(session, insert, "closed"), 0);
  EXPECT_EQ(closeSession(session), 0);
  EXPECT_THAT(rows(Store::Payloads, payloads), ElementsAre("closed", "kept"));

  const test::EngineClock clock;
  session = open(Store::Payloads);
  test::Database reader(pathOf(Store::Payloads));
  reader.run("BEGIN");
  reader.run(payloads);
  EXPECT_EQ(queryNR(session, insert, "lost"), 0);
  EXPECT_EQ(closeSession(session), 14);
  reader.run("COMMIT");
  EXPECT_THAT(rows(Store::Payloads, payloads), ElementsAre("closed", "kept"));
  EXPECT_THAT(rows(Store::Payloads, "DELETE FROM payloads"), IsEmpty()) << "no lock is left";
}

TEST_F(StoreSessionTest, NullPointersAreInvalidArguments) {
  StoreSession* session = open(Store::Payloads);
  const char** list = nullptr;
  const char* text = nullptr;
  const char* const missing = nullptr;
  EXPECT_EQ(openSession(Store::Payloads, nullptr, dbcore::kOpenOrCreate), 10);
  EXPECT_EQ(openSessionNoCreate(Store::Payloads, nullptr, dbcore::kOpenOrCreate), 10);
  EXPECT_EQ(openSessionWithPath(Store::Media, nullptr, true, &session), 10);
  EXPECT_EQ(openSessionWithPath(Store::Media, "/", true, nullptr), 10);
  EXPECT_EQ(closeSession(nullptr), 10);
  EXPECT_EQ(commitSession(nullptr), 10);
  EXPECT_EQ(rollbackSession(nullptr), 10);
  EXPECT_EQ(getLastModTime(Store::Payloads, nullptr), 10);
  EXPECT_EQ(queryList(nullptr, &list, "SELECT 1"), 10);
  EXPECT_EQ(queryList(session, nullptr, "SELECT 1"), 10);
  EXPECT_EQ(querySingle(session, &text, "SELECT '%q'", missing), 10);
  EXPECT_EQ(queryNR(session, insert, missing), 10);
  EXPECT_EQ(closeSession(session), 0);
}

TEST_F(StoreSessionTest, OpensTheDatabaseOfAMedium) {
  StoreSession* session = nullptr;
  EXPECT_EQ(openSessionWithPath(Store::Media, (machine / "missing").c_str(), true, &session), 1);
  EXPECT_EQ(session, nullptr);

  const std::string file = machine.write("medium/Media_db.db", "");
  test::Database(file).run("CREATE TABLE Payloads (PayloadID)");
  ASSERT_EQ(::chmod(file.c_str(), 0600), 0);
  const std::string tables = "SELECT COUNT(*) FROM sqlite_master WHERE type = 'table'";
  for (const auto& [isVersioned, tableCount] : {std::pair{false, "1"}, {true, "5"}}) {
    ASSERT_EQ(
        openSessionWithPath(Store::Media, (machine / "medium").c_str(), isVersioned, &session), 0);
    EXPECT_EQ(closeSession(session), 0);
    EXPECT_THAT(test::Database(file).run(tables), ElementsAre(tableCount));
  }
  EXPECT_EQ(modeOf(file), 0600u);
}

TEST_F(StoreSessionTest, TellsWhenAStoreWasChanged) {
  unsigned seconds = 7;
  EXPECT_EQ(getLastModTime(Store::Caps, &seconds), 8);
  EXPECT_EQ(seconds, 7u);
  create(Store::Caps);
  const timespec times[2] = {{1, 0}, {1234567890, 999999999}};
  ASSERT_EQ(::utimensat(AT_FDCWD, pathOf(Store::Caps).c_str(), times, 0), 0);
  EXPECT_EQ(getLastModTime(Store::Caps, &seconds), 0);
  EXPECT_EQ(seconds, 1234567890u);
}

TEST_F(StoreSessionTest, ABackupHoldsWhatIsCommitted) {
  const std::string folder = root + "backup";
  EXPECT_EQ(backupStore(Store::Payloads), 8);
  EXPECT_FALSE(std::filesystem::exists(folder));

  StoreSession* session = open(Store::Payloads);
  EXPECT_EQ(queryNR(session, insert, "committed"), 0);
  EXPECT_EQ(commitSession(session), 0);
  EXPECT_EQ(queryNR(session, insert, "open"), 0);
  userId = 501;
  EXPECT_EQ(backupStore(Store::Payloads), 4) << "there is no folder, and only root may make it";
  userId = 0;
  EXPECT_EQ(backupStore(Store::Payloads), 0);
  EXPECT_THAT(test::Database(folder + "/pdb.db").run(payloads), ElementsAre("committed"));
  EXPECT_EQ(closeSession(session), 0);
  EXPECT_EQ(backupStore(Store::Payloads), 0);
  EXPECT_THAT(test::Database(folder + "/pdb.db").run(payloads), ElementsAre("committed", "open"));
}

// The first tables of a medium's database tell no version.
using StoreSessionThreads = StoreSessionTest;

TEST_F(StoreSessionThreads, WhoeverOpensANewStoreFindsAllTables) {
  for (int round = 0; round < 100; ++round) {
    std::thread threads[3];
    int results[3];
    for (int i = 0; i < 3; ++i) {
      threads[i] = std::thread([&result = results[i]] {
        StoreSession* session = open(Store::Media);
        const char* count = nullptr;
        result = querySingle(session, &count, "SELECT COUNT(*) FROM EULA_Version");
        closeSession(session);
      });
    }
    for (std::thread& thread : threads) thread.join();
    ASSERT_THAT(results, ElementsAre(0, 0, 0)) << round;
    std::filesystem::remove(pathOf(Store::Media));
  }
}

}  // namespace
}  // namespace velto::ProductsPanel
