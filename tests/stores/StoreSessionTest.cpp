#include "stores/StoreSession.h"

#include <fcntl.h>
#include <sys/stat.h>

#include "platform/Folders.h"
#include "tests/stores/StoresFixture.h"
#include "tests/support/EngineClock.h"
#include "tests/support/KilledWriter.h"

namespace velto::ProductsPanel {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

constexpr Store kAllStores[] = {Store::Media, Store::Payloads, Store::DomainData,
                                Store::DomainCache, Store::Caps};

class StoreSessionTest : public test::StoresFixture {
 protected:
  StoreSession* open(Store store, int openFlags = dbcore::kOpenOrCreate) {
    StoreSession* session = nullptr;
    EXPECT_EQ(openSession(store, &session, openFlags), 0);
    return session;
  }
  void addPayload(StoreSession* session, const char* id) {
    EXPECT_EQ(queryNR(session, "INSERT INTO payloads (PayloadID) VALUES ('%q')", id), 0);
  }

  const std::string root = machine / "Library/Application Support/Velto";
  const std::string payloads = "SELECT PayloadID FROM payloads ORDER BY rowid";
};

TEST_F(StoreSessionTest, EachStoreHasItsPlaceAndAccess) {
  const struct {
    const char* path;
    unsigned mode;
  } cases[] = {
      {"caps", 0755},
      {"caps/Media_db.db", 0644},
      {"caps/pdb.db", 0644},
      {"caps/caps.db", 0644},
      {"Velto PCD", 0755},
      {"Velto PCD/pcd.db", 0644},
      {"Velto PCD/cache", 01777},
      {"Velto PCD/cache/cache.db", 0666},
  };
  const bool isRoot = ::geteuid() == 0;
  const mode_t mask = ::umask(077);
  for (const char* which : {"made", "opened again"}) {
    SCOPED_TRACE(which);
    for (const Store store : kAllStores) create(store);
    for (const auto& [path, mode] : cases) {
      const std::string full = root + "/" + path;
      const struct stat attributes = test::attributesOf(full);
      EXPECT_EQ(attributes.st_mode & 07777, mode) << path;
      EXPECT_TRUE(!isRoot || attributes.st_gid == 80) << path;
      // As somebody leaves them who copies them back.
      EXPECT_EQ(::chown(full.c_str(), -1, ::getegid()), 0);
      EXPECT_EQ(::chmod(full.c_str(), mode & 0700), 0);
    }
    if (!isRoot) break;  // who can't give them their rights again
  }
  ::umask(mask);
}

TEST_F(StoreSessionTest, OnlyRootMakesAStore) {
  userId = 501;
  StoreSession untouched;
  for (const Store store : kAllStores) {
    StoreSession* session = &untouched;
    EXPECT_EQ(openSessionNoCreate(store, &session, dbcore::kOpenOrCreate), 8);
    EXPECT_EQ(session, &untouched);
    EXPECT_EQ(openSession(store, &session, dbcore::kOpenOrCreate), 11);
    EXPECT_EQ(session, nullptr);
  }
  EXPECT_FALSE(std::filesystem::exists(root));
  userId = 0;
  create(Store::Payloads);
  userId = 501;
  StoreSession* session = nullptr;
  EXPECT_EQ(openSessionNoCreate(Store::Payloads, &session, dbcore::kOpenReadOnly), 0);
  EXPECT_EQ(closeSession(session), 0);
}

TEST_F(StoreSessionTest, AMachineWithoutAPlaceForThem) {
  const auto none = platform::localFolder.replaceWith([](auto, bool) { return ""; });
  StoreSession* session = nullptr;
  unsigned seconds = 0;
  EXPECT_EQ(openSession(Store::Payloads, &session, dbcore::kOpenOrCreate), 1);
  EXPECT_EQ(openSessionNoCreate(Store::Payloads, &session, dbcore::kOpenOrCreate), 8);
  EXPECT_EQ(getLastModTime(Store::Payloads, &seconds), 8);
  EXPECT_EQ(backupStore(Store::Payloads), 8);
}

TEST_F(StoreSessionTest, RefusesNulls) {
  StoreSession* session = open(Store::Payloads);
  const char* text = nullptr;
  const char** list = nullptr;
  const char* const missing = nullptr;
  EXPECT_EQ(openSession(Store::Caps, nullptr, dbcore::kOpenOrCreate), 10);
  EXPECT_EQ(openSessionNoCreate(Store::Payloads, nullptr, dbcore::kOpenOrCreate), 10);
  EXPECT_EQ(openSessionWithPath(Store::Media, nullptr, true, &session), 10);
  EXPECT_EQ(closeSession(nullptr), 10);
  EXPECT_EQ(commitSession(nullptr), 10);
  EXPECT_EQ(rollbackSession(nullptr), 10);
  EXPECT_EQ(getLastModTime(Store::Caps, nullptr), 10);
  EXPECT_EQ(querySingle(nullptr, &text, "SELECT 1"), 10);
  EXPECT_EQ(querySingle(session, nullptr, "SELECT 1"), 10);
  EXPECT_EQ(queryList(session, &list, "SELECT %d, '%q'", 1, missing), 10);
  EXPECT_EQ(queryNR(session, "DELETE FROM payloads WHERE PayloadID = '%q'", missing), 10);
  EXPECT_EQ(closeSession(session), 0);
}

TEST_F(StoreSessionTest, TheCloseKeepsWhatWasWritten) {
  StoreSession* session = open(Store::Payloads);
  addPayload(session, "kept");
  EXPECT_EQ(commitSession(session), 0);
  addPayload(session, "undone");
  EXPECT_EQ(rollbackSession(session), 0);
  addPayload(session, "last");
  EXPECT_EQ(closeSession(session), 0);
  EXPECT_THAT(rows(Store::Payloads, payloads), ElementsAre("kept", "last"));
}

// A reader lets others write, but not commit.
TEST_F(StoreSessionTest, TheCloseTellsThatItsWritesAreLost) {
  const test::EngineClock clock;
  StoreSession* session = open(Store::Payloads);
  addPayload(session, "lost");
  test::Database reader(pathOf(Store::Payloads));
  reader.run("BEGIN");
  reader.run(payloads);
  EXPECT_EQ(closeSession(session), 14);
  reader.run("COMMIT");
  EXPECT_THAT(rows(Store::Payloads, payloads), IsEmpty());
  EXPECT_THAT(rows(Store::Payloads, "DELETE FROM payloads"), IsEmpty()) << "the lock is gone";
}

// Everybody may write it.
TEST_F(StoreSessionTest, ACacheThatHasNoEndIsDamaged) {
  create(Store::DomainCache);
  test::makeEndless(pathOf(Store::DomainCache), "sqlite_master");
  StoreSession* session = nullptr;
  EXPECT_EQ(openSession(Store::DomainCache, &session, dbcore::kOpenOrCreate), 4);
}

TEST_F(StoreSessionTest, ACacheThatComputesIsDamaged) {
  create(Store::DomainCache);
  test::Database cache(pathOf(Store::DomainCache));
  EXPECT_THAT(cache.run("ALTER TABLE pcd_meta DROP value"), IsEmpty());
  EXPECT_THAT(cache.run("ALTER TABLE pcd_meta ADD value AS (hex(zeroblob(400000000)))"), IsEmpty());
  StoreSession* session = nullptr;
  EXPECT_EQ(openSession(Store::DomainCache, &session, dbcore::kOpenOrCreate), 4);
}

TEST_F(StoreSessionTest, OpensAFileInAnotherFolder) {
  const std::string folder = machine / "medium";
  StoreSession* session = nullptr;
  EXPECT_EQ(openSessionWithPath(Store::Media, folder.c_str(), true, &session), 1);
  EXPECT_EQ(session, nullptr);
  std::filesystem::create_directory(folder);
  std::filesystem::permissions(folder, std::filesystem::perms(0700));
  for (const bool isVersioned : {false, true}) {
    ASSERT_EQ(openSessionWithPath(Store::Media, folder.c_str(), isVersioned, &session), 0);
    EXPECT_EQ(closeSession(session), 0);
    EXPECT_EQ(test::Database(folder + "/Media_db.db").run("SELECT * FROM sqlite_master").empty(),
              !isVersioned);
  }
  EXPECT_EQ(std::filesystem::status(folder).permissions(), std::filesystem::perms(0700));
}

TEST_F(StoreSessionTest, TellsWhenAStoreWasChanged) {
  unsigned seconds = 7;
  EXPECT_EQ(getLastModTime(Store::DomainCache, &seconds), 8);
  create(Store::DomainCache);
  const timespec times[] = {{1, 0}, {1234567890, 999999999}};
  ASSERT_EQ(::utimensat(AT_FDCWD, pathOf(Store::DomainCache).c_str(), times, 0), 0);
  EXPECT_EQ(getLastModTime(Store::DomainCache, &seconds), 0);
  EXPECT_EQ(seconds, 1234567890u);
}

// Nobody else may delete in the cache's folder what a killed program leaves there.
TEST_F(StoreSessionTest, AfterAKilledWriterOneOpeningOfTheCacheIsEnough) {
  if (::geteuid() != 0) GTEST_SKIP() << "only root can play several users";
  std::filesystem::permissions(machine.path, std::filesystem::perms(0755));
  create(Store::DomainCache);
  const auto write = [this] {
    StoreSession* session = open(Store::DomainCache);
    const int result = queryNR(session, "INSERT INTO domain_data VALUES (random(), 1, 1, 1)");
    const int closeResult = closeSession(session);
    return result == 0 ? closeResult : result;
  };
  constexpr uid_t kKiller = 1234, kOther = 1235;
  const struct {
    uid_t writer, opener;
    int openFlags;
    bool isNew = false;
  } cases[] = {{kKiller, kKiller, dbcore::kOpenOrCreate},
               {kKiller, 0, dbcore::kOpenReadOnly},
               {0, 0, dbcore::kOpenOrCreate},
               {0, 0, dbcore::kOpenOrCreate, true}};
  for (const auto& [writer, opener, openFlags, isNew] : cases) {
    int change = 0;
    const auto writeAsUser = [&, user = writer, isFirst = isNew] {
      if (isFirst) std::filesystem::remove_all(root + "/Velto PCD");
      if (::seteuid(user) == 0) write();
    };
    for (; test::killAtChange(change, writeAsUser); ++change) {
      SCOPED_TRACE(std::to_string(writer) + " killed at " + std::to_string(change));
      ASSERT_EQ(::seteuid(opener), 0);
      EXPECT_EQ(closeSession(open(Store::DomainCache, openFlags)), 0);
      ASSERT_EQ(::seteuid(0), 0);
      ASSERT_EQ(::seteuid(kOther), 0);
      EXPECT_EQ(write(), 0);
      ASSERT_EQ(::seteuid(0), 0);
    }
    EXPECT_GT(change, 5);
  }
}

// --- Backups ---

TEST_F(StoreSessionTest, ABackupHoldsWhatIsCommittedAndLeavesTheLock) {
  EXPECT_EQ(backupStore(Store::Payloads), 8);
  EXPECT_FALSE(std::filesystem::exists(root + "/backup"));

  StoreSession* session = open(Store::Payloads);
  addPayload(session, "committed");
  EXPECT_EQ(commitSession(session), 0);
  EXPECT_FALSE(isLocked(Store::Payloads));
  addPayload(session, "open");
  EXPECT_EQ(backupStore(Store::Payloads), 0);
  EXPECT_TRUE(isLocked(Store::Payloads)) << "nobody may write into the open transaction";
  EXPECT_THAT(test::Database(root + "/backup/pdb.db").run(payloads), ElementsAre("committed"));

  EXPECT_EQ(closeSession(session), 0);
  userId = 501;
  EXPECT_EQ(backupStore(Store::Payloads), 0) << "the folder exists";
  EXPECT_THAT(test::Database(root + "/backup/pdb.db").run(payloads),
              ElementsAre("committed", "open"));
  std::filesystem::remove_all(root + "/backup");
  EXPECT_EQ(backupStore(Store::Payloads), 4);
}

// At whatever change of a file a process dies, both the store and its backup are whole.
TEST_F(StoreSessionTest, AKilledBackupLeavesTheFormerOne) {
  StoreSession* session = open(Store::Payloads);
  addPayload(session, "old");
  EXPECT_EQ(commitSession(session), 0);
  EXPECT_EQ(backupStore(Store::Payloads), 0);
  addPayload(session, "new");
  EXPECT_EQ(closeSession(session), 0);
  int change = 0;
  for (; test::killAtChange(change, [] { backupStore(Store::Payloads); }); ++change) {
    SCOPED_TRACE(change);
    ASSERT_THAT(test::Database(root + "/backup/pdb.db").run(payloads), ElementsAre("old"));
    ASSERT_THAT(rows(Store::Payloads, payloads), ElementsAre("old", "new"));
  }
  EXPECT_GT(change, 10);
  EXPECT_THAT(test::Database(root + "/backup/pdb.db").run(payloads), ElementsAre("old", "new"));
}

}  // namespace
}  // namespace velto::ProductsPanel
