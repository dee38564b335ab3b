/*
 * Sends launch arguments to the relaunch handler and checks three effects: the notifications that
 * follow, the values kept in the panel's command line, and the product requests added to the
 * session's list. The launch method wraps the arguments in a message, sends the command and
 * returns what came after it. Command line, request list and the flag for a started workflow last
 * through a test, so the order of its launches matters.
 */
#include "core/workflow/RelaunchWorkflowHandler.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "core/base/NotificationDataVO.h"
#include "tests/support/Panel.h"
#include "tests/support/Participants.h"

namespace velto::ProductsPanel {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

class RelaunchWorkflowHandlerTest : public testing::Test {
 protected:
  RelaunchWorkflowHandlerTest() {
    FacadeWrapper::getInstance()->registerCommand("HANDLE_RELAUNCH_WORKFLOW_COMMAND", &handler);
  }

  // The notifications that follow, in order.
  std::vector<std::string> launch(const std::string& arguments) {
    // The recorder has to exist before the command is sent. Its followers leave out the command
    // itself.
    const test::SentNotifications sent;
    const NotificationDataVO message{"ProcessCommandLine", arguments};
    notify(notifications::RelaunchWorkflowHandler::HANDLE_RELAUNCH_WORKFLOW_COMMAND, &message);
    return sent.followers();
  }

  test::Panel panel;
  RelaunchWorkflowHandler handler;
  // Refers to the list inside the panel, so the panel has to be declared before it.
  std::vector<QZMInputParams>& requests = panel.session.globalSessionData.inputDownloadRequests;
};

TEST_F(RelaunchWorkflowHandlerTest, OnlyTheFirstLaunchStartsThePanel) {
  // Only the word "true" makes it a relaunch, which starts nothing here and whose mode isn't kept.
  // With "yes" it counts as a first launch: the panel starts and the mode is stored. The last
  // launch has no attribute, but finds the panel started.
  EXPECT_THAT(launch("<args relaunch=\"true\"><mode>m</mode></args>"), IsEmpty());
  EXPECT_EQ(panel.commandLine.getCommandLineValForKey("mode"), "");
  EXPECT_THAT(launch("<args relaunch=\"yes\"><mode>m</mode></args>"),
              ElementsAre("INIT_BUSINESS_LAYER", "START_APPS_PANEL_WORKFLOW_COMMAND"));
  EXPECT_EQ(panel.commandLine.getCommandLineValForKey("mode"), "m");
  EXPECT_THAT(launch("<args/>"), IsEmpty());
}

// The host's first message is empty, and a message can come without a body.
TEST_F(RelaunchWorkflowHandlerTest, ALaunchNeedsNoArguments) {
  EXPECT_THAT(launch(""), ElementsAre("INIT_BUSINESS_LAYER", "START_APPS_PANEL_WORKFLOW_COMMAND"));
  // With the flag cleared, the workflow starts once more. INIT_BUSINESS_LAYER doesn't follow a
  // second time, so it doesn't depend on this flag.
  panel.data.isWorkflowStarted = false;
  const test::SentNotifications sent;
  test::send("HANDLE_RELAUNCH_WORKFLOW_COMMAND");
  EXPECT_THAT(sent.followers(), ElementsAre("START_APPS_PANEL_WORKFLOW_COMMAND"));
}

TEST_F(RelaunchWorkflowHandlerTest, AsksForTheFileAndThenForTheProduct) {
  std::string path;
  // Takes the place of the command that parses the file and notes only the path it is given. It
  // adds no request, so the single one found below is the product's.
  test::Command reader(
      [&](const auto& notification) { path = test::bodyAs<const char>(notification); });
  FacadeWrapper::getInstance()->registerCommand("PARSE_INPUT_DOWNLOAD_REQUEST_COMMAND", &reader);
  EXPECT_THAT(
      launch("<args relaunch=\"true\"><inputXmlPath>/request.xml</inputXmlPath>"
             "<appMode>Uninstall</appMode><sapCode>AAAA</sapCode>"
             "<productVersion>1.0</productVersion></args>"),
      ElementsAre("PARSE_INPUT_DOWNLOAD_REQUEST_COMMAND", "PROCESS_INPUT_DOWNLOAD_REQUEST_COMMAND",
                  "PROCESS_INPUT_DOWNLOAD_REQUEST_COMMAND"));
  EXPECT_EQ(path, "/request.xml");
  ASSERT_THAT(requests, SizeIs(1));
  EXPECT_EQ(requests[0].action, "Uninstall");
  EXPECT_EQ(requests[0].sapCode, "AAAA");
  EXPECT_EQ(requests[0].productVersion, "1.0");
  // The path went to the parser alone and isn't copied into the product's request.
  EXPECT_EQ(requests[0].inputXmlPath, "");
}

// Arguments that can't be read leave the earlier ones in force, but for the product.
TEST_F(RelaunchWorkflowHandlerTest, AsksForAProductOnce) {
  launch(
      "<args relaunch=\"true\"><appMode>Install</appMode><sapCode>AAAA</sapCode>"
      "<productVersion>1.0</productVersion></args>");
  EXPECT_THAT(requests, SizeIs(1));
  // If the product of the first launch were still in the command line, this one would ask for it
  // again and the list would grow to two.
  launch("no document");
  EXPECT_THAT(requests, SizeIs(1));
}

TEST_F(RelaunchWorkflowHandlerTest, AnIncompleteProductIsForgotten) {
  // The version is empty, so no request is made. Mode and code are cleared too; otherwise a later
  // launch could complete them with a version of its own.
  EXPECT_THAT(launch("<args relaunch=\"true\"><appMode>Install</appMode><sapCode>AAAA</sapCode>"
                     "<productVersion/></args>"),
              IsEmpty());
  EXPECT_THAT(requests, IsEmpty());
  EXPECT_EQ(panel.commandLine.getCommandLineValForKey("appMode"), "");
  EXPECT_EQ(panel.commandLine.getCommandLineValForKey("sapCode"), "");
}

TEST_F(RelaunchWorkflowHandlerTest, AClosingPanelIgnoresEverything) {
  panel.data.isAppClosing = true;
  // These arguments would start a panel that isn't closing, and their mode would be stored, as in
  // the first test. Here the handler gives up before it reads them.
  EXPECT_THAT(launch("<args><mode>m</mode></args>"), IsEmpty());
  EXPECT_EQ(panel.commandLine.getCommandLineValForKey("mode"), "");
}

}  // namespace
}  // namespace velto::ProductsPanel
