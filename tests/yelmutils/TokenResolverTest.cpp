/*
 * Checks how names in brackets within a path are replaced by folders. The fixture supplies a root
 * folder under which the expected folders lie, and a resolver for square brackets. Values may
 * contain tokens themselves, so a result is searched again until nothing is left to replace or a
 * limit is reached. The last tests make values that contain their own token, where only the limits
 * bring the work to an end.
 */
#include "yelmutils/TokenResolver.h"

#include <gtest/gtest.h>

#include "tests/support/Machine.h"
#include "yelmutils/FileUtils.h"

namespace YELMUtils {
namespace {

std::string repeated(const std::string& text, int count) {
  std::string all;
  for (int i = 0; i < count; ++i) all += text;
  return all;
}

class TokenResolverTest : public testing::Test {
 protected:
  test::Machine machine;
  TokenResolver resolver{false, '[', ']'};
};

TEST_F(TokenResolverTest, ExpandsEveryToken) {
  const std::string& root = machine.path;
  // Names are case-sensitive, and unknown ones stay as they are. A token begins at the last "["
  // before its "]", so "[[Temp]" keeps the first bracket. UserDocuments is known but has an empty
  // value.
  const struct {
    std::string text;
    std::string expanded;
  } cases[] = {
      {"[VeltoCommon]/x", root + "/Library/Application Support/Velto/x"},
      {"[VeltoProgramFiles]", root + "/Applications"},
      {"[Utilities]", root + "/Applications/Utilities"},
      {"[FontsFolder]", root + "/Library/Fonts"},
      {"[Common]", root + "/Library/Application Support"},
      {"[ProgramFiles]", root + "/Applications"},
      {"[SharedApplicationData]", root + "/Library/Application Support"},
      {"[SharedDocuments]", root + "/Users"},
      {"[Library]", root + "/Library"},
      {"[LibraryPreferences]", root + "/Library/Preferences"},
      {"[ScriptingAdditions]", root + "/Library/ScriptingAdditions"},
      {"[InternetPlugins]", root + "/Library/Internet Plug-Ins"},
      {"[ColorSyncProfiles]", root + "/Library/ColorSync"},
      {"[UserInternetPlugins]", root + "/Library/Internet Plug-Ins"},
      {"[UserPreferences]", root + "/Library/Preferences"},
      {"[UserCommon]", root + "/Library/Application Support"},
      {"x[UserDocuments]", "x"},
      {"[UserHome]", root + "/Users"},
      {"[Temp]", "/tmp"},
      {"abc/[Temp]/x", "abc//tmp/x"},
      {"no token", "no token"},
      {"[Nothing]/[Temp]", "[Nothing]//tmp"},
      {"[temp]", "[temp]"},
      {"][Temp]", "]/tmp"},
      {"[[Temp]", "[/tmp"},
      {"[Temp", "[Temp"},
  };
  for (const auto& [text, expanded] : cases) {
    std::string out;
    EXPECT_TRUE(FileUtils::ResolveToken(text, out));
    EXPECT_EQ(out, expanded) << text;
  }
  std::string out = "old";
  // An empty result counts as a failure, whether the text was empty or its token had no value, and
  // the old output is cleared.
  EXPECT_FALSE(FileUtils::ResolveToken("", out));
  EXPECT_FALSE(FileUtils::ResolveToken("[UserDocuments]", out));
  EXPECT_EQ(out, "");
}

TEST_F(TokenResolverTest, AddedValuesTakePrecedence) {
  // FontsFolder is "[Library]/Fonts", so the added value works through it: "[Library]" turns into
  // "[Temp]/lib" and then "/tmp/lib". ComputeTokenValue takes only the first of these steps.
  resolver.AddTokenValue("Library", "[Temp]/lib");
  EXPECT_EQ(resolver.ResolveToken("[FontsFolder]"), "/tmp/lib/Fonts");
  std::string value;
  EXPECT_TRUE(resolver.ComputeTokenValue("FontsFolder", value));
  EXPECT_EQ(value, "[Library]/Fonts");
  EXPECT_FALSE(resolver.ComputeTokenValue("Nothing", value));
  EXPECT_EQ(value, "");
}

TEST_F(TokenResolverTest, StopsAfterThirtyTokens) {
  EXPECT_EQ(resolver.ResolveToken(repeated("[Temp]", 31)), repeated("/tmp", 30) + "[Temp]");
}

// A closing character without a partner starts the count anew, each time that it is met.
TEST_F(TokenResolverTest, AValueThatRefersToItselfEnds) {
  resolver.AddTokenValue("Self", "[Self]x");
  // Each replacement leaves the token and one more "x", so 30 letters mean 30 replacements.
  EXPECT_EQ(resolver.ResolveToken("[Self]"), "[Self]" + repeated("x", 30));
  // The stray bracket resets the count of 30 again and again, and it takes a second limit of 1000
  // to end this.
  EXPECT_EQ(resolver.ResolveToken("][Self]"), "][Self]" + repeated("x", 1000));
}

// The user may have named a folder like a token.
TEST_F(TokenResolverTest, AFolderWithItsOwnTokenInItsPathEnds) {
  ::setenv("PANEL_PLATFORM_ROOT", (machine.path + "/[Common]/[UserCommon]").c_str(), 1);
  for (const char* text : {"[Common]/x", "[UserCommon]/x"}) {
    // Each round puts more in front of the path, so only its end is certain.
    EXPECT_TRUE(resolver.ResolveToken(text).ends_with("/Library/Application Support/x")) << text;
  }
}

}  // namespace
}  // namespace YELMUtils
