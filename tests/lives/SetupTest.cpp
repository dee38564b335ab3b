#include <gmock/gmock.h>

#include "host/setup/Product.h"
#include "tests/support/InstalledProducts.h"
#include "tests/support/Stranger.h"
#include "yelmutils/StringUtils.h"

namespace {

namespace fs = std::filesystem;

constexpr int kUninstallFailed = 135, kAccessDenied = 140;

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
  StringUtils::SplitStrings(versions, list != nullptr ? list : "", ",");
  return versions;
}

TEST(Setup, PutsAPatchInThePlaceOfWhatItPatches) {
  const test::Machine machine;
  const std::pair<const char*, std::vector<std::string>> kInstalls[] = {
      {"1.0", {"1.0"}},        {"1.1", {"1.1"}},           {"1.0", {"1.0"}},
      {"2.0", {"1.0", "2.0"}}, {"3", {"1.0", "2.0", "3"}}, {"3.1", {"1.0", "2.0", "3.1"}},
  };
  for (const auto& [version, installed] : kInstalls) {
    EXPECT_EQ(host::setup::install(requestFor(version)), 0);
    EXPECT_THAT(installedVersions(), testing::UnorderedElementsAreArray(installed)) << version;
  }
}

TEST(Setup, SaysThatAProductIsGoneAlready) {
  constexpr int kAlreadyComplete = 130;
  const test::Machine machine;
  EXPECT_EQ(host::setup::install(requestFor("1.0")), 0);
  EXPECT_EQ(host::setup::uninstall(requestFor("1.0")), 0);
  EXPECT_EQ(host::setup::uninstall(requestFor("1.0")), kAlreadyComplete);
}

TEST(Setup, RemovesOnlyWhatItInstalled) {
  const test::Machine machine;
  const std::string chosen = machine / "Chosen";
  for (const std::string note : {"note", "DRAW 1.0/note"}) {
    const std::string kept = machine.write("Chosen/" + note, "the user's");
    ASSERT_EQ(host::setup::install(requestFor("1.0", chosen)), 0);
    ASSERT_TRUE(fs::exists(chosen + "/DRAW 1.0/DRAW.app"));
    EXPECT_EQ(host::setup::uninstall(requestFor("1.0")), 0);
    EXPECT_FALSE(fs::exists(chosen + "/DRAW 1.0/DRAW.app"));
    EXPECT_EQ(fs::exists(chosen + "/DRAW 1.0"), note != "note");
    EXPECT_EQ(test::contentOf(kept), "the user's");
  }

  // Another program has recorded it, and its folder has nothing of ours.
  const std::string folder = test::installProduct(machine, "DRAW", "1.0");
  EXPECT_EQ(host::setup::uninstall(requestFor("1.0")), 0);
  EXPECT_TRUE(fs::exists(folder));
}

// For whom this process works with root's rights.
class ServedUser {
 public:
  explicit ServedUser(uid_t id) { ::setenv("SUDO_UID", std::to_string(id).c_str(), 1); }
  ~ServedUser() { ::unsetenv("SUDO_UID"); }
};

TEST(Setup, RootHasAUsersRightsBelowHisPlatformRoot) {
  if (::geteuid() != 0) GTEST_SKIP() << "only root can play two users";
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
    test::linkByStranger(own.path, machine / "Applications");
    EXPECT_EQ(host::setup::install(requestFor("1.0")), kAccessDenied);
    EXPECT_TRUE(fs::is_empty(own.path));
  }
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

  test::giveToStranger(machine.path);
  EXPECT_EQ(host::setup::install(requestFor("2.0")), kAccessDenied);
  EXPECT_EQ(host::setup::uninstall(requestFor("1.0")), kUninstallFailed);
  EXPECT_TRUE(fs::is_empty(home));
}

}  // namespace
