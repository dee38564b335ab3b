/*
 * Pins the edge cases of the text helpers with tables and literal results: bundle paths,
 * splitting, placeholders and SHA-1 digests.
 */
#include "global/TextUtilities.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace velto::ProductsPanel {
namespace {

using testing::ElementsAre;
namespace Utils = QZMGlobalCommonUtils;

TEST(TextUtilities, FindsTheBundleInAPath) {
  // The bundle is the outermost one, and .app has to end a path component. The search doesn't go
  // on after a false match: /Foo.apple/Bar.app/x gives nothing.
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

TEST(TextUtilities, SplitsAtTheWholeDelimiterAndKeepsEmptyPieces) {
  EXPECT_THAT(Utils::splitString("a#@#b#c@d", "#@#"), ElementsAre("a", "b#c@d"));
  // Four delimiters give five pieces, with empty ones at both ends.
  EXPECT_THAT(Utils::splitString(",a,,b,", ","), ElementsAre("", "a", "", "b", ""));
  EXPECT_THAT(Utils::splitString("a,b", ""), ElementsAre("a,b"));
  EXPECT_THAT(Utils::splitString("", ","), ElementsAre(""));
}

TEST(TextUtilities, FillsTheFirstPlaceholder) {
  std::string text = "{0} of {0}";
  // The new text contains the placeholder itself, so a replacement that started over would never
  // end.
  EXPECT_TRUE(Utils::getModifiedLocString(text, "{0}", "{0}1"));
  EXPECT_EQ(text, "{0}1 of {0}");
  EXPECT_FALSE(Utils::getModifiedLocString(text, "{1}", "x"));
  // An empty placeholder counts as success and leaves the text alone.
  EXPECT_TRUE(Utils::getModifiedLocString(text, "", "x"));
  EXPECT_EQ(text, "{0}1 of {0}");
}

// The digests come from sha1sum.
TEST(TextUtilities, HashesTheBytesOfAText) {
  EXPECT_EQ(Utils::getSHA1Hash("abc"), "A9993E364706816ABA3E25717850C26C9CD0D89D");
  // One character, but two bytes in UTF-8.
  EXPECT_EQ(Utils::getSHA1Hash("\u00e9"), "BF15BE717AC1B080B4F1C456692825891FF5073D");
  EXPECT_EQ(Utils::getSHA1Hash(""), "DA39A3EE5E6B4B0D3255BFEF95601890AFD80709");
}

}  // namespace
}  // namespace velto::ProductsPanel
