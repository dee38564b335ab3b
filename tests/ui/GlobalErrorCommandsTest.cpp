#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "core/host/ProcessMessageManager.h"
#include "core/workflow/StateManager.h"
#include "core/workflow/WorkflowManager.h"
#include "tests/support/Panel.h"
#include "tests/support/Participants.h"
#include "ui/GlobalErrorCommands.h"

namespace velto::ProductsPanel {
namespace {

using State = GlobalSessionProxy::GlobalState;
using testing::_;
using testing::AllOf;
using testing::Contains;
using testing::Each;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;
using testing::Pair;
using testing::SizeIs;

constexpr char kGlobalError[] = "GLOBAL_ERROR_HANDLER";
constexpr char kDownloadError[] = "DOWNLOAD_ERROR_HANDLER";
constexpr char kRetry[] = "GLOBAL_ERROR_RETRY_HANDLER";
constexpr char kList[] = "REFRESH_PRODUCTS_ARRAY_LIST_COMMAND";

// The real machine of a run, whose services fail once and never answer afterwards.
class GlobalErrorCommandsTest : public testing::Test {
 protected:
  struct Service {
    State state;
    const char* request;
    const char* error;
  };
  static constexpr Service kServices[] = {
      {State::PREPROCESS_APPLET_STATE, "PREPROCESS_APPLET", kGlobalError},
      {State::PRE_FETCH_ICONS_STATE, "PREFETCH_PRODUCTS_ICONS", kDownloadError},
      {State::READ_UPDATES_PREF_STATE, "READ_UPDATES_PREFERENCE", kGlobalError},
      {State::LOAD_PREFERENCES, "LOAD_PREFERENCES_FOR_CURRENT", kGlobalError},
      {State::FETCH_ALL_PRODUCTS_INFORMATION_STATE, "FETCH_AVAILABLE_PRODUCTS", kDownloadError},
      {State::FETCH_ALL_UPDATES_INFORMATION_STATE, "FETCH_AVAILABLE_UPDATES", kDownloadError},
      {State::PARSE_ALL_UPDATES_INFORMATION_STATE, "PARSE_AVAILABLE_UPDATES", kGlobalError},
  };

  GlobalErrorCommandsTest() {
    panel.manager.containerBL = &container;
    FacadeWrapper* facade = FacadeWrapper::getInstance();
    facade->registerCommand("EXECUTE_WORKFLOW", &stateManager);
    facade->registerCommand("EXECUTE_WORKFLOW_MANAGER", &workflowManager);
    facade->registerCommand(kGlobalError, &globalError);
    facade->registerCommand(kDownloadError, &downloadError);
    facade->registerCommand(kRetry, &retry);
    facade->registerCommand(kList, &list);
    facade->registerCommand("updatesRunEnded", &requester);
    for (const Service& service : kServices) facade->registerCommand(service.request, &services);
  }

  // Lets the service fail in a run that has come so far.
  void failIn(const Service& service, GlobalStateMachineVo::WorkflowType workflow) {
    requests.clear();
    panel.manager.propertyChanges.clear();
    const bool areIconsThere = service.state > State::PRE_FETCH_ICONS_STATE;
    panel.data.icons = areIconsThere ? IconsState::THERE : IconsState::MISSING;
    session.resetQZMStates();
    error = service.error;
    session.currentRequest = {
        .completion = {Signal<GlobalErrorCommandsTest>{"updatesRunEnded"}, this},
        .workflowType = workflow};
    session.enterState(service.state);
  }

  static std::string output(const std::string& errorType) {
    return "<output><errorType>" + errorType + "</errorType></output>";
  }

  test::Panel panel;
  GlobalSessionProxy& session = panel.session;
  ContainerClientWrapper container{{}, GetMessageManager()->getExternalGateway()};
  StateManager stateManager;
  WorkflowManager workflowManager;
  GlobalErrorHandler globalError;
  DownloadErrorHandler downloadError;
  GlobalErrorRetryHandler retry;

