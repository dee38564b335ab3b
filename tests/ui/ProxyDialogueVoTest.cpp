/*
 * Feeds preference documents to QZMGlobalCommonUtils::saveProxyCredentials and checks the user
 * name kept in the preferences, the message to the host and the log line.
 */
#include "ui/ProxyDialogueVo.h"

#include <gtest/gtest.h>

#include "tests/support/Markup.h"
#include "tests/support/Panel.h"

namespace velto::ProductsPanel {
namespace {

TEST(ProxyDialogueVo, TakesTheProxysUserOnlyWithAPassword) {
  // What counts is that the password element is there: an empty one is taken, a missing one leaves
  // the old user. An empty line means that the document is taken and one message is sent.
  const struct {
    const char* document;
    const char* user;
    const char* line;
  } cases[] = {
      {"<a><proxy-preferences><proxy-user>u</proxy-user><proxy-password>&lt;p&gt;</proxy-password>"
       "</proxy-preferences></a>",
       "u", ""},
      {"<proxy-preferences><proxy-user/><proxy-password/></proxy-preferences>", "", ""},
      {"<proxy-preferences><proxy-user>u</proxy-user></proxy-preferences>", "old",
       "Failed to set proxy details"},
      {"<data/>", "old", "Failed to set proxy details"},
      {"no markup", "old", "Failed to init parser with xml"},
  };
  test::Panel panel;
  YELMUtils::SharedText& userName = panel.session.globalPreference.proxyUserName;
  for (const auto& [document, user, line] : cases) {
    // The host keeps the messages of earlier rows, so only the difference tells what this one
    // sent.
    const std::size_t before = panel.host.messages().size();
    const test::LogCapture log;
    userName.set("old");
    QZMGlobalCommonUtils::saveProxyCredentials(document);
    EXPECT_EQ(userName.get(), user) << document;
    const bool isTaken = *line == '\0';
    EXPECT_EQ(panel.host.messages().size() - before, isTaken ? 1 : 0) << document;
    EXPECT_TRUE(isTaken || log.has(40, line)) << document;
  }
  // The first message belongs to the first row, whose password has to be escaped again.
  EXPECT_EQ(test::markup(panel.host.messages().front().xmlData),
            "<dlmargs><proxyUserName>u</proxyUserName><password>&lt;p&gt;</password></dlmargs>");
}

}  // namespace
}  // namespace velto::ProductsPanel
