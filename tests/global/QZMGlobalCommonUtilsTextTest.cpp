#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "global/QZMGlobalCommonUtils.h"
#include "global/SystemUtilities.h"
#include "tests/support/LogCapture.h"

namespace velto::ProductsPanel {
namespace {

using testing::ElementsAre;
using Utils = QZMGlobalCommonUtils;

TEST(QZMGlobalCommonUtilsText, KnowsThePlatformsOfThisSystem) {
  const struct {
    const char* platform;
    bool is64Bit;
    bool isApplicable;
  } cases[] = {
      {"osx10-64", true, true}, {"OSX10-64", false, false}, {"osx10", false, true},
      {"Osx", false, true},     {"osx10-32", true, false},  {"win64", true, false},
      {"", true, false},
  };
  for (const auto& [platform, is64Bit, isApplicable] : cases) {
    const test::LogCapture log;
    SystemUtilities system;
    system.is64Bit = is64Bit;
    EXPECT_EQ(Utils::isPlatformApplicable(platform, system), isApplicable) << platform;
    EXPECT_NE(log.has(40, std::string("platform: ") + platform + " is not valid on this OS."),
              isApplicable)
        << platform;
  }
}

TEST(QZMGlobalCommonUtilsText, TakesTheFileNameOfAnAddress) {
  EXPECT_EQ(Utils::getDownloadFileNameFromURL("https://a.test/b/c.xml?d=1"), "c.xml?d=1");
  EXPECT_EQ(Utils::getDownloadFileNameFromURL("a/"), "");
  EXPECT_EQ(Utils::getDownloadFileNameFromURL("c.xml"), "");
}

TEST(QZMGlobalCommonUtilsText, FindsTheBundleInAPath) {
  const struct {
    const char* path;
    const char* bundle;
  } cases[] = {
      {"/Applications/Foo.app/Contents/MacOS/Foo", "/Applications/Foo.app"},
      {"/Applications/Foo.app", "/Applications/Foo.app"},
      {"/A.app/B.app/C", "/A.app"},
      {"/Applications/Foo.apple/x", ""},
      {"/Foo.apple/Bar.app/x", ""},
      {"/Applications/Foo", ""},
      {"", ""},
  };
  for (const auto& [path, bundle] : cases) {
    EXPECT_EQ(GlobalCommonUtils::getDotAppPathFromPath(path), bundle) << path;
  }
}

TEST(QZMGlobalCommonUtilsText, SplitsAtTheWholeDelimiterAndKeepsEmptyPieces) {
  EXPECT_THAT(Utils::splitString("a#@#b#c@d", "#@#"), ElementsAre("a", "b#c@d"));
  EXPECT_THAT(Utils::splitString(",a,,b,", ","), ElementsAre("", "a", "", "b", ""));
  EXPECT_THAT(Utils::splitString("a,b", ""), ElementsAre("a,b"));
  EXPECT_THAT(Utils::splitString("", ","), ElementsAre(""));
}

TEST(QZMGlobalCommonUtilsText, ComparesVersionsNumberByNumber) {
  const struct {
    const char* a;
    const char* b;
    int order;
  } cases[] = {
      {"2.0", "2.0", 0},  {"1.0", "1.0.0", -1}, {"3.0", "3", 1},
      {"10.1", "9.9", 1}, {"2.x", "2.0", 0},    {"1.2.3", "1.3", -1},
      {"", "0", 0},       {"", "0.1", -1},      {"1.2b", "1.2", 0},
  };
  for (const auto& [a, b, order] : cases) {
    EXPECT_EQ(Utils::CompareUpdateNumericalVersion(a, b), order) << a << " " << b;
    EXPECT_EQ(Utils::CompareUpdateNumericalVersion(b, a), -order) << b << " " << a;
  }
}

TEST(QZMGlobalCommonUtilsText, FillsTheFirstPlaceholder) {
  std::string text = "{0} of {0}";
  EXPECT_TRUE(Utils::getModifiedLocString(text, "{0}", "{0}1"));
  EXPECT_EQ(text, "{0}1 of {0}");
  EXPECT_FALSE(Utils::getModifiedLocString(text, "{1}", "x"));
  EXPECT_TRUE(Utils::getModifiedLocString(text, "", "x"));
  EXPECT_EQ(text, "{0}1 of {0}");
}

// The digests come from sha1sum.
TEST(QZMGlobalCommonUtilsText, HashesTheBytesOfAText) {
  EXPECT_EQ(Utils::getSHA1Hash("abc"), "A9993E364706816ABA3E25717850C26C9CD0D89D");
  EXPECT_EQ(Utils::getSHA1Hash("\u00e9"), "BF15BE717AC1B080B4F1C456692825891FF5073D");
  EXPECT_EQ(Utils::getSHA1Hash(""), "DA39A3EE5E6B4B0D3255BFEF95601890AFD80709");
}

}  // namespace
}  // namespace velto::ProductsPanel
