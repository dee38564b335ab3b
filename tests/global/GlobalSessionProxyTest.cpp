/*
 * Checks the object that carries the global state machine: how a run ends, who is told about it,
 * which products wait for an answer, and which channel is the primary one. Tests put the machine
 * into a state by writing its fields and then call exitGlobalStateMachine or a reset. What follows
 * shows in messages to the host, in commands registered with the facade and in the fields
 * afterwards. A command may call back into the proxy while it is being notified, and several tests
 * depend on that.
 */
#include "global/GlobalSessionProxy.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "clients/ContainerClientWrapper.h"
#include "core/host/ProcessMessageManager.h"
#include "tests/support/FakeManager.h"
#include "tests/support/PanelState.h"
#include "tests/support/Participants.h"
#include "tests/support/ScriptedHost.h"

namespace velto::ProductsPanel {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

class GlobalSessionProxyTest : public testing::Test {
 protected:
  // The container is declared after the manager, but all members exist by the time this body runs,
  // so the address is that of a finished object.
  GlobalSessionProxyTest() { manager.containerBL = &container; }

  // An updates run on behalf of this test.
  void requestUpdatesRun(const char* notificationName) {
    // Sets the state and the request directly, without going through the steps that lead there.
    // The fixture's own address serves as the body of the completion and as the identity that
    // forgetRequester compares.
    proxy.currentGlobalState = GlobalSessionProxy::PROCESS_DOWNLOAD_REQUESTS_STATE;
    proxy.currentRequest = {.completion = {Signal<GlobalSessionProxyTest>{notificationName}, this},
                            .skipNewCheck = true,
                            .isFullRefresh = true,
                            .skipStandAlonePatches = true,
                            .workflowType = GlobalStateMachineVo::UPDATES_RUN};
  }

