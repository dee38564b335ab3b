#include "sessions/ConflictRequest.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <string>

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
  request.conflictsByApp.resize(1);
  for (const auto& [workflow, operation, title] : cases) {
    request.listOnlyBody = true;  // copied from an "update all"
    fillConflictRequest(request, row, workflow, answers);
    EXPECT_EQ(request.dialogMessage, title);
    EXPECT_EQ(request.dialogAnalyticsEvent->eventSubCode, operation);
    EXPECT_EQ(request.dialogAnalyticsEvent->errorType, "InstallationError");
    EXPECT_FALSE(request.listOnlyBody) << operation;
    EXPECT_EQ(request.conflictsByApp.size(), 1u) << "the service isn't asked again";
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
