/*
 * Checks what is done with the desktop's replies to notifications. An ignored offer is answered
 * with a notification in the state EXPIRED, which is read back from a ScriptedHost. The engine's
 * answers are parsed by static functions that need neither host nor command. For stored
 * notifications, the command registers the message types under which the answers are to come.
 */
#include "global/NotificationResultCommands.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "clients/CmdCntrClient.h"
#include "core/base/Notify.h"
#include "core/host/ProcessMessageManager.h"
#include "tests/global/PostedNotifications.h"
#include "tests/global/UserAction.h"
#include "tests/support/FakeManager.h"
#include "tests/support/LogCapture.h"
#include "tests/support/Participants.h"

namespace velto::ProductsPanel {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

class HandleUpdateIgnoreEventTest : public testing::Test {
 protected:
  // The message is a local whose address is sent along, so it is valid just for the duration of
  // notify.
  static void ignore(Signal<const NotificationDataVO> signal, const std::string& arguments) {
    const NotificationDataVO message = test::userAction(arguments);
    notify(signal, &message);
  }

  test::ScriptedHost host;
  handleUpdateIgnoreEvent command;
};

TEST_F(HandleUpdateIgnoreEventTest, TakesTheNotificationBack) {
  using namespace notifications::handleUpdateIgnoreEvent;
  command.registerCommands(FacadeWrapper::getInstance());
  // Both payloads begin alike. The context K from the user's action is filled in, and name and
  // icon stay empty. After that an update goes on with the restart flag and a list, a new
  // application with version, link and mode.
  const std::string start =
      "<product><productName/><iconInfo iconId=\"\" iconPath=\"\"/>"
      "<updateContext>K</updateContext><updateType>WhatsNew</updateType>";

  ignore(UPDATE_IGNORE_COMMAND, "<context>K</context>");
  EXPECT_EQ(test::lastPayload(host),
            start +
                "<rebootRequired>false</rebootRequired><updatesInfo><infoList/></updatesInfo>"
                "</product>");
  ignore(NEWAPP_UPDATE_IGNORE_COMMAND, "<context>K</context>");
  EXPECT_EQ(test::lastPayload(host), start + "<version/><ProdInfoURL/><mode/></product>");
  // Without a context there is no telling which notification to take back, so nothing is posted:
  // the list at the end has two entries, not three.
  ignore(UPDATE_IGNORE_COMMAND, "<other>K</other>");

  const test::LogCapture log;
  test::send("UPDATE_IGNORE_COMMAND");
  EXPECT_TRUE(log.has(60, "Invalid notification data"));
  EXPECT_THAT(test::postedNotifications(host),
              ElementsAre("UPDATES_AVAILABLE_NOTIFICATIONS EXPIRED K",
                          "NEWAPP_AVAILABLE_NOTIFICATIONS EXPIRED K"));
}

TEST(handleNotificationEngineResult, ReadsTheAnswersOfTheEngine) {
  using Results = handleNotificationEngineResult;
  // The payload is markup escaped inside markup, so it has to be unescaped and parsed a second
  // time. A notification without a payload still yields an entry, hence two products.
  const auto products = Results::handleStoredNotificationsInNE(
      "<notifications><notification><payload>&lt;product&gt;&lt;productName&gt;A&lt;/productName"
      "&gt;&lt;updateContext&gt;K&lt;/updateContext&gt;&lt;/product&gt;</payload></notification>"
      "<notification/></notifications>");
  ASSERT_THAT(products, SizeIs(2));
  EXPECT_EQ(products[0].productName, "A");
  EXPECT_EQ(products[0].updateContext, "K");
  EXPECT_THAT(Results::handleStoredNotificationsInNE("no markup"), IsEmpty());

  const NotificationEngineObjectVo acknowledged = Results::handleAckSignalFromNE(
      "<NEMessage><request-context>R</request-context><notification-id>42</notification-id>"
      "</NEMessage>");
  EXPECT_EQ(acknowledged.requestContext, "R");
  EXPECT_EQ(acknowledged.notificationId, "42");
}

TEST(GetStoredNotificationsCommand, RegistersForTheAnswers) {
  test::ScriptedHost host;
  test::FakeManager manager;
  CmdCntrClient client(GetMessageManager()->getExternalGateway(), {});
  // The command gets at the client through the manager, so this has to be set before the
  // notification.
  manager.cmdCntrClient = &client;
  GetStoredNotificationsCommand command;
  command.registerCommands(FacadeWrapper::getInstance());
  notify(notifications::GetStoredNotificationsCommand::GET_NOTIFICATION_DATA_COMMAND);
  // One message goes out, and it registers two types: the panel's own and the one for
  // acknowledgements.
  ASSERT_THAT(host.messageNames(), ElementsAre("VORQ.CmdCntr.registerMsg"));
  EXPECT_EQ(host.lastDocument(),
            "<msgTypes><msgType>com.vorq.panel.apps</msgType>"
            "<msgType>com.vorq.panel.apps.NEAck</msgType></msgTypes>");
}

}  // namespace
}  // namespace velto::ProductsPanel
