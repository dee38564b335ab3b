#include "sessions/ConflictRequest.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "clients/Analytics.h"
#include "tests/support/Panel.h"

namespace velto::ProductsPanel {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// Answers with texts that name the product.
class Texts : public test::FakeManager {
 public:
  std::string getLocalizedString(const std::string& key) override { return key + " {0}, {0}"; }
};

constexpr Signal<test::Panel> kAnswer{"answer"};

class ConflictRequestTest : public testing::Test {
 protected:
  test::Panel panel;
  const Texts texts;
  ProductSessionData* row = panel.addRow("DRAW", "1.0");
  ConflictingProcessVO request;
  const ConflictAnswers answers{kAnswer, kAnswer, kAnswer, &panel, SessionNumber::NONE};
};

TEST_F(ConflictRequestTest, SaysWhatIsDoneWithTheProduct) {
  const struct {
    ZVProductWorkflow workflow;
    const char* operation;
    const char* title;
  } cases[] = {
      {ZV_INSTALL_WORKFLOW, "Install", "$$$/VORQ/AppsPanel/ConflictInstalling DRAW 1.0, {0}"},
      {ZV_UPDATE_WORKFLOW, "Update", "$$$/VORQ/AppsPanel/ConflictUpdating DRAW 1.0, {0}"},
      {ZV_UNINSTALL_WORKFLOW, "Uninstall", "$$$/VORQ/AppsPanel/ConflictUninstalling DRAW 1.0, {0}"},
  };
  for (const auto& [workflow, operation, title] : cases) {
    request.listOnlyBody = true;  // copied from an "update all"
    fillConflictRequest(request, row, workflow, answers);
    EXPECT_EQ(request.dialogMessage, title);
    EXPECT_EQ(request.dialogAnalyticsEvent->eventSubCode, operation);
    EXPECT_EQ(request.dialogAnalyticsEvent->errorType, "InstallationError");
    EXPECT_FALSE(request.listOnlyBody) << operation;
  }
}

TEST_F(ConflictRequestTest, KnowsWhatTheServiceHasSaidOfTheseApplications) {
  const struct {
    std::vector<std::string> known;  // to the step before
    std::vector<std::string> wanted;
    std::vector<std::string> kept;  // without any the service is asked
  } cases[] = {
      {{"DRAW", "FILM"}, {"DRAW"}, {"DRAW"}},
      {{"DRAW", "DRAW"}, {"DRAW"}, {"DRAW", "DRAW"}},
      {{"FILM"}, {"DRAW", "FILM"}, {}},
      {{""}, {"DRAW"}, {}},
  };
  const auto appOf = [](const std::string& code) {
    ConflictingProcessVO::_singleAppData app;
    app.sapCode = code;
    return app;
  };
  for (const auto& [known, wanted, kept] : cases) {
    request.conflictsByApp.clear();
    request.appsToCheck.clear();
    for (const std::string& code : known) request.conflictsByApp.push_back({appOf(code), {}});
    for (const std::string& code : wanted) request.appsToCheck.push_back(appOf(code));
    fillConflictRequest(request, row, ZV_INSTALL_WORKFLOW, answers);
    std::vector<std::string> codes;
    for (const auto& [app, conflicts] : request.conflictsByApp) codes.push_back(app.sapCode);
    EXPECT_EQ(codes, kept) << testing::PrintToString(known);
  }
}

TEST_F(ConflictRequestTest, ReportsOnlyADialogThatWasShown) {
  const test::SentNotifications sent;
  sendConflictCheckEvent(request, "Cancel");
  fillConflictRequest(request, row, ZV_INSTALL_WORKFLOW, answers);
  sendConflictCheckEvent(request, "Cancel");
  EXPECT_THAT(sent.names(), IsEmpty());
  request.dialogAnalyticsEvent->eventName = "shown";
  sendConflictCheckEvent(request, "Cancel");
  EXPECT_THAT(sent.names(), ElementsAre("SEND_ANALYTICS_COMMAND"));
}

}  // namespace
}  // namespace velto::ProductsPanel
