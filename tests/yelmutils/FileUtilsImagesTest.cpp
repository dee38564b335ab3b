#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <unistd.h>

#include <cstring>
#include <fstream>
#include <map>

#include "platform/Folders.h"
#include "platform/Launch.h"
#include "tests/support/LogCapture.h"
#include "tests/support/TemporaryFolder.h"
#include "yelmutils/FileUtils.h"

namespace YELMUtils {
namespace {

using test::LogCapture;
using test::TemporaryFolder;
using testing::ElementsAre;
using testing::IsEmpty;

constexpr char kMountedImages[] = R"(<plist version="1.0"><dict><key>images</key><array>
  <string>no image</string>
  <dict><key>image-path</key><string>/images/other.dmg</string>
    <key>system-entities</key><array>
      <dict><key>mount-point</key><string>/Volumes/Other</string></dict></array></dict>
  <dict><key>image-path</key><string>/images/./app.dmg</string>
    <key>system-entities</key><array>
      <dict><key>dev-entry</key><string>/dev/disk2</string></dict>
      <dict><key>mount-point</key><string>/Volumes/App</string></dict>
      <dict><key>mount-point</key><string>/Volumes/Second</string></dict></array></dict>
  <dict><key>image-path</key><string>/images/bare.dmg</string></dict>
</array></dict></plist>)";

// Stands in for the disk-image tool.
class DiskImages : public testing::Test {
 protected:
  bool mount(const std::string& image) {
    return FileUtils::MountDmgAtPath(image, "/mnt/here", mountPoint, false, mountedHere);
  }

  LogCapture log;
  std::vector<std::vector<std::string>> calls;
  platform::RunResult attached, listed, detached;
  std::string list = kMountedImages;
  std::string mountPoint = "old";
  bool mountedHere = false;

 private:
  using Run = decltype(platform::run);
  platform::RunResult answer(const std::vector<std::string>& arguments, std::string* output) {
    calls.push_back(arguments);
    if (output) *output = list;
    return arguments[0] == "attach" ? attached : arguments[0] == "info" ? listed : detached;
  }

  Run::Replacement tool = platform::run.replaceWith(
      [this](const std::string&, const std::vector<std::string>& arguments,
             const platform::RunOptions& options) { return answer(arguments, options.output); });
};

TEST_F(DiskImages, MountsAnImage) {
  EXPECT_TRUE(mount("/images/app.dmg"));
  EXPECT_EQ(mountPoint, "/mnt/here");
  EXPECT_TRUE(mountedHere);
  EXPECT_THAT(calls, ElementsAre(ElementsAre("attach", "/images/app.dmg", "-noverify",
                                             "-noautoopen", "-nobrowse", "-noautofsck", "-readonly",
                                             "-quiet", "-mountpoint", "/mnt/here")));
  EXPECT_THAT(log.texts(), IsEmpty());
}

TEST_F(DiskImages, FindsAnImageThatIsMountedAlready) {
  attached.exitStatus = 1;
  const struct {
    const char* image;
    const char* mountPoint;
  } cases[] = {
      {"/images/app.dmg", "/Volumes/App"},
      {"/images//other.dmg", "/Volumes/Other"},
      {"/images/bare.dmg", ""},
      {"/images/missing.dmg", ""},
  };
  for (const auto& [image, expected] : cases) {
    mountedHere = true;
    EXPECT_EQ(mount(image), *expected != '\0') << image;
    EXPECT_EQ(mountPoint, expected);
    EXPECT_FALSE(mountedHere);
    EXPECT_THAT(calls.back(), ElementsAre("info", "-plist"));
  }
  for (const char* text : {"", "no list", "<plist><string>images</string></plist>",
                           "<plist><dict><key>images</key><string/></dict></plist>"}) {
    list = text;
    EXPECT_FALSE(mount("/images/app.dmg")) << text;
  }
  EXPECT_TRUE(log.has(50, "NOTE Failed to mount the package dmg. checking if already mounted..."));
}

TEST_F(DiskImages, ReportsWhatTheToolCanNotDo) {
  attached.error = listed.error = ENOENT;
  detached.exitStatus = 16;
  EXPECT_FALSE(mount("/images/app.dmg"));
  EXPECT_EQ(mountPoint, "");
  EXPECT_FALSE(FileUtils::UnmountDmgAtPath("/mnt/here"));
  EXPECT_THAT(log.texts(),
              ElementsAre("NOTE Failed to mount the package dmg. checking if already mounted...",
                          "Error Failed to find the already mounted location ....",
                          "Error Failed to unmount"));
  detached.exitStatus = 0;
  EXPECT_TRUE(FileUtils::UnmountDmgAtPath("/mnt/here"));
  EXPECT_THAT(calls.back(), ElementsAre("detach", "/mnt/here", "-quiet"));
}

TEST(DiskImageTool, LiesBelowThePlatformRoot) {
  const TemporaryFolder folder;
  auto root = platform::root.replaceWith([&] { return folder.path; });
  EXPECT_FALSE(FileUtils::UnmountDmgAtPath("/mnt/here"));
  const std::string tool =
      folder.write("usr/bin/hdiutil", "#!/bin/sh\n[ \"$*\" = 'detach /mnt/here -quiet' ]\n");
  EXPECT_TRUE(FileUtils::SetMode(tool, 0700));
  EXPECT_TRUE(FileUtils::UnmountDmgAtPath("/mnt/here"));
  EXPECT_FALSE(FileUtils::UnmountDmgAtPath("/mnt/there"));
}

// A 32-bit Mach-O library with three commands. The information list stands at the end, on a later
// page than the commands, so that reading past a shortened file's end would end the test.
class LibraryVersion : public testing::Test {
 protected:
  static constexpr std::size_t kCommands = 28;
  static constexpr std::size_t kText = kCommands + 12;
  static constexpr std::size_t kListSection = kText + 56 + 68;
  static constexpr std::size_t kList = 5000;

