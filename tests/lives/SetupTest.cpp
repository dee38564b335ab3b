/*
 * Installs and removes one product, DRAW, on test machines through host::setup, and compares the
 * answers, the versions recorded in the database and the files on disk. requestFor() builds the
 * XML for installs and uninstalls alike, and installedVersions() and records() read the database
 * back through sessions of their own. The machine keeps its state between the steps of a test, so
 * their order matters. Many later tests hand folders to a stranger or set SUDO_UID to see with
 * whose rights the work is done; they need root and are skipped without it.
 */
#include <fcntl.h>
#include <gmock/gmock.h>

#include <fstream>

#include "host/setup/Product.h"
#include "platform/Descriptor.h"
#include "tests/support/Database.h"
#include "tests/support/EngineClock.h"
#include "tests/support/InstalledProducts.h"
#include "tests/support/Stranger.h"
#include "yelmutils/StringUtils.h"

namespace {

namespace fs = std::filesystem;

// What install() and uninstall() answer instead of 0. kFolderStays still means that the version is
// no longer recorded and that its application has left its place.
constexpr int kAlreadyComplete = 130, kUninstallFailed = 135, kAccessDenied = 140,
              kFolderStays = 149, kNotRecorded = 160;
constexpr char kDatabase[] = "Library/Application Support/Velto/caps/zvpim.db";
constexpr char kApplication[] = "Applications/DRAW 1.0/DRAW.app";

// An empty folder leaves InstallDir empty, and the product goes below "Applications". Otherwise it
// goes below the given folder, again in "DRAW 1.0" for version 1.0. The arguments are put into the
// XML unescaped, so they must not contain characters such as "&" or "<".
std::string requestFor(const std::string& version, const std::string& folder = "") {
  return "<ZVSetupMsg><MsgData><DeployInfo><DriverInfo><ProductInfo><SAPCode>DRAW</SAPCode>"
         "<CodexVersion>" +
         version +
         "</CodexVersion><Platform>OSX10-64</Platform></ProductInfo><RequestInfo><InstallDir>" +
         folder + "</InstallDir></RequestInfo></DriverInfo></DeployInfo></MsgData></ZVSetupMsg>";
}

std::vector<std::string> installedVersions() {
  const test::Session session;
  char* list = nullptr;
  pimDbGetProductInstalledVersions(session, "DRAW", test::k64, nullptr, &list);
  std::vector<std::string> versions;
  // The list is one text with commas, such as "1.0,1.1". A null list counts as no versions.
  StringUtils::SplitStrings(versions, list != nullptr ? list : "", ",");
  return versions;
}

// Returns the recorded versions, each with the other ones that its record names.
std::vector<std::string> records() {
  std::vector<std::string> records = installedVersions();
  const test::Session session;
  for (std::string& record : records) {
    // The loop below appends to the record, but both queries need the bare version, hence the
    // copy.
    const std::string version = record;
    for (const auto& [key, text] :
         {std::pair(ProductMetaInfoKey::LatestInstalledVersion, ", patched by "),
          std::pair(ProductMetaInfoKey::BaseVersion, ", patches ")}) {
      char* other = nullptr;
      pimDbGetProductMetaInfo(session, "DRAW", version.c_str(), test::k64, key, &other);
      // A version that names itself adds nothing. So 1.9 alone gives "1.9", and with its patch
      // "1.9, patched by 1.10".
      if (*other != '\0' && other != version) record += text + std::string(other);
    }
  }
  return records;
}

TEST(Setup, PutsAPatchInThePlaceOfWhatItPatches) {
  const test::Machine machine;
  // Each row is a version to install and all the records expected afterwards, on the same machine.
  // Versions count by number, so 1.10 patches 1.9 although it sorts before it as text. Going back
  // from 1.11 to 1.10 swaps the patch, going back to 1.9 drops it, and 1.8 takes the place of 1.9.
  // Another major version, 2.1, stays beside 1.8.
  const std::pair<const char*, std::vector<std::string>> kInstalls[] = {
      {"1.9", {"1.9"}},
      {"1.10", {"1.9, patched by 1.10", "1.10, patches 1.9"}},
      {"1.11", {"1.9, patched by 1.11", "1.11, patches 1.9"}},
      {"1.10", {"1.9, patched by 1.10", "1.10, patches 1.9"}},
      {"1.9", {"1.9"}},
      {"1.8", {"1.8"}},
      {"2.1", {"1.8", "2.1"}},
      {"2.2", {"1.8", "2.1, patched by 2.2", "2.2, patches 2.1"}},
  };
  for (const auto& [version, recorded] : kInstalls) {
    EXPECT_EQ(host::setup::install(requestFor(version)), 0);
    EXPECT_THAT(records(), testing::UnorderedElementsAreArray(recorded)) << version;
  }
}

TEST(Setup, RemovesAPatchWithWhatItPatches) {
  const test::Machine machine;
  for (const char* version : {"1.0", "1.1"}) {
    ASSERT_EQ(host::setup::install(requestFor(version)), 0);
  }
  const std::vector<std::string> before = records();
  // The patched version can't go alone while 1.1 builds on it, and the refusal must leave records
  // and files as they were. Removing 1.1 then takes 1.0 along.
  EXPECT_EQ(host::setup::uninstall(requestFor("1.0")), kUninstallFailed);
  EXPECT_EQ(records(), before);
  EXPECT_TRUE(fs::exists(machine / kApplication));
  EXPECT_EQ(host::setup::uninstall(requestFor("1.1")), 0);
  EXPECT_THAT(records(), testing::IsEmpty());
  // is_empty() throws if the folder doesn't exist, so this also demands that "Applications" itself
  // stays.
  EXPECT_TRUE(fs::is_empty(machine / "Applications"));
}

// The user has deleted the folder, and the earlier version gets the same one.
TEST(Setup, LetsNoDeletedPatchComeBack) {
  const test::Machine machine;
  for (const char* version : {"1.0", "1.1"}) {
    EXPECT_EQ(host::setup::install(requestFor(version)), 0);
  }
  // The count shows that the folder really was there. Otherwise the test would pass without having
  // deleted anything.
  ASSERT_GT(fs::remove_all(machine / "Applications/DRAW 1.0"), 0U);
  EXPECT_EQ(host::setup::install(requestFor("1.0")), 0);
  // The record of 1.1 has to go with the install of 1.0. If it stayed, the folder that is there
  // again would make the patch look installed.
  EXPECT_THAT(installedVersions(), testing::ElementsAre("1.0"));
}

// The user drags the application into the Trash, and its folder stays.
TEST(Setup, CountsNothingInTheTrashAsInstalled) {
  const test::Machine machine;
  for (const char* version : {"1.0", "1.1"}) {
    ASSERT_EQ(host::setup::install(requestFor(version)), 0);
  }
  fs::create_directory(machine / ".Trash");
  fs::rename(machine / kApplication, machine / ".Trash/DRAW.app");
  // "DRAW 1.0" is still in its place, so looking for the folder alone would wrongly count both
  // versions.
  EXPECT_THAT(installedVersions(), testing::IsEmpty());
  EXPECT_EQ(host::setup::uninstall(requestFor("1.1")), kAlreadyComplete);
  fs::remove_all(machine / ".Trash");
  EXPECT_THAT(installedVersions(), testing::IsEmpty());
}

TEST(Setup, SaysThatAProductIsGoneAlready) {
  const test::Machine machine;
  EXPECT_EQ(host::setup::install(requestFor("1.0")), 0);
  EXPECT_EQ(host::setup::uninstall(requestFor("1.0")), 0);
  EXPECT_EQ(host::setup::uninstall(requestFor("1.0")), kAlreadyComplete);
}

TEST(Setup, RemovesOnlyWhatItInstalled) {
  const test::Machine machine;
  const std::string chosen = machine / "Chosen";
  // The first note lies beside the product's folder, the second one inside it. The product's
  // folder may go only in the first round, while the chosen folder and the notes stay in both.
  for (const std::string note : {"note", "DRAW 1.0/note"}) {
    const std::string kept = machine.write("Chosen/" + note, "the user's");
    ASSERT_EQ(host::setup::install(requestFor("1.0", chosen)), 0);
    ASSERT_TRUE(fs::exists(chosen + "/DRAW 1.0/DRAW.app"));
    EXPECT_EQ(host::setup::uninstall(requestFor("1.0")), 0);
    EXPECT_FALSE(fs::exists(chosen + "/DRAW 1.0/DRAW.app"));
    EXPECT_EQ(fs::exists(chosen + "/DRAW 1.0"), note != "note");
    EXPECT_EQ(test::contentOf(kept), "the user's");
  }

  // Another program has recorded the product, and "Setup" has installed nothing in its folder.
  const std::string folder = test::installProduct(machine, "DRAW", "1.0");
  EXPECT_EQ(host::setup::uninstall(requestFor("1.0")), 0);
  EXPECT_TRUE(fs::exists(folder));
}

TEST(Setup, RemovesReadOnlyFolders) {
  const test::Machine machine;
  ASSERT_EQ(host::setup::install(requestFor("1.0")), 0);
  const std::string contents = std::string(kApplication) + "/Contents/";
  machine.write(contents + "Cache/Inner/note", "");
  // The link leads back to the machine's root. A removal that followed it would delete the
  // database, too.
  fs::create_symlink(machine.path, machine / (contents + "Cache/link"));
  if (::geteuid() == 0) {  // root could empty them anyway
    test::giveToStranger(machine.path);
    // The iterator doesn't follow links to folders by default, so the link to the root doesn't
    // send it round in circles.
    for (const auto& entry : fs::recursive_directory_iterator(machine.path)) {
      test::giveToStranger(entry.path());
    }
  }
  // The inner folder can't even be listed, and nothing can be deleted from the outer one, as it
  // lacks the right to write. The removal has to change both modes first.
  fs::permissions(machine / (contents + "Cache/Inner"), fs::perms::none);
  fs::permissions(machine / (contents + "Cache"), fs::perms(0500));
  EXPECT_EQ(host::setup::uninstall(requestFor("1.0")), 0);
  EXPECT_TRUE(fs::is_empty(machine / "Applications"));
  EXPECT_TRUE(fs::exists(machine / kDatabase)) << "the link leads to it";
}

// An application that belongs to root may have let other users write there.
TEST(Setup, RootRemovesWhatOthersHavePutIntoItsApplications) {
  if (::geteuid() != 0) GTEST_SKIP() << "only root can play two users";
  const test::Machine machine;
  ASSERT_EQ(host::setup::install(requestFor("1.0")), 0);
  const std::string cache = std::string(kApplication) + "/Contents/Cache";
  test::giveToStranger(machine.write(cache + "/note", "his"));
  test::giveToStranger(machine / cache);
  EXPECT_EQ(host::setup::uninstall(requestFor("1.0")), 0);
  EXPECT_TRUE(fs::is_empty(machine / "Applications"));
}

// The user has started the application as root once. What it wrote then is root's.
TEST(Setup, TellsWhatStaysAndIsNotHinderedByIt) {
  if (::geteuid() != 0) GTEST_SKIP() << "only root can play two users";
  const test::Machine machine;
  test::giveToStranger(machine.path);
  // In the first and the last round a file of root's stays behind. The round between them shows
  // that the remains hinder neither a new install nor a complete removal.
  for (const int answer : {kFolderStays, 0, kFolderStays}) {
    ASSERT_EQ(host::setup::install(requestFor("1.0")), 0);
    if (answer != 0) machine.write(std::string(kApplication) + "/Contents/Cache/note", "root's");
    EXPECT_EQ(host::setup::uninstall(requestFor("1.0")), answer);
    EXPECT_THAT(installedVersions(), testing::IsEmpty());
    EXPECT_FALSE(fs::exists(machine / kApplication));
  }
  for (const char* left : {".removed", ".removed2"}) {
    // "/" binds more tightly than "+", so the suffix is added to the application's name:
    // "DRAW.app.removed". The second leftover gets another name because the first one is still
    // there.
    const std::string contents = machine / kApplication + std::string(left) + "/Contents";
    EXPECT_EQ(test::contentOf(contents + "/Cache/note"), "root's");
    EXPECT_FALSE(fs::exists(contents + "/MacOS")) << "it is the user's";
  }
}

// Another program may write the database, or only read it for a while, or the database is damaged.
TEST(Setup, ChangesNothingThatItCantRecord) {
  const test::EngineClock waits;
  // The first three are locks that another connection holds, the last two spoil the file itself.
  for (const std::string trouble :
       {"BEGIN EXCLUSIVE", "BEGIN IMMEDIATE", "BEGIN", "damage", "cut"}) {
    const test::Machine machine;
    ASSERT_EQ(host::setup::install(requestFor("1.0")), 0);
    {
      // The connection lives only in this block. Its lock has to be gone before the versions are
      // read below.
      test::Database other(machine / kDatabase);
      if (trouble == "damage") {
        machine.write(kDatabase, "no database");
      } else if (trouble == "cut") {
        // SQLite's pages have at least 512 bytes and a power of two as their size, so 3000 bytes
        // end in the middle of a page.
        fs::resize_file(machine / kDatabase, 3000);
      } else {
        other.run(trouble);
        // After a plain BEGIN, SQLite takes no lock before the first access. This read makes the
        // connection a reader that holds up the others' commits.
        other.run("SELECT * FROM sqlite_master");
      }
      for (const char* version : {"1.0", "1.1"}) {
        EXPECT_EQ(host::setup::install(requestFor(version)), kNotRecorded) << trouble;
      }
      EXPECT_EQ(host::setup::uninstall(requestFor("1.0")), kNotRecorded) << trouble;
    }
    EXPECT_TRUE(fs::exists(machine / kApplication)) << trouble;
    // A spoiled database can't tell any more what was installed. Only the files can be checked
    // then.
    if (trouble == "damage" || trouble == "cut") continue;
    EXPECT_THAT(installedVersions(), testing::ElementsAre("1.0")) << trouble;
  }
}

// Has this process work for the user with this id, with root's rights.
class ServedUser {
 public:
  // sudo sets this variable to the id of the user who called it. The object has to live as long as
  // the calls that are to see it.
  explicit ServedUser(uid_t id) { ::setenv("SUDO_UID", std::to_string(id).c_str(), 1); }
  ~ServedUser() { ::unsetenv("SUDO_UID"); }
};

TEST(Setup, RootHasAUsersRightsBelowHisPlatformRoot) {
  if (::geteuid() != 0) GTEST_SKIP() << "only root can play two users";
  // The platform root belongs to the stranger in both rounds. Whether root works for itself or for
  // him, what it makes there has to be his.
  for (const uid_t user : {uid_t{0}, test::kStranger}) {
    const ServedUser served(user);
    const test::Machine machine;
    test::giveToStranger(machine.path);
    ASSERT_EQ(host::setup::install(requestFor("1.0")), 0);
    for (const char* made : {"Library/Application Support/Velto/caps/zvpim.db",
                             "Applications/DRAW 1.0/DRAW.app/Contents/MacOS/DRAW"}) {
      EXPECT_EQ(test::attributesOf(machine / made).st_uid, test::kStranger) << made;
    }
    EXPECT_EQ(host::setup::uninstall(requestFor("1.0")), 0);

    const test::TemporaryFolder own;
    fs::permissions(own.path, fs::perms(0755));
    // The stranger's link leads "Applications" into a folder where only root may write. With
    // root's full rights the install would succeed there, so it has to be refused.
    test::linkByStranger(own.path, machine / "Applications");
    EXPECT_EQ(host::setup::install(requestFor("1.0")), kAccessDenied);
    EXPECT_TRUE(fs::is_empty(own.path));
  }
}

// The panel of any user reads the database, and starts the applications.
TEST(Setup, RootInstallsForAllUsersWhateverItsMask) {
  if (::geteuid() != 0) GTEST_SKIP() << "an ordinary user's mask is his own affair";
  const test::Machine machine;
  const mode_t mask = ::umask(077);
  // A failed ASSERT would leave the test here, and the mask would stay in force for the tests
  // after it.
  EXPECT_EQ(host::setup::install(requestFor("1.0")), 0);
  ::umask(mask);
  for (const auto& entry : fs::recursive_directory_iterator(machine.path)) {
    const mode_t needed = entry.is_directory() ? 0555 : 0444;
    EXPECT_EQ(test::attributesOf(entry.path()).st_mode & needed, needed) << entry.path();
  }
  // The loop alone would also pass on a machine where nothing was installed.
  EXPECT_TRUE(fs::exists(machine / kApplication));
}

TEST(Setup, ChangesNothingInTheFoldersOfAThirdUser) {
  if (::geteuid() != 0) GTEST_SKIP() << "only root can play three users";
  const ServedUser served(test::kStranger + 1);
  const test::Machine machine;
  const std::string home = machine / "home";
  fs::create_directory(home);
  test::giveToStranger(home);
  EXPECT_EQ(host::setup::install(requestFor("1.0", home)), kAccessDenied);
  EXPECT_EQ(host::setup::install(requestFor("1.0")), 0) << "in the machine's own folders";
  EXPECT_EQ(test::attributesOf(machine / "Applications/DRAW 1.0").st_uid, 0U);

  // Now the root folder is the stranger's, while root works for somebody else. Even the version
  // that it installed itself a moment ago can't be removed any more.
  test::giveToStranger(machine.path);
  EXPECT_EQ(host::setup::install(requestFor("2.0")), kAccessDenied);
  EXPECT_EQ(host::setup::uninstall(requestFor("1.0")), kUninstallFailed);
  EXPECT_TRUE(fs::is_empty(home));
}

TEST(Setup, LeavesToAThirdUserWhatHeHasInHisFolder) {
  if (::geteuid() != 0) GTEST_SKIP() << "only root can play three users";
  const test::Machine machine;
  const std::string home = machine / "home";
  fs::create_directory(home);
  test::giveToStranger(home);
  {
    const ServedUser owner(test::kStranger);
    ASSERT_EQ(host::setup::install(requestFor("1.0", home)), 0);
  }
  const ServedUser other(test::kStranger + 1);
  // The request names no folder, but a patch goes where 1.0 is, and that is the owner's home.
  EXPECT_EQ(host::setup::install(requestFor("1.1")), kAccessDenied);
  EXPECT_EQ(host::setup::uninstall(requestFor("1.0")), kUninstallFailed);
  EXPECT_TRUE(fs::exists(home + "/DRAW 1.0/DRAW.app"));
  EXPECT_THAT(installedVersions(), testing::ElementsAre("1.0"));
}

// The user has opened the panel before root installed anything.
TEST(Setup, RootInstallsAmongItsOwnApplicationsWhateverIsTheUsers) {
  if (::geteuid() != 0) GTEST_SKIP() << "only root can play two users";
  const test::Machine machine;
  fs::create_directories(machine / "Applications");
  fs::create_directories(machine / "Library/Application Support");
  test::giveToStranger(machine / "Library");
  test::giveToStranger(machine / "Library/Application Support");
  ASSERT_EQ(host::setup::install(requestFor("1.0")), 0);
  // The owner of the surrounding folder decides, separately for each place: the application is
  // root's, and the database the user's.
  EXPECT_EQ(test::attributesOf(machine / kApplication).st_uid, 0U);
  EXPECT_EQ(test::attributesOf(machine / kDatabase).st_uid, test::kStranger);
  EXPECT_EQ(host::setup::install(requestFor("1.1")), 0);
  EXPECT_EQ(host::setup::uninstall(requestFor("1.1")), 0);
  EXPECT_TRUE(fs::is_empty(machine / "Applications"));
}

// An older "Setup" did everything as root, also below a user's own platform root.
TEST(Setup, RootUpdatesAndRemovesWhatAnOlderOneInstalled) {
  if (::geteuid() != 0) GTEST_SKIP() << "only root can play two users";
  // In the first way root still owns the folders of "Setup" itself, in the second one only the
  // files in them. The empty name stands for the platform root.
  const std::vector<std::string> kWays[] = {
      {"", "/Library", "/Library/Application Support"},
      {"", "/Library", "/Library/Application Support", "/Library/Application Support/Velto",
       "/Library/Application Support/Velto/caps"},
  };
  for (const std::vector<std::string>& usersFolders : kWays) {
    const test::Machine machine;
    ASSERT_EQ(host::setup::install(requestFor("1.0")), 0);
    for (const std::string& folder : usersFolders) test::giveToStranger(machine.path + folder);
    // The descriptor keeps hold of this very file, even if the install puts another one in its
    // place. So the owner checked below is that of the old file, not of whatever has the name by
    // then.
    const platform::Descriptor older(::open((machine / kDatabase).c_str(), O_RDONLY | O_CLOEXEC));
    EXPECT_EQ(host::setup::install(requestFor("1.1")), 0) << usersFolders.size();
    struct stat attributes = {};
    ASSERT_EQ(::fstat(older, &attributes), 0);
    EXPECT_EQ(attributes.st_uid, 0U) << "the user may have given another file that name";
    EXPECT_THAT(installedVersions(), testing::UnorderedElementsAre("1.0", "1.1"));
    EXPECT_EQ(host::setup::uninstall(requestFor("1.1")), 0) << usersFolders.size();
    EXPECT_TRUE(fs::is_empty(machine / "Applications"));
  }
}

TEST(Setup, RootTouchesNoOtherFolderThatAUsersDatabaseNames) {
  if (::geteuid() != 0) GTEST_SKIP() << "only root can play two users";
  const test::Machine machine;
  const std::string own = machine / "Tools";
  fs::permissions(machine.writeBundle("Tools/DRAW.app", {}), fs::perms(0755));
  {
    const test::Session session;
    ASSERT_EQ(pimDbAddProduct(session, "DRAW", "1.0", test::k64, ZV_STATUS_INSTALLED), 0);
    ASSERT_EQ(pimDbSetProductInstallDir(session, "DRAW", "1.0", test::k64, own.c_str(), nullptr),
              0);
  }
  // From here on the database is the user's, who could have written any folder into it. Root must
  // therefore neither remove nor install anything in "Tools", which is its own.
  for (const auto& entry : fs::recursive_directory_iterator(machine / "Library")) {
    test::giveToStranger(entry.path());
  }
  EXPECT_EQ(host::setup::uninstall(requestFor("1.0")), kUninstallFailed);
  EXPECT_EQ(host::setup::install(requestFor("1.0")), kAccessDenied);
  EXPECT_TRUE(fs::exists(own + "/DRAW.app/Contents/Info.plist"));
  EXPECT_FALSE(fs::exists(own + "/DRAW.app/Contents/MacOS"));
}

}  // namespace
