/*
 * Sends requests to install or remove a product to the command, then checks which session is open,
 * what its row says and which notification follows. The first fixture puts a recording receiver
 * behind the notifications that start, retry or cancel a workflow, and its helpers clear the
 * record, send one request and look up the session by the key "S" that the host hands out. The
 * second fixture registers real commands for the end of a session and for waiting requests, for
 * removals that depend on how another session goes on.
 */
#include "sessions/InitializeProductSessionCommand.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <functional>
#include <memory>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "catalog/CatalogueXml.h"
#include "clients/Analytics.h"
#include "core/workflow/InputDownloadRequests.h"
#include "core/workflow/SessionRelatedEventCommand.h"
#include "global/ProductsAppConfiguration.h"
#include "sessions/SingleProductSession.h"
#include "tests/sessions/ServedSessions.h"
#include "tests/support/Conflicts.h"
#include "tests/support/InstalledProducts.h"
#include "tests/support/InterfaceLayer.h"
#include "tests/support/Markup.h"
#include "tests/support/Panel.h"
#include "tests/support/Participants.h"
#include "ui/BaseProdViewMode.h"

namespace velto::ProductsPanel {
namespace {

using testing::_;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Pair;
using testing::SizeIs;

// The package type decides how a session starts: kZorb leads to kDownload for an install and to
// kUninstall for a removal, while kZV leads to kRunSetup for both.
constexpr auto kZorb = DeploymentType::ZORB;
constexpr auto kZV = DeploymentType::ZV_PACKAGE;

// The receiver is registered under these strings and the tests compare its record with them, so a
// string that differs from what the command sends would leave the record empty.
constexpr char kRunSetup[] = "EXECUTE_ZV_PRODUCT_STATE_MACHINE";
constexpr char kDownload[] = "VALIDATE_PRODUCT_DOWNLOAD_WORKFLOW";
constexpr char kUninstall[] = "EXEUCTE_PRODUCT_UNINSTALL_WORKFLOW";
constexpr char kOlderVersionGone[] = "OLDER_VERSION_UNINSTALL_COMPLETE_NOTIFICATION";

// Nobody drives the sessions that are started.
class InitializeProductSessionCommandTest : public testing::Test {
 protected:
  using enum ProductSessionErrorState;

  // Tests start with a host that grants sessions; those about a refusal call refuseSessions()
  // themselves. The facade gets the addresses of members, which exist by now because the body runs
  // after their construction.
  InitializeProductSessionCommandTest() {
    allowSessions();
    FacadeWrapper* facade = FacadeWrapper::getInstance();
    facade->registerCommand("INIT_DOWNLOAD_WORKFLOW", &command);
    facade->registerCommand("INIT_UNINSTALL_WORKFLOW", &command);
    for (const char* name :
         {kRunSetup, kDownload, kUninstall, kOlderVersionGone, "PERFORM_POST_INSTALL_ACTIONS",
          "HANDLE_ZV_ERROR_RETRY", "HANDLE_RETRY_CLICKED", "CANCEL_ZV_PRODUCT_OPERATION"}) {
      facade->registerCommand(name, &receiver);
    }
  }

  // The key is the same for each session, which is what lets started() find the newest request's
  // session without knowing its row.
  void allowSessions() {
    panel.host.answer("createSession",
                      "<output><SessionKey>S</SessionKey><tempPath>/session</tempPath></output>");
  }
  // An answer without a SessionKey is how the host says no; the command then logs that it failed
  // to make the native session and leaves the row as it was.
  void refuseSessions() {
    panel.host.answer("createSession", "<output><result>failed</result></output>");
  }

  // The mode INSTALL marks a row that is offered for installation. Rows for a removal come from
  // panel.addRow() directly and don't get it.
  ProductSessionData* addNewRow(const std::string& version, DeploymentType packageType = kZorb,
                                const std::string& sapCode = "DRAW") {
    ProductSessionData* row = panel.addRow(sapCode, version, packageType);
    row->productMode = ProductMode::INSTALL;
    return row;
  }

  // Of the version "1".
  ProductSessionData* addPatch() {
    // The patch shares the code "DRAW" with the row of version "1" and names that version as its
    // base, so work on 1.1 also concerns a request for 1.
    ProductSessionData* patch = addNewRow("1.1", kZV);
    patch->baseProduct->baseVersion = "1";
    return patch;
  }

