/*
 * Checks, as root, that stores made inside folders of an ordinary user can be used by all users,
 * and that root's private files there stay private. SetUp hands the folders to a stranger and
 * makes a medium, fillAsRoot() creates and backs up the stores under the mask being tested, and
 * openAs() then tries each store in a child process with another user's ids. The mask belongs to
 * the whole process, so it is put back after each test. Without root the tests are skipped.
 */
#include <sys/stat.h>

#include "stores/MdbFunctions.h"
#include "tests/stores/StoresFixture.h"
#include "tests/support/Stranger.h"

namespace velto::ProductsPanel {
namespace {

namespace fs = std::filesystem;

// An ordinary user has opened the panel before root made the stores, so the folders above are his.
class FirstUserTest : public test::StoresFixture, public testing::WithParamInterface<mode_t> {
 protected:
  void SetUp() override {
    if (::geteuid() != 0) GTEST_SKIP() << "only root can play other users";
    fs::create_directories(stores + "/caps");
    // Each level is handed over by itself, from the machine's folder down to caps.
    for (const char* folder :
         {"", "Library", "Library/Application Support", "Library/Application Support/Velto",
          "Library/Application Support/Velto/caps"}) {
      test::giveToStranger(machine / folder);
    }
    // A medium that only root can read.
    StoreSession* session = nullptr;
    // Opening and closing the session is enough to leave a media database on the medium, which a
    // later test adds a row to.
    ASSERT_EQ(mdbOpenSessionWithPath(&session, medium.path.c_str(), true), 0);
    ASSERT_EQ(mdbCloseSession(session), 0);
  }
  void TearDown() override { ::umask(usualMask); }

  // As an installer does, whatever its process's mask is.
  void fillAsRoot() {
    ::umask(GetParam());
    // The stores must exist before the backups, which copy two of them.
    EXPECT_EQ(UpdateLocalMediaDB(medium.path.c_str(), nullptr), 0);
    for (const Store store : kStores) create(store);
    for (const Store store : {Store::Payloads, Store::Caps}) EXPECT_EQ(backupStore(store), 0);
  }

  // Uses a child because a process that has given up root for good can't take it back. The result
  // travels as the exit status, so -1 for failed id changes arrives as 255.
  static int openAs(uid_t id, Store store) {
    const pid_t user = ::fork();
    if (user == 0) {
      StoreSession* session = nullptr;
      // The group goes first: once the user id is changed, the process may no longer change its
      // group.
      const bool isChanged = ::setresgid(id, id, id) == 0 && ::setresuid(id, id, id) == 0;
      const auto own = platform::effectiveUserId.replaceWith([id] { return id; });
      const int flags = openFlagsFor(store != Store::DomainCache);
      int result = isChanged ? openSession(store, &session, flags) : -1;
      // Everybody may write there.
      if (result == 0 && store == Store::DomainCache) {
        // The id serves as the key, so each user writes a row of its own.
        result = session->store.queryNR("INSERT INTO pcd_meta VALUES ('%d', '')", int(id));
      }
      if (result == 0) result = closeSession(session);
      ::_exit(result);
    }
    int status = 0;
    EXPECT_EQ(::waitpid(user, &status, 0), user);
    return WEXITSTATUS(status);
  }
  void expectAllCanUseThem() {
    // The first owns the folders and the second has no part in them, so both the owner's rights
    // and those of others are tried.
    for (const uid_t user : {test::kStranger, test::kStranger + 1}) {
      for (const Store store : kStores) EXPECT_EQ(openAs(user, store), 0) << pathOf(store);
    }
  }

  static constexpr Store kStores[] = {Store::Media, Store::Payloads, Store::DomainData,
                                      Store::DomainCache, Store::Caps};
  const std::string stores = machine / "Library/Application Support/Velto";
  const test::TemporaryFolder medium;
  // Sets a known mask before SetUp makes folders, and keeps the former one for TearDown.
  const mode_t usualMask = ::umask(022);
};

TEST_P(FirstUserTest, RootMakesStoresForAll) {
  fillAsRoot();
  expectAllCanUseThem();
  // Else a system that protects such folders lets nobody but root open it.
  const std::string cache = pathOf(Store::DomainCache);
  EXPECT_EQ(test::attributesOf(cache).st_uid,
            test::attributesOf(fs::path(cache).parent_path()).st_uid);
}

// Older installers kept the folders that they made, or found, to root.
TEST_P(FirstUserTest, RootGoesOnInItsOwnFolders) {
  // The parent comes before its cache folder, since each call makes one level. The caps folder
  // exists already and just changes its owner.
  for (const char* folder : {"/caps", "/backup", "/Velto PCD", "/Velto PCD/cache"}) {
    fs::create_directory(stores + folder);
    ASSERT_EQ(::chown((stores + folder).c_str(), 0, 0), 0);
  }
  // Everybody may write here, but the sticky bit keeps users from removing each other's files.
  fs::permissions(stores + "/Velto PCD/cache", fs::perms(01777));
  fillAsRoot();
  expectAllCanUseThem();
}

// He can give any name to what root keeps to itself in his folders.
TEST_P(FirstUserTest, RootOpensNothingOfItsOwnToThem) {
  const std::string cache = stores + "/Velto PCD/cache", database = stores + "/caps/pdb.db";
  fs::create_directories(cache);
  test::giveToStranger(stores + "/Velto PCD");
  test::Database(database).run("CREATE TABLE secrets (a)");
  // These modes mark the folder and the database as root's own. Creating stores over them must not
  // widen either mode.
  fs::permissions(cache, fs::perms(0700));
  fs::permissions(database, fs::perms(0600));
  for (const Store store : {Store::DomainCache, Store::Payloads}) create(store);
  EXPECT_EQ(test::attributesOf(cache).st_mode & 07777, 0700U);
  EXPECT_EQ(test::attributesOf(database).st_mode & 07777, 0600U);

  fs::create_directory(stores + "/backup");
  // A backup would be a readable copy of a private file, so it is refused and leaves not even a
  // partial copy.
  EXPECT_EQ(backupStore(Store::Payloads), 4);
  EXPECT_TRUE(fs::is_empty(stores + "/backup"));

  fs::remove_all(stores + "/caps");
  // The owner of the folder above can rename what lies in it, so the private folder turns up where
  // a store's folder is expected.
  fs::rename(cache, stores + "/caps");
  create(Store::Payloads);
  EXPECT_EQ(test::attributesOf(stores + "/caps").st_mode & 07777, 0700U);
}

// All may read what is copied or merged from a medium.
TEST_P(FirstUserTest, RootTakesNothingFromWhereTheyCannotRead) {
  test::Database(medium / "Media_db.db").run("INSERT INTO Suites VALUES ('secret', '', '', '')");
  test::linkByStranger(medium.path, machine / "medium");
  // The first pass finds no local media store, the later one finds the store that create() has
  // made. Neither may take over the secret row.
  for (const char* which : {"first", "later"}) {
    EXPECT_NE(UpdateLocalMediaDB((machine / "medium").c_str(), nullptr), 0) << which;
    create(Store::Media);
    EXPECT_THAT(rows(Store::Media, "SELECT ProductID FROM Suites"), testing::IsEmpty()) << which;
  }
}

// The masks take away more and more: a file asked for with 0666 gets 0644, 0640 or 0600, so the
// stores can't rely on default modes.
INSTANTIATE_TEST_SUITE_P(, FirstUserTest, testing::Values(022, 027, 077),
                         testing::PrintToStringParamName());

}  // namespace
}  // namespace velto::ProductsPanel
