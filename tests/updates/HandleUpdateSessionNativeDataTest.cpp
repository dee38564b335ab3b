/*
 * Checks how results of the native update sessions are handed on. A result arrives as a message
 * name and a document; the SessionKey in the document selects the open session, and the name
 * selects the notification that is sent with session and document together. A name without a
 * route, or a key without a session, must lead to no notification at all.
 */
#include "updates/HandleUpdateSessionNativeData.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "core/base/NotificationDataVO.h"
#include "tests/support/Panel.h"
#include "tests/support/Participants.h"
#include "tests/support/Sessions.h"

namespace velto::ProductsPanel {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pair;

constexpr char kNativeData[] = "handleNativeDataForQZMUpdatesWorkflowSignal";

class HandleUpdateSessionNativeDataTest : public testing::Test {
 protected:
  HandleUpdateSessionNativeDataTest() {
    FacadeWrapper::getInstance()->registerCommand(kNativeData, &command);
  }

  test::Panel panel;
  HandleUpdateSessionNativeData command;
};

TEST_F(HandleUpdateSessionNativeDataTest, EachResultReachesItsHandler) {
  const std::pair<const char*, const char*> routes[] = {
      {"CloseSessionResult", "updateSessionClosedSignal"},
      {"UpdateDownloadProgress", "handleUpdateDownloadProgressSignal"},
      {"UpdateDownloadError", "handleUpdateDownloadErrorSignal"},
      {"DeploymentLockUpdate", "updateDeployLockAcquiredSignal"},
      {"UpdaterInstallError", "handleUpdateInstallErrorSignal"},
      {"UpdateInstallProgress", "handleUpdateInstallProgressSignal"},
      {"cancelComplete", "updateDownloadCancelledSignal"},
  };
  SingleUpdateSession* session = test::openUpdateSession(panel, "1.0");
  // The extra element shows that the document is passed on whole and not cut down to the key.
  const std::string document = "<output><SessionKey>1.0</SessionKey><a>b</a></output>";
  std::vector<std::pair<std::string, const SingleUpdateSession*>> received;
  test::Command handlers([&](const auto& notification) {
    const auto* data = test::bodyAs<const UpdateSessionDataVo>(notification);
    EXPECT_EQ(data->text, document);
    received.emplace_back(notification.getName(), data->session);
  });
  for (const auto& [message, notification] : routes) {
    // The same recorder listens under each name in turn, and earlier names stay registered. With
    // the list cleared first, a result that went to a second handler heard before would show as an
    // extra entry.
    FacadeWrapper::getInstance()->registerCommand(notification, &handlers);
    received.clear();
    const NotificationDataVO result{message, document};
    test::send(kNativeData, &result);
    EXPECT_THAT(received, ElementsAre(Pair(notification, session)));
  }
}

TEST_F(HandleUpdateSessionNativeDataTest, OthersReachNobody) {
  test::openUpdateSession(panel, "1.0");
  // The first two cases name the open session but have no route, so no warning is looked for
  // (nullptr). The others fail at the key: "ended" belongs to no open session, while a document
  // without a key, or one that can't be parsed, is logged with an empty key.
  const struct {
    const char* message;
    const char* document;
    const char* unknownKey;
  } cases[] = {
      {"UpdateDownloadResult", "<output><SessionKey>1.0</SessionKey></output>", nullptr},
      {"GenericFatalError", "<output><SessionKey>1.0</SessionKey></output>", nullptr},
      {"CloseSessionResult", "<output><SessionKey>ended</SessionKey></output>", "ended"},
      {"CloseSessionResult", "<output/>", ""},
      {"CloseSessionResult", "no XML", ""},
  };
  for (const auto& [message, document, unknownKey] : cases) {
    const test::SentNotifications sent;
    const NotificationDataVO result{message, document};
    test::send(kNativeData, &result);
    EXPECT_THAT(sent.followers(), IsEmpty()) << message;
    const std::string warning = "There is no udpate session for the IL data with session id - ";
    EXPECT_TRUE(unknownKey == nullptr || sent.log.has(40, warning + unknownKey)) << document;
  }
}

}  // namespace
}  // namespace velto::ProductsPanel