  // Opens a session without the command, to stand for work that is already going on or has failed.
  // It is filed under the row's view context and not under "S", so started() doesn't take it for a
  // new one.
  SingleProductSession* openSession(ProductSessionData* row,
                                    ProductSessionErrorState errorState = NONE,
                                    ZVProductWorkflow workflow = ZV_INSTALL_WORKFLOW) {
    // The panel's sessions take ownership here; the pointer that is returned is just a view and
    // ends with them.
    auto* session = panel.productSessions.addProductSessionAndProductProxy(
        row->viewContext, std::make_unique<SingleProductSession>(row, workflow));
    // The session must carry the same id as the key it is filed under, because tests pass
    // sessionId() on as the parent of a removal.
    session->getCurrSessionData()->setSessionId(row->viewContext);
    session->errorState = errorState;
    panel.productSessions.addProductViewVoAndProductProxy(row->viewContext, session);
    return session;
  }

  // The session that was started, if there is one.
  SingleProductSession* install(ProductSessionData* row, const InstallRequest& request = {}) {
    // Without this, the record would still hold what an earlier request of the same test caused.
    // The result of the lookup is not reset in the same way: a session "S" from an earlier request
    // is returned again if it is still open.
    received.clear();
    requestInstall(row, request);
    return started();
  }
  SingleProductSession* uninstall(ProductSessionData* row) {
    received.clear();
    notify(notifications::InitializeProductSessionCommand::INIT_UNINSTALL_WORKFLOW_COMMAND, row);
    return started();
  }
  // For the sake of the install with that session.
  SingleProductSession* uninstallFor(const std::string& parentSessionId, ProductSessionData* row,
                                     const ConflictingProcessVO& conflicts = {}) {
    received.clear();
    // The request is a local, so the body is valid only during the call below. The type
    // "AppUpdate" goes with a body of this kind, whereas a plain removal sends the row itself.
    const OlderVersionUninstallRequest request{.parentSessionId = parentSessionId,
                                               .productSessionData = row,
                                               .conflictingProcesses = conflicts};
    FacadeWrapper::getInstance()->sendNotification("INIT_UNINSTALL_WORKFLOW", &request,
                                                   "AppUpdate");
    return started();
  }
  SingleProductSession* started() const {
    return panel.productSessions.getAppropriateSessionProxyForSessId("S");
  }

