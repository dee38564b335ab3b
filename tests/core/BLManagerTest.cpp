#include "core/manager/BLManager.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <atomic>
#include <chrono>
#include <future>
#include <string>
#include <thread>
#include <vector>

#include "clients/CommunicationManager.h"
#include "core/base/Notify.h"
#include "global/CommandLineProxy.h"
#include "global/ProductsAppConfiguration.h"
#include "global/ScreenInfoProxy.h"
#include "platform/Clock.h"
#include "platform/Screen.h"
#include "tests/core/HostRecord.h"
#include "tests/core/HostedManager.h"
#include "tests/localisation/StartupDocuments.h"
#include "tests/support/Markup.h"
#include "tests/support/ThreadShortage.h"
#include "yelmutils/XmlBuilder.h"

namespace velto::ProductsPanel {
namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Not;
using YELMUtils::XmlBuilder;

class BLManagerTest : public test::AnsweringManager {
 protected:
  // Names to the user interface, in order.
  std::vector<std::string> sentToView() const {
    std::vector<std::string> names;
    for (const MessageObject& message : host.messages()) {
      if (message.targetID == "AppsPanel_UI") names.push_back(message.message);
    }
    return names;
  }
};

TEST_F(BLManagerTest, GivesUpWaitingForQuittingToBeAllowed) {
  manager.exchangeQuitEnabled(false);
  int waits = 0;
  const auto noSleep = platform::sleepMs.replaceWith([&](double) { ++waits; });
  EXPECT_EQ(manager.finalize(""), 0);
  EXPECT_EQ(waits, 60 * 100) << "a minute of 10 ms each";
  EXPECT_TRUE(log.has(40, "Gave up waiting until quitting is allowed"));
  EXPECT_THAT(host.messageNames(), Contains("UnloadApplet"));
}

TEST_F(BLManagerTest, SendsAViewItsTextsAndThenWhatWaited) {
  EXPECT_EQ(manager.sendMessageToUI("SetPinStatus", "<data/>").GetOutputStr(), "Failure");
  EXPECT_EQ(ask("Init", "no XML", "view"), "<error/>");
  EXPECT_THAT(sentToView(), IsEmpty());

  EXPECT_EQ(ask("Init", "<data/>", "view"), "Success");
  manager.sendMessageToUI("ShowSpinner", "<a>1</a>");
  EXPECT_THAT(sentToView(), ElementsAre("INIT", "SetPinStatus", "ShowSpinner"));
  EXPECT_EQ(test::markup(sent("ShowSpinner")[0].xmlData), "<xmldata><a>1</a></xmldata>");

  EXPECT_EQ(ask("OnUIQuit", "view"), "0");
  manager.sendMessageToUI("ShowPopup", "<data/>");
  EXPECT_THAT(sentToView(), Not(Contains("ShowPopup")));
}

// It hears all again when a window opens, and so does that window once it belongs to the panel.
TEST_F(BLManagerTest, UsesTheContainerWhereThePanelHasNoView) {
  panel.commandLine.parseCommandLine("<args><mode>nxgUpdater</mode></args>", true);
  manager.sendMessageToUI("UpdateUI", "<a/>", {.name = "list", .isWhole = true});
  manager.sendMessageToUI("UpdateUI", "<b/>");
  ask("Init", "<data/>", "view");
  panel.commandLine.parseCommandLine("<args/>", false);
  manager.repeatToUI();
  std::vector<std::string> messages;
  for (const MessageObject& message : sent("UpdateUI")) {
    messages.push_back(message.targetType + message.targetID + test::markup(message.xmlData));
  }
  EXPECT_THAT(
      messages,
      ElementsAre("Container<xmldata><a/></xmldata>", "Container<xmldata><b/></xmldata>",
                  "Container<xmldata><a/></xmldata>", "AppletAppsPanel_UI<xmldata><a/></xmldata>"));
}

TEST_F(BLManagerTest, TellsCoreAndViewOfAProperty) {
  ask("Init", "<data/>", "view");
  manager.sendPropertyChangeEventToUI("list", XmlBuilder("no XML"));
  manager.sendPropertyChangeEventToUI("", XmlBuilder("<a/>"));
  EXPECT_THAT(sent("PropertyChange"), IsEmpty());

  manager.sendPropertyChangeEventToUI("list", XmlBuilder("<a>1</a>"));
  const std::string change =
      "<propertyChange><propertyID>list</propertyID><data><a>1</a></data></propertyChange>";
  EXPECT_EQ(test::markup(sent("PropertyChange")[0].xmlData), change);
  EXPECT_EQ(sent("PropertyChange")[0].targetType, "Core");
  EXPECT_EQ(test::markup(sent("UpdateUI")[0].xmlData), "<xmldata>" + change + "</xmldata>");
}

TEST_F(BLManagerTest, ShowsTheScrimForTheFirstRow) {
  manager.sendPropertyChangeEventToUI(
      "list",
      XmlBuilder("<productsInfo><objects><object><context>AAAA_1.0</context></object>"
                 "<object><context>BBBB_1.0</context></object></objects></productsInfo>"),
      {}, true);
  const auto alerts = sent("ShowAlert");
  ASSERT_EQ(alerts.size(), 1u);
  EXPECT_THAT(alerts[0].xmlData, testing::HasSubstr("<context>AAAA_1.0</context>"));
  EXPECT_THAT(alerts[0].xmlData,
              testing::HasSubstr("<onActionMessage>OnSkimErrorClose</onActionMessage>"));
}

TEST_F(BLManagerTest, AddressesAPropertyChangeToTheUserInterface) {
  manager.sendSyncMessageToCore("PropertyChange", "<a><appletID>x</appletID></a>");
  const MessageObject message = sent("PropertyChange").at(0);
  EXPECT_EQ(message.targetType + message.targetID + message.targetVersion, "AppletHEX_UIX1.0");
  EXPECT_EQ(test::markup(message.xmlData), "<a><appletID>AppsPanel_UI</appletID></a>");
}

TEST_F(BLManagerTest, AsksTheCompanionsForData) {
  host.answer("Ask", [](const MessageObject& message) { return message.targetID; });
  EXPECT_EQ(manager.sendDataToZarvikCommandCentre("Ask", ""), "CmdCntr_CoreExt");
  EXPECT_EQ(manager.sendDatatoContainerBL("Ask", ""), "K7Container_BL");

  manager.sendNotificationDataRequestToNE(std::vector<std::string>{"a", "b"}, "", "names & more");
  EXPECT_EQ(test::markup(sent("vorq.notifications").back().xmlData),
            "<NEMessage action=\"GetDataByID\"><request-context/>"
            "<requestor-namespace>names &amp; more</requestor-namespace>"
            "<notification-ids><notification-id>a</notification-id>"
            "<notification-id>b</notification-id></notification-ids></NEMessage>");
}

TEST_F(BLManagerTest, HasTheViewUnloaded) {
  manager.appletDIR = "/a/R&D";
  manager.unloadView("<more/>");
  const MessageObject message = sent("UnloadApplet").at(0);
  EXPECT_EQ(message.targetType + message.targetID + message.sourceID,
            "CoreAppsPanel_UIAppdAvuve_DE");
  EXPECT_EQ(test::markup(message.xmlData),
            "<applet appletID=\"AppsPanel_UI\" appletVersion=\"1.0\"><CommandLineArguments>"
            "<uiAppletPath>/a/R&amp;D/AppsPanelUI.bundle</uiAppletPath><more/>"
            "<appletID>AppsPanel_UI</appletID><appletVersion>1.0</appletVersion>"
            "<instanceID>1</instanceID></CommandLineArguments></applet>");
}

TEST_F(BLManagerTest, SignsOutWithWhatTheHostTells) {
  ask("Init", "<data/>", "view");
  EXPECT_EQ(ask("SigningOut", "<xmlData><explicit>1</explicit></xmlData>", "view"), "Success");
  EXPECT_TRUE(log.has(40, "Could not set the pelso guid while signing out"));
  EXPECT_TRUE(findProxy<GlobalDataProxy>()->isExplicitSignOut);
  EXPECT_FALSE(manager.isViewCreatedForInstance("view"));
  EXPECT_THAT(sent("UpdateUI").at(0).xmlData, testing::HasSubstr("<ShowSpinner/>"));
  EXPECT_EQ(ask("SigningOut", "", "view"), "Success");
  EXPECT_TRUE(log.has(40, "Could not initialize signing out xml"));
  EXPECT_FALSE(findProxy<GlobalDataProxy>()->isExplicitSignOut);
}

TEST_F(BLManagerTest, KeepsTheWindowThatComesWhileAUserGoes) {
  ask("Init", "<data/>", "view");
  host.answer("PropertyChange", [this](const MessageObject&) {
    host.answer("PropertyChange", "");
    return ask("Init", "<data/>", "view");
  });
  ask("SigningOut", "<xmlData/>", "view");
  manager.sendMessageToUI("SetPinStatus", "<data/>");
  EXPECT_THAT(sentToView(), ElementsAre("INIT", "INIT", "UpdateUI", "SetPinStatus"));
}

// With a worker that runs, as in the client.
class BLManagerThreads : public test::HostedManager {
 protected:
  // The worker makes the proxies as its first act.
  static void waitForProxies() {
    CommunicationManager::getInstance()->getGlobalMessageHandler()->runOnWorker(
        [] {}, std::chrono::hours(1));
  }
};

TEST_F(BLManagerThreads, RegisterWhatThePanelWantsToHear) {
  EXPECT_EQ(start(), 0);
  EXPECT_EQ(manager.finalize(""), 0);

  const auto bindings = sent("RegisterProperties");
  ASSERT_EQ(bindings.size(), 1u);
  EXPECT_EQ(bindings[0].targetType, "Core");
  const std::string document = test::markup(bindings[0].xmlData);
  EXPECT_THAT(document, testing::StartsWith(
                            "<propertyBindings targetID=\"AppdAvuve_DE\" targetVersion=\"1.0\" "
                            "targetInstanceID=\"1\" targetMessage=\"UserAction\">"
                            "<propertyID>userActionProperty</propertyID>"
                            "<propertyID>productsAppErrorGlobalUserAction</propertyID>"));
  EXPECT_THAT(document, testing::EndsWith("<propertyID>fotaraPanelSearchTriggered</propertyID>"
                                          "</propertyBindings>"));
  EXPECT_EQ(std::ranges::count(document, '/'), 26) << "25 properties";

  const auto types = sent("VORQ.CmdCntr.registerMsg");
  ASSERT_EQ(types.size(), 1u);
  EXPECT_EQ(test::markup(types[0].xmlData),
            "<msgTypes><msgType>vorq.apps.BL.handleAppsNotification</msgType>"
            "<msgType>vorq.apps.BL.checkAndTriggerAppsNotification</msgType>"
            "<msgType>vorq.localapps.panel.refresh.deployment</msgType>"
            "<msgType>vorq.localapps.panel.refresh.updates</msgType></msgTypes>");

  const auto observers = sent("vorq.notifications");
  ASSERT_EQ(observers.size(), 2u);
  EXPECT_EQ(test::markup(observers[1].xmlData),
            "<NEMessage action=\"RegisterObserver\"><type>com.velto.vorq.command.v1</type>"
            "<sub-type>action.new.product.version</sub-type>"
            "<observer-namespace>vorq.apps.BL.handleAppsNotification</observer-namespace>"
            "</NEMessage>");
}

TEST_F(BLManagerThreads, TakeTheResolutionFromTheScreen) {
  const std::pair<double, bool> cases[] = {{72, false}, {143.9, false}, {144, true}};
  for (const auto& [dotsPerInch, isHigh] : cases) {
    const auto screen = platform::resolution.replaceWith([&] { return dotsPerInch; });
    const test::ThreadShortage noThreads;  // enough of a start
    start();
    EXPECT_EQ(manager.isHighDPI, isHigh) << dotsPerInch;
  }
}

TEST_F(BLManagerThreads, TellTheCommandsOfTheScreen) {
  const auto screen = platform::resolution.replaceWith([] { return 72.0; });
  start();
  waitForProxies();
  EXPECT_NE(findProxy<CommandLineProxy>(), nullptr);
  EXPECT_EQ(findProxy<ScreenInfoProxy>()->getDPIType(), ScreenInfoProxy::NORMAL_DPI);
  manager.finalize("");
}

// Another thread of the host asks while the panel finds out that it can't start.
TEST_F(BLManagerThreads, AnswerNobodyWithoutAWorker) {
  std::atomic<bool> isDone = false;
  std::thread other([&] {
    while (!isDone) EXPECT_THAT(ask("SwitchViewMode", ""), testing::AnyOf("", "Success"));
  });
  const test::ThreadShortage noThreads;
  EXPECT_EQ(start(), 1);
  isDone = true;
  other.join();
  EXPECT_THAT(host.messageNames(), Not(Contains("RegisterProperties")));
  EXPECT_EQ(ask("canQuit", ""), "") << "queued, and never answered";
  ask("HandlePrefMessagesFromUI", "<data/>");
  ProductsAppConfiguration::SHUTDOWN_WAIT_SECONDS = 0;
  EXPECT_EQ(manager.finalize(""), 0);
  EXPECT_FALSE(log.has(40, "Gave up waiting until what the user has chosen last is stored"));
}

TEST_F(BLManagerThreads, AnswerQuestionsAboutQuitting) {
  start();
  EXPECT_EQ(ask("canQuit", ""), "<response><canQuit>1</canQuit></response>");
  waitForProxies();  // without them nobody knows the sessions
  EXPECT_EQ(ask("canSelfUpdate", ""), "<response><canSelfUpdate>1</canSelfUpdate></response>");
  manager.exchangeQuitEnabled(false);
  EXPECT_EQ(ask("canQuit", ""), "<response><canQuit>0</canQuit></response>");
  EXPECT_EQ(ask("drovelLaunched", ""), "<response><drovelLaunched>0</drovelLaunched></response>");
  manager.exchangeQuitEnabled(true);
  EXPECT_EQ(ask("appShuttingDownMsgName", ""), "Success");
  manager.finalize("");
}

// The host opens its windows from within the panel's first request for texts.
TEST_F(BLManagerThreads, AnswerBeforeTheyHaveTheirTexts) {
  std::vector<std::string> answers;
  host.answer("LocalizeData", [&](const MessageObject& message) {
    if (answers.empty()) {
      answers = {ask("canQuit", ""), ask("CreatePrefsView", ""), ask("Init", "<data/>", "first"),
                 ask("OnUIQuit", "first"), ask("Init", "<data/>", "second")};
    }
    return test::answerInEnglish(message);
  });
  start();
  manager.finalize("");
  EXPECT_THAT(answers, ElementsAre("<response><canQuit>1</canQuit></response>", "Success",
                                   "Success", "0", "Success"));
  ASSERT_EQ(sent("CreatePrefView").size(), 1u);
  EXPECT_THAT(sent("CreatePrefView")[0].xmlData,
              testing::HasSubstr("<buttonChange>Change...</buttonChange>"));
  ASSERT_EQ(sent("INIT").size(), 1u);
  EXPECT_EQ(sent("INIT")[0].xmlData, test::kEnglishInit);
  EXPECT_FALSE(manager.isViewCreatedForInstance("first"));
  EXPECT_TRUE(manager.isViewCreatedForInstance("second"));
}

// It keeps what it uses.
TEST_F(BLManagerThreads, LeaveAWorkerBehindThatHangs) {
  start();
  std::promise<void> hangs, release;
  const auto hang = [&] {
    hangs.set_value();
    release.get_future().wait();
  };
  CommunicationManager::getInstance()->getGlobalMessageHandler()->runOnWorker(
      hang, std::chrono::milliseconds(0));
  hangs.get_future().wait();
  // Only now: the start-up run sets it too.
  ProductsAppConfiguration::SHUTDOWN_WAIT_SECONDS = 0;
  EXPECT_EQ(ask("SigningOut", "<xmlData/>"), "Success");
  EXPECT_TRUE(log.has(40, "Gave up waiting until the sessions are asked to quit"));
  EXPECT_TRUE(log.has(40, "Gave up waiting until the user is signed out"));
  EXPECT_FALSE(log.has(40, "Gave up waiting until all sessions are closed")) << "there is none";
  EXPECT_EQ(manager.finalize(""), 0);
  EXPECT_TRUE(log.has(40, "The worker doesn't end. It keeps what it uses."));
  EXPECT_THAT(host.messageNames(), Not(Contains("UnloadApplet")));

  release.set_value();
  ProductsAppConfiguration::SHUTDOWN_WAIT_SECONDS = 60;
  EXPECT_EQ(manager.finalize(""), 0);
  EXPECT_THAT(host.messageNames(), Contains("UnloadApplet"));
}

// The worker can't wait for itself.
TEST_F(BLManagerThreads, AnswerTheHostFromWithinItsOwnAnswer) {
  std::vector<std::string> answers;
  host.answer("Ask", [&](const MessageObject&) {
    answers = {ask("canQuit", ""), ask("ShuttingDown", ""), ask("SigningOut", "<xmlData/>"),
               ask("Init", "<data/>", "view")};
    return std::to_string(manager.finalize(""));
  });
  start();
  std::string reply;
  CommunicationManager::getInstance()->getGlobalMessageHandler()->runOnWorker(
      [&] { reply = manager.sendSyncMessageToCore("Ask", ""); }, std::chrono::hours(1));
  EXPECT_EQ(reply, "0");
  EXPECT_THAT(answers, ElementsAre("<response><canQuit>1</canQuit></response>", "Success",
                                   "Success", "Success"));
  EXPECT_THAT(host.messageNames(), Not(Contains("UnloadApplet")));
  manager.finalize("");
  EXPECT_THAT(host.messageNames(), Contains("UnloadApplet"));
}

// The host has threads of its own, which know nothing of each other.
TEST_F(BLManagerThreads, TakeMessagesFromOthersWhileTheyStartAndStop) {
  std::atomic<bool> isDone = false;
  std::vector<std::thread> others;
  const auto sendUntilDone = [&](const char* name, const char* reply) {
    test::HostRecord record;
    record.texts[7] = name;
    const MessageStruct message = record.toMessage();
    while (!isDone) {
      ReleaseFn release = freeMemory;
      EXPECT_STREQ(::processMessage(&message, &release), reply);
      EXPECT_EQ(release, nullptr);
    }
  };
  host.answer("RegisterProperties", [&](const MessageObject&) {
    for (int i = 0; i < 2; ++i) {
      others.emplace_back(sendUntilDone, "DownloadProgress", "");
      others.emplace_back(sendUntilDone, "canQuit", "<response><canQuit>1</canQuit></response>");
    }
    return "";
  });
  // One doesn't even wait for the start. Until then its questions are queued.
  others.emplace_back([&] {
    while (!isDone) {
      EXPECT_THAT(ask("drovelLaunched", ""),
                  testing::AnyOf("", "<response><drovelLaunched>0</drovelLaunched></response>"));
      for (const char* name : {"Init", "CreatePrefsView"}) {
        EXPECT_THAT(ask(name, "<data/>", "view"), testing::AnyOf("", "Success"));
      }
    }
  });
  EXPECT_EQ(::initialize(kStartup, &host.record), 0);
  EXPECT_EQ(::finalize(""), 0);
  isDone = true;
  for (std::thread& other : others) other.join();
}

}  // namespace
}  // namespace velto::ProductsPanel
