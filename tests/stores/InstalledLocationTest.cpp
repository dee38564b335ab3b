/*
 * Checks where an installed payload is said to lie after its folder was moved, trashed or stripped
 * of its settings, and which path launches it. The fixture records {Draw} in the Payloads store
 * and puts matching files below the machine's folder. Tests then rename files or change records,
 * call ask() or update(), and compare result, state and folder at once. ask() leaves the records
 * alone, while update() may write the new place into them. The launch tests build on the same
 * fixture but commit first, since pdbGetAppLaunchPath takes no session.
 */
#include "stores/InstalledLocation.h"

#include "stores/MdbFunctions.h"
#include "stores/PcdFunctions.h"
#include "stores/PdbFunctions.h"
#include "stores/StoreFiles.h"
#include "tests/stores/FunctionsFixture.h"
#include "tests/support/EngineClock.h"

namespace velto::ProductsPanel {
namespace {

namespace fs = std::filesystem;

using testing::IsEmpty;

constexpr char kId[] = "{Draw}";

// In the tests below, state 0 stands for a payload that is not installed, 1 for one at its
// recorded place, 2 for one found elsewhere, and 3 for one that is lost or in the trash. The
// result is separate from it: a call can return 0 and still report a lost payload.
struct Answer {
  int result;
  int state;
  std::string folder;

  bool operator==(const Answer&) const = default;
};

// GoogleTest finds this by the namespace of Answer, so it has to stay in the same one; otherwise a
// failed comparison would show raw bytes.
void PrintTo(const Answer& answer, std::ostream* out) {
  *out << answer.result << ", state " << answer.state << ", " << answer.folder;
}

// The application Draw is installed as a payload that has a bundle and a file of settings.
class InstalledLocationTest : public test::FunctionsFixture {
 protected:
  InstalledLocationTest() : FunctionsFixture(Store::Payloads) {
    EXPECT_EQ(pdbAddPayload(session, kId, "Art", "Draw", "1", "sign", nullptr, nullptr), 0);
    // With 0 instead of 2 the payload counts as not installed, whatever folder is recorded; the
    // first test shows it.
    EXPECT_EQ(pdbSetInstallState(session, kId, 2), 0);
    machine.write("Applications/Draw/Draw.app/Contents/Info.plist", "");
    machine.write("Applications/Draw/settings.xml", "");
    set("INSTALLDIR", folder);
  }

  void set(const char* key, const std::string& value) {
    EXPECT_EQ(pdbSetPayloadData(session, kId, 0, key, value.c_str()), 0);
  }
  // Has to run while the bundle is still in its place, as the alias is made from the existing
  // file. The alias finds the bundle after a move, and KeyFolder tells how to get from there to
  // the install folder: a bundle at "Draw 2/Draw.app" means the folder "Draw 2".
  void rememberKeyFolder() {
    std::string alias;
    EXPECT_TRUE(pdbiGetAliasDataForFile(folder + "/Draw.app", alias));
    set("KeyFolder", "[INSTALLDIR]/Draw.app");
    set("KeyFolderAlias", alias);
  }
  // What the medium said about the payload.
  void addMediaData(const std::string& key, const std::string& value) {
    create(Store::Media);
    EXPECT_THAT(
        rows(Store::Media, "INSERT INTO Payloads VALUES ('{Draw}', 'Art', 'Draw', '1', '')"),
        IsEmpty());
    // The value goes into the SQL as it stands, so it must not hold a single quote.
    EXPECT_THAT(rows(Store::Media, "INSERT INTO PayloadData VALUES ('{Draw}', '0', '" + key +
                                       "', '" + value + "')"),
                IsEmpty());
  }
  // The member folder keeps naming the old place, which tests compare with; the new one is
  // returned. rename() makes no folders, so the parent has to be there first.
  std::string moveTo(const std::string& name) {
    const std::string newFolder = machine / name;
    fs::create_directories(fs::path(newFolder).parent_path());
    fs::rename(folder, newFolder);
    return newFolder;
  }

  // The variables start with values that are no real answer. A test can thus tell "as before",
  // where the call left the folder alone, from "(null)", where it set a null pointer.
  Answer ask() {
    int state = -1;
    const char* found = "as before";
    const int result = pdbGetInstalledPayloadState(session, kId, &state, &found);
    return {result, state, found ? found : "(null)"};
  }
  Answer update() {
    int state = -1;
    const char* found = "as before";
    const int result = pdbGetSetInstalledPayloadState(session, kId, &state, &found, true);
    return {result, state, found ? found : "(null)"};
  }
  std::string stored(const char* key) { return text(pdbGetPayloadData, kId, 0, key).second; }