  // Declared first, so the panel is built before the commands and outlives them.
  test::Panel panel;
  InitializeProductSessionCommand command;
  // Bodies are kept as bare addresses and compared with session pointers, without being read. The
  // vector stands before the receiver, whose lambda writes to it.
  std::vector<std::pair<std::string, const void*>> received;
  test::Command receiver{[this](const auto& notification) {
    received.emplace_back(notification.getName(), notification.getBody());
  }};
};

// The checks sit inside the handler of the start notification because a machine may run on at
// once: id, temporary folder and the lookup by view must be in place before it is sent, not just
// after the request returns.
TEST_F(InitializeProductSessionCommandTest, AnInstallIsReadyWhenItsMachineStarts) {
  for (const auto& [packageType, start] : {std::pair{kZorb, kDownload}, {kZV, kRunSetup}}) {
    SCOPED_TRACE(start);
    // The type's name serves as the version, so the two rounds get different rows in the same
    // panel.
    ProductSessionData* row = addNewRow(packageTypeName(packageType), packageType);
    SingleProductSession* session = nullptr;
    test::Command machine([&](const auto& notification) {
      session = findOpenSession(notification.getBody());
      ASSERT_NE(session, nullptr);
      EXPECT_EQ(session->row(), row);
      EXPECT_EQ(session->sessionId(), "S");
      EXPECT_EQ(session->getCurrSessionData()->getTempLocation(), "/session");
      EXPECT_EQ(panel.productSessions.getAppropriateSessionProxyForViewVo(row->viewContext),
                session);
    });
    FacadeWrapper::getInstance()->registerCommand(start, &machine);
    const test::SentNotifications sent;
    // The comparison takes the variable by reference, so it sees the value that the handler stored
    // while install() ran.
    EXPECT_EQ(install(row), session);
    EXPECT_THAT(sent.followers(), ElementsAre("sessionStartSignal", start));
    EXPECT_TRUE(row->isWorkflowActive());
    EXPECT_EQ(session->zvWorkflow, ZV_INSTALL_WORKFLOW);
    EXPECT_THAT(panel.manager.propertyChanges, Contains(Pair("sectionCollapseStateChange", _)));
  }
}

// Whether this counts as the install of a previous version depends on the list and not on the
// row's own flag: isOfferedAsPreviousVersion is set in all three cases, yet the one without a row
// "2" beside it expects false.
TEST_F(InitializeProductSessionCommandTest, AnInstallTakesOverWhatIsKnownOfItsRow) {
  const struct {
    const char* description;
    bool isLatest;
    bool isPartOfUpdateAll;
    bool isPreviousVersionInstall;
    std::size_t conflicts;
  } cases[] = {
      {"a previous version", false, false, true, 0},
      {"the last version of all", true, false, false, 0},
      {"part of an \"update all\"", false, true, true, 1},
  };
  for (const auto& [description, isLatest, isPartOfUpdateAll, isPreviousVersionInstall, conflicts] :
       cases) {
    SCOPED_TRACE(description);
    // The description doubles as the product code, which keeps the "2" of one case from counting
    // as the newer version in another.
    ProductSessionData* row = addNewRow("1", kZorb, description);
    if (!isLatest) panel.addRow(description, "2");
    row->baseProduct->isShownInNewApps = false;
    // A row that is installed is normally refused. Here it is an update and the request may undo a
    // patch, so the install has to go through and leave these marks in place.
    row->productMode = ProductMode::INSTALLED;
    row->isInstalled = row->isInstalledInSession = true;
    row->isOfferedAsPreviousVersion = true;
    row->isAppUpdate = true;
    InstallRequest request{.isShownWaiting = isPartOfUpdateAll, .mayUndoPatch = true};
    request.conflictingProcesses.conflictsByApp.resize(conflicts);
    const SingleProductSession* session = install(row, request);
    ASSERT_NE(session, nullptr);
    EXPECT_EQ(session->isPreviousVersionInstall, isPreviousVersionInstall);
    EXPECT_TRUE(session->isOlderVersionUninstall) << "the version that it updates goes";
    EXPECT_THAT(session->conflictingProcessData.conflictsByApp, SizeIs(conflicts));
    EXPECT_TRUE(row->isOnMachine()) << "until it is replaced";
  }
}

TEST_F(InitializeProductSessionCommandTest, StartsNoInstallThatCannotBe) {
  const struct {
    const char* description;
    // Runs on the finished row just before the request, so it can spoil one precondition while the
    // others hold.
    std::function<void(ProductSessionData&)> prepare;
    const char* reason;
  } cases[] = {
      {"busy", [](auto& row) { test::keepBusy(row); },
       "Product is either already installed or product workflow is already going on DRAW 1 "},
      {"installed", [](auto& row) { row.isInstalled = true; },
       "Product is either already installed or product workflow is already going on DRAW 1 "},
      {"patched",
       [](auto& row) {
         row.isInstalled = row.isPatchApplied = row.isOfferedAsPreviousVersion = true;
       },
       "Product is either already installed or product workflow is already going on DRAW 1 "},
      {"just installed", [](auto& row) { row.isInstalledInSession = true; },
       "Product is either already installed or product workflow is already going on DRAW 1 "},
      {"no language", [](auto& row) { row.localizedProduct = nullptr; },
       "Localized Product or preferences is null. May be no best language is available for this "
       "product"},
      {"all sessions end", [this](auto&) { panel.productSessions.isQuittingAll = true; },
       "Workflow is getting closed. So, no need to init the workflow"},
      {"the panel ends", [this](auto&) { panel.data.isAppClosing = true; },
       "Workflow is getting closed. So, no need to init the workflow"},
      {"no native session", [this](auto&) { refuseSessions(); },
       "Failed to make native session of Product"},
  };
  // The host reports the row's product code as installed in each round. That alone is no ground
  // for a refusal: the last case has no installed flag and gets as far as asking for the native
  // session.
  const std::set<std::string> installedCodes{"{DRAW}"};
  test::answerInstalled(panel.host, installedCodes);
  for (const auto& [description, prepare, reason] : cases) {
    SCOPED_TRACE(description);
    // The cases change the panel and the host as well as the row, so all of that is put back
    // first; otherwise a closing panel would hide the reason that a later case is about.
    panel.session.productsContainer->resetProductData();
    panel.productSessions.isQuittingAll = panel.data.isAppClosing = false;
    allowSessions();
    ProductSessionData* row = addNewRow("1");
    // Has to come before prepare(), since one case sets localizedProduct to null.
    row->localizedProduct->productCode = "{DRAW}";
    prepare(*row);
    // In the case "busy" the row is active beforehand and must stay so, while in the others a
    // refusal must not leave it active. Comparing with the earlier value covers both.
    const bool wasBusy = row->isWorkflowActive();
    const test::SentNotifications sent;
    EXPECT_EQ(install(row), nullptr);
    EXPECT_THAT(sent.followers(), IsEmpty());
    EXPECT_THAT(sent.log.texts(), Contains(reason));
    EXPECT_EQ(row->isWorkflowActive(), wasBusy);
  }
}

// The details of a request must not stick to the row. The first round follows a request that was
// refused, the second one that got a session; in both, the next plain install must see
// isReferencedInstall as false.
TEST_F(InitializeProductSessionCommandTest, ARequestCountsForOneInstall) {
  ProductSessionData* row = addNewRow("1");
  const InstallRequest request{.isReferencedInstall = true};
  refuseSessions();
  install(row, request);
  allowSessions();
  for (const char* description : {"after a refusal", "after the next session"}) {
    EXPECT_FALSE(install(row)->request.isReferencedInstall) << description;
    // A row with a session at work takes no further install, so each session is retired before the
    // next request.
    retireSession(started());
    retireSession(install(row, request));
  }
}

// While another product is installed, the list isn't resolved anew.
TEST_F(InitializeProductSessionCommandTest, InstallsIntoTheFolderThatWasChosenLast) {
  ProductSessionData* row = addNewRow("1");
  // Set after the row was made, so the session has to start with the current choice and not with
  // the one from when the row was listed.
  panel.session.productSessionPreferences.installLocation.set("/Elsewhere");
  ASSERT_NE(install(row), nullptr);
  EXPECT_EQ(row->sessionPreferences->installLocation.get(), "/Elsewhere");
}

// Being refused because the product is there still counts as success for whoever asked: the action
// lists are carried out at once. A refusal because the row is at work doesn't do that.
TEST_F(InitializeProductSessionCommandTest, ARequestForWhatIsThereGoesOnWithItsActions) {
  ProductSessionData* row = addNewRow("1");
  row->launchPath = "/Applications/Draw";
  std::vector<std::string> actionLists;
  test::Command actions([&](const auto& notification) {
    // The source is copied during the notification, as the row stays the same object and takes the
    // list of the next request later.
    actionLists.push_back(test::bodyAs<const ProductSessionData>(notification)->requestSource);
  });
  FacadeWrapper::getInstance()->registerCommand("PERFORM_POST_INSTALL_ACTIONS", &actions);
  {
    // Keeps the row at work until the closing brace. The list "too early" never turns up in the
    // expectations below, so it is neither run now nor kept for later.
    const RowClaim other(row->workers, RowWork::INSTALL);
    EXPECT_EQ(install(row, {.actionLists = {"too early"}}), nullptr);
  }
  row->isInstalled = true;
  install(row, {.actionLists = {"first"}});
  // A plain request for the installed product has no list of its own and must not run "first" a
  // second time.
  install(row);
  EXPECT_THAT(actionLists, ElementsAre("first")) << "once, for their request";
  EXPECT_EQ(row->currentView, nullptr);

  // With this mode the panel was opened for one product, so it also has to show the result;
  // before, currentView stayed null.
  panel.manager.commandLine["mode"] = "wamProductInstall";
  install(row, {.actionLists = {"second"}});
  // The cast gives null for a view of another kind, which the next assertion catches before
  // launchPath is read.
  const auto* view = dynamic_cast<const ProdInstallCompleteMode*>(row->currentView.get());
  ASSERT_NE(view, nullptr) << "the user asked for this product alone";
  EXPECT_EQ(view->launchPath, "/Applications/Draw");
  EXPECT_THAT(actionLists, ElementsAre("first", "second"));
}

TEST_F(InitializeProductSessionCommandTest, SeveralApplicationsMayWaitForOneInstall) {
  ProductSessionData* row = addNewRow("1");
  const SingleProductSession* session = install(row, {.actionLists = {"first"}});
  // Comes while the first request's session is open. Its list is put behind the first one in that
  // session, so neither application loses its actions.
  requestInstall(row, {.actionLists = {"second"}});
  EXPECT_THAT(session->request.actionLists, ElementsAre("first", "second"));
}

// Three steps with the same patch 1.1: with no older row nothing happens, in the mode for a single
// product the error 209 is shown and reported, and once a row of the base version "1" exists the
// session is opened for that row.
TEST_F(InitializeProductSessionCommandTest, InstallsTheOlderBuildWhereTheNewOneDoesNotRun) {
  ProductSessionData* row = addPatch();
  row->productMode = ProductMode::NOT_APPLICABLE;
  std::vector<ETSInfoVO> events;
  test::Command analytics([&](const auto& notification) {
    events.push_back(*test::bodyAs<const ETSInfoVO>(notification));
  });
  FacadeWrapper::getInstance()->registerCommand("SEND_ANALYTICS_COMMAND", &analytics);
  EXPECT_EQ(install(row), nullptr);
  EXPECT_THAT(panel.manager.propertyChanges, IsEmpty());

  panel.manager.commandLine["mode"] = "wamProductInstall";
  EXPECT_EQ(install(row), nullptr);
  EXPECT_THAT(panel.manager.propertyChanges,
              ElementsAre(Pair("productsAppErrorGlobal", HasSubstr("209"))));
  // The handler has listened since before the first install, so one event in all means that the
  // silent refusal reported nothing.
  ASSERT_THAT(events, SizeIs(1));
  EXPECT_EQ(events[0].eventName, "VORQ_ERROR");
  EXPECT_EQ(events[0].errorType, "InstallationError");
  EXPECT_EQ(events[0].errorCode, "209");
  EXPECT_EQ(events[0].productSessionData, row);

  ProductSessionData* older = addNewRow("1");
  // The request names the patch, but its action list has to move to the older row's session, and
  // the patch's own row must stay idle.
  const SingleProductSession* session = install(row, {.actionLists = {"actions"}});
  ASSERT_NE(session, nullptr);
  EXPECT_EQ(session->row(), older);
  EXPECT_THAT(session->request.actionLists, ElementsAre("actions"));
  EXPECT_TRUE(older->isWorkflowActive());
  EXPECT_FALSE(row->isWorkflowActive());
}

// Of the codes that are configured, {SECOND} is the one expected when {SECOND} and {THIRD} are
// both installed. The check is skipped for a product that removes its conflicts itself, and "DRAW"
// isn't subject to it.
TEST_F(InitializeProductSessionCommandTest, ABetaVersionIsInTheWayOfOneProduct) {
  ProductsAppConfiguration::betaVersionVeltoCodes = {"{FIRST}", "{SECOND}", "{THIRD}"};
  const struct {
    const char* sapCode;
    bool removesConflicts;
    std::set<std::string> installedCodes;
    const char* found;
  } cases[] = {
      {"TRVN", false, {"{SECOND}", "{THIRD}"}, "{SECOND}"},
      {"TRVN", false, {"{OTHER}"}, nullptr},
      {"TRVN", true, {"{SECOND}"}, nullptr},
      {"DRAW", false, {"{SECOND}"}, nullptr},
  };
  std::string error;
  test::Command errors(
      [&](const auto& notification) { error = test::bodyAs<const char>(notification); });
  FacadeWrapper::getInstance()->registerCommand("HANDLE_ERROR_NOTIFICATION", &errors);
  for (const auto& [sapCode, removesConflicts, installedCodes, found] : cases) {
    SCOPED_TRACE(std::string(sapCode) + " " + *installedCodes.begin());
    // Three cases use the same code and version, so the former row has to go before the next one
    // is added.
    panel.session.productsContainer->resetProductData();
    error.clear();
    test::answerInstalled(panel.host, installedCodes);
    ProductSessionData* row = addNewRow("1", kZorb, sapCode);
    row->baseProduct->removeConflicts = removesConflicts;
    const test::LogCapture log;
    SingleProductSession* session = install(row);
    // Without a beta version in the way the install starts as usual, and the error text, cleared
    // at the top of the round, must still be empty.
    if (found == nullptr) {
      EXPECT_THAT(received, ElementsAre(Pair(kDownload, session)));
      EXPECT_EQ(error, "");
      continue;
    }
    // The session exists by then, as the error carries its key "S"; what must not happen is that
    // its machine starts.
    EXPECT_THAT(received, IsEmpty());
    EXPECT_EQ(test::markup(error),
              "<output><SessionKey>S</SessionKey><errorType>betaVersionInstalled</errorType>"
              "</output>");
    EXPECT_TRUE(log.has(
        40, std::string("Beta version is installed on the machine for morvish - ") + found));
  }
}

TEST_F(InitializeProductSessionCommandTest, ARemovalIsReadyWhenItsMachineStarts) {
  for (const auto& [packageType, start] : {std::pair{kZorb, kUninstall}, {kZV, kRunSetup}}) {
    SCOPED_TRACE(start);
    // As with the installs, the type's name as version gives each round a row of its own.
    ProductSessionData* row = panel.addRow("DRAW", packageTypeName(packageType), packageType);
    const test::SentNotifications sent;
    const SingleProductSession* session = uninstall(row);
    ASSERT_NE(session, nullptr);
    EXPECT_THAT(sent.followers(), ElementsAre("sessionStartSignal", start));
    EXPECT_THAT(received, ElementsAre(Pair(start, session)));
    EXPECT_TRUE(row->isWorkflowActive());
    EXPECT_TRUE(row->isUninstallStarted());
    EXPECT_EQ(session->zvWorkflow, ZV_UNINSTALL_WORKFLOW);
    // The session's job holds the same notification that was just sent, so whoever takes it from
    // the queue starts the right machine: kUninstall for kZorb, kRunSetup for kZV.
    EXPECT_STREQ(session->downloadJob.notification.name(), start) << "when its turn comes";
    EXPECT_EQ(session->downloadJob.queueType, QueueNotificationVo::PRODUCT_SESSIONS);
    EXPECT_FALSE(session->keepUserPreferences || session->notifyParentSession);
  }
}

// The user has agreed to the install, which elevates once for both.
TEST_F(InitializeProductSessionCommandTest, OnlyTheRemovalForAnInstallAsksNothing) {
  ProductSessionData* row = panel.addRow("DRAW", "1");
  ConflictingProcessVO conflicts;
  // One application with one conflict. The install has found it already, so the removal has to
  // take it over.
  conflicts.conflictsByApp = {{{}, {test::conflict("Draw")}}};
  const SingleProductSession* session = uninstallFor("parent", row, conflicts);
  ASSERT_NE(session, nullptr);
  EXPECT_TRUE(session->isOlderVersionUninstall);
  EXPECT_EQ(session->uninstallStep, UninstallStep::WAIT_IN_QUEUE);
  EXPECT_TRUE(session->keepUserPreferences);
  EXPECT_TRUE(session->notifyParentSession);
  EXPECT_EQ(session->parentSessionId, "parent");
  EXPECT_THAT(session->conflictingProcessData.conflictsByApp, SizeIs(1));
  EXPECT_FALSE(row->isWorkflowShown()) << "the install's row shows the work";
  // The session returned is the earlier one, found again under "S"; the empty record shows that
  // the second request started nothing.
  EXPECT_EQ(uninstall(row), session);
  EXPECT_THAT(received, IsEmpty()) << "nothing is removed twice";

  // Drops the first session so that the same row can be removed again, this time by the user. The
  // old pointer is replaced right after and must not be used in between.
  panel.productSessions.resetProxyData();
  session = uninstall(row);
  ASSERT_NE(session, nullptr);
  EXPECT_FALSE(session->isOlderVersionUninstall);
  EXPECT_EQ(session->uninstallStep, UninstallStep::BEGIN);
  EXPECT_THAT(session->conflictingProcessData.conflictsByApp, IsEmpty());
}

// The install waits for an answer about its older version, so a refusal must reach it like a
// finished removal would; otherwise it would wait for good. A parent of type kZorb is told
// kOlderVersionGone, one of type kZV has its machine run again.
TEST_F(InitializeProductSessionCommandTest, AnInstallGoesOnWhenItsOlderVersionCannotBeRemoved) {
  const struct {
    const char* description;
    std::function<void(ProductSessionData&)> prepare;
  } cases[] = {
      {"not removable", [](auto& row) { row.canBeUninstalled = false; }},
      {"busy", [](auto& row) { test::keepBusy(row); }},
      {"being patched", [this](auto&) { openSession(addPatch()); }},
      {"all sessions end", [this](auto&) { panel.productSessions.isQuittingAll = true; }},
      {"the panel ends", [this](auto&) { panel.data.isAppClosing = true; }},
      {"no native session", [this](auto&) { refuseSessions(); }},
  };
  for (const auto& [parentType, answer] : {std::pair{kZorb, kOlderVersionGone}, {kZV, kRunSetup}}) {
    for (const auto& [description, prepare] : cases) {
      SCOPED_TRACE(std::string(description) + ", " + answer);
      // The twelve rounds share one panel, and a case may leave behind a second session, a closing
      // panel or a host that refuses.
      panel.productSessions.resetProxyData();
      panel.session.productsContainer->resetProductData();
      panel.data.isAppClosing = false;
      allowSessions();
      SingleProductSession* parent = openSession(addNewRow("9", parentType));
      // Both states are set so that one setup serves either type of parent, each of which is then
      // waiting for the removal.
      parent->dlmState = UNINSTALL_OLD_VERSIONS_STATE;
      parent->zvState = ZV_UNINSTALLING_OLD_VERSIONS_STATE;
      ProductSessionData* row = panel.addRow("DRAW", "1", kZV);
      prepare(*row);
      const bool wasBusy = row->isWorkflowActive();
      EXPECT_EQ(uninstallFor(parent->sessionId(), row), nullptr);
      // The body is the parent's session and not the row, and there is exactly one answer, even
      // when all sessions are ending.
      EXPECT_THAT(received, ElementsAre(Pair(answer, parent)));
      EXPECT_FALSE(row->isUninstallStarted());
      EXPECT_EQ(row->isWorkflowActive(), wasBusy);
    }
  }
}

TEST_F(InitializeProductSessionCommandTest, ARemovalThatDidNotStartCanBeTriedAgain) {
  ProductSessionData* row = panel.addRow("DRAW", "1");
  refuseSessions();
  EXPECT_EQ(uninstall(row), nullptr);
  // Both marks have to be taken back after the refusal, or the row would look busy and the second
  // attempt would be turned away.
  EXPECT_FALSE(row->isWorkflowActive() || row->isUninstallStarted());
  allowSessions();
  EXPECT_NE(uninstall(row), nullptr);
}

// What a removal does with the row's own session depends on that session. A failed removal is
// retried as it is. A failed update by Setup is cancelled, and the removal waits as a request
// until it has closed. Work without an error is left alone, though an update by Setup still gets a
// request queued behind it.
TEST_F(InitializeProductSessionCommandTest, AFailedWorkflowGivesWayToTheRemoval) {
  const char* const kRetrySetup = "HANDLE_ZV_ERROR_RETRY";
  const char* const kRetry = "HANDLE_RETRY_CLICKED";
  const char* const kCancel = "CANCEL_ZV_PRODUCT_OPERATION";
  const struct {
    const char* description;
    DeploymentType packageType;
    ZVProductWorkflow workflow;
    ProductSessionErrorState errorState;
    // The version on the machine, or null for none. With 1.0, the base of the row's 1.1, there is
    // still something to remove, so the request waits as with 1.1; with null nothing is sent or
    // queued.
    const char* installed;
    const char* sent;
    std::size_t waitingRequests;
  } cases[] = {
      {"a removal by Setup failed", kZV, ZV_UNINSTALL_WORKFLOW, FATAL, "1.1", kRetrySetup, 0},
      {"a removal failed", kZorb, ZV_UNINSTALL_WORKFLOW, RETRYABLE, "1.1", kRetry, 0},
      {"a removal goes on", kZorb, ZV_UNINSTALL_WORKFLOW, NONE, "1.1", nullptr, 0},
      {"an update by Setup failed", kZV, ZV_UPDATE_WORKFLOW, RETRYABLE, "1.1", kCancel, 1},
      {"a patch by Setup failed", kZV, ZV_UPDATE_WORKFLOW, RETRYABLE, "1.0", kCancel, 1},
      {"an install by Setup failed", kZV, ZV_INSTALL_WORKFLOW, FATAL, nullptr, nullptr, 0},
      {"an update by Setup goes on", kZV, ZV_UPDATE_WORKFLOW, NONE, "1.1", nullptr, 1},
      {"an install failed", kZorb, ZV_INSTALL_WORKFLOW, FATAL, "1.1", nullptr, 0},
  };
  auto& requests = panel.session.globalSessionData.inputDownloadRequests;
  for (const auto& [description, packageType, workflow, errorState, installed, sent,
                    waitingRequests] : cases) {
    SCOPED_TRACE(description);
    requests.clear();
    ProductSessionData* row = panel.addRow(description, "1.1", packageType);
    row->baseProduct->baseVersion = "1.0";
    if (installed != nullptr) {
      test::installProduct(panel.machine, description, installed,
                           {{ProductMetaInfoKey::InstallLang, row->installLanguage()}});
    }
    // Filed under the view context, so a null result from uninstall() below means that no new
    // session was started beside this one.
    SingleProductSession* failed = openSession(row, errorState, workflow);
    failed->isUserAsked = true;
    EXPECT_EQ(uninstall(row), nullptr);
    EXPECT_THAT(received, IsEmpty()) << "a dialog asks about it";
    failed->isUserAsked = false;
    EXPECT_EQ(uninstall(row), nullptr);
    if (sent == nullptr) {
      EXPECT_THAT(received, IsEmpty());
    } else {
      EXPECT_THAT(received, ElementsAre(Pair(sent, failed)));
    }
    // Counts what both calls left behind: even where a removal has to wait, asking twice yields
    // one request.
    ASSERT_THAT(requests, SizeIs(waitingRequests));
    if (waitingRequests == 0) continue;
    EXPECT_EQ(requests[0].sapCode, description);
    EXPECT_EQ(requests[0].productVersion, "1.1");
    EXPECT_EQ(requests[0].action, "Uninstall");
  }
}

// Here the failed session belongs to another row, that of the patch 1.1 on version 1. So the
// removal needn't wait as a request: the cancellation goes out first and the removal's own session
// starts in the same call.
TEST_F(InitializeProductSessionCommandTest, AFailedPatchGivesWayToTheRemoval) {
  ProductSessionData* row = panel.addRow("DRAW", "1", kZV);
  SingleProductSession* patch = openSession(addPatch());
  EXPECT_EQ(uninstall(row), nullptr) << "it is being installed";
  EXPECT_THAT(received, IsEmpty());
  patch->errorState = ProductSessionErrorState::RETRYABLE;
  patch->isUserAsked = true;
  EXPECT_EQ(uninstall(row), nullptr) << "a dialog asks about it";
  EXPECT_THAT(received, IsEmpty());
  patch->isUserAsked = false;
  const SingleProductSession* session = uninstall(row);
  EXPECT_THAT(received,
              ElementsAre(Pair("CANCEL_ZV_PRODUCT_OPERATION", patch), Pair(kRunSetup, session)));
}

TEST_F(InitializeProductSessionCommandTest, SaysThatThereIsNoRow) {
  const test::SentNotifications sent;
  test::send("INIT_DOWNLOAD_WORKFLOW");
  test::send("INIT_UNINSTALL_WORKFLOW");
  FacadeWrapper::getInstance()->sendNotification("INIT_UNINSTALL_WORKFLOW", nullptr, "AppUpdate");
  EXPECT_TRUE(sent.log.has(40, "invalid product session for downloading"));
  EXPECT_TRUE(sent.log.has(40, "invalid product session for uninstalling"));
  // These are the three notifications sent here, so none of them led to another. The second
  // removal has the type "AppUpdate", where the missing body is a request instead of a row.
  EXPECT_THAT(sent.names(), SizeIs(3));
}

// With the machine of "Setup", and requests that wait for the end of a session.
class RemovalBesideSetupTest : public test::ServedSessions {
 protected:
  // With these commands registered, the end of a session can lead to the waiting requests and from
  // there to a new INIT_UNINSTALL_WORKFLOW, which the first fixture would not carry out.
  RemovalBesideSetupTest() {
    FacadeWrapper* facade = FacadeWrapper::getInstance();
    facade->registerCommand("INIT_UNINSTALL_WORKFLOW", &command);
    facade->registerCommand("sessionStopSignal", &sessionEvents);
    facade->registerCommand("PROCESS_INPUT_DOWNLOAD_REQUEST_COMMAND", &requests);
    panel.session.currentGlobalState = GlobalSessionProxy::DOWNLOADING_STATE;
  }

