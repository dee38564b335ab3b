/*
 * Checks what becomes of a request to update a row: whether a session is opened, which kind, and
 * who hears of it if not. Rows of type kZorb get an update session from panel.updateSessions,
 * those of type kZV a product session that is handed to "Setup", here a mere recorder. A row can
 * be worked on by one workflow at a time, so many tests put a removal or an install in the way
 * first. The later ones follow the data that a request carries into its session.
 */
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
#include "tests/support/InstalledProducts.h"
#include "tests/support/Participants.h"
#include "tests/updates/UpdatingPanel.h"

namespace velto::ProductsPanel {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

constexpr auto kZorb = DeploymentType::ZORB;
// Rows of this type are updated through product sessions, so what marks them as busy, done or
// quitting differs from kZorb; many tests therefore run once for each type.
constexpr auto kZV = DeploymentType::ZV_PACKAGE;

class InitUpdateSessionCommandTest : public testing::Test {
 protected:
  InitUpdateSessionCommandTest() {
    FacadeWrapper::getInstance()->registerCommand("EXECUTE_ZV_PRODUCT_STATE_MACHINE", &setup);
    FacadeWrapper::getInstance()->registerCommand("updatesEnded", &install);
  }

  ProductSessionData* addRow(DeploymentType packageType) {
    // A new code for each row, DRAW1, DRAW2 and so on, keeps the cases of a loop from meeting the
    // rows of earlier ones.
    const std::string code = "DRAW" + std::to_string(++rows);
    return packageType == kZV ? panel.addRow(code, "1.0", kZV) : panel.addUpdatableRow(code);
  }
  static void start(ProductSessionData* row) {
    const UpdateStateMachineVo request{row, {""}, nullptr, 0, {}};
    notify(notifications::InitUpdateSessionCommand::INIT_UPDATE_SESSION, &request);
  }
  // The user has asked for it, and has still to answer its questions.
  static SingleProductSession* openRemoval(ProductSessionData* row) {
    // The open sessions take ownership; the returned pointer just refers to the session. Once the
    // session may have ended, look it up with findOpenSession() before using the pointer.
    return openProductSession(std::make_unique<SingleProductSession>(row, ZV_UNINSTALL_WORKFLOW));
  }
  void refuseSessions() {
    // The answer has no SessionKey, so there is nothing to open a session with.
    panel.host.answer("createSession", "<output><result>failed</result></output>");
  }
  void allowSession(const std::string& key) {
    panel.host.answer("createSession", "<output><SessionKey>" + key + "</SessionKey></output>");
  }
  bool isUpdating(const ProductSessionData* row) const {
    // Looks in both places, because the row's type decides which of them holds the session.
    return panel.updateSessions.getAppropriateSessionProxyForViewVo(row->viewContext) != nullptr ||
           panel.productSessions.getAppropriateSessionProxyForViewVo(row->viewContext) != nullptr;
  }

  test::UpdatingPanel panel;
  int rows = 0;
  // Those that "Setup" is to run.
  std::vector<const void*> started;
  // Keeps the bare addresses, which are compared but not followed.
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
  // The two types are marked as done by different fields: isUpdateCompleted for kZorb,
  // isInstalledInSession for kZV.
  const struct {
    const char* description;
    DeploymentType packageType;
    std::function<void(Row*)> prepare;
  } cases[] = {
      {"busy", kZorb, [](Row* row) { test::keepBusy(*row); }},
      {"busy", kZV, [](Row* row) { test::keepBusy(*row); }},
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
    // Taken after prepare(), because a busy row is active already and must stay so. For the others
    // it is false, and a refused start must not leave the row claimed.
    const bool wasActive = row->isWorkflowActive();
    start(row);
    EXPECT_EQ(panel.sessionCount, 0);
    EXPECT_EQ(row->isWorkflowActive(), wasActive);
    // All cases share the panel, so a flag left set would refuse the next row for the wrong
    // reason.
    panel.updateSessions.isQuittingAll = panel.productSessions.isQuittingAll = false;
    panel.data.isAppClosing = false;
  }
}

TEST_F(InitUpdateSessionCommandTest, AnUpdateThatFailedToStartCanBeTriedAgain) {
  for (const DeploymentType packageType : {kZorb, kZV}) {
    SCOPED_TRACE(packageTypeName(packageType));
    ProductSessionData* row = addRow(packageType);
    row->productMode = ProductMode::UPDATE;
    row->updateWaitingForUpdateVo(false);
    refuseSessions();
    start(row);
    EXPECT_FALSE(isUpdating(row));
    // A claim left behind by the failed start would make the second one look like a row that is
    // busy, and it would be refused.
    EXPECT_FALSE(row->isWorkflowActive());
    EXPECT_NE(dynamic_cast<ProdUpdateMode*>(row->currentView.get()), nullptr);
    allowSession(row->viewContext);
    start(row);
    EXPECT_TRUE(isUpdating(row));
  }
}

// It holds the install queue until it hears of them.
TEST_F(InitUpdateSessionCommandTest, AnInstallHearsThatItsUpdatesDidNotStart) {
  // An update that is already done leaves nothing out, so the install hears false; where no
  // session could start, it hears true. The refusal of sessions isn't undone after its case, so it
  // has to stay last.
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
    // Stands for the install that has the row while it asks for the updates. The refused request
    // must not take this claim away.
    const RowClaim installing(row->workers, RowWork::INSTALL);
    prepare(row);
    isIncomplete.reset();
    const UpdateStateMachineVo request{row, {"updatesEnded"}, nullptr, 1, {}};
    notify(notifications::InitUpdateSessionCommand::INIT_UPDATE_SESSION, &request);
    // An empty optional equals neither true nor false, so the check also fails if the install
    // hears nothing.
    EXPECT_EQ(isIncomplete, isExpectedIncomplete);
    EXPECT_TRUE(row->isWorkflowActive()) << "the install still has the row";
    panel.updateSessions.isQuittingAll = false;
  }
}