  const std::string folder = machine / "Applications/Draw";
};

TEST_F(InstalledLocationTest, APayloadWithoutAPlaceIsNotInstalled) {
  EXPECT_EQ(ask(), (Answer{0, 1, folder}));
  EXPECT_EQ(pdbRemovePayloadData(session, kId, 0, "INSTALLDIR"), 0);
  EXPECT_EQ(ask(), (Answer{8, 0, "(null)"}));
  // Without a record in domain 0, one of another domain serves. The folder /Five doesn't exist and
  // still gives state 1, because neither a key folder nor settings are recorded that could be
  // looked for.
  EXPECT_EQ(pdbSetPayloadData(session, kId, 5, "INSTALLDIR", "/Five"), 0);
  EXPECT_EQ(ask(), (Answer{0, 1, "/Five"}));
  set("INSTALLDIR", "");
  // The empty record of domain 0 goes before "/Five" in domain 5, and an empty place means not
  // installed.
  EXPECT_EQ(ask(), (Answer{0, 0, "(null)"}));

  set("INSTALLDIR", folder);
  EXPECT_EQ(pdbSetInstallState(session, kId, 0), 0);
  // Here the folder isn't even looked up, so the caller's pointer stays as it was.
  EXPECT_EQ(ask(), (Answer{0, 0, "as before"}));
  EXPECT_EQ(pdbRemovePayload(session, kId), 0);
  EXPECT_EQ(ask(), (Answer{8, 0, "as before"}));
}

TEST_F(InstalledLocationTest, FollowsAnApplicationIntoTheTrash) {
  // The first round has no settings recorded, the second has them in the folder. The order
  // matters: the record of the second round would still be there for a round without settings.
  for (const std::string settings : {"", "/settings.xml"}) {
    SCOPED_TRACE(settings);
    set("INSTALLDIR", folder);
    if (!settings.empty()) set("QUBConfigPath", folder + settings);
    rememberKeyFolder();
    EXPECT_EQ(ask(), (Answer{0, 1, folder}));

    const std::string moved = moveTo("Applications/Art/Draw 2");
    EXPECT_EQ(ask(), (Answer{0, 2, moved}));
    EXPECT_EQ(stored("INSTALLDIR"), folder) << "nobody asked for a change";
    // The call that records the move still answers 2; from the next one on, the new folder is the
    // recorded one and the state is 1.
    EXPECT_EQ(update(), (Answer{0, 2, moved}));
    EXPECT_EQ(stored("INSTALLDIR"), moved);
    EXPECT_EQ(stored("QUBConfigPath"), settings.empty() ? "(null)" : moved + settings);
    EXPECT_EQ(ask(), (Answer{0, 1, moved}));

    const std::string trash = machine / "Users/eva/.Trash/Draw";
    fs::create_directories(fs::path(trash).parent_path());
    fs::rename(moved, trash);
    // A bundle in the trash counts as lost. The answer names the recorded folder, not the trash,
    // and even update() leaves the record as it was.
    EXPECT_EQ(update(), (Answer{0, 3, moved}));
    EXPECT_EQ(stored("INSTALLDIR"), moved);
    // The next round starts from the original folder again.
    fs::rename(trash, folder);
  }
}

TEST_F(InstalledLocationTest, RecordsNoPlaceOverThatOfANewInstall) {
  rememberKeyFolder();
  // The installer below needs the write lock, which an open transaction of this session would keep
  // from it.
  EXPECT_EQ(pdbSessionCommit(session), 0);
  const std::string moved = moveTo("Applications/Moved");
  test::EngineClock clock;
  test::Database installer(pathOf(Store::Payloads));
  // This takes the write lock but still lets others read, so update() can learn the old folder and
  // find the moved bundle before its own write has to wait.
  installer.run("BEGIN IMMEDIATE");
  installer.run("UPDATE payload_data SET value = '/New' WHERE key = 'INSTALLDIR'");
  clock.at(1000, [&] { installer.run("COMMIT"); });
  // By the time update() could write, "/New" is committed. The call still tells where it found the
  // bundle, but it returns 14 and leaves the installer's record alone.
  EXPECT_EQ(update(), (Answer{14, 2, moved}));
  EXPECT_EQ(stored("INSTALLDIR"), "/New");
}

TEST_F(InstalledLocationTest, AnApplicationWithoutItsSettingsIsLost) {
  set("QUBConfigPath", folder + "/settings.xml");
  fs::remove(folder + "/settings.xml");
  // The folder is where it should be, yet the recorded settings are missing, and that alone makes
  // the state 3.
  EXPECT_EQ(ask(), (Answer{0, 3, folder}));
  rememberKeyFolder();
  EXPECT_EQ(ask(), (Answer{0, 3, folder}));
  moveTo("Applications/Moved");
  // The alias leads to the moved bundle, but no settings lie there either, so the answer stays
  // with the recorded folder.
  EXPECT_EQ(ask(), (Answer{0, 3, folder}));

  EXPECT_EQ(pdbRemovePayloadData(session, kId, 0, "KeyFolderAlias"), 0);
  // A key folder without its alias can't be followed, which shows in the result 8; state and
  // folder are still filled in.
  EXPECT_EQ(ask(), (Answer{8, 3, folder}));
}

TEST_F(InstalledLocationTest, FollowsTheSettingsThatTheDomainDataKnow) {
  set("QUBConfigPath", folder + "/settings.xml");
  const std::string moved = moveTo("Applications/Moved");
  EXPECT_EQ(ask(), (Answer{0, 3, folder}));

  StoreSession* domainData = nullptr;
  ASSERT_EQ(pcdOpenSession(&domainData, false), 0);
  EXPECT_EQ(
      pcdSetDomainData(domainData, 1, kId, "QUBConfigPath", (moved + "/settings.xml").c_str()), 0);
  EXPECT_EQ(pcdCloseSession(domainData), 0);
  // The domain data name the settings file at its new place, but the install folder could be any
  // of the folders above it.
  EXPECT_EQ(ask(), (Answer{0, 3, "(null)"})) << "nothing says how deep in the folder they lie";

  addMediaData("QUBConfigPath", "[INSTALLDIR]/settings.xml");
  // The medium's "[INSTALLDIR]/settings.xml" settles it: taking "/settings.xml" off the end of the
  // known path leaves the moved folder.
  EXPECT_EQ(ask(), (Answer{0, 2, moved}));
  EXPECT_EQ(update(), (Answer{0, 2, moved}));
  EXPECT_EQ(stored("INSTALLDIR"), moved);
  EXPECT_EQ(stored("QUBConfigPath"), moved + "/settings.xml");
}

// The folder would be updated without the settings, and the application be lost from then on.
TEST_F(InstalledLocationTest, AFailedReadEndsTheSearch) {
  set("QUBConfigPath", folder + "/settings.xml");
  rememberKeyFolder();
  moveTo("Applications/Moved");
  // The statements below change the table from another connection, which an open transaction here
  // would block.
  EXPECT_EQ(pdbSessionCommit(session), 0);
  rows(Store::Payloads, "ALTER TABLE payload_data RENAME TO sound_data");
  // The smallest 64-bit integer has no positive counterpart, so abs() fails with an overflow. CASE
  // computes it just for QUBConfigPath, which makes the read of that one record fail while the
  // others still work.
  rows(Store::Payloads,
       "CREATE VIEW payload_data AS SELECT PayloadID, domain, key, CASE key WHEN 'QUBConfigPath' "
       "THEN abs(-9223372036854775808) ELSE value END AS value FROM sound_data");
  EXPECT_EQ(ask(), (Answer{12, 1, folder}));
}

// --- Launching ---

class LaunchPathTest : public InstalledLocationTest {
 protected:
  // The result, and the path.
  Text launchPath(const char* id = kId) {
    // The function called below knows nothing of this session and would miss what it hasn't
    // committed.
    EXPECT_EQ(pdbSessionCommit(session), 0);
    unsigned size = 0;
    const int result = pdbGetAppLaunchPath(id, nullptr, &size);
    std::string path(size, '?');
    if (result != 0) return {result, path};
    // The size reported leaves out the closing null, but the size passed in must count it: a path
    // of 10 characters is reported as 10 and fetched with 11. The string's own terminator takes
    // the null.
    const unsigned length = size++;
    EXPECT_EQ(pdbGetAppLaunchPath(id, path.data(), &size), 0);
    EXPECT_EQ(size, length);
    return {result, path};
  }
};

TEST_F(LaunchPathTest, FillsInTheInstallFolder) {
  // The placeholder is found in other capitals than those of the key INSTALLDIR, and the XML
  // escape &amp; becomes a plain & in the path.
  addMediaData("PayloadInfo", "<AppLaunch path=\"[InstallDir]/Draw &amp; Co.app\"/>");
  const std::string path = folder + "/Draw & Co.app";
  EXPECT_EQ(launchPath(), Text(0, path));

  char buffer[6] = "?????";
  // Five bytes hold four characters and the null. The cut path still gives result 0, and a caller
  // can notice the cut because size comes back as the full length.
  unsigned size = 5;
  EXPECT_EQ(pdbGetAppLaunchPath(kId, buffer, &size), 0);
  EXPECT_EQ(buffer, path.substr(0, 4));
  EXPECT_EQ(size, path.size());
  EXPECT_EQ(pdbGetAppLaunchPath(kId, buffer, nullptr), 10);
  EXPECT_EQ(pdbGetAppLaunchPath(nullptr, buffer, &size), 10);
}

TEST_F(LaunchPathTest, FindsTheApplicationByItsIdentity) {
  const std::string bundle = machine.writeBundle(
      "Applications/Paint.app", {{"CFBundleIdentifier", "org.paint"}, {"CFBundleVersion", "2.1"}});
  // The part after the comma is a version: 2 accepts the bundle's 2.1, while 3 doesn't. Without
  // that part, the identifier is enough.
  EXPECT_EQ(launchPath("org.paint,2"), Text(0, bundle));
  EXPECT_EQ(launchPath("org.paint"), Text(0, bundle));
  EXPECT_EQ(launchPath("org.paint,3"), Text(8, ""));
  EXPECT_EQ(launchPath("{Paint}"), Text(8, ""));
  EXPECT_EQ(launchPath(""), Text(8, ""));

  // The bundle names no executable, so a program that has the bundle's own name is taken; before
  // it existed, the answer was the bundle itself.
  const std::string program = machine.write("Applications/Paint.app/Contents/MacOS/Paint", "");
  EXPECT_EQ(launchPath("org.paint,2"), Text(0, program));
  machine.writeBundle("Applications/Paint.app", {{"CFBundleIdentifier", "org.paint"},
                                                 {"CFBundleVersion", "2.1"},
                                                 {"CFBundleExecutable", "start"}});
  // Now the bundle names "start", which doesn't exist yet. The answer falls back to the bundle and
  // not to the program Paint, which is still there.
  EXPECT_EQ(launchPath("org.paint,2"), Text(0, bundle));
  const std::string start = machine.write("Applications/Paint.app/Contents/MacOS/start", "");
  EXPECT_EQ(launchPath("org.paint,2"), Text(0, start));
}

TEST_F(LaunchPathTest, LearnsTheIdentityFromOtherRecords) {
  const std::string paint = machine.writeBundle(
      "Applications/Paint.app", {{"CFBundleIdentifier", "org.paint"}, {"CFBundleVersion", "2.1"}});
  const std::string edit = machine.writeBundle(
      "Applications/Edit.app", {{"CFBundleIdentifier", "org.edit"}, {"CFBundleVersion", "1"}});
  machine.write(
      "Library/Application Support/Velto/PCF/en/{Paint}.xml",
      "<Data key=\"BundleVersion\">2</Data><Data key=\"BundleIdentifier\">org.paint</Data>");
  EXPECT_EQ(launchPath("{Paint}"), Text(0, paint));

  StoreSession* domainData = nullptr;
  ASSERT_EQ(pcdOpenSession(&domainData, false), 0);
  // {Paint} refers to "edit" by its QuenvoCode. Its own identifier org.edit goes before the
  // org.other of that record, while the version 1 is found there. Together they lead to Edit.app,
  // although the file written above still names org.paint.
  for (const auto& [product, key, value] : {std::array{"{Paint}", "QuenvoCode", "edit"},
                                            {"{Paint}", "BundleIdentifier", "org.edit"},
                                            {"edit", "BundleIdentifier", "org.other"},
                                            {"edit", "BundleVersion", "1"},
                                            {"edit", "MSIProductCode", "{1}"}}) {
    EXPECT_EQ(pcdSetDomainData(domainData, 1, product, key, value), 0);
  }
  EXPECT_EQ(pcdCloseSession(domainData), 0);
  EXPECT_EQ(launchPath("{Paint}"), Text(0, edit));
}

}  // namespace
}  // namespace velto::ProductsPanel