  InitializeProductSessionCommand command;
  SessionRelatedEventCommand sessionEvents;
  ProcessInputDownloadRequestsCommand requests;
};

// Each refusal runs the install's machine on, inside the request of that same machine.
TEST_F(RemovalBesideSetupTest, AnInstallEndsAlthoughItsOlderVersionsStay) {
  std::vector<ProductSessionData*> olderVersions;
  for (const char* version : {"1", "2"}) {
    olderVersions.push_back(panel.addRow("DRAW", version, kZV));
    olderVersions.back()->isInstalled = true;
  }
  ProductSessionData* row = panel.addRow("DRAW", "3", kZV);
  SingleProductSession* session =
      open(ZV_INSTALL_WORKFLOW, row, {.olderVersions = {{{"DRAW", "1"}, {"DRAW", "2"}}}});
  row->isInstalledInSession = true;
  runFrom(session, ZV_UNINSTALL_OLD_VERSIONS_STATE);  // no native session can be had
  // The versions have the indexes 0 and 1. The refusal for 0 moves the machine on to 1 within the
  // same call, so it has reached the last one.
  EXPECT_EQ(session->olderVersionIndex, 1);
  EXPECT_TRUE(serveUntilClosed(session));
  for (const ProductSessionData* older : olderVersions) {
    // A refused removal must leave the older versions in the list, as they are still installed.
    EXPECT_FALSE(older->isHiddenPreviousVersion() || older->isUninstallStarted());
  }
}

TEST_F(RemovalBesideSetupTest, TheRemovalBeginsWhenTheFailedUpdateHasClosed) {
  // A key of its own tells the removal's session from that of the update.
  panel.host.answer("createSession", "<output><SessionKey>removal</SessionKey></output>");
  ProductSessionData* row = panel.addRow("DRAW", "1", kZV);
  test::installProduct(panel.machine, "DRAW", "1",
                       {{ProductMetaInfoKey::InstallLang, row->installLanguage()}});
  SingleProductSession* update = open(ZV_UPDATE_WORKFLOW, row);
  // The command has to find the failed session from the row, so it is also filed under the row's
  // view.
  panel.productSessions.addProductViewVoAndProductProxy(row->viewContext, update);
  update->errorState = ProductSessionErrorState::RETRYABLE;
  notify(notifications::InitializeProductSessionCommand::INIT_UNINSTALL_WORKFLOW_COMMAND, row);
  const auto removal = [this] {
    return panel.productSessions.getAppropriateSessionProxyForSessId("removal");
  };
  // At this point the removal is just a waiting request. It turns into a session while the machine
  // is served: the cancelled update closes, and the end of its session lets the request through.
  EXPECT_EQ(removal(), nullptr);
  ASSERT_TRUE(serveUntil(removal));
  EXPECT_EQ(removal()->row(), row);
  EXPECT_EQ(removal()->zvWorkflow, ZV_UNINSTALL_WORKFLOW);
}

}  // namespace
}  // namespace velto::ProductsPanel
