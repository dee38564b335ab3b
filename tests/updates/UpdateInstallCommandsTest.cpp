#include "updates/UpdateInstallCommands.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <string>
#include <string_view>
#include <vector>

#include "clients/Analytics.h"
#include "tests/support/Participants.h"
#include "tests/updates/UpdatingPanel.h"
#include "ui/PopupVo.h"

namespace velto::ProductsPanel {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

constexpr char kProgress[] = "UpdateInstallProgress";
constexpr char kError[] = "UpdaterInstallError";
constexpr char kInstalled[] = "<result>success</result><installComplete>true</installComplete>";
constexpr char kConflict[] =
    "<errorType>ConflictingProcessError</errorType>"
    "<conflicting_process>warn:Beta{|}block:Alpha{|}Gamma</conflicting_process>";

std::string percentage(const std::string& text) {
  return "<result>success</result><percentage>" + text + "</percentage>";
}

class UpdateInstallCommandsTest : public testing::Test {
 protected:
  UpdateInstallCommandsTest() {
    FacadeWrapper::getInstance()->registerCommand("SEND_ANALYTICS_COMMAND", &analytics);
  }

  // Its first update is being installed.
  SingleUpdateSession* startInstall(const std::string& code) {
    return panel.download(panel.startUpdate(code));
  }

