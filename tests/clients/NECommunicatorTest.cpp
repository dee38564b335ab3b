#include "clients/NECommunicator.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "core/host/ProcessMessageManager.h"
#include "tests/support/LogCapture.h"
#include "tests/support/Markup.h"
#include "tests/support/ScriptedHost.h"

namespace velto::ProductsPanel {
namespace {

using test::markup;
using testing::ElementsAre;
using testing::IsEmpty;

std::string elementOf(const NotificationEngineObjectVo& notification) {
  std::string xml;
  notification.createNotificationXmlForCurrentObject(xml);
  return markup(xml);
}

TEST(NotificationEngineObjectVo, WritesWhatIsSet) {
  NotificationEngineObjectVo notification;
  EXPECT_EQ(elementOf(notification), "<notification><payload/></notification>");

  notification.notificationId = "42";
  notification.type = "APPS_NOTIFICATIONS";
  notification.subType = "UPDATES_AVAILABLE_NOTIFICATIONS";
  notification.state = "NEW";
  notification.sourceContext = "APPS_PANEL";
  notification.payload = "<product a=\"b\"/>";
  notification.requestContext = "request";
  notification.ackNamespace = "ack";
  EXPECT_EQ(elementOf(notification),
            "<notification><type>APPS_NOTIFICATIONS</type>"
            "<sub-type>UPDATES_AVAILABLE_NOTIFICATIONS</sub-type><state>NEW</state>"
            "<notification-id>APPS_PANEL</notification-id>"
            "<payload>&lt;product a=\"b\"/&gt;</payload></notification>");

  notification = {};
  notification.priority = 0;
  notification.state = "EXPIRED";
  EXPECT_EQ(elementOf(notification),
            "<notification><priority>0</priority><state>EXPIRED</state><payload/></notification>");
}

TEST(NotificationEngineObjectVo, ReadsWhatTheEngineStored) {
  test::LogCapture log;
  NotificationEngineObjectVo notification;
  notification.priority = 5;
  notification.deserializeNotificationDataXml(
      "<notification><notification-id>42</notification-id><type>t</type><sub-type>s</sub-type>"
      "<source-context>X</source-context><state>NEW</state><priority>1</priority>"
      "<payload>&lt;product/&gt;</payload></notification>");
  notification.deserializeNotificationDataXml("no markup");
  EXPECT_THAT((std::vector{notification.notificationId, notification.type, notification.subType,
                           notification.sourceContext, notification.state, notification.payload}),
              ElementsAre("42", "t", "s", "X", "NEW", "<product/>"));
  EXPECT_EQ(notification.priority, 5);
  EXPECT_TRUE(log.has(40, "Failed to initialize the notification engine data xml - no markup."));
}

TEST(NECommunicator, PostsAndChangesNotifications) {
  test::ScriptedHost host;
  NECommunicator* engine = NECommunicator::getInstance();
  NotificationEngineObjectVo notification;
  notification.type = "APPS_NOTIFICATIONS";
  notification.payload = "<product/>";
  const std::string element =
      "<notification><type>APPS_NOTIFICATIONS</type><payload>&lt;product/&gt;</payload>"
      "</notification>";

  engine->sendNewNotification(notification);
  engine->updateNotification(notification);
  notification.requestContext = "request";
  notification.ackNamespace = "ack";
  engine->sendNewNotification(notification);

  std::vector<std::string> documents;
  for (const MessageObject& message : host.messages()) {
    EXPECT_THAT(
        (std::vector{message.targetType, message.targetID, message.targetVersion, message.message}),
        ElementsAre("Applet", "WNSClient_CoreExt", "1.0", "vorq.notifications"));
    EXPECT_TRUE(message.isAsync);
    documents.push_back(markup(message.xmlData));
  }
  const std::string start = "<NEMessage action=\"PostNotification\">" + element;
  EXPECT_THAT(documents,
              ElementsAre(start + "<additional-info/></NEMessage>", start + "</NEMessage>",
                          start + "<additional-info><request-context>request</request-context>"
                                  "<ack-namespace>ack</ack-namespace></additional-info>"
                                  "</NEMessage>"));
}

TEST(NECommunicator, SendsNoMessageWithoutAName) {
  test::ScriptedHost host;
  EXPECT_FALSE(NECommunicator::getInstance()->sendMessageToWNSClient("", "<a/>"));
  EXPECT_THAT(host.messages(), IsEmpty());
  EXPECT_TRUE(NECommunicator::getInstance()->sendMessageToWNSClient("name", "<a/>"));
  EXPECT_EQ(host.messages().back().xmlData, "<a/>");
}

}  // namespace
}  // namespace velto::ProductsPanel
