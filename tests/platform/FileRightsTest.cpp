/*
 * Checks what root may do in folders that belong to another user, who can swap names and links
 * there at any time. The tests set up folders of root and of a stranger, let him place links, and
 * then call functions such as setMode, replaceFile and createFolder. What counts is less the
 * returned error than the state afterwards: the mode, owner and content of root's files have to be
 * unchanged. Where something is allowed in the stranger's folder, the result must belong to him.
 * Nearly all of this needs root, so most tests are skipped for other users.
 */
#include "platform/FileRights.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <sys/mount.h>

#include <thread>

#include "platform/FileContent.h"
#include "platform/Folders.h"
#include "tests/support/Machine.h"
#include "tests/support/Patience.h"
#include "tests/support/Stranger.h"

namespace platform {
namespace {

namespace fs = std::filesystem;

using test::attributesOf;
using test::kStranger;

TEST(FileRights, RootDoesInAStrangersFolderOnlyWhatHeCould) {
  if (::geteuid() != 0) GTEST_SKIP() << "only root can play two users";
  const test::Machine machine;
  const std::string own = machine / "own", shared = machine / "shared", his = machine / "his";
  for (const std::string& folder : {own, shared, his}) fs::create_directory(folder);
  for (const std::string& folder : {shared, his}) test::giveToStranger(folder);
  // One link leads to root's folder and must not work for root, as the stranger could not write
  // there himself. The other leads to his own folder, where he could.
  test::linkByStranger(own, shared + "/link");
  test::linkByStranger(his, shared + "/home");
  // Root's own link, but what it leads through is his.
  fs::create_symlink(shared + "/link", machine / "detour");

  for (const std::string& folder : {shared + "/link", machine / "detour"}) {
    EXPECT_NE(replaceFile(folder + "/file", ""), 0) << folder;
    EXPECT_NE(createFolder(folder + "/new/folder"), 0) << folder;
    // The dot at the end makes the path go through the link to the folder itself.
    EXPECT_NE(setMode(folder + "/.", 0777), 0) << folder;
  }
  // Creating "new/folder" must not stop halfway either and leave "new" behind.
  EXPECT_TRUE(fs::is_empty(own));
  EXPECT_EQ(attributesOf(own).st_mode & 0777, 0755U);

  EXPECT_EQ(createFolder(shared + "/home/new"), 0);
  EXPECT_EQ(replaceFile(shared + "/home/new/file", ""), 0);
  EXPECT_EQ(attributesOf(his + "/new").st_uid, kStranger);
  EXPECT_EQ(attributesOf(his + "/new/file").st_uid, kStranger);
  // The stranger's rights last only as long as each call; afterwards root writes as itself.
  EXPECT_EQ(replaceFile(own + "/file", ""), 0) << "root again";
  EXPECT_EQ(attributesOf(own + "/file").st_uid, 0U);
}

// Whatever root has put there, nobody else could change.
TEST(FileRights, RootKeepsItsOwnInAUsersFolder) {
  if (::geteuid() != 0) GTEST_SKIP() << "only root can play two users";
  const test::Machine machine;
  const std::string his = machine / "his", own = his + "/own", other = machine / "other";
  for (const std::string& folder : {his, own, other}) fs::create_directory(folder);
  test::giveToStranger(his);
  const std::string file = machine.write("his/file", ""), secret = machine.write("other/file", "");
  for (const std::string& path : {file, secret}) ASSERT_EQ(::chmod(path.c_str(), 0600), 0);
  // The file is root's, but the folder is not, so the name may be a link to any other file of
  // root. In root's own folder one level down, writing is allowed.
  EXPECT_NE(setMode(file, 0644), 0) << "he may have given it this name";
  EXPECT_EQ(attributesOf(file).st_mode & 0777, 0600U);
  EXPECT_EQ(replaceFile(own + "/new", ""), 0);
  EXPECT_EQ(createFolder(own + "/folder"), 0);
  EXPECT_EQ(attributesOf(own + "/folder").st_uid, 0U);

  // He can move root's folder, and put a link in its place.
  const FileEntry entry(own + "/late");
  // The entry was made before this move. Its path must still lead to the folder that it was made
  // for, now called "moved", and not to what has taken the old name.
  fs::rename(own, his + "/moved");
  test::linkByStranger(other, own);
  EXPECT_EQ(::mkdir(entry.path().c_str(), 0755), 0);
  EXPECT_TRUE(fs::exists(his + "/moved/late"));
  EXPECT_FALSE(fs::exists(other + "/late"));
  // The name now leads through the stranger's link to other/file, whose mode must stay 0600.
  EXPECT_NE(setMode(own + "/file", 0644), 0);
  EXPECT_EQ(attributesOf(secret).st_mode & 0777, 0600U);
}

// He may link to another's file, and put his own in its place while root looks at it.
TEST(FileRightsLong, RootChangesNoFileThatIsNamedInAUsersFolderForAMoment) {
  if (::geteuid() != 0) GTEST_SKIP() << "only root can play two users";
  const test::Machine machine;
  const std::string secret = machine.write("secret", ""), his = machine / "his";
  const std::string name = his + "/name", other = his + "/other";
  ASSERT_EQ(::chmod(secret.c_str(), 0600), 0);
  fs::create_directory(his);
  test::giveToStranger(his);
  // Keeps changing what the name stands for: first the secret file, then an ordinary one, then
  // nothing. A check and a change that both go by name could meet different files.
  std::jthread stranger([&](const std::stop_token& end) {
    while (!end.stop_requested()) {
      ::link(secret.c_str(), name.c_str());
      ::close(::open(other.c_str(), O_CREAT | O_WRONLY, 0600));
      ::rename(other.c_str(), name.c_str());
      ::unlink(name.c_str());
    }
  });
  for (int i = 0; i < 3000 * test::patience(); ++i) {
    // The result is not looked at, because it depends on what the name stands for at that moment.
    // Only the mode of the secret counts.
    setMode(name, 0644);
    ASSERT_EQ(attributesOf(secret).st_mode & 0777, 0600U) << i;
  }
}

// It may be any folder of the system, and his link leads there too.
TEST(FileRights, RootChangesNothingThatIsMountedInAUsersFolder) {
  const test::Machine machine;
  const std::string his = machine / "his", mounted = his + "/mounted", own = machine / "own";
  for (const std::string& folder : {mounted, own + "/folder"}) fs::create_directories(folder);
  const std::string secret = machine.write("own/secret", "");
  ASSERT_EQ(::chmod(secret.c_str(), 0600), 0);
  // Makes root's folder appear a second time inside the stranger's, without any link that could be
  // noticed by its type.
  if (::mount(own.c_str(), mounted.c_str(), nullptr, MS_BIND, nullptr) != 0) {
    GTEST_SKIP() << "only root can mount a folder";
  }
  test::giveToStranger(his);
  test::linkByStranger(mounted, his + "/link");
  EXPECT_NE(setMode(his + "/link/secret", 0644), 0);
  EXPECT_NE(setMode(his + "/link/folder", 0777), 0);
  EXPECT_NE(setMode(mounted, 0777), 0);
  EXPECT_NE(replaceFile(his + "/link/new", ""), 0);
  // Has to come before the temporary folder is removed, as the mounted name leads to the same
  // files as "own". The checks above don't end the test when they fail, so this line is still
  // reached.
  EXPECT_EQ(::umount2(mounted.c_str(), MNT_DETACH), 0);

  EXPECT_EQ(attributesOf(secret).st_mode & 0777, 0600U);
  for (const std::string& folder : {own, own + "/folder"}) {
    EXPECT_EQ(attributesOf(folder).st_mode & 0777, 0755U) << folder;
  }
  EXPECT_FALSE(fs::exists(own + "/new"));
}

// In a folder like /tmp, what is missing may be a stranger's link a moment later.
TEST(FileRights, RootMakesNothingInWhatEverybodyCouldMake) {
  if (::geteuid() != 0) GTEST_SKIP() << "only root can play two users";
  const test::Machine machine;
  const std::string own = machine / "own", shared = machine / "shared";
  for (const std::string& folder : {own, shared}) fs::create_directory(folder);
  // Everybody may make entries here, but only remove their own, as in /tmp.
  fs::permissions(shared, fs::perms(01777));
  {
    // The object is made while "new" is missing, and the link appears only afterwards. As long as
    // it lives, making a folder through that link has to fail; the block ends it before the result
    // is checked.
    const FileRights rights(shared + "/new/file");
    fs::create_symlink(own, shared + "/new");
    EXPECT_EQ(::mkdir((shared + "/new/file").c_str(), 0777), -1);
  }
  EXPECT_TRUE(fs::is_empty(own));
}

TEST(FileRights, AreNotSetWhereAnotherNameLeads) {
  const test::TemporaryFolder folder;
  const std::string secret = folder.write("secret", ""), file = folder.write("file", "");
  ASSERT_EQ(::chmod(secret.c_str(), 0600), 0);
  fs::create_symlink(secret, folder / "link");
  // A second name for the same file can't be told from the first, so a file with more than one
  // name is refused as well.
  fs::create_hard_link(secret, folder / "name");
  EXPECT_NE(setMode(folder / "link", 0644), 0);
  EXPECT_NE(setMode(folder / "name", 0644), 0);
  EXPECT_EQ(attributesOf(secret).st_mode & 0777, 0600U);

  // Going from 0640 to 0604 takes one right away and adds another, so the mode has to be set
  // exactly and not just widened.
  for (const mode_t mode : {0640, 0604}) {
    EXPECT_EQ(setMode(file, mode), 0);
    EXPECT_EQ(attributesOf(file).st_mode & 0777, mode);
  }
}

TEST(FileRights, RootRenewsThoseOfWhatOnlyItCanHavePutThere) {
  if (::geteuid() != 0) GTEST_SKIP() << "only root can play two users";
  constexpr gid_t kGroup = 80;
  const test::Machine machine;
  const std::string file = machine.write("own/file", ""), his = machine.write("his/file", "");
  const std::string given = machine.write("own/given", ""),
                    linked = machine.write("own/linked", "");
  const std::string moved = machine.write("shared/moved", ""),
                    ours = machine.write("shared/ours", "");
  test::giveToStranger(machine / "his");
  test::giveToStranger(given);
  fs::create_hard_link(linked, machine / "shared/link");
  fs::permissions(machine / "shared", fs::perms(01777));
  // The group is all that sets "ours" apart from "moved". In a folder where everybody can make
  // entries, it decides whether the access is renewed.
  ASSERT_EQ(::chown(ours.c_str(), 0, kGroup), 0);
  // Refused are the file in the stranger's folder, the one he owns, the one with a second name,
  // and the one in the shared folder without the group.
  for (const auto& [path, isRenewed] : {std::pair(file, true),
                                        {ours, true},
                                        {his, false},
                                        {given, false},
                                        {linked, false},
                                        {moved, false}}) {
    // All start from the same mode, so 0644 afterwards can only come from the renewal.
    ASSERT_EQ(::chmod(path.c_str(), 0600), 0);
    renewAccess(path, {0644, Mask::Ignored, 0, kGroup});
    EXPECT_EQ(attributesOf(path).st_mode & 0777, isRenewed ? 0644U : 0600U) << path;
    EXPECT_EQ(attributesOf(path).st_gid == kGroup, isRenewed) << path;
  }
}

}  // namespace
}  // namespace platform