TEST_F(InitUpdateSessionCommandTest, ARemovalThatWaitsForTheUserGivesWay) {
  ProductSessionData* row = addRow(kZorb);
  SingleProductSession* removal = openRemoval(row);
  // Set beforehand, so that the check below proves that the end of the removal allows quitting
  // again.
  removal->forbidQuit();
  start(row);
  EXPECT_EQ(findOpenSession(removal), nullptr);
  EXPECT_TRUE(panel.manager.isQuitEnabled);
  EXPECT_FALSE(row->isUninstallStarted());
  // The removal's native session is told to close before the download is asked for.
  EXPECT_THAT(panel.takeJobs(), ElementsAre("closeSessionAsync", "downloadUpdates"));
}

// Else the install would wait for its end for ever.
TEST_F(InitUpdateSessionCommandTest, ARemovalForTheSakeOfAnInstallIsLeftToIt) {
  for (const DeploymentType packageType : {kZorb, kZV}) {
    SCOPED_TRACE(packageTypeName(packageType));
    ProductSessionData* row = addRow(packageType);
    SingleProductSession* removal = openRemoval(row);
    removal->rowClaim.changeTo(RowWork::MAKING_WAY);
    removal->isOlderVersionUninstall = true;
    // Empties the list, so that the check below sees just what the update request causes.
    panel.takeJobs();
    start(row);
    EXPECT_EQ(findOpenSession(removal), removal);
    EXPECT_THAT(panel.takeJobs(), IsEmpty());
    EXPECT_THAT(started, IsEmpty());
  }
}

// Its native session takes a while to close, and its row is free meanwhile.
TEST_F(InitUpdateSessionCommandTest, ACancelReachesTheUpdateAndNotTheRemovalBefore) {
  const std::pair<const char*, std::function<void(ProductSessionData*)>> cancels[] = {
      {"a click", handleCancelClickAction},
      {"the end of all", [](ProductSessionData*) {
         notify(notifications::SessionRelatedEventCommand::SESSIONS_CANCEL_INITIATE_CMD);
       }}};
  for (const auto& [description, cancel] : cancels) {
    SCOPED_TRACE(description);
    ProductSessionData* row = addRow(kZorb);
    SingleProductSession* removal = openRemoval(row);
    removal->uninstallStep = UninstallStep::WAIT_IN_QUEUE;
    // Kept now, because the removal object may be gone by the time its result is delivered.
    const std::string key = removal->sessionId();
    handleCancelClickAction(row);
    // The removal was cancelled just before, but its CloseSessionResult is still to come. For a
    // while the row therefore has two sessions, and the cancel below has to find the newer one.
    handleUpdateClickAction(row);
    const SingleUpdateSession* updates =
        panel.updateSessions.getAppropriateSessionProxyForViewVo(row->viewContext);
    ASSERT_NE(updates, nullptr);
    cancel(row);
    panel.report(updates, "cancelComplete");
    // The old removal closes between the two results of the update, which must neither end the
    // update's session early nor keep it open.
    panel.deliver(key, "CloseSessionResult");
    panel.report(updates, "CloseSessionResult");
    EXPECT_TRUE(panel.allSessions.areAllSessionsClosed());
    EXPECT_FALSE(panel.isOpen(updates));
  }
}

