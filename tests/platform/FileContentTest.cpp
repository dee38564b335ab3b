/*
 * Checks reading, replacing and copying whole files, above all what remains when something goes
 * wrong. Results are error numbers, with 0 for success, and a failure has to leave the old file,
 * the caller's text and the folder's entries as they were. Many tests therefore count the entries
 * afterwards, which would show a temporary file left behind. The link function is defined here in
 * place of the system's, so that a test can play a disk without hard links. Tests with two users
 * or hidden system folders need root and are skipped otherwise.
 */
#include "platform/FileContent.h"

#include <fcntl.h>
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <sched.h>
#include <sys/mount.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cerrno>
#include <filesystem>
#include <thread>

#include "tests/support/FileSizeLimit.h"
#include "tests/support/Stranger.h"
#include "tests/support/TemporaryFolder.h"

namespace {

// A memory card, as cameras have them, has none.
bool diskHasLinks = true;

}  // namespace

// In the place of the system library's.
int link(const char* from, const char* to) noexcept {
  // Goes through linkat, because a call of link would end up in this function again.
  if (diskHasLinks) return ::linkat(AT_FDCWD, from, AT_FDCWD, to, 0);
  errno = EPERM;
  return -1;
}

namespace platform {
namespace {

using test::contentOf;
using test::FileSizeLimit;
using test::TemporaryFolder;

// Counts hidden names too, so that a forgotten temporary file shows whatever it is called.
long entriesIn(const std::string& folder) {
  return std::distance(std::filesystem::directory_iterator(folder), {});
}

// Gives 0 for a file that cannot be looked at. The mask keeps the set-user-id bit as well as the
// usual rights.
mode_t modeOf(const std::string& path) {
  struct stat attributes = {};
  ::stat(path.c_str(), &attributes);
  return attributes.st_mode & 07777;
}

TEST(FileContent, ReadsAFileOrItsBeginning) {
  const TemporaryFolder folder;
  // The length is given because the text has a zero byte, at which it would otherwise end after
  // "a".
  const std::string text("a\0b\r\n\xFF", 6);
  const std::string file = folder.write("file", text);
  // The limits lie around the length of 6: 5 cuts off the last byte, 6 and 7 give all. A limit of
  // 0 means nothing, not everything.
  for (const std::size_t limit : {0, 1, 5, 6, 7, 1000}) {
    std::string content = "old";
    EXPECT_EQ(readFile(file, content, limit), 0);
    EXPECT_EQ(content, text.substr(0, limit));
  }
  std::string content = "old";
  EXPECT_EQ(readFile(folder / "missing", content), ENOENT);
  EXPECT_EQ(readFile(folder.path, content), EISDIR);
  EXPECT_EQ(content, "old");
  EXPECT_EQ(readFile("/proc/self/status", content), 0) << "a file that announces no size";
  EXPECT_THAT(content, testing::HasSubstr("\nPid:"));
}

// Others may have put there what they like.
TEST(FileContent, ReadsOnlyOrdinaryFilesOfASensibleSize) {
  const TemporaryFolder folder;
  // Opening a pipe normally waits for a writer, so a reader that doesn't look out would hang here.
  ASSERT_EQ(::mkfifo((folder / "pipe").c_str(), 0666), 0);
  std::filesystem::create_symlink("/dev/zero", folder / "endless");
  // A file of 2^40 bytes that is nearly all hole, so it takes hardly any space. Only its size can
  // make the read fail, and with a limit of 1 its beginning can still be read.
  std::filesystem::resize_file(folder.write("huge", "x"), std::uintmax_t{1} << 40);
  std::string content = "old";
  EXPECT_EQ(readFile(folder / "pipe", content), EINVAL);
  EXPECT_EQ(readFile(folder / "endless", content), EINVAL);
  EXPECT_EQ(readFile(folder / "huge", content), EFBIG);
  EXPECT_EQ(content, "old");
  EXPECT_EQ(readFile(folder / "huge", content, 1), 0);
  EXPECT_EQ(content, "x");
}

TEST(FileContent, ReplacesAFileUnderAnyName) {
  const TemporaryFolder folder;
  // 255 bytes is the longest name that common Linux file systems take, so a temporary name made by
  // adding to it would be refused.
  const std::string file = folder / std::string(255, 'n');
  // The short text follows the long one, so remains of the old content would show.
  for (const std::string& content : {std::string(), std::string(200000, 'x'), std::string("new")}) {
    EXPECT_EQ(replaceFile(file, content), 0);
    EXPECT_EQ(contentOf(file), content);
  }
  EXPECT_TRUE(modeOf(file) & S_IRGRP) << "other programs read these files";
  EXPECT_EQ(replaceFile(folder / "missing/file", ""), ENOENT);
  EXPECT_EQ(entriesIn(folder.path), 1);
}

TEST(FileContent, AWriteCutShortLeavesTheOldFile) {
  const TemporaryFolder folder;
  const std::string big = folder.write("big", std::string(100000, 'x'));
  const std::string file = folder.write("file", "old");
  {
    // Lies below the 100000 bytes to be written, so that the write breaks off after it has begun
    // and not at the start.
    const FileSizeLimit limit(70000);
    EXPECT_EQ(replaceFile(file, std::string(100000, 'x')), EFBIG);
    EXPECT_EQ(copyFile(big, file), EFBIG);
  }
  EXPECT_EQ(contentOf(file), "old");
  EXPECT_EQ(entriesIn(folder.path), 2);
}

TEST(FileContent, ACopyCanKeepWhatStandsThere) {
  // The round with links comes last, so the flag is true again for the tests that follow.
  for (const bool hasLinks : {false, true}) {
    SCOPED_TRACE(hasLinks);
    diskHasLinks = hasLinks;
    const TemporaryFolder folder;
    const std::string file = folder.write("file", "new"), copy = folder / "copy";
    const auto write = [&](int, const std::string& name) { return copyFile(file, name); };
    // Makes the other file while the new content is being written, when a check made beforehand
    // would already have passed. Whether the name is free has to be decided at the very end.
    const auto writeLate = [&](int, const std::string& name) {
      folder.write("copy", "old");
      return copyFile(file, name);
    };
    EXPECT_EQ(replaceFileWith(copy, {0666}, writeLate, Existing::Keep), EEXIST);
    EXPECT_EQ(contentOf(copy), "old");
    std::filesystem::remove(copy);
    EXPECT_EQ(replaceFileWith(copy, {0666}, write, Existing::Keep), 0);
    EXPECT_EQ(contentOf(copy), "new");
    EXPECT_EQ(entriesIn(folder.path), 2);
  }
}

TEST(FileContent, ReadersNeverMeetAHalfWrittenFile) {
  const TemporaryFolder folder;
  const std::string file = folder.write("file", std::string(100000, '0'));
  std::thread writer([&] {
    for (int i = 1; i < 200; ++i) {
      // Each version repeats a single digit, such as '3' for 13, so a mixture of two versions or a
      // short read differs from what the reader expects.
      EXPECT_EQ(replaceFile(file, std::string(100000, static_cast<char>('0' + i % 10))), 0);
    }
  });
  for (int i = 0; i < 200; ++i) {
    std::string content;
    ASSERT_EQ(readFile(file, content), 0);
    ASSERT_EQ(content, std::string(100000, content[0]));
  }
  writer.join();
}

TEST(FileContent, ACopyKeepsTheAccessModeButLendsNoRights) {
  const TemporaryFolder folder;
  const std::string file = folder.write("file", "text");
  // The set-user-id bit is lost: 04700 becomes 0700. Each round also replaces the copy of the last
  // one, even that with mode 0500, which has no write permission.
  for (const auto& [mode, copied] : {std::pair{0600, 0600}, {0500, 0500}, {04700, 0700}}) {
    ASSERT_EQ(::chmod(file.c_str(), static_cast<mode_t>(mode)), 0);
    EXPECT_EQ(copyFile(file, folder / "copy"), 0);
    EXPECT_EQ(modeOf(folder / "copy"), static_cast<mode_t>(copied));
    EXPECT_EQ(contentOf(folder / "copy"), "text");
  }
}

// The copy may lie in a folder of his.
TEST(FileContent, RootCopiesNothingThatTheFoldersOwnerCannotRead) {
  if (::geteuid() != 0) GTEST_SKIP() << "only root can play two users";
  const TemporaryFolder folder;
  ASSERT_EQ(::chmod(folder.path.c_str(), 0755), 0);
  const std::string secret = folder.write("secret", "root's"), own = folder.write("his/own", "his");
  ASSERT_EQ(::chmod(secret.c_str(), 0600), 0);
  test::giveToStranger(folder / "his");
  // The link lies in the stranger's folder but leads to a file that only root can read. Root must
  // not read it on his behalf, while his own file may be copied.
  test::linkByStranger(secret, folder / "his/link");
  EXPECT_NE(copyFile(folder / "his/link", folder / "copy"), 0);
  EXPECT_FALSE(std::filesystem::exists(folder / "copy"));
  EXPECT_EQ(copyFile(own, folder / "copy"), 0);
}

// As in a container or early at the start of the machine.
TEST(FileContent, IsReadWithoutTheSystemsListOfProcesses) {
  if (::geteuid() != 0) GTEST_SKIP() << "only root can hide it";
  // Differs from 0 and from the error numbers that copyFile can return through the exit status.
  constexpr int kNotHidden = 255;
  const TemporaryFolder folder;
  const std::string file = folder.write("file", "text");
  // A process of its own, so that the hidden /proc does not affect the other tests.
  const pid_t reader = ::fork();
  if (reader == 0) {
    // The mounts are made private first; otherwise the empty /proc could spread to the rest of the
    // machine.
    const bool isHidden = ::unshare(CLONE_NEWNS) == 0 &&
                          ::mount("", "/", "", MS_REC | MS_PRIVATE, nullptr) == 0 &&
                          ::mount("tmpfs", "/proc", "tmpfs", 0, nullptr) == 0;
    ::_exit(isHidden ? copyFile(file, folder / "copy") : kNotHidden);
  }
  int status = 0;
  ASSERT_EQ(::waitpid(reader, &status, 0), reader);
  if (WEXITSTATUS(status) == kNotHidden) GTEST_SKIP() << "this machine doesn't let root hide it";
  EXPECT_EQ(WEXITSTATUS(status), 0);
  EXPECT_EQ(contentOf(folder / "copy"), "text");
}

}  // namespace
}  // namespace platform
