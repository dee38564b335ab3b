/*
 * Checks the messages that CoreHelper sends to the core for an applet, and the file that
 * utilCreateFileWithData leaves behind. A scripted host records the messages and gives the
 * replies, so the applet test needs no real core.
 */
#include "core/host/CoreHelper.h"

#include <gtest/gtest.h>

#include "tests/support/Markup.h"
#include "tests/support/ScriptedHost.h"
#include "tests/support/TemporaryFolder.h"

namespace velto::ProductsPanel {
namespace {

TEST(CoreHelper, AsksTheCoreForAnApplet) {
  test::ScriptedHost host;
  host.answer("LoadApplet", "loaded");
  CoreHelper helper;
  EXPECT_EQ(helper.loadNativeApplet("A&B", "1.0"), "loaded");
  // No reply is scripted for UnloadApplet, hence the empty answer.
  EXPECT_EQ(helper.unloadNativeApplet("A&B", "1.0"), "");

  const char* names[] = {"LoadApplet", "UnloadApplet"};
  ASSERT_EQ(host.messages().size(), 2U);
  for (const int i : {0, 1}) {
    const MessageObject message = host.messages()[i];
    EXPECT_EQ(message.message, names[i]);
    EXPECT_EQ(message.targetType, "Core");
    EXPECT_FALSE(message.isAsync);
    EXPECT_EQ(test::markup(message.xmlData),
              "<applet appletID=\"A&amp;B\" appletVersion=\"1.0\"/>");
  }
}

TEST(CoreHelper, WritesAFileWhole) {
  const test::TemporaryFolder folder;
  const std::string path = folder.write("icon", "a longer content");
  // The length counts, not the first zero byte: 3 bytes are written, and nothing of the 16 that
  // were there before may remain behind them.
  EXPECT_TRUE(utilCreateFileWithData("a\0b", 3, path));
  EXPECT_EQ(test::contentOf(path), std::string("a\0b", 3));
  EXPECT_TRUE(utilCreateFileWithData(nullptr, 0, path));
  EXPECT_EQ(test::contentOf(path), "");

  EXPECT_FALSE(utilCreateFileWithData("a", 1, ""));
  EXPECT_FALSE(utilCreateFileWithData("a", -1, path));
  EXPECT_FALSE(utilCreateFileWithData("a", 1, folder / "missing/icon"));
}

}  // namespace
}  // namespace velto::ProductsPanel