  const char* error = nullptr;        // of the next request
  std::vector<std::string> requests;  // to the services
  test::Command services{[this](const auto& notification) {
    requests.push_back(notification.getName());
    if (error != nullptr) test::send(std::exchange(error, nullptr));
  }};
  int lists = 0;
  test::Command list{[this](const auto&) { ++lists; }};
  std::vector<const void*> endedRuns;
  test::Command requester{
      [this](const auto& notification) { endedRuns.push_back(notification.getBody()); }};
};

TEST_F(GlobalErrorCommandsTest, AFailedRunRestsUntilItsLastStepIsRetried) {
  for (const Service& service : kServices) {
    SCOPED_TRACE(service.request);
    failIn(service, GlobalStateMachineVo::FULL_RUN);
    EXPECT_THAT(requests, ElementsAre(service.request));
    EXPECT_EQ(session.currentGlobalState, service.state);
    ASSERT_THAT(panel.manager.propertyChanges, ElementsAre(Pair("productsAppErrorGlobal", _)));
    EXPECT_THAT(panel.manager.propertyChanges.back().second,
                HasSubstr("<isRecoverable>true</isRecoverable>"));

    if (panel.data.icons == IconsState::ON_THEIR_WAY) {
      panel.data.icons = IconsState::MISSING;  // as the failed download's result says
    }
    test::send(kRetry);
    EXPECT_THAT(panel.manager.propertyChanges.back().second, HasSubstr("<ShowSpinner"));
    ASSERT_GE(requests.size(), 2u);
    EXPECT_EQ(requests[1], service.request);
  }
}

TEST_F(GlobalErrorCommandsTest, AFailedUpdatesRunEndsSilently) {
  for (const Service& service : kServices) {
    SCOPED_TRACE(service.request);
    endedRuns.clear();
    failIn(service, GlobalStateMachineVo::UPDATES_RUN);
    EXPECT_THAT(requests, ElementsAre(service.request));
    EXPECT_THAT(panel.manager.propertyChanges, IsEmpty());
    EXPECT_EQ(lists, 0);
    EXPECT_FALSE(panel.data.refreshes.isWaiting(RefreshScope::PRODUCTS));
    EXPECT_THAT(endedRuns, ElementsAre(this));
    EXPECT_EQ(session.currentGlobalState, State::DOWNLOADING_STATE);
    EXPECT_EQ(session.currentStateStatus, GlobalSessionProxy::SUCCEEDED);
  }
}

// Both the error and the proxy dialog may be answered, and late.
TEST_F(GlobalErrorCommandsTest, ARetryStartsNothingThatDidNotFail) {
  failIn(kServices[4], GlobalStateMachineVo::FULL_RUN);
  test::send(kRetry);
  test::send(kRetry);
  EXPECT_THAT(requests, SizeIs(2)) << "the download goes on";

  session.currentGlobalState = State::DOWNLOADING_STATE;
  panel.manager.propertyChanges.clear();
  lists = 0;
  test::send(kRetry);
  EXPECT_THAT(requests, SizeIs(2));
  EXPECT_THAT(panel.manager.propertyChanges, IsEmpty()) << "nobody would end the spinner";
  EXPECT_EQ(lists, 1);
}

TEST_F(GlobalErrorCommandsTest, AnErrorAtRestLeavesTheNextRunAlone) {
  session.currentGlobalState = State::DOWNLOADING_STATE;
  test::send(kGlobalError);
  EXPECT_THAT(panel.manager.propertyChanges, ElementsAre(Pair("productsAppErrorGlobal", _)));
  session.startUpdatesRun({.workflowType = GlobalStateMachineVo::UPDATES_RUN});
  EXPECT_THAT(requests, Contains("PREPROCESS_APPLET"));
}

TEST_F(GlobalErrorCommandsTest, ShowsWhatTheServiceSays) {
  session.currentGlobalState = State::FETCH_ALL_PRODUCTS_INFORMATION_STATE;
  test::send(kGlobalError, output("RUVCorrupt").c_str());
  EXPECT_THAT(panel.manager.propertyChanges.back().second,
              AllOf(HasSubstr("InstallErrors/dxvReinstallErr"),
                    HasSubstr("<isRecoverable>false</isRecoverable>")));
  test::send(kDownloadError, output("InvalidWebfeed").c_str());
  EXPECT_THAT(panel.manager.propertyChanges.back().second, HasSubstr("DownloadErrors/InvalidFile"));
  EXPECT_THAT(panel.host.messageNames(), Not(Contains("ShowAlert")));
}

TEST_F(GlobalErrorCommandsTest, WithoutANetworkThePanelIsCovered) {
  const struct {
    RefreshSource source;
    int downloadErrors;
  } cases[] = {{RefreshSource::LAUNCH, 0}, {RefreshSource::PERIODIC, 1}};
  for (const auto& [source, downloadErrors] : cases) {
    session.currentGlobalState = State::FETCH_ALL_PRODUCTS_INFORMATION_STATE;
    panel.data.refreshes.add({RefreshScope::ALL, source});
    panel.data.refreshes.beginFullRun();
    test::send(kDownloadError, output("networkDisconnect").c_str());
    EXPECT_THAT(panel.manager.propertyChanges.back().second,
                HasSubstr("<showScrim>true</showScrim>"));
    EXPECT_EQ(panel.data.downloadErrorCount, downloadErrors) << "the next refresh comes earlier";
  }
  std::vector<std::string> alerts;
  for (const auto& message : panel.host.messages()) {
    if (message.message == "ShowAlert") alerts.push_back(message.xmlData);
  }
  EXPECT_THAT(alerts, SizeIs(2));
  EXPECT_THAT(alerts, Each(AllOf(HasSubstr("no_network"), HasSubstr("OnSkimErrorClose"))));
}

TEST_F(GlobalErrorCommandsTest, AProxyIsAskedForItsCredentials) {
  session.currentGlobalState = State::FETCH_ALL_PRODUCTS_INFORMATION_STATE;
  panel.data.refreshes.add({RefreshScope::ALL, RefreshSource::PERIODIC});
  panel.data.refreshes.beginFullRun();
  test::send(kDownloadError, output("ProxyAuthenticationFailure").c_str());
  EXPECT_THAT(panel.host.messageNames(), Contains("ShowProxyDialog"));
  const auto& waiting = session.globalSessionData.proxyDialogue.requests;
  ASSERT_THAT(waiting, SizeIs(1));
  EXPECT_STREQ(waiting.front().continueNotification.name(), kRetry);
  EXPECT_THAT(panel.manager.propertyChanges, ElementsAre(Pair("productsAppErrorGlobal", _)));
  EXPECT_EQ(panel.data.downloadErrorCount, 0);
}

}  // namespace
}  // namespace velto::ProductsPanel
