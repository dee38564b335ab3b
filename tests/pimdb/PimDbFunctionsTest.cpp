/*
 * Checks what the look-ups answer while a product's folder is moved, thrown away, deleted or
 * brought back. The fixture records DRAW 2.0 with a real folder and application; the tests then
 * change the file system and ask again through the same session. Small helpers pair the status
 * with the text, because a status of 10 can come with no text, an empty text or the stored path.
 * Other tests cover session pointers, missing values and the list of versions.
 */
#include "pimdb/PimDbFunctions.h"

#include "tests/pimdb/PimDbFixture.h"

namespace {

using test::k64;
using test::Session;
using testing::Pair;
namespace fs = std::filesystem;

// Keeps a pointer that stayed null apart from an empty text, as the functions make that
// difference.
constexpr char kNothing[] = "nothing handed out";

// A function's status and the text that it handed out.
using Answer = std::pair<int, std::string>;

// Works for functions whose last parameter is the target; whatever lies between it and the session
// is passed on as it is.
template <typename Function, typename... Arguments>
Answer textFrom(Function function, const char* session, Arguments... arguments) {
  char* text = nullptr;
  const int status = function(session, arguments..., &text);
  return {status, text ? text : kNothing};
}

class PimDbFunctionsTest : public test::PimDbFixture {
 protected:
  PimDbFunctionsTest() {
    // The folder has to exist before its path is stored, or nothing could follow it when it moves.
    fs::create_directories(folder + "/Drawer.app");
    EXPECT_EQ(pimDbAddProduct(session, "DRAW", "2.0", k64, ZV_STATUS_INSTALLED), 0);
    EXPECT_EQ(setInstallDir(folder, folder + "/Drawer.app"), 0);
  }

  int setInstallDir(const std::string& installDir, const std::string& launchPath) {
    return pimDbSetProductInstallDir(session, "DRAW", "2.0", k64, installDir.c_str(),
                                     launchPath.c_str());
  }
  // The result of the look-up and the install status.
  std::pair<int, int> installStatus() {
    ZVInstallStatus status{};
    const int result = pimDbGetProductInstallStatus(session, "DRAW", "2.0", k64, &status);
    return {result, status};
  }
  Answer installDir() { return textFrom(pimDbGetProductInstallDir, session, "DRAW", "2.0", k64); }
  Answer launchPath() { return textFrom(pimDbGetProductLaunchPath, session, "DRAW", "2.0", k64); }
  Answer versions(const char* code, const char* language = nullptr) {
    return textFrom(pimDbGetProductInstalledVersions, session, code, k64, language);
  }

