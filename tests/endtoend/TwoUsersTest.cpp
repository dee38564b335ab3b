#include <sys/prctl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <filesystem>

#include "tests/endtoend/UsedPanel.h"

namespace {

namespace fs = std::filesystem;

constexpr char kBeta[] = "BBBB_1.0";

uid_t ownerOf(const std::string& path) {
  struct stat attributes;
  return ::stat(path.c_str(), &attributes) == 0 ? attributes.st_uid : -1;
}

// The process runs as an ordinary user, and can become root again.
class OrdinaryUser {
 protected:
  OrdinaryUser() {
    if (isRoot) isRoot = ::setresgid(id, id, 0) == 0 && ::setresuid(id, id, 0) == 0;
  }
  ~OrdinaryUser() { becomeRoot(); }

  void becomeRoot() {
    if (!isRoot || ::getuid() == 0) return;
    EXPECT_EQ(::setresuid(0, 0, 0), 0);
    EXPECT_EQ(::setresgid(0, 0, 0), 0);
    ::prctl(PR_SET_DUMPABLE, 1);  // which the system took away, and the leak check needs
  }

  bool isRoot = ::geteuid() == 0;
  // The owner of the project's files, since he can read its samples.
  const uid_t id =
      ownerOf(host::hostFile("samples")) != 0 ? ownerOf(host::hostFile("samples")) : 1234;
};

// The panel runs as one user, and "Setup" as root. The machine's folders belong to root if the
// parameter is true, otherwise to the user.
class TwoUsers : protected OrdinaryUser,
                 public test::UsedPanel,
                 public testing::WithParamInterface<bool> {
 protected:
  void SetUp() override {
    if (!isRoot) GTEST_SKIP() << "only root can play two users";
    if (desktop.state.catalogue.text().empty())
      GTEST_SKIP() << "another user can't read this project";
    if (isRootsMachine) giveMachineToRoot();
    UsedPanel::SetUp();
  }
  void TearDown() override {
    UsedPanel::TearDown();
    becomeRoot();  // and remove all that is left
  }

  // Gives the machine's folders to root, but for the user's home and the client's folder.
  void giveMachineToRoot() {
    for (const char* folder : {"Users", "Client"}) fs::create_directory(machine / folder);
    ASSERT_EQ(::seteuid(0), 0);
    for (const char* folder : {"Applications", "Library/Application Support"}) {
      fs::create_directories(machine / folder);
    }
    ASSERT_EQ(::chown(machine.path.c_str(), 0, 0), 0);
    ASSERT_EQ(::seteuid(id), 0);
  }

  const bool isRootsMachine = GetParam();
};

TEST_P(TwoUsers, InstallUpdateAndRemove) {
  install(kBeta);
  const std::string folder = machine / "Applications/BBBB 1.0";
  EXPECT_EQ(ownerOf(folder), isRootsMachine ? 0 : id);
  EXPECT_EQ(ownerOf(machine / "Client"), id);

  updateToNewBuild(kBeta);
  click(kBeta, "Uninstall");
  ASSERT_EQ(waitForDialog(), "UninstallPreferences") << story();
  host::answerDialog(desktop, "primary");
  ASSERT_TRUE(waitForMode(kBeta, "install")) << story();
  ASSERT_TRUE(waitForRest());
  EXPECT_FALSE(fs::exists(folder));
  EXPECT_THAT(announcements(),
              testing::ElementsAre("Install BBBB", "Update BBBB", "Uninstall BBBB"));
}
INSTANTIATE_TEST_SUITE_P(, TwoUsers, testing::Bool(), testing::PrintToStringParamName());

// All users may write into the machine's folder, but its folder for applications belongs to root.
// Everything else belongs to the user who opens the panel first.
class SharedMachine : public TwoUsers {
 protected:
  void SetUp() override {
    if (isRoot) {
      ASSERT_EQ(::seteuid(0), 0);
      fs::create_directory(machine / "Applications");
      ASSERT_EQ(::chown(machine.path.c_str(), 0, 0), 0);
      fs::permissions(machine.path, fs::perms(01777));
      ASSERT_EQ(::seteuid(id), 0);
    }
    TwoUsers::SetUp();
  }
};

TEST_P(SharedMachine, RootInstallsAmongItsOwnApplications) {
  install(kBeta);
  EXPECT_EQ(ownerOf(machine / "Applications/BBBB 1.0"), 0U);
  EXPECT_EQ(ownerOf(machine / "Library/Application Support/Velto/caps/zvpim.db"), id);
  click(kBeta, "Uninstall");
  ASSERT_EQ(waitForDialog(), "UninstallPreferences") << story();
  host::answerDialog(desktop, "primary");
  ASSERT_TRUE(waitForMode(kBeta, "install")) << story();
  ASSERT_TRUE(waitForRest());
  EXPECT_TRUE(fs::is_empty(machine / "Applications"));
}
INSTANTIATE_TEST_SUITE_P(, SharedMachine, testing::Values(false),
                         testing::PrintToStringParamName());

}  // namespace
