#include "updates/InitUpdateSessionCommand.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "catalog/CatalogueXml.h"
#include "tests/support/Conflicts.h"
#include "tests/support/Participants.h"
#include "tests/updates/UpdatingPanel.h"

namespace velto::ProductsPanel {
namespace {

using testing::ElementsAre;

constexpr auto kZorb = DeploymentType::ZORB;
constexpr auto kZV = DeploymentType::ZV_PACKAGE;

class InitUpdateSessionCommandTest : public testing::Test {
 protected:
  InitUpdateSessionCommandTest() {
    FacadeWrapper::getInstance()->registerCommand("EXECUTE_ZV_PRODUCT_STATE_MACHINE", &setup);
    FacadeWrapper::getInstance()->registerCommand("updatesEnded", &install);
  }

  ProductSessionData* addRow(DeploymentType packageType) {
    const std::string code = "DRAW" + std::to_string(++rows);
    return packageType == kZV ? panel.addRow(code, "1.0", kZV) : panel.addUpdatableRow(code);
  }
  static void start(ProductSessionData* row) {
    const UpdateStateMachineVo request{row, {""}, nullptr, 0, {}};
    notify(notifications::InitUpdateSessionCommand::INIT_UPDATE_SESSION, &request);
  }
  void refuseSessions() {
    panel.host.answer("createSession", "<output><result>failed</result></output>");
  }
  void allowSession(const std::string& key) {
    panel.host.answer("createSession", "<output><SessionKey>" + key + "</SessionKey></output>");
  }
  bool isUpdating(const ProductSessionData* row) const {
    return panel.updateSessions.getAppropriateSessionProxyForViewVo(row->viewContext) != nullptr ||
           panel.productSessions.getAppropriateSessionProxyForViewVo(row->viewContext) != nullptr;
  }