  const Session session;
  const std::string folder = machine / "Applications/Drawer";
};

TEST_F(PimDbFunctionsTest, OnlyThePointerNamesASession) {
  const Session other;
  EXPECT_STRNE(session, other);
  EXPECT_EQ(std::string(session).size(), 36u);
  // The same characters at another address. The refused close must leave the real session open,
  // which the last line of the test checks.
  const std::string copy = static_cast<const char*>(session);
  EXPECT_EQ(pimDbBeginTransaction(copy.c_str(), "Install"), PIMDB_NO_SUCH_SESSION);
  EXPECT_EQ(pimDbCloseSession(copy.c_str()), PIMDB_NO_SUCH_SESSION);
  // Closing null is a wrong argument, whereas the functions that use a session answer
  // PIMDB_NO_SUCH_SESSION for null.
  EXPECT_EQ(pimDbCloseSession(nullptr), PIMDB_INVALID_ARGUMENT);
  EXPECT_EQ(pimDbCreateSession(nullptr, DB_READ_WRITE), PIMDB_INVALID_ARGUMENT);
  EXPECT_EQ(pimDbBeginTransaction(session, "Install"), 0);
}

TEST_F(PimDbFunctionsTest, FollowsAProductThatIsMoved) {
  EXPECT_THAT(installStatus(), Pair(0, ZV_STATUS_INSTALLED));
  EXPECT_THAT(installDir(), Pair(0, folder));
  EXPECT_THAT(launchPath(), Pair(0, folder + "/Drawer.app"));

  // Both the name and the parent folder change, so neither part of the stored path helps to find
  // it.
  const std::string moved = machine / "Applications/Art/Drawer 2";
  fs::create_directories(machine / "Applications/Art");
  fs::rename(folder, moved);
  EXPECT_THAT(installStatus(), Pair(0, ZV_STATUS_INSTALLED));
  EXPECT_THAT(installDir(), Pair(0, moved));
  EXPECT_THAT(launchPath(), Pair(0, moved + "/Drawer.app"));

  // In the Trash the product counts as not installed, and its path isn't handed out at all.
  const std::string thrownAway = machine / "Users/eva/.Trash/Drawer 2";
  fs::create_directories(machine / "Users/eva/.Trash");
  fs::rename(moved, thrownAway);
  EXPECT_THAT(installStatus(), Pair(10, ZV_STATUS_NOT_INSTALLED));
  EXPECT_THAT(installDir(), Pair(10, kNothing));
  EXPECT_THAT(launchPath(), Pair(10, kNothing));

  // Nothing was removed from the database meanwhile, so taking the folder out of the Trash is
  // enough.
  fs::rename(thrownAway, folder);
  EXPECT_THAT(installStatus(), Pair(0, ZV_STATUS_INSTALLED));

  // Unlike in the Trash, a deleted folder still gives its stored path, though with status 10, and
  // the launch path is an empty text.
  fs::remove_all(folder);
  EXPECT_THAT(installStatus(), Pair(10, ZV_STATUS_NOT_INSTALLED));
  EXPECT_THAT(installDir(), Pair(10, folder)) << "the stored path";
  EXPECT_THAT(launchPath(), Pair(10, ""));
}

TEST_F(PimDbFunctionsTest, AProductWhoseApplicationIsInTheTrashIsNotInstalled) {
  fs::create_directories(machine / "Volumes/Data/.Trashes/501");
  // Only the application goes to the Trash, here that of another volume; the product's folder
  // stays. That is enough to make the product count as not installed.
  fs::rename(folder + "/Drawer.app", machine / "Volumes/Data/.Trashes/501/Drawer.app");
  EXPECT_THAT(installStatus(), Pair(10, ZV_STATUS_NOT_INSTALLED));
  EXPECT_THAT(installDir(), Pair(10, kNothing));

  // Once the Trash is emptied the application can't be found anywhere, and the folder alone
  // decides.
  fs::remove_all(machine / "Volumes/Data/.Trashes");
  EXPECT_THAT(installStatus(), Pair(0, ZV_STATUS_INSTALLED)) << "its folder is there";
  EXPECT_THAT(versions("DRAW"), Pair(0, "2.0"));
}

// Nothing can follow a folder that wasn't there when its path was stored.
TEST_F(PimDbFunctionsTest, AFolderMayBeRecordedBeforeItExists) {
  // The path leads through a Trash on purpose: it is stored while the folder is missing, so later
  // only its existence counts.
  const std::string later = machine / ".Trash/Later";
  EXPECT_EQ(setInstallDir(later, later + "/Drawer.app"), 0);
  EXPECT_THAT(installStatus(), Pair(10, ZV_STATUS_NOT_INSTALLED));
  EXPECT_THAT(installDir(), Pair(10, later));
  fs::create_directories(later);
  EXPECT_THAT(installStatus(), Pair(0, ZV_STATUS_INSTALLED)) << "a plain path has no Trash";
  EXPECT_THAT(installDir(), Pair(0, later));
  // Only the folder was made, not the application in it, so there is no launch path yet.
  EXPECT_THAT(launchPath(), Pair(10, ""));

  // The AppLaunch entry serves when the recorded application isn't found. It is handed out as
  // stored, with [InstallDir] left in place.
  EXPECT_EQ(pimDbAddProductMetaInfo(session, "DRAW", "2.0", k64, ProductMetaInfoKey::AppLaunch,
                                    "[InstallDir]/Drawer.app", false),
            0);
  EXPECT_THAT(launchPath(), Pair(0, "[InstallDir]/Drawer.app"));
}

TEST_F(PimDbFunctionsTest, WithoutAFolderNothingIsChanged) {
  // The call is refused as a whole, so "/elsewhere" isn't stored as the launch path either.
  // Renaming the folder then shows that both old entries can still be followed.
  EXPECT_EQ(pimDbSetProductInstallDir(session, "DRAW", "2.0", k64, nullptr, "/elsewhere"),
            PIMDB_INVALID_ARGUMENT);
  fs::rename(folder, folder + " 2");
  EXPECT_THAT(installDir(), Pair(0, folder + " 2"));
  EXPECT_THAT(launchPath(), Pair(0, folder + " 2/Drawer.app"));
}

TEST_F(PimDbFunctionsTest, AMissingValueIsAnEmptyText) {
  // The product exists but the package "Core" was never added; both cases give status 10 and an
  // empty text, not a null pointer.
  const auto key = ProductMetaInfoKey::BuildVersion;
  EXPECT_THAT(textFrom(pimDbGetProductMetaInfo, session, "DRAW", "2.0", k64, key), Pair(10, ""));
  EXPECT_THAT(textFrom(pimDbGetProductMetaInfoC, session, "DRAW", "2.0", k64, "Other"),
              Pair(10, ""));
  EXPECT_THAT(textFrom(pimDbGetPackageMetaInfoC, session, "DRAW", "2.0", k64, "Core", "1", "Type"),
              Pair(10, ""));
  EXPECT_THAT(textFrom(pimDbGetPackageMetaInfo, session, "DRAW", "2.0", k64, "Core", "1",
                       PackageMetaInfoKey::Type),
              Pair(10, ""));
}

TEST_F(PimDbFunctionsTest, ListsTheVersionsWhoseFolderIsThere) {
  EXPECT_THAT(versions("EDIT"), Pair(10, kNothing));
  const std::string first = install("EDIT", "1.0");
  install("EDIT", "2.0");
  const std::string third = install("EDIT", "3.0");
  // Only 2.0 is given a language here. Asking for "en" finds its "en_US", while the other versions
  // drop out as soon as a language is asked for.
  EXPECT_EQ(pimDbAddProductMetaInfoC(session, "EDIT", "2.0", k64, "InstallLang", "en_US", true), 0);
  EXPECT_THAT(versions("EDIT"), Pair(0, "1.0,2.0,3.0"));
  EXPECT_THAT(versions("EDIT", "en"), Pair(0, "2.0"));
  EXPECT_THAT(versions("EDIT", "fr_FR"), Pair(10, kNothing));

  // The versions stay recorded; a missing folder alone takes them off the list. When none is left,
  // no text is handed out.
  fs::remove(first);
  EXPECT_THAT(versions("EDIT"), Pair(0, "2.0,3.0"));
  fs::remove(third);
  fs::remove(machine / "Applications/EDIT 2.0");
  EXPECT_THAT(versions("EDIT"), Pair(10, kNothing));
}

// The list that is filtered holds the stored texts as they are.
TEST_F(PimDbFunctionsTest, ReadsTheListOfVersions) {
  // The list is split at commas, and each item has to be a stored version. "1,2" falls into 1 and
  // 2, which aren't stored. With 1\,2 stored as well, the escaped comma keeps that item together,
  // and it reads as 1,2, which is. White space is dropped before an item but not after it, so "
  // \t1" reads as 1, and a backslash before anything but a comma stays.
  const struct {
    std::vector<std::string> stored;
    std::string found;
  } cases[] = {
      {{"1,2"}, kNothing},        // an item each, and neither is a version
      {{"1,2", "1\\,2"}, "1,2"},  // the second item is the first version
      {{" \t1", "1"}, "1,1"},    {{"1 "}, "1 "}, {{"1\\2"}, "1\\2"},
  };
  for (const auto& [stored, found] : cases) {
    for (const std::string& version : stored) install("LIST", version);
    EXPECT_EQ(versions("LIST").second, found);
    // Clears the product for the next case, whose list would otherwise include these versions.
    for (const std::string& version : stored) {
      EXPECT_EQ(pimDbDeleteProduct(session, "LIST", version.c_str(), k64), 0);
    }
  }
}

}  // namespace
