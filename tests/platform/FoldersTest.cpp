#include "platform/Folders.h"

#include <gtest/gtest.h>
#include <pwd.h>
#include <sys/stat.h>
#include <unistd.h>

#include "platform/Users.h"
#include "tests/support/Machine.h"
#include "tests/support/Stranger.h"
#include "tests/support/WhenMade.h"

namespace platform {
namespace {

TEST(Folders, TheRootLiesInTheDataHomeUnlessItIsNamed) {
  ::unsetenv("PANEL_PLATFORM_ROOT");
  ::unsetenv("XDG_DATA_HOME");
  ::setenv("HOME", "/home/visitor", 1);
  EXPECT_EQ(root(), "/home/visitor/.local/share/ProductsAppsBL");
  ::unsetenv("HOME");
  EXPECT_EQ(root(), ::getpwuid(::getuid())->pw_dir + std::string("/.local/share/ProductsAppsBL"));
  ::setenv("XDG_DATA_HOME", "data", 1);
  EXPECT_EQ(root(), ::getpwuid(::getuid())->pw_dir + std::string("/.local/share/ProductsAppsBL"));
  ::setenv("XDG_DATA_HOME", "/data", 1);
  EXPECT_EQ(root(), "/data/ProductsAppsBL");
  ::setenv("PANEL_PLATFORM_ROOT", "/machine/", 1);
  EXPECT_EQ(root(), "/machine");
  ::setenv("PANEL_PLATFORM_ROOT", "machine", 1);
  EXPECT_EQ(root(), std::filesystem::current_path() / "machine");
}

TEST(Folders, LocalFoldersAreMadeOnDemand) {
  const test::Machine machine;
  const std::string support = machine / "Library/Application Support";
  EXPECT_EQ(localFolder(LocalFolder::ApplicationSupport, false), support);
  EXPECT_FALSE(std::filesystem::exists(support));
  EXPECT_EQ(localFolder(LocalFolder::ApplicationSupport, true), support);
  EXPECT_TRUE(std::filesystem::is_directory(support));

  machine.write("Users", "a file in the way");
  EXPECT_EQ(localFolder(LocalFolder::SharedData, true), "");
  EXPECT_EQ(localFolder(LocalFolder::Documents, true), "");
}

TEST(Folders, WhatRootMakesForAUserBelongsToThatUser) {
  if (::geteuid() != 0) GTEST_SKIP() << "only root can give folders away";
  const test::Machine machine;
  const User visitor{4711, 4712, "visitor"};
  const std::string documents = homeOf(visitor) + "/Documents";
  EXPECT_EQ(documents, machine / "Users/visitor/Documents");
  ASSERT_TRUE(createFolderFor(visitor, documents));
  for (const std::string& path : {homeOf(visitor), documents}) {
    struct stat attributes;
    ASSERT_EQ(::stat(path.c_str(), &attributes), 0);
    EXPECT_EQ(attributes.st_uid, visitor.id) << path;
    EXPECT_EQ(attributes.st_gid, visitor.group) << path;
  }
}

TEST(Folders, RootMakesAFolderForAUserOnlyWhereHeCould) {
  if (::geteuid() != 0) GTEST_SKIP() << "only root can play two users";
  const test::Machine machine;
  const User visitor{test::kStranger, test::kStranger, "visitor"};
  const std::string own = machine / "own", library = homeOf(visitor) + "/Library";
  std::filesystem::create_directory(own);
  ASSERT_TRUE(createFolderFor(visitor, library));
  // He is as fast as can be: the link is there when the first of two folders is made.
  const test::WhenMade swap(library + "/Velto", [&] { test::linkByStranger(own, library); });
  createFolderFor(visitor, library + "/Velto/YELM");
  EXPECT_FALSE(createFolderFor(visitor, library + "/Velto"));
  EXPECT_TRUE(std::filesystem::is_empty(own));
}

}  // namespace
}  // namespace platform
