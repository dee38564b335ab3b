/*
 * Checks the sessions that the panel shares across products: when they are opened and closed,
 * which keys count as theirs, and what a reset drops. A scripted host stands at the other end, so
 * the tests judge the code by the messages it sent and by the keys left in the session records. An
 * empty key means that a session is not open.
 */
#include "global/GlobalSessionData.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "sessions/DownloadableFile.h"
#include "tests/support/LogCapture.h"
#include "tests/support/Markup.h"
#include "tests/support/ScriptedHost.h"

namespace velto::ProductsPanel {
namespace {

using test::markup;
using testing::ElementsAre;

class GlobalSessionDataTest : public testing::Test {
 protected:
  // What the interface layer was told, as name and document.
  std::vector<std::pair<std::string, std::string>> requests() const {
    // Copies the messages with their documents passed through markup, so that they can be compared
    // with literals.
    std::vector<std::pair<std::string, std::string>> requests;
    for (const MessageObject& message : host.messages()) {
      requests.emplace_back(message.message, markup(message.xmlData));
    }
    return requests;
  }

  test::ScriptedHost host;
  GlobalSessionData data;
};

TEST_F(GlobalSessionDataTest, TheUpdatesSessionIsOpenedWhenItIsNeeded) {
  const test::LogCapture log;
  EXPECT_EQ(data.createAndGetGlobalSessionInfoForUpdates().sessionKey, "") << "no reply";
  EXPECT_TRUE(
      log.has(60, "Update Session ID is empty and failed in creating new session for Update"));

  // Until now the host had no answer, and the failed attempt left the key empty. That is why the
  // next call asks again, and the one after it reuses "U" without a message.
  host.answer("createSession", "<output><SessionKey>U</SessionKey></output>");
  EXPECT_EQ(data.createAndGetGlobalSessionInfoForUpdates().sessionKey, "U");
  EXPECT_EQ(data.createAndGetGlobalSessionInfoForUpdates().sessionKey, "U");
  data.closeGlobalSessionInfoForUpdates();
  // The first close has emptied the key, so this one sends nothing.
  data.closeGlobalSessionInfoForUpdates();
  const std::pair<std::string, std::string> create{
      "createSession",
      "<dlmargs><launchVeltoHelper>false</launchVeltoHelper>"
      "<sessionType>UpdateSession</sessionType></dlmargs>"};
  // Two requests to open, the failed and the successful one, and a single close.
  EXPECT_THAT(requests(), ElementsAre(create, create,
                                      std::pair("closeSessionSync",
                                                "<dlmargs><SessionKey>U</SessionKey></dlmargs>")));
}

TEST_F(GlobalSessionDataTest, KnowsTheKeysOfItsSessions) {
  data.getSessionInfoForFFC().sessionKey = "F";
  data.getSessionInfoForIcon().sessionKey = "I";
  data.getGlobalNativeSession().sessionKey = "G";
  // The updates session has no key yet, so the empty text matches it and counts as known. Callers
  // that pass an empty key get this answer until all four sessions are open.
  for (const char* key : {"F", "I", "G", ""}) EXPECT_TRUE(data.IsGlobalSessionKey(key)) << key;
  data.updatesSessionInfo.sessionKey = "U";
  EXPECT_TRUE(data.IsGlobalSessionKey("U"));
  EXPECT_FALSE(data.IsGlobalSessionKey("")) << "all are open";
  EXPECT_FALSE(data.IsGlobalSessionKey("other"));
}

TEST_F(GlobalSessionDataTest, AResetClosesTheSessionsAndDropsWhatWaits) {
  data.updatesSessionInfo.sessionKey = "U";
  data.ffcSessionInfo.sessionKey = "F";
  data.iconSessionInfo.sessionKey = "I";
  data.setFFCDownloadableFile(std::make_unique<DownloadableFile>("/", "old", "file"));
  // The proxy owns the file, and setting another one replaces the first.
  data.setFFCDownloadableFile(std::make_unique<DownloadableFile>("/", "new", "file"));
  data.setIconDownloadableFile(std::make_unique<DownloadableFile>("/", "icon", "file"));
  EXPECT_EQ(data.getFFCDownloadableFile()->getServerFilePath(), "new");
  constexpr auto kSessions = QueueNotificationVo::PRODUCT_SESSIONS;
  QueueNotificationVo jobs[] = {{kSessions}, {kSessions}};
  // With two jobs queued, the reset has to remove more than the one at the front.
  for (QueueNotificationVo& job : jobs) data.queueOf(job).add(job);
  data.headerBarSessionKey = "row";
  data.resetProxyData();

  const auto close = [](const std::string& key) {
    return std::pair("closeSessionSync", "<dlmargs>" + key + "</dlmargs>");
  };
  // The order is fixed: updates, FFC, native, icons. The native session was never given a key here
  // and is closed all the same, with an empty element.
  EXPECT_THAT(requests(),
              ElementsAre(close("<SessionKey>U</SessionKey>"), close("<SessionKey>F</SessionKey>"),
                          close("<SessionKey/>"), close("<SessionKey>I</SessionKey>")));
  for (const SessionInfo* session :
       {&data.updatesSessionInfo, &data.ffcSessionInfo, &data.iconSessionInfo}) {
    EXPECT_EQ(session->sessionKey, "");
  }
  EXPECT_EQ(data.getFFCDownloadableFile(), nullptr);
  EXPECT_EQ(data.getIconDownloadableFile(), nullptr);
  EXPECT_EQ(data.getSessionJobQueueSize(kSessions), 0);
  EXPECT_EQ(data.getCurrentActiveSessionJobQueueElement(kSessions), nullptr);
  // The row in the header bar is not a session of this object and stays through the reset.
  EXPECT_EQ(data.headerBarSessionKey, "row");
}

}  // namespace
}  // namespace velto::ProductsPanel