// Of a patch that isn't there yet, the version before is what the user wants to remove.
TEST_F(InitUpdateSessionCommandTest, AFailedPatchIsCancelledForARemoval) {
  // Version 1.0 is really on the machine, in the row's language, while the row offers 1.1 with 1.0
  // as its base. So there is something to remove although the patch failed.
  test::installProduct(panel.machine, "DRAW", "1.0", {{ProductMetaInfoKey::InstallLang, "en_US"}});
  ProductSessionData* row = panel.addRow("DRAW", "1.1", kZV);
  row->baseProduct->baseVersion = "1.0";
  row->sessionPreferences->installLanguage.set("en_US");
  start(row);
  SingleProductSession* update =
      panel.productSessions.getAppropriateSessionProxyForViewVo(row->viewContext);
  ASSERT_NE(update, nullptr);
  // After an error that can be retried the session stays open and keeps the row, so the removal
  // can't begin until it is cancelled.
  update->errorState = ProductSessionErrorState::RETRYABLE;
  notify(notifications::InitializeProductSessionCommand::INIT_UNINSTALL_WORKFLOW_COMMAND, row);
  EXPECT_EQ(update->userAction, SessionUserAction::CANCEL);
}

// It has looked for the processes in the way of all its products.
TEST_F(InitUpdateSessionCommandTest, AnUpdateAllHandsOverWhatItFound) {
  test::Command check([](const auto&) { ADD_FAILURE() << "the user is asked again"; });
  FacadeWrapper::getInstance()->registerCommand("CHECK_FOR_CONFLICTING_PROCESS", &check);
  ProductSessionData* row = addRow(kZorb);
  // With the processes marked as checked, the session uses the conflicts found before instead of
  // looking again, which would reach the failing command above.
  UpdateStateMachineVo request{.productSessionData = row,
                               .installRequest = {.areProcessesChecked = true}};
  request.installRequest.conflictingProcesses.conflictsByApp = {
      {ConflictingProcessVO::_singleAppData(row), {test::conflict("draw")}}};
  notify(notifications::InitUpdateSessionCommand::INIT_UPDATE_SESSION, &request);
  SingleUpdateSession* session =
      panel.updateSessions.getAppropriateSessionProxyForViewVo(row->viewContext);
  panel.download(session);
  // The conflicts are handed over once the deployment lock is asked for and before the install
  // begins.
  EXPECT_THAT(panel.takeJobs(),
              ElementsAre("downloadUpdates", "downloadUpdates", "acquireDeployementLock",
                          "setConflictingProcessData", "installUpdates"));
}

TEST_F(InitUpdateSessionCommandTest, SetupUpdatesItsOwnProducts) {
  // The previous version is installed only if the row is offered as one and the product is still
  // shown among the new apps: the second case gives true, the third false. An application update
  // removes the older version instead.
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
    // For this type the flag alone would refuse the start as already updated. Being offered as a
    // previous version is what lets the row through, and the flag is cleared once the session has
    // begun.
    row->isInstalledInSession = isPreviousVersion;
    row->isOfferedAsPreviousVersion = isPreviousVersion;
    row->isAppUpdate = isAppUpdate;
    row->baseProduct->isShownInNewApps = !isEndOfLife;
    UpdateStateMachineVo request{row, {""}, nullptr, 0, {}};
    request.installRequest.conflictingProcesses.dialogMessage = "found";
    notify(notifications::InitUpdateSessionCommand::INIT_UPDATE_SESSION, &request);

    const SingleProductSession* session =
        panel.productSessions.getAppropriateSessionProxyForViewVo(row->viewContext);
    ASSERT_NE(session, nullptr);
    EXPECT_EQ(started.back(), session);
    EXPECT_EQ(session->zvWorkflow, ZV_UPDATE_WORKFLOW);
    EXPECT_EQ(session->isPreviousVersionInstall, installsPrevious);
    EXPECT_EQ(session->isOlderVersionUninstall, isAppUpdate);
    EXPECT_EQ(session->conflictingProcessData.dialogMessage, "found") << "Setup wants to know";
    EXPECT_TRUE(row->isWorkflowActive());
    EXPECT_FALSE(row->isInstalledInSession);
  }
}

}  // namespace
}  // namespace velto::ProductsPanel