  test::ScriptedHost host;
  test::FakeManager manager;
  ContainerClientWrapper container{{}, GetMessageManager()->getExternalGateway()};
  test::Registered<GlobalDataProxy> data;
  test::Registered<AllUpdateSessionsProxy> updateSessions;
  test::Registered<GlobalSessionProxy> proxy;
};

TEST_F(GlobalSessionProxyTest, TheEndOfARunLetsTheUserSignOut) {
  // Without a key there would be no updates session to close, and closeSessionSync would be
  // missing from the list below.
  proxy.globalSessionData.updatesSessionInfo.sessionKey = "U";
  const int run = proxy.runNumber;
  proxy.exitGlobalStateMachine();
  EXPECT_THAT(host.messageNames(),
              ElementsAre("closeUpdaterCore", "closeSessionSync", "EnableSignOut"));
  EXPECT_NE(proxy.runNumber, run);
}

TEST_F(GlobalSessionProxyTest, OnlyACompleteRunForgetsItsTriggerAndTheDownloadErrors) {
  // The refresh has to be added before beginFullRun, which makes it the trigger of the run that
  // isPeriodic asks about.
  data.refreshes.add({RefreshScope::ALL, RefreshSource::PERIODIC});
  data.refreshes.beginFullRun();
  data.reportDownloadError();
  // Leaving from this state means that the run was cut short, so the trigger and the error count
  // stay. Leaving from DOWNLOADING_STATE, further down, counts as complete and clears both.
  proxy.currentGlobalState = GlobalSessionProxy::FETCH_ALL_PRODUCTS_INFORMATION_STATE;
  proxy.exitGlobalStateMachine();
  EXPECT_TRUE(data.refreshes.isPeriodic());
  EXPECT_EQ(data.downloadErrorCount, 1);
  proxy.currentGlobalState = GlobalSessionProxy::DOWNLOADING_STATE;
  proxy.exitGlobalStateMachine();
  EXPECT_FALSE(data.refreshes.isPeriodic());
  EXPECT_EQ(data.downloadErrorCount, 0);
}

TEST_F(GlobalSessionProxyTest, AnUpdatesRunReportsToItsRequesterWhoMayStartAnother) {
  std::vector<const void*> bodies;
  // Runs inside exitGlobalStateMachine. The state must already be DOWNLOADING_STATE by then, and
  // the request made here must not be overwritten when the exit carries on.
  test::Command requester([&](const auto& notification) {
    bodies.push_back(notification.getBody());
    EXPECT_EQ(proxy.currentGlobalState, GlobalSessionProxy::DOWNLOADING_STATE);
    requestUpdatesRun("next");
  });
  FacadeWrapper::getInstance()->registerCommand("done", &requester);
  requestUpdatesRun("done");
  proxy.currentStateStatus = GlobalSessionProxy::FAILED;
  proxy.exitGlobalStateMachine();
  EXPECT_THAT(bodies, ElementsAre(this));
  // The failure belonged to the run that ended and must not pass to the one just requested.
  EXPECT_EQ(proxy.currentStateStatus, GlobalSessionProxy::SUCCEEDED);
  EXPECT_STREQ(proxy.currentRequest.completion.name(), "next");
  EXPECT_TRUE(proxy.isUpdatesRun());

  // Ends the run requested as "next". No command has that name, so the requester is not called a
  // second time and no further request is made.
  proxy.exitGlobalStateMachine();
  EXPECT_THAT(bodies, SizeIs(1));
  EXPECT_EQ(proxy.getCurrentWorkflow(), GlobalStateMachineVo::FULL_RUN)
      << "the next run without a request is a full one";
  EXPECT_EQ(proxy.currentRequest.completion.body(), nullptr);
}

TEST_F(GlobalSessionProxyTest, ARequesterThatHasEndedHearsNothing) {
  int reports = 0;
  test::Command requester([&](const auto&) { ++reports; });
  FacadeWrapper::getInstance()->registerCommand("done", &requester);
  requestUpdatesRun("done");
  // Another address than the one in the request, so the request stays and the report still
  // arrives.
  proxy.forgetRequester(&host);
  proxy.exitGlobalStateMachine();
  EXPECT_EQ(reports, 1) << "another session has ended";
  requestUpdatesRun("done");
  proxy.forgetRequester(this);
  proxy.exitGlobalStateMachine();
  EXPECT_EQ(reports, 1);
  // With the requester gone, the run still ends in the usual state. Only the notification is left
  // out.
  EXPECT_EQ(proxy.currentGlobalState, GlobalSessionProxy::DOWNLOADING_STATE);
}

TEST_F(GlobalSessionProxyTest, TellsOnceWhichProductsWaitedForTheAnswer) {
  // The numbers are never read. Their addresses serve as two distinct products.
  int first = 0, second = 0;
  std::vector<const void*> products;
  std::string answer;
  test::Command receiver([&](const auto& notification) {
    const auto* body = test::bodyAs<const WaitingProductsAnswer>(notification);
    for (const WaitingProduct& waiting : body->products) products.push_back(waiting.product);
    answer = body->messageData;
    // Registers a product again while the answer is being handed out. The waiting list therefore
    // has to be settled before the command is notified, or this entry would be lost or reported at
    // once.
    proxy.addProductToWaiting("piiContinueClicked", &first, 0);
  });
  FacadeWrapper::getInstance()->registerCommand("SHOW_PII_COMMAND_RESPOSE", &receiver);

  proxy.sendNotificationOnWaitingProducts("piiContinueClicked", "<data/>");
  EXPECT_THAT(products, IsEmpty());
  proxy.addProductToWaiting("piiContinueClicked", &first, 0);
  proxy.addProductToWaiting("piiContinueClicked", &second, 0);
  proxy.addProductToWaiting("other", &second, 0);
  // This receiver hears nothing of it, but the product that waited for "other" is taken off the
  // list. Otherwise two would be left at the end.
  proxy.sendNotificationOnWaitingProducts("other", "");
  EXPECT_THAT(products, IsEmpty());
  proxy.sendNotificationOnWaitingProducts("piiContinueClicked", "<data/>");
  EXPECT_THAT(products, ElementsAre(&first, &second));
  EXPECT_EQ(answer, "<data/>");
  EXPECT_THAT(proxy.waitingProducts, SizeIs(1)) << "the one that began to wait meanwhile";
}

TEST_F(GlobalSessionProxyTest, TheAddressNamesThePrimaryChannel) {
  const std::pair<const char*, const char*> cases[] = {
      {"https://a.test/all", "before"},
      {"https://a.test/all?", "before"},
      {"https://a.test/all?a=1&channel&channels=b", "before"},
      {"https://a.test/all?a=1&channel=x,y&channel=z", "x"},
      {"https://a.test/all?channel=x=y", "x"},
      {"https://a.test/all?channel&channel=x", "x"},
      {"https://a.test/all?channel=", ""},
  };
  // The first parameter named exactly "channel" that has an equals sign decides, and its value
  // ends at a comma or a further equals sign: "channel=x,y&channel=z" gives x. "channels=b" is
  // another name, and a bare "channel" is passed over. An empty value does replace the old one.
  for (const auto& [address, channel] : cases) {
    // Set anew for each row, so that "before" shows that the address changed nothing.
    proxy.primaryFFCChannel = "before";
    proxy.parsePrimaryFFCChannel(address);
    EXPECT_EQ(proxy.getPrimaryFFCChannelName(), channel) << address;
  }
}

TEST_F(GlobalSessionProxyTest, AnotherChannelStandsInForThePrimaryOne) {
  // Names a channel that the catalogue does not have yet. With no channels at all, the group is
  // empty and the dialog is shown by default.
  proxy.primaryFFCChannel = "c";
  EXPECT_EQ(proxy.getPrimaryChannelInfo(), nullptr);
  EXPECT_EQ(proxy.getLatestVersionGroupName(), "");
  EXPECT_TRUE(proxy.getCurrVersionUpdateDialogDataForUpdateAll().showDialog);

  proxy.catalogueChannels["b"].latestVersionGroup = "B";
  proxy.catalogueChannels["b"].currentVersionDialogData.showDialog = false;
  // With b and d present, b stands in. Once c itself is there it takes over, although it was added
  // last.
  proxy.catalogueChannels["d"].latestVersionGroup = "D";
  EXPECT_EQ(proxy.getLatestVersionGroupName(), "B");
  EXPECT_FALSE(proxy.getCurrVersionUpdateDialogDataForUpdateAll().showDialog);
  proxy.catalogueChannels["c"].latestVersionGroup = "C";
  EXPECT_EQ(proxy.getLatestVersionGroupName(), "C");
}

TEST_F(GlobalSessionProxyTest, AResetLeavesTheStateMachineWhereItIs) {
  proxy.currentGlobalState = GlobalSessionProxy::READ_GLOBAL_PREF_STATE;
  proxy.setCurrentOSLocale("de_DE");
  proxy.isUpdatesPreferenceRead = true;
  proxy.reportedUpdateSuccesses = {"update"};
  // Naming the key is enough to add an empty channel.
  proxy.catalogueChannels["c"];
  proxy.primaryFFCChannel = "c";
  proxy.addProductToWaiting("answer", this, 0);
  // Moves the state on from the one set at the top, which is why the check after the reset expects
  // PROCESS_DOWNLOAD_REQUESTS_STATE.
  requestUpdatesRun("done");
  // May happen in the middle of a run, so the state and the pending request have to survive, while
  // what was learned from the catalogue and the preferences goes.
  proxy.resetProxyData();
  EXPECT_EQ(proxy.currentGlobalState, GlobalSessionProxy::PROCESS_DOWNLOAD_REQUESTS_STATE);
  EXPECT_STREQ(proxy.currentRequest.completion.name(), "done");
  EXPECT_EQ(proxy.getCurrentOSLocale(), "de_DE");
  EXPECT_FALSE(proxy.isUpdatesPreferenceRead);
  EXPECT_THAT(proxy.reportedUpdateSuccesses, IsEmpty());
  EXPECT_THAT(proxy.catalogueChannels, IsEmpty());
  EXPECT_THAT(proxy.waitingProducts, IsEmpty());
  EXPECT_EQ(proxy.getPrimaryFFCChannelName(), "");

  // The stronger reset: it returns the machine to its first state and drops the request, which
  // makes the workflow a full run again.
  proxy.resetQZMStates();
  EXPECT_EQ(proxy.currentGlobalState, GlobalSessionProxy::INITIALIZE_BUSINESS_STATE);
  EXPECT_EQ(proxy.getCurrentWorkflow(), GlobalStateMachineVo::FULL_RUN);
}

}  // namespace
}  // namespace velto::ProductsPanel