  test::UpdatingPanel panel;
  std::vector<ETSInfoVO> events;
  test::Command analytics{[this](const auto& notification) {
    events.push_back(*test::bodyAs<const ETSInfoVO>(notification));
  }};
};

TEST_F(UpdateInstallCommandsTest, TheRowShowsHowFarBothUpdatesAre) {
  SingleUpdateSession* session = startInstall("DRAW");
  const ProductSessionData* row = session->productSessionData;
  panel.takeJobs();
  // The percentage's prefix tells its base.
  const std::pair<const char*, int> cases[] = {{"", 50}, {"012", 52}, {"0x1A", 55}, {"50", 60}};
  for (const auto& [text, percent] : cases) {
    panel.report(session, kProgress, percentage(text));
    EXPECT_EQ(test::progressOf(row).percent, percent) << text;
    EXPECT_TRUE(test::progressOf(row).isCancelEnabled);
  }
  panel.report(session, kProgress, percentage("60") + "<installComplete>TRUE</installComplete>");
  EXPECT_THAT(panel.takeJobs(), IsEmpty());

  panel.report(session, kProgress, kInstalled);
  EXPECT_THAT(panel.takeJobs(), ElementsAre("installUpdates"));
  panel.report(session, kProgress, percentage("50"));
  EXPECT_EQ(test::progressOf(row).percent, 85);
  EXPECT_FALSE(test::progressOf(row).isCancelEnabled) << "it is the last one";
  panel.report(session, kProgress, kInstalled);
  EXPECT_THAT(panel.takeJobs(), ElementsAre("releaseCurrentDeploymentLock", "closeSessionAsync"));
}

// Else every other install would wait while the row offers Retry.
TEST_F(UpdateInstallCommandsTest, AFailedInstallGivesUpTheLockAndItsPlace) {
  const struct {
    const char* report;
    const char* content;
    const char* description;
    const char* errorType;
    const char* errorCode;
  } cases[] = {
      {kError, "<errorType>UpdateNotApplicable</errorType><errorCode>U44</errorCode>",
       "UpdateErrors/appMovedErrTitle", "InstallationError", "U44"},
      {kError, "<errorType>conflictingprocesserror</errorType>",
       "UpdateErrors/genericInstallFailure", "InstallationError", ""},
      {kProgress, "<result>failure</result><errorType>UpdaterUACError</errorType>",
       "InstallErrors/adminPriviledgeErr", "GenericError", ""},
      {kProgress, "<percentage>50</percentage>", "DownloadErrors/fatalDownloadErr", "GenericError",
       ""},
      {kProgress, "<result>failure</result><installComplete>true</installComplete>",
       "DownloadErrors/fatalDownloadErr", "GenericError", ""},
  };
  std::string product = "AAAA";
  SingleUpdateSession* session = startInstall(product);
  for (const auto& [report, content, description, errorType, errorCode] : cases) {
    SCOPED_TRACE(std::string(report) + content);
    ++product[0];
    SingleUpdateSession* next = panel.startUpdate(product);
    panel.takeJobs();
    events.clear();
    panel.report(session, report, content);
    EXPECT_EQ(test::errorOf(session->productSessionData).errTitle, "ErrorUpdateFailed");
    EXPECT_EQ(test::errorOf(session->productSessionData).errDesc, description);
    EXPECT_NE(panel.session.updatesContainer->getUpdateforRefID(
                  session->productSessionData->baseProduct->sapCode + "/1"),
              nullptr)
        << "it is still to be installed";
    ASSERT_FALSE(events.empty());
    EXPECT_EQ(events.front().eventName, "VORQ_APPS_UPDATE_FAIL");
    EXPECT_EQ(events.front().errorType, errorType);
    EXPECT_EQ(events.front().errorCode, errorCode);
    EXPECT_THAT(panel.takeJobs(), ElementsAre("releaseCurrentDeploymentLock", "downloadUpdates"));
    EXPECT_EQ(panel.host.messageNames().back(), "EnableSignOut");
    session = panel.download(next);
  }
}

TEST_F(UpdateInstallCommandsTest, ACancelledInstallClosesWhenItsUpdateHasEnded) {
  const std::pair<const char*, const char*> ends[] = {
      {kProgress, kInstalled},
      {kProgress, "<result>failure</result>"},
      {kError, ""},
      {kError, kConflict},
      {"cancelComplete", ""},
  };
  std::string product = "AAAA";
  SingleUpdateSession* session = startInstall(product);
  for (const auto& [report, content] : ends) {
    SCOPED_TRACE(std::string(report) + content);
    ++product[0];
    SingleUpdateSession* next = panel.startUpdate(product);
    const ProductSessionData* row = session->productSessionData;
    panel.takeJobs();
    handleCancelClickAction(session->productSessionData);
    panel.report(session, kProgress, percentage("80"));
    EXPECT_EQ(test::progressOf(row).stage, ProdProgressMode::FINISHING);
    EXPECT_THAT(panel.takeJobs(), IsEmpty());

    panel.report(session, report, content);
    EXPECT_FALSE(row->isErrorShown());
    EXPECT_EQ(panel.dialog(), nullptr);
    // The installer that meets a conflict waits for an answer.
    const std::vector<std::string> closing = {"downloadUpdates", "closeSessionAsync"};
    std::vector<std::string> jobs = panel.takeJobs();
    if (std::string_view(content) == kConflict) {
      EXPECT_EQ(jobs.front(), "userAction");
      jobs.erase(jobs.begin());
    }
    EXPECT_EQ(jobs, closing);
    panel.report(session, "CloseSessionResult");
    EXPECT_FALSE(panel.isOpen(session));
    session = panel.download(next);
  }
}

TEST_F(UpdateInstallCommandsTest, TheUserClosesWhatIsInTheInstallersWay) {
  SingleUpdateSession* session = startInstall("DRAW");
  panel.manager.messagesToUI.clear();
  events.clear();
  panel.report(session, kError, kConflict);
  const auto& [message, document] = panel.manager.messagesToUI.front();
  EXPECT_EQ(message, "UpdateHeaderBar");
  EXPECT_EQ(JobReply(document).value("//headerText"), "");
  ASSERT_NE(panel.dialog(), nullptr);
  EXPECT_EQ(panel.dialog()->title, "$$$/VORQ/AppsPanel/ConflictUpdating");
  EXPECT_EQ(panel.dialog()->bodyText,
            "$$$/VORQ/AppsPanel/InstallErrors/conflictingProcessErr"
            "$$$/VORQ/AppsPanel/Hyphen Alpha<br>$$$/VORQ/AppsPanel/Hyphen Beta<br>");
  EXPECT_EQ(session->conflictingProcessNames, "Alpha,Beta");
  ASSERT_EQ(events.size(), 1u);
  EXPECT_EQ(events[0].eventName, "VORQ_APPS_UPDATE_ERROR");
  EXPECT_EQ(events[0].errorType, "InstallationError");
  EXPECT_EQ(events[0].errorInfo, "warn:Beta{|}block:Alpha{|}Gamma-Alpha\n-Beta\n");
}

// Else its answer would count for the install that Retry begins.
TEST_F(UpdateInstallCommandsTest, AnotherErrorTakesTheQuestionAway) {
  SingleUpdateSession* session = startInstall("DRAW");
  panel.report(session, kError, kConflict);
  panel.report(session, kError, "<errorType>UpdateNotApplicable</errorType>");
  EXPECT_EQ(panel.dialog(), nullptr);
  EXPECT_TRUE(session->productSessionData->isErrorShown());
}

TEST_F(UpdateInstallCommandsTest, TheInstallGoesOnOrStopsAsTheUserSays) {
  const auto lastAnswer = [&] {
    return JobReply(panel.host.messages().back().xmlData).value("//userAction");
  };
  SingleUpdateSession* session = startInstall("DRAW");
  for (int i = 0; i < 2; ++i) panel.report(session, kError, kConflict);
  panel.answerDialog("primary");
  EXPECT_EQ(lastAnswer(), "continue");
  EXPECT_EQ(panel.dialog(), nullptr) << "told twice, it is asked once";
  panel.report(session, kProgress, percentage("50"));
  EXPECT_EQ(test::progressOf(session->productSessionData).percent, 60);

  panel.report(session, kError, kConflict);
  panel.answerDialog("tertiary");
  EXPECT_EQ(lastAnswer(), "cancel");
  panel.report(session, "cancelComplete");
  EXPECT_EQ(panel.host.messageNames().back(), "closeSessionAsync");
}

}  // namespace
}  // namespace velto::ProductsPanel
