#include "updates/UpdateDownloadCommands.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <string>
#include <vector>

#include "clients/Analytics.h"
#include "global/ProductsAppConfiguration.h"
#include "tests/support/Participants.h"
#include "tests/updates/UpdatingPanel.h"
#include "ui/ErrorKinds.h"

namespace velto::ProductsPanel {
namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Not;

constexpr char kProgress[] = "UpdateDownloadProgress";
constexpr char kError[] = "UpdateDownloadError";

std::string bytes(const std::string& count) {
  return "<result>success</result><bytesDownloaded>" + count + "</bytesDownloaded>";
}

class UpdateDownloadCommandsTest : public testing::Test {
 protected:
  UpdateDownloadCommandsTest() {
    ProductsAppConfiguration::initGlobalConfigurations();
    FacadeWrapper::getInstance()->registerCommand("SEND_ANALYTICS_COMMAND", &analytics);
  }

  test::UpdatingPanel panel;
  std::vector<ETSInfoVO> events;
  test::Command analytics{[this](const auto& notification) {
    events.push_back(*test::bodyAs<const ETSInfoVO>(notification));
  }};
};

TEST_F(UpdateDownloadCommandsTest, TheRowShowsHowFarBothUpdatesAre) {
  SingleUpdateSession* session = panel.startUpdate("DRAW");
  const ProductSessionData* row = session->productSessionData;
  // The count's prefix tells its base.
  const std::pair<const char*, int> cases[] = {{"", 0}, {"200", 10}, {"0500", 16}, {"0x190", 20}};
  for (const auto& [count, percent] : cases) {
    panel.report(session, kProgress, bytes(count));
    EXPECT_EQ(test::progressOf(row).percent, percent) << count;
    EXPECT_TRUE(test::progressOf(row).isCancelEnabled);
  }
  panel.report(session, kProgress, test::kDownloaded);
  EXPECT_THAT(panel.takeJobs(), ElementsAre("downloadUpdates", "downloadUpdates"));
  panel.report(session, kProgress, bytes("300"));
  EXPECT_EQ(test::progressOf(row).percent, 35);
}

TEST_F(UpdateDownloadCommandsTest, UpdatesAfterAnInstallAreItsLastTenth) {
  SingleUpdateSession* session = panel.startUpdateAfterInstall("DRAW");
  const ProductSessionData* row = session->productSessionData;
  panel.report(session, kProgress, bytes("800"));
  EXPECT_EQ(test::progressOf(row).percent, 92);
  panel.download(session);
  panel.report(session, "UpdateInstallProgress",
               "<result>success</result><percentage>100</percentage>");
  EXPECT_EQ(test::progressOf(row).percent, 98);
}

TEST_F(UpdateDownloadCommandsTest, AFailedUpdateLetsTheNextOneInAndCanBeTriedAgain) {
  const struct {
    const char* report;
    const char* content;
    const char* description;
    const char* errorType;
    const char* errorCode;
  } cases[] = {
      {kError, "<errorType>InvalidDownloadFile</errorType><gdeErrorCode>7</gdeErrorCode>",
       "DownloadErrors/InvalidFile", "DownloadError", "7"},
      {kProgress, "<result>failure</result><errorType>mediaCorrupt</errorType>",
       "DownloadErrors/InvalidFile", "GenericError", ""},
      {kProgress, "", "DownloadErrors/fatalDownloadErr", "GenericError", ""},
      {kProgress, "<result>failure</result><downloadComplete>true</downloadComplete>",
       "DownloadErrors/fatalDownloadErr", "GenericError", ""},
  };
  SingleUpdateSession* session = panel.startUpdate("AAAA");
  std::string nextProduct = "BBBB";
  for (const auto& [report, content, description, errorType, errorCode] : cases) {
    SCOPED_TRACE(std::string(report) + content);
    SingleUpdateSession* next = panel.startUpdate(nextProduct);
    EXPECT_EQ(next->state, SingleUpdateSession::WAIT_UPDATE_QUEUE);
    panel.takeJobs();
    events.clear();
    panel.report(session, report, content);
    const BaseErrorVo& error = test::errorOf(session->productSessionData);
    EXPECT_EQ(error.errTitle, "ErrorUpdateFailed");
    EXPECT_EQ(error.errDesc, description);
    ASSERT_FALSE(events.empty());
    EXPECT_EQ(events.front().eventName, "VORQ_APPS_UPDATE_FAIL");
    EXPECT_EQ(events.front().errorType, errorType);
    EXPECT_EQ(events.front().errorCode, errorCode);
    EXPECT_EQ(next->state, SingleUpdateSession::DOWNLOADING);
    EXPECT_THAT(panel.takeJobs(), ElementsAre("downloadUpdates"));
    EXPECT_EQ(panel.host.messageNames().back(), "EnableSignOut");

    handleRetryClickAction(session->productSessionData);
    EXPECT_FALSE(session->productSessionData->isErrorShown());
    EXPECT_EQ(session->state, SingleUpdateSession::WAIT_UPDATE_QUEUE);
    handleCancelClickAction(session->productSessionData);
    session = next;
    ++nextProduct[0];
  }
}

// The updater serves one session at a time.
TEST_F(UpdateDownloadCommandsTest, TheNextUpdateGetsAnUpdaterOfItsOwn) {
  const SingleUpdateSession* session = panel.startUpdate("DRAW");
  panel.startUpdate("FILM");
  const std::size_t before = panel.host.messages().size();
  panel.report(session, kError);
  std::vector<std::string> names = panel.host.messageNames();
  names.erase(names.begin(), names.begin() + static_cast<std::ptrdiff_t>(before));
  const auto closed = std::ranges::find(names, "closeUpdaterCore");
  EXPECT_LT(closed, std::ranges::find(names, "PerformSessionJob"));
  EXPECT_EQ(std::ranges::count(names, "closeUpdaterCore"), 1);
}

TEST_F(UpdateDownloadCommandsTest, WhateverAnswersACancelEndsTheSession) {
  const std::pair<const char*, const char*> answers[] = {
      {"cancelComplete", ""},
      {kError, ""},
      {kProgress, "<result>failure</result>"},
      {kProgress, test::kDownloaded},
  };
  std::string product = "AAAA";
  for (const auto& [name, content] : answers) {
    SCOPED_TRACE(name);
    SingleUpdateSession* session = panel.startUpdate(product);
    const ProductSessionData* row = session->productSessionData;
    panel.takeJobs();
    handleCancelClickAction(session->productSessionData);
    EXPECT_EQ(events.back().eventName, "VORQ_APPS_UPDATE_DL_CANCEL");
    panel.report(session, kProgress, bytes("200"));
    EXPECT_EQ(test::progressOf(row).stage, ProdProgressMode::CANCELLING);
    EXPECT_THAT(panel.takeJobs(), ElementsAre("userAction"));
    panel.report(session, name, content);
    EXPECT_FALSE(row->isErrorShown());
    EXPECT_THAT(panel.takeJobs(), ElementsAre("closeSessionAsync"));
    panel.report(session, "CloseSessionResult");
    EXPECT_FALSE(panel.isOpen(session));
    EXPECT_FALSE(row->isWorkflowActive());
    ++product[0];
  }
}

TEST_F(UpdateDownloadCommandsTest, ALateReportDisturbsNoInstall) {
  const SingleUpdateSession* session = panel.download(panel.startUpdate("DRAW"));
  const std::pair<const char*, const char*> reports[] = {
      {kError, ""}, {kProgress, ""}, {kProgress, test::kDownloaded}};
  panel.takeJobs();
  for (const auto& [name, content] : reports) panel.report(session, name, content);
  EXPECT_EQ(session->state, SingleUpdateSession::INSTALLING);
  EXPECT_EQ(panel.session.globalSessionData.getCurrentActiveSessionJobQueueElement(
                QueueNotificationVo::HEADER_BAR),
            &session->headerBarJob)
      << "it stays there";
  EXPECT_THAT(panel.takeJobs(), IsEmpty());
  EXPECT_THAT(panel.host.messageNames(), Not(Contains("closeUpdaterCore")));
}

TEST_F(UpdateDownloadCommandsTest, OneAnswerAboutTheProxyServesAllUpdates) {
  SingleUpdateSession* first = panel.startUpdate("DRAW");
  SingleUpdateSession* second = panel.startUpdate("FILM");
  const NotificationDataVO answer{"", "<proxy-preferences/>"};
  const auto meetProxy = [&] {
    for (const SingleUpdateSession* session : {first, second}) {
      EXPECT_EQ(session->state, SingleUpdateSession::DOWNLOADING);
      panel.report(session, kError, "<errorType>ProxyAuthenticationFailure</errorType>");
      EXPECT_FALSE(session->productSessionData->isErrorShown());
    }
    EXPECT_TRUE(panel.updateSessions.anyNonErrorSessionOpen()) << "no time to sign out";
    EXPECT_THAT(panel.host.messageNames(), Contains("ShowProxyDialog"));
    panel.takeJobs();
  };

  meetProxy();
  // The two names are crossed.
  notify(notifications::NetworkProxyRelatedCommand::PROXY_CREDENTIAL_CONTINUE_CLICKED_COMMAND,
         &answer);
  EXPECT_THAT(panel.takeJobs(), ElementsAre("downloadUpdates"));
  EXPECT_EQ(second->state, SingleUpdateSession::WAIT_UPDATE_QUEUE);

  meetProxy();
  notify(notifications::NetworkProxyRelatedCommand::PROXY_POP_UP_CANCEL_SIGNAL_COMMAND, &answer);
  EXPECT_THAT(panel.takeJobs(), ElementsAre("closeSessionAsync", "closeSessionAsync"));
}

// No failure of the interface layer is of that kind yet.
TEST_F(UpdateDownloadCommandsTest, TriesTheNetworkAgainByItself) {
  std::vector<double> pauses;
  const auto sleep = platform::sleepMs.replaceWith([&](double ms) { pauses.push_back(ms); });
  DownloadErrorVo error;
  error.errCategory = BaseErrorVo::errAutoRecoverableCategory;
  SingleUpdateSession* session = panel.startUpdate("DRAW");
  const ProductSessionData* row = session->productSessionData;
  panel.takeJobs();
  // The first report after a break may already be the last.
  for (const std::string& report : {bytes("200"), std::string(test::kDownloaded)}) {
    for (int i = 0; i < 2; ++i) UpdateDownloadCommands::handleDownloadError(session, error);
    EXPECT_THAT(panel.takeJobs(), ElementsAre("downloadUpdates", "downloadUpdates"));
    EXPECT_TRUE(row->isErrorShown());
    panel.report(session, kProgress, report);
    EXPECT_FALSE(row->isErrorShown());
    EXPECT_EQ(session->networkRetryCount, 0);
  }
  EXPECT_THAT(panel.takeJobs(), ElementsAre("downloadUpdates")) << "of the second update";
  EXPECT_THAT(pauses, ElementsAre(2000, 2000, 2000, 2000));

  session->networkRetryCount = 2000;
  UpdateDownloadCommands::handleDownloadError(session, error);
  EXPECT_THAT(panel.takeJobs(), IsEmpty()) << "from now on the user decides";
  handleRetryClickAction(session->productSessionData);
  EXPECT_THAT(panel.takeJobs(), ElementsAre("downloadUpdates"));
  EXPECT_FALSE(row->isErrorShown());
}

}  // namespace
}  // namespace velto::ProductsPanel