  test::UpdatingPanel panel;
  int rows = 0;
  // Those that "Setup" is to run.
  std::vector<const void*> started;
  test::Command setup{
      [this](const auto& notification) { started.push_back(notification.getBody()); }};
  // What the install hears whose updates these are: whether some are missing.
  std::optional<bool> isIncomplete;
  test::Command install{[this](const auto& notification) {
    const auto* updates = test::bodyAs<const UpdateAfterInstallCompleteVo>(notification);
    EXPECT_TRUE(updates->isDone);
    isIncomplete = updates->isIncomplete;
  }};
};

TEST_F(InitUpdateSessionCommandTest, StartsNothingThatIsUnderWayOrDoneOrTooLate) {
  using Row = ProductSessionData;
  const struct {
    const char* description;
    DeploymentType packageType;
    std::function<void(Row*)> prepare;
  } cases[] = {
      {"busy", kZorb, [](Row* row) { row->isWorkflowActive = true; }},
      {"busy", kZV, [](Row* row) { row->isWorkflowActive = true; }},
      {"updated", kZorb, [](Row* row) { row->isUpdateCompleted = true; }},
      {"updated", kZV, [](Row* row) { row->isInstalledInSession = true; }},
      {"no language", kZV, [](Row* row) { row->sessionPreferences.reset(); }},
      {"quitting", kZorb, [this](Row*) { panel.updateSessions.isQuittingAll = true; }},
      {"quitting", kZV, [this](Row*) { panel.productSessions.isQuittingAll = true; }},
      {"shut-down", kZorb, [this](Row*) { panel.data.isAppClosing = true; }},
      {"shut-down", kZV, [this](Row*) { panel.data.isAppClosing = true; }},
  };
  for (const auto& [description, packageType, prepare] : cases) {
    SCOPED_TRACE(std::string(description) + " " + packageTypeName(packageType));
    ProductSessionData* row = addRow(packageType);
    prepare(row);
    const bool wasActive = row->isWorkflowActive;
    start(row);
    EXPECT_EQ(panel.sessionCount, 0);
    EXPECT_EQ(row->isWorkflowActive, wasActive);
    panel.updateSessions.isQuittingAll = panel.productSessions.isQuittingAll = false;
    panel.data.isAppClosing = false;
  }
}

TEST_F(InitUpdateSessionCommandTest, AnUpdateThatFailedToStartCanBeTriedAgain) {
  for (const DeploymentType packageType : {kZorb, kZV}) {
    SCOPED_TRACE(packageTypeName(packageType));
    ProductSessionData* row = addRow(packageType);
    row->productMode = ProductMode::UPDATE;
    row->isPartOfUpdateAll = true;
    row->updateWaitingForUpdateVo(false);
    refuseSessions();
    start(row);
    EXPECT_FALSE(isUpdating(row));
    EXPECT_FALSE(row->isPartOfUpdateAll);
    EXPECT_NE(dynamic_cast<ProdUpdateMode*>(row->currentView.get()), nullptr);
    allowSession(row->viewContext);
    start(row);
    EXPECT_TRUE(isUpdating(row));
  }
}

// It holds the install queue until it hears of them.
TEST_F(InitUpdateSessionCommandTest, AnInstallHearsThatItsUpdatesDidNotStart) {
  const struct {
    const char* description;
    std::function<void(ProductSessionData*)> prepare;
    bool isIncomplete;
  } cases[] = {
      {"updated", [](auto* row) { row->isUpdateCompleted = true; }, false},
      {"quitting", [this](auto*) { panel.updateSessions.isQuittingAll = true; }, true},
      {"no session", [this](auto*) { refuseSessions(); }, true},
  };
  for (const auto& [description, prepare, isExpectedIncomplete] : cases) {
    SCOPED_TRACE(description);
    ProductSessionData* row = addRow(kZorb);
    row->isWorkflowActive = true;
    prepare(row);
    isIncomplete.reset();
    const UpdateStateMachineVo request{row, {"updatesEnded"}, nullptr, 1, {}};
    notify(notifications::InitUpdateSessionCommand::INIT_UPDATE_SESSION, &request);
    EXPECT_EQ(isIncomplete, isExpectedIncomplete);
    EXPECT_TRUE(row->isWorkflowActive) << "the install still has the row";
    panel.updateSessions.isQuittingAll = false;
  }
}

TEST_F(InitUpdateSessionCommandTest, ARemovalThatWaitsForTheUserGivesWay) {
  ProductSessionData* row = addRow(kZorb);
  row->isWorkflowActive = true;
  row->isUninstallStarted = true;
  SingleProductSession* removal =
      openProductSession(std::make_unique<SingleProductSession>(row, ZV_UNINSTALL_WORKFLOW));
  removal->forbidQuit();
  start(row);
  EXPECT_EQ(findOpenSession(removal), nullptr);
  EXPECT_TRUE(panel.manager.isQuitEnabled);
  EXPECT_FALSE(row->isUninstallStarted);
  EXPECT_THAT(panel.takeJobs(), ElementsAre("closeSessionAsync", "downloadUpdates"));
}

// It has looked for the processes in the way of all its products.
TEST_F(InitUpdateSessionCommandTest, AnUpdateAllHandsOverWhatItFound) {
  test::Command check([](const auto&) { ADD_FAILURE() << "the user is asked again"; });
  FacadeWrapper::getInstance()->registerCommand("CHECK_FOR_CONFLICTING_PROCESS", &check);
  ProductSessionData* row = addRow(kZorb);
  row->isPartOfUpdateAll = true;
  UpdateStateMachineVo request{row, {""}, nullptr, 0, {}};
  request.conflictingProcessVo.conflictsByApp = {
      {ConflictingProcessVO::_singleAppData(row), {test::conflict("draw")}}};
  notify(notifications::InitUpdateSessionCommand::INIT_UPDATE_SESSION, &request);
  SingleUpdateSession* session =
      panel.updateSessions.getAppropriateSessionProxyForViewVo(row->viewContext);
  panel.download(session);
  EXPECT_THAT(panel.takeJobs(),
              ElementsAre("downloadUpdates", "downloadUpdates", "acquireDeployementLock",
                          "setConflictingProcessData", "installUpdates"));
}

TEST_F(InitUpdateSessionCommandTest, SetupUpdatesItsOwnProducts) {
  const struct {
    bool isPreviousVersion;
    bool isAppUpdate;
    bool isEndOfLife;
    bool installsPreviousVersion;
  } cases[] = {{false, false, false, false},
               {true, false, false, true},
               {true, false, true, false},
               {false, true, false, false}};
  for (const auto& [isPreviousVersion, isAppUpdate, isEndOfLife, installsPrevious] : cases) {
    SCOPED_TRACE(testing::Message() << isPreviousVersion << isAppUpdate << isEndOfLife);
    ProductSessionData* row = addRow(kZV);
    row->isInstalledInSession = isPreviousVersion;
    row->isOfferedAsPreviousVersion = isPreviousVersion;
    row->isAppUpdate = isAppUpdate;
    row->baseProduct->isShownInNewApps = !isEndOfLife;
    UpdateStateMachineVo request{row, {""}, nullptr, 0, {}};
    request.conflictingProcessVo.dialogMessage = "found";
    notify(notifications::InitUpdateSessionCommand::INIT_UPDATE_SESSION, &request);

    const SingleProductSession* session =
        panel.productSessions.getAppropriateSessionProxyForViewVo(row->viewContext);
    ASSERT_NE(session, nullptr);
    EXPECT_EQ(started.back(), session);
    EXPECT_EQ(session->zvWorkflow, ZV_UPDATE_WORKFLOW);
    EXPECT_EQ(session->isPreviousVersionInstall, installsPrevious);
    EXPECT_EQ(session->isOlderVersionUninstall, isAppUpdate);
    EXPECT_EQ(session->conflictingProcessData.dialogMessage,
              installsPrevious || isAppUpdate ? "found" : "");
    EXPECT_TRUE(row->isWorkflowActive);
    EXPECT_FALSE(row->isInstalledInSession);
  }
}

}  // namespace
}  // namespace velto::ProductsPanel
