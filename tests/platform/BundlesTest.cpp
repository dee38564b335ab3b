/*
 * Checks how application bundles are read, found and recognised. The tests write small bundles
 * into a temporary machine and compare information, executable and search results with the paths
 * they wrote. The last test needs no files: it replaces the process table, so that this process
 * seems to run from various paths.
 */
#include "platform/Bundles.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "platform/Processes.h"
#include "tests/support/Machine.h"

namespace platform {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pair;

class BundlesTest : public testing::Test {
 protected:
  test::Machine machine;
};

TEST_F(BundlesTest, ReadsTheTextsOfTheInformationList) {
  const std::string bundle = machine.writeBundle("Editor.app", {{"CFBundleVersion", "10.3"}});
  EXPECT_THAT(bundleInfo(bundle),
              ElementsAre(Pair("ApplicationBundlePath", bundle), Pair("CFBundleVersion", "10.3")));
  // A folder without an information list gives nothing at all, not even its own path.
  EXPECT_THAT(bundleInfo(machine.path), IsEmpty());
}

TEST_F(BundlesTest, TheExecutableHasToExist) {
  const std::string bundle = machine.writeBundle("Editor.app", {{"CFBundleExecutable", "editor"}});
  // The list names a program, but the result stays empty until that file is there. The slash at
  // the end of the path further down must not show up in the result.
  EXPECT_EQ(bundleExecutable(bundle), "");
  const std::string program = machine.write("Editor.app/Contents/MacOS/editor", "");
  EXPECT_EQ(bundleExecutable(bundle), program);
  EXPECT_EQ(bundleExecutable(bundle + "/"), program);
  EXPECT_EQ(bundleExecutable(machine.writeBundle("Empty.app", {})), "");
  EXPECT_EQ(bundleExecutable(machine.path), "");
}

TEST_F(BundlesTest, FindsApplicationsTwoLevelsDeepInOrderOfName) {
  const auto install = [this](const std::string& name, const std::string& identifier) {
    return machine.writeBundle("Applications/" + name, {{"CFBundleIdentifier", identifier}});
  };
  const std::string viewer = install("Viewer.app", "com.velto.viewer");
  const std::string editor2 = install("Velto/Editor.app", "com.velto.editor");
  const std::string editor1 = install("Editor.app", "com.velto.editor");
  // Lies three levels below Applications, one too deep, so it appears in none of the results.
  install("Velto/Old/Editor.app", "com.velto.editor");
  machine.write("Applications/readme", "no bundle");
  const std::string reader = machine / "Applications/Reader.app";
  // Written by hand because the file types are nested lists, not pairs of key and text.
  machine.write("Applications/Reader.app/Contents/Info.plist",
                "<plist><dict><key>CFBundleDocumentTypes</key><array><dict>"
                "<key>CFBundleTypeExtensions</key><array><string>txt</string></array>"
                "</dict></array></dict></plist>");

  // An empty filter lets everything pass. The order is that of the path below Applications, so
  // Velto/Editor.app comes after Reader.app and before Viewer.app.
  EXPECT_THAT(findBundles("", ""), ElementsAre(editor1, reader, editor2, viewer));
  EXPECT_THAT(findBundles("com.velto.editor", ""), ElementsAre(editor1, editor2));
  EXPECT_THAT(findBundles("", "txt"), ElementsAre(reader));
  // Both filters have to match the same bundle.
  EXPECT_THAT(findBundles("com.velto.editor", "txt"), IsEmpty());
}

TEST_F(BundlesTest, KnowsTheBundleThatThisProcessRunsIn) {
  // The innermost bundle counts, as the helper B.app shows. A program that is not in
  // Contents/MacOS of a folder ending in .app stands for itself.
  const struct {
    const char* program;
    const char* bundle;
  } cases[] = {
      {"/apps/A.app/Contents/MacOS/a", "/apps/A.app"},
      {"/apps/A.app/Contents/Helpers/B.app/Contents/MacOS/b", "/apps/A.app/Contents/Helpers/B.app"},
      {"/apps/A.app/Contents/Resources/tool", "/apps/A.app/Contents/Resources/tool"},
      {"/apps/Contents/MacOS/a", "/apps/Contents/MacOS/a"},
      {"/usr/bin/a.app", "/usr/bin/a.app"},
  };
  for (const auto& [program, bundle] : cases) {
    // The made-up path goes with the real number of this process, by which it can be told from the
    // other entry. The replacement lasts for one round.
    const auto table = processTable.replaceWith([program = program] {
      return std::vector<Process>{{1, 0, "/sbin/init", "init"}, {::getpid(), 0, program, ""}};
    });
    EXPECT_EQ(ownBundle(), bundle);
  }
}

}  // namespace
}  // namespace platform