  LibraryVersion() {
    put(0, {0xFEEDFACE, 7, 3, 6, 3, 12 + 192 + 56, 0});
    put(kCommands, {2, 12, 0});
    put(kText, {1, 56 + 2 * 68});
    put(kText + 48, {2, 0});
    name(kText + 8, "__TEXT");
    name(kText + 56, "__text");
    name(kListSection, "__info_plist");
    put(kListSection + 36, {static_cast<std::uint32_t>(list.size()), kList});
    put(kText + 192, {1, 56});
    bytes.resize(kList);
    bytes += list;
  }

  void put(std::size_t offset, const std::vector<std::uint32_t>& numbers) {
    bytes.resize(std::max(bytes.size(), offset + numbers.size() * 4));
    std::memcpy(bytes.data() + offset, numbers.data(), numbers.size() * 4);
  }
  void name(std::size_t offset, const std::string& text) {
    bytes.resize(std::max(bytes.size(), offset + 16));
    bytes.replace(offset, text.size(), text);
  }
  bool read() {
    return FileUtils::GetDynamicLibraryVersion(folder.write("library", bytes), version);
  }

  const std::string list =
      "<plist><dict><key>CFBundleVersion</key><string>10.2.7</string></dict></plist>";
  const TemporaryFolder folder;
  std::string bytes;
  StringUtils::PackageVersion version = {};
  LogCapture log;
};

TEST_F(LibraryVersion, IsReadFromTheInformationList) {
  EXPECT_TRUE(read());
  EXPECT_EQ(version.major, 10);
  EXPECT_EQ(version.minor, 2);
  EXPECT_EQ(version.patch, 7);
  EXPECT_EQ(log.texts(),
            std::vector{"Version for the dylib " + folder.path + "/library successfully obtained"});
}

TEST_F(LibraryVersion, IsNotFoundInADamagedLibrary) {
  const std::string whole = bytes;
  const struct {
    const char* damage;
    std::map<std::size_t, std::uint32_t> numbers;
  } cases[] = {
      {"64-bit", {{0, 0xFEEDFACF}}},
      {"no commands", {{16, 0}}},
      {"endless commands without size", {{16, 0xFFFFFFFF}, {kCommands + 4, 0}}},
      {"a command shorter than its own head", {{kCommands + 4, 7}}},
      {"a command past the end", {{kText + 4, 0xFFFFFFF0}}},
      {"no sections", {{kText + 48, 0}}},
      {"a segment shorter than its sections", {{kText + 4, 56 + 68}}},
      {"more sections than fit", {{kText + 48, 0xFFFFFFFF}, {kListSection, 0}}},
      {"a list that begins past the end", {{kListSection + 40, 0xFFFFFFFF}}},
      {"a list that ends past the end", {{kListSection + 36, 0xFFFFFFFF}}},
      {"an empty list", {{kListSection + 36, 0}}},
  };
  for (const auto& [damage, numbers] : cases) {
    bytes = whole;
    for (const auto& [offset, number] : numbers) put(offset, {number});
    EXPECT_FALSE(read()) << damage;
    EXPECT_EQ(log.lines().back().level, 50);
    EXPECT_EQ(log.lines().back().text,
              "Error Failed to get the dylib " + folder.path + "/library  version");
  }
}

TEST_F(LibraryVersion, SurvivesEveryAlteredAndEveryShorterFile) {
  const std::string path = folder.write("library", bytes);
  std::fstream file(path, std::ios::in | std::ios::out | std::ios::binary);
  for (std::size_t i = 0; i < kText + 192 + 56; ++i) {
    for (const char value : {'\0', '\x7F', '\xFF', bytes[i]}) {
      file.seekp(static_cast<std::streamoff>(i)).put(value).flush();
      FileUtils::GetDynamicLibraryVersion(path, version);
    }
  }
  EXPECT_TRUE(FileUtils::GetDynamicLibraryVersion(path, version)) << "nothing is altered any more";

  for (std::size_t size = bytes.size(); size-- > 0;) {
    ASSERT_EQ(::truncate(path.c_str(), static_cast<off_t>(size)), 0);
    ASSERT_FALSE(FileUtils::GetDynamicLibraryVersion(path, version)) << size;
  }
  EXPECT_EQ(log.lines().back().text,
            "Error Failed map the dylib " + path + " while getting its version");
}

TEST_F(LibraryVersion, NeedsAFile) {
  EXPECT_FALSE(FileUtils::GetDynamicLibraryVersion("/missing", version));
  EXPECT_THAT(log.texts(),
              ElementsAre("Error Failed open the dylib /missing while getting its version"));
}

}  // namespace
}  // namespace YELMUtils
