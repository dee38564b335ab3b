/*
 * Puts a session straight into a state, sends the workflow command to the manager and compares the
 * names, and often the bodies, of the notifications that follow with what that state should ask
 * for. The panel opens the sessions and owns the manager, while small commands registered through
 * test::answer stand in for the receivers and keep what they are sent. The command carries the
 * address of a request on the stack, and results are read as soon as notify returns, so the tests
 * depend on it being handled within that call. Further tests cover cancelling, exit codes, missing
 * files and the steps after an install.
 */
#include "sessions/ProductSessionWorkflowManager.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <map>
#include <string>
#include <vector>

#include "catalog/LocalizedProduct.h"
#include "sessions/DownloadAssets.h"
#include "tests/sessions/DownloadMachine.h"
#include "tests/support/Conflicts.h"
#include "tests/support/Participants.h"
#include "tests/support/Updates.h"
#include "ui/BaseProdViewMode.h"
#include "updates/UpdateStateMachineVo.h"

namespace velto::ProductsPanel {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using Names = std::vector<std::string>;

// Gives each test its own panel and a receiver that only collects. A test sets up a session, calls
// listen for the names whose bodies matter, and then calls run, which returns the names.
class ProductSessionWorkflowManagerTest : public testing::Test {
 protected:
  // What a session in that state asks for.
  static Names run(SingleProductSession* session, ProductSessionState state,
                   const std::string& result = "") {
    // The state is written directly rather than reached through earlier ones, so a test can begin
    // anywhere, but it must set up by itself what the state needs, such as a current asset.
    session->dlmState = state;
    const SessionWorkflowRequest request{session, result};
    // Must exist before notify, because the names come from what it has recorded by the time
    // notify returns.
    const test::SentNotifications sent;
    notify(notifications::ProductSessionWorkflowManager::EXECUTE_PRODUCT_SESSION_WORKFLOW_COMMAND,
           &request);
    // The command itself is not among these names, so a state that asks for nothing gives an empty
    // list.
    return sent.followers();
  }
  // Keeps the body of each notification of that name.
  void listen(const char* name) { test::answer(name, receiver); }

  test::DownloadDriver panel;
  // Bodies are kept as bare addresses and only compared, never read, so it doesn't matter how long
  // the objects behind them live.
  std::vector<const void*> bodies;
  // Writes to bodies, which is declared above it and so is already constructed.
  test::Command receiver{
      [this](const auto& notification) { bodies.push_back(notification.getBody()); }};
};

// Covers each number in the range of states, including those that should stay silent.
TEST_F(ProductSessionWorkflowManagerTest, AsksForTheWorkOfEachState) {
  // A state that is absent here is expected to ask for nothing, so a new state that does send
  // something fails the test until it is entered. Order within a list counts, as for
  // ACQUIRE_ADMIN_ELEVATION_STATE, where the refresh comes before the elevation.
  const std::map<ProductSessionState, Names> requests{
      {SHOW_PII_STATE, {"SHOW_PII_COMMAND"}},
      {CHECK_FOR_APP_UPDATE_PROMPT, {"CHECK_FOR_APP_UPDATE"}},
      {CHECK_FOR_PREV_VERSION_PROMPT, {"CHECK_FOR_PREVIOUS_VERSION"}},
      {SHOW_CURRENT_VERSION_UPDATE_CONFIRMATION_DIALOG_STATE,
       {"SHOW_CURRENT_VERSION_UPDATE_CONFIRMATION_DIALOG"}},
      {ACQUIRE_ADMIN_ELEVATION_STATE,
       {"REFRESH_PRODUCTS_ARRAY_LIST_COMMAND", "ACQUIRE_ADMIN_ELEVATION"}},
      {CHECK_FOR_CONFLICTING_PROCESSES, {"CHECK_FOR_CONFLICTING_PROCESS"}},
      {INIT_DOWNLOAD_STATE, {"PREPARE_DOWNLOAD_WORKFLOW"}},
      {START_DOWNLOAD_STATE, {"START_DOWNLOAD_WORKFLOW"}},
      {FILE_DOWNLOADING_STATE, {"RESUME_BUTTON_NOTIFICATION"}},
      {DOWNLOAD_EXTRACT_STATE, {"ASSET_FILE_EXTRACT_START_NOTIFICATION"}},
      {WAIT_INSTALL_STATE, {"ACQUIRE_DEPLOYMENT_LOCK"}},
      {INIT_INSTALL_STATE, {"FETCH_MEDIA_INFORMATION"}},
      {START_UNINSTALL_STATE, {"START_INSTALL_NOTIFICATION"}},
      {PRODUCT_UNINSTALLING_STATE, {"RESUME_INSTALL_NOTIFICATION"}},
      {START_INSTALL_STATE, {"START_INSTALL_NOTIFICATION"}},
      {PRODUCT_INSTALLING_STATE, {"RESUME_INSTALL_NOTIFICATION"}},
      {PRODUCT_INSTALL_COMPLETE_STATE,
       {"CLEAN_EXTRACTED_MEDIA_FOLDER", "RELEASE_DEPLOYEMENT_LOCK"}},
      {PRODUCT_CHECK_UPDATES_AFTER_INSTALL_STATE, {"EXECUTE_WORKFLOW"}},
      {PRODUCT_APPLY_UPDATES_AFTER_INSTALL_STATE, {"APPLY_UPDATES_COMPLETE_NOTIFICATION"}},
      {UNINSTALL_OLD_VERSIONS_STATE, {"OLDER_VERSION_UNINSTALL_COMPLETE_NOTIFICATION"}},
      {CLOSING_QZM_SESSION_STATE, {"CLOSE_DLM_SESSION_NOTIFICATION"}},
  };
  SingleProductSession* session = panel.open("1.0");
  // Counts through the enum by number, which relies on STATE_DEFAULT being its lowest value and
  // PROCESSING_STATE its highest for full coverage.
  for (int number = STATE_DEFAULT; number <= PROCESSING_STATE; ++number) {
    const auto state = static_cast<ProductSessionState>(number);
    const auto expected = requests.find(state);
    EXPECT_EQ(run(session, state), expected == requests.end() ? Names() : expected->second)
        << state;
    // Quitting is blocked only while a product is being removed. As one session passes through the
    // states in turn, the check after PRODUCT_UNINSTALLING_STATE also shows that the next state
    // allows quitting again.
    const bool isRemoval = state == START_UNINSTALL_STATE || state == PRODUCT_UNINSTALLING_STATE;
    EXPECT_EQ(panel.manager.isQuitEnabled, !isRemoval) << state;
  }

  // A product that is already shown as waiting needs no refresh of the list, so only the elevation
  // is left of the two requests above.
  session = panel.open("2.0", {.isShownWaiting = true});
  EXPECT_THAT(run(session, ACQUIRE_ADMIN_ELEVATION_STATE), ElementsAre("ACQUIRE_ADMIN_ELEVATION"));
  // With WAIT as the user's action, even SHOW_PII_STATE, which asked for a dialog above, sends
  // nothing.
  session->userAction = SessionUserAction::WAIT;
  EXPECT_THAT(run(session, SHOW_PII_STATE), IsEmpty());
}

// Checks that the workflow picks the file, and that the three download states all act on that same
// file.
TEST_F(ProductSessionWorkflowManagerTest, HandlesTheFileOfItsWorkflow) {
  SingleProductSession* session = panel.open("1.0");
  session->addDownloadAsset(
      "<asset><proxy_data>/p.xml</proxy_data><asset_type>zip</asset_type></asset>");
  // Makes the added asset the current one. The files in the table below are taken from it, so this
  // has to come first.
  session->moveToNextAssetContainer();
  const DownloadAssetContainer* asset = session->getCurrentAsset();
  // One row for each workflow: the file it downloads, then the request that reads the file
  // afterwards and the body of that request. The validation file is read for the asset, the
  // manifest and the proxy file for the session. Null means that nothing is read, as for the asset
  // file itself.
  const struct {
    ProductSessionWorkflow workflow;
    const DownloadableFile* file;
    const char* readRequest;
    const void* readBody;
  } cases[] = {
      {MANIFEST_HANDLING_WORKFLOW, session->getManifest(), "PARSE_MANIFEST_NOTIFICATION", session},
      {PROXY_HANDLING_WORKFLOW, asset->getProxyFile(), "PARSE_PROXY_FILE_NOTIFICATION", session},
      {VALIDATION_HANDLING_WORKFLOW, asset->getValidationFile(), "PARSE_VALIDATION_FILE_WORKFLOW",
       asset},
      {ASSET_HANDLING_WORKFLOW, asset->getAssetFile(), nullptr, nullptr},
  };
  // The first three names carry the file to download, the last three the object for which a
  // finished file is parsed.
  for (const char* name : {"PREPARE_DOWNLOAD_WORKFLOW", "START_DOWNLOAD_WORKFLOW",
                           "RESUME_BUTTON_NOTIFICATION", "PARSE_MANIFEST_NOTIFICATION",
                           "PARSE_PROXY_FILE_NOTIFICATION", "PARSE_VALIDATION_FILE_WORKFLOW"}) {
    listen(name);
  }
  for (const auto& [workflow, file, readRequest, readBody] : cases) {
    SCOPED_TRACE(workflow);
    session->dlmWorkflow = workflow;
    // The receiver serves all the cases, so what the previous one left must go first.
    bodies.clear();
    for (const auto state : {INIT_DOWNLOAD_STATE, START_DOWNLOAD_STATE, FILE_DOWNLOADING_STATE}) {
      run(session, state);
    }
    // Three states were run and each sent one body, hence the same address three times.
    EXPECT_THAT(bodies, ElementsAre(file, file, file));
    EXPECT_EQ(session->currentServerFilePath, file->getServerFilePath());
    // Drops the three download bodies, so that only the body of the parse request can remain.
    bodies.clear();
    const Names requests = run(session, POST_DOWNLOAD_ACTION_STATE);
    EXPECT_EQ(requests, readRequest ? Names{readRequest} : Names());
    // Without a read request there is no body to compare, and the empty list of names was checked
    // just above.
    if (readRequest == nullptr) continue;
    EXPECT_THAT(bodies, ElementsAre(readBody));
  }
}

// Otherwise the session would keep its place, and all later installs would wait for it.
TEST_F(ProductSessionWorkflowManagerTest, ReportsThatThereIsNothingToInstall) {
  // Each body is copied into a string, so the checks at the end don't need the notification to be
  // alive.
  std::vector<std::string> errors;
  test::Command errorHandler(
      [&](const auto& notification) { errors.push_back(test::bodyAs<const char>(notification)); });
  test::answer("HANDLE_ERROR_NOTIFICATION", errorHandler);
  SingleProductSession* session = panel.open("1.0");

  // No asset has been added, so the proxy workflow has no file to prepare.
  session->dlmWorkflow = PROXY_HANDLING_WORKFLOW;
  EXPECT_THAT(run(session, INIT_DOWNLOAD_STATE), ElementsAre("HANDLE_ERROR_NOTIFICATION"));
  // An index of 0 alone is not enough: the session still holds no asset at that place, and the
  // result must be an error again.
  session->currentAssetIndex = 0;
  session->dlmWorkflow = VALIDATION_HANDLING_WORKFLOW;
  EXPECT_THAT(run(session, INIT_DOWNLOAD_STATE), ElementsAre("HANDLE_ERROR_NOTIFICATION"));
  EXPECT_THAT(run(session, FILE_DOWNLOADING_STATE), ElementsAre("HANDLE_ERROR_NOTIFICATION"));
  // Starting reports nothing for the missing file, unlike preparing and resuming, so it adds no
  // entry to errors.
  EXPECT_THAT(run(session, START_DOWNLOAD_STATE), IsEmpty());
  // A package of unknown type can't be prepared. The deployment lock has to be given back before
  // the error is reported, and the order of the names checks that.
  session->row()->localizedProduct->packageType = DeploymentType::UNKNOWN;
  EXPECT_THAT(run(session, INIT_INSTALL_STATE),
              ElementsAre("RELEASE_DEPLOYEMENT_LOCK", "HANDLE_ERROR_NOTIFICATION"));

  // Two errors come from INIT_DOWNLOAD_STATE, one from FILE_DOWNLOADING_STATE and one from
  // INIT_INSTALL_STATE.
  EXPECT_THAT(errors, testing::SizeIs(4));
  // Each error must name its session, so that the handler can tell whose install has failed.
  EXPECT_THAT(errors, testing::Each(testing::AllOf(HasSubstr("<SessionKey>1.0<"),
                                                   HasSubstr("<errorType>mediaCorrupt<"))));
}

// The package type chooses the request. For ZORB, an app update changes only the progress shown,
// 35 instead of 42.
TEST_F(ProductSessionWorkflowManagerTest, PreparesEachKindOfPackage) {
  const struct {
    DeploymentType packageType;
    bool isAppUpdate;
    const char* request;
    int percent;
  } cases[] = {
      {DeploymentType::ZORB, false, "FETCH_MEDIA_INFORMATION", 42},
      {DeploymentType::ZORB, true, "FETCH_MEDIA_INFORMATION", 35},
      {DeploymentType::MSI_PACKAGE, false, "GENERATE_DEPLOYMENT_FILE_NON_ZORB", 42},
      {DeploymentType::APPLE_PACKAGE, false, "GENERATE_DEPLOYMENT_FILE_NON_ZORB", 42},
      {DeploymentType::APPLICATION, false, "GENERATE_DEPLOYMENT_FILE_NON_ZORB", 42},
  };
  int version = 0;
  for (const auto& [packageType, isAppUpdate, request, percent] : cases) {
    // Each case opens a version of its own, from 1 to 5, so no row carries over the type or
    // progress of an earlier case.
    SingleProductSession* session = panel.open(std::to_string(++version));
    ProductSessionData* row = session->row();
    row->localizedProduct->packageType = packageType;
    row->isAppUpdate = isAppUpdate;
    panel.session.productsContainer->updateLatestVersionMapForProduct("DRAW");
    EXPECT_THAT(run(session, INIT_INSTALL_STATE), ElementsAre(request)) << request;
    // The cast is unchecked and relies on INIT_INSTALL_STATE having given the row a
    // ProdProgressMode as its view.
    EXPECT_EQ(static_cast<ProdProgressMode&>(*row->currentView).percent, percent) << request;
  }
}

TEST_F(ProductSessionWorkflowManagerTest, SaysThatTheSessionHasEnded) {
  // The request takes the session's address while the session is open, and still holds it after
  // the removal, as a late notification would.
  const SessionWorkflowRequest request{panel.open("1.0"), ""};
  panel.productSessions.removeSessionWithSessionId("1.0");
  // Created after the opening and the removal, so that it records only what the command itself
  // causes.
  const test::SentNotifications sent;
  notify(notifications::ProductSessionWorkflowManager::EXECUTE_PRODUCT_SESSION_WORKFLOW_COMMAND,
         &request);
  EXPECT_THAT(sent.followers(), IsEmpty());
  // The command is dropped with a log entry instead of an error notification, because there is no
  // open session left to report on.
  EXPECT_TRUE(sent.log.has(40, "invalid sess Proxy from the notification body"));
}

// Runs a cancel in each state of the listed ranges, once without an error and once after a fatal
// one.
TEST_F(ProductSessionWorkflowManagerTest, ACancelStopsWhatGoesOn) {
  constexpr char kDownload[] = "VORQ_APPS_DL_CANCEL";
  constexpr char kInstall[] = "VORQ_APPS_INSTALL_CANCEL";
  const Names close = {"removeJobFromSessionQueueSignal", "CLOSE_DLM_SESSION_NOTIFICATION"};
  // From INIT_INSTALL_STATE to PRODUCT_INSTALLING_STATE the running install is stopped and its
  // extracted files are removed before the place in the queue is given up.
  const Names abortAndClose = {"CANCEL_CURRENT_INSTALL_FILE", "CLEAN_EXTRACTED_MEDIA_FOLDER",
                               "removeJobFromSessionQueueSignal", "CLOSE_DLM_SESSION_NOTIFICATION"};
  // A row covers all states from first to last, both included, so it depends on the order of the
  // enum. The last row expects no requests, since a session that is already closing must not be
  // closed twice.
  const struct {
    ProductSessionState first;
    ProductSessionState last;
    const char* event;  // null for none
    // Whether the row must then show the progress view in its CANCELLING stage. This doesn't
    // depend on the error.
    bool isShown;
    Names requests;
  } cases[] = {
      {STATE_DEFAULT, CHECKING_FOR_CONFLICTING_PROCESSES, nullptr, false, close},
      {PRE_DOWNLOAD_STATE, WAIT_DOWNLOAD_STATE, nullptr, true, close},
      {INIT_DOWNLOAD_STATE, FILE_DOWNLOADING_STATE, kDownload, true, close},
      {DOWNLOAD_COMPLETE_STATE, DOWNLOAD_COMPLETE_STATE, nullptr, false, close},
      {PRE_EXTRACT_STATE, DOWNLOAD_EXTRACT_STATE, kInstall, true, close},
      {POST_DOWNLOAD_ACTION_STATE, POST_DOWNLOAD_ACTION_STATE, nullptr, false, close},
      {WAIT_INSTALL_STATE, WAIT_INSTALL_STATE, kInstall, true, close},
      {INIT_INSTALL_STATE, PRODUCT_INSTALLING_STATE, kInstall, true, abortAndClose},
      {PRODUCT_INSTALL_COMPLETE_STATE, CLOSE_QZM_SESSION_STATE, nullptr, false, close},
      {CLOSING_QZM_SESSION_STATE, CLOSING_QZM_SESSION_STATE, nullptr, false, {}},
  };
  int version = 0;
  for (const auto& [first, last, event, isShown, requests] : cases) {
    for (int state = first; state <= last; ++state) {
      for (const ProductSessionErrorState error :
           {ProductSessionErrorState::NONE, ProductSessionErrorState::FATAL}) {
        SCOPED_TRACE(std::to_string(state) + " " + std::to_string(static_cast<int>(error)));
        // A cancel leaves the session closing, so each combination needs a new one, with a version
        // number not used before.
        SingleProductSession* session = panel.open(std::to_string(++version));
        session->errorState = error;
        session->userAction = SessionUserAction::CANCEL;
        // Analytics hears of a cancel only if the session had not failed already.
        const bool isTold = event != nullptr && error == ProductSessionErrorState::NONE;
        Names expected = requests;
        // The event goes out before anything is closed. For INIT_DOWNLOAD_STATE without an error
        // this gives three names, analytics, queue removal and close; with a fatal error only the
        // last two.
        if (isTold) expected.insert(expected.begin(), "SEND_ANALYTICS_COMMAND");
        panel.usageEvents.clear();

        EXPECT_EQ(run(session, static_cast<ProductSessionState>(state)), expected);
        EXPECT_EQ(session->dlmState, CLOSING_QZM_SESSION_STATE);
        // The bool counts as 1 or 0 here. It has to be an ASSERT, because the next line reads the
        // first element.
        ASSERT_EQ(panel.usageEvents.size(), isTold);
        EXPECT_EQ(isTold ? panel.usageEvents[0].eventName : "", isTold ? event : "");
        // The cast gives null for a row with another kind of view, or with none, and both count as
        // not shown.
        const auto* view = dynamic_cast<ProdProgressMode*>(session->row()->currentView.get());
        EXPECT_EQ(view != nullptr && view->stage == ProdProgressMode::CANCELLING, isShown);
      }
    }
  }
}

// Only a number other than 0 counts as a failure. A missing exit code, or one that isn't a number,
// leaves the session without an error.
TEST_F(ProductSessionWorkflowManagerTest, TheInstallersExitCodeDecides) {
  const struct {
    const char* elements;
    ProductSessionErrorState errorState;
  } cases[] = {
      {"<exitCode>0</exitCode>", ProductSessionErrorState::NONE},
      {"", ProductSessionErrorState::NONE},
      {"<exitCode>none</exitCode>", ProductSessionErrorState::NONE},
      {"<exitCode>7</exitCode>", ProductSessionErrorState::FATAL},
      {"<exitCode>-1</exitCode>", ProductSessionErrorState::FATAL},
  };
  // One session goes through all the cases, and errorState stays on it between them. The good
  // results therefore stand before the failures; a good one after a failure would also test
  // whether the error is reset.
  SingleProductSession* session = panel.open("1.0");
  for (const auto& [elements, errorState] : cases) {
    run(session, PRODUCT_INSTALL_COMPLETE_STATE, test::resultFor(session, elements));
    EXPECT_EQ(session->errorState, errorState) << elements;
  }
}

TEST_F(ProductSessionWorkflowManagerTest, ChecksTheProductAndWhatItReplaces) {
  // The older version must be installed, as it is the product that the new one replaces.
  panel.addRow("DRAW", "1.0")->isInstalled = true;
  SingleProductSession* session = panel.open("2.0", {.olderVersions = {{{"DRAW", "1.0"}}}});
  ConflictingProcessVO& check = session->conflictingProcessData;
  // Leaves five entries as if from an earlier check. Finding exactly two afterwards shows that the
  // list is built anew, not added to.
  check.appsToCheck.resize(5);
  listen("CHECK_FOR_CONFLICTING_PROCESS");
  run(session, CHECK_FOR_CONFLICTING_PROCESSES);
  // The body is the session's own data and not a copy, so whoever answers works on the same
  // object.
  EXPECT_THAT(bodies, ElementsAre(&check));
  // The session moves on by itself once the question is asked, which tells a check that is under
  // way from one still to be started.
  EXPECT_EQ(session->dlmState, CHECKING_FOR_CONFLICTING_PROCESSES);

  std::vector<std::string> versions;
  for (const auto& app : check.appsToCheck) versions.push_back(app.version);
  // The product to install comes first, then the one it replaces.
  EXPECT_THAT(versions, ElementsAre("2.0", "1.0"));
  test::expectInstallRequest(check, session, "EXEUCTE_PRODUCT_DOWNLOAD_WORKFLOW",
                             "PRODUCT_CANCEL_CLICKED");
}

TEST_F(ProductSessionWorkflowManagerTest, LooksForUpdatesAfterTheInstall) {
  // The request is copied when it arrives, because the body is read only after run has returned.
  GlobalStateMachineVo request;
  test::Command updatesRun([&](const auto& notification) {
    request = *test::bodyAs<const GlobalStateMachineVo>(notification);
  });
  test::answer("EXECUTE_WORKFLOW", updatesRun);
  // Starts from another global state, so that the change to INITIALIZE_BUSINESS_STATE below is
  // sure to come from the manager.
  panel.session.currentGlobalState = GlobalSessionProxy::DOWNLOADING_STATE;
  SingleProductSession* session = panel.open("1.0");
  run(session, PRODUCT_CHECK_UPDATES_AFTER_INSTALL_STATE);
  EXPECT_EQ(panel.session.currentGlobalState, GlobalSessionProxy::INITIALIZE_BUSINESS_STATE);
  EXPECT_STREQ(request.completion.name(), "CHECK_UPDATES_COMPLETE_NOTIFICATION");
  // The completion carries the session, so the one who answers knows which install was waiting for
  // the updates.
  EXPECT_EQ(request.completion.body(), session);
  EXPECT_FALSE(request.skipNewCheck || request.isFullRefresh);
  EXPECT_TRUE(request.skipStandAlonePatches);
  EXPECT_EQ(request.workflowType, GlobalStateMachineVo::UPDATES_RUN);
}

TEST_F(ProductSessionWorkflowManagerTest, InstallsTheUpdatesThatItFinds) {
  UpdateStateMachineVo started;
  test::Command updates([&](const auto& notification) {
    started = *test::bodyAs<const UpdateStateMachineVo>(notification);
  });
  test::answer("initQZMUpdateSessionSignal", updates);
  // Keeps its default values until a completion arrives, so a null session below means that none
  // was sent.
  UpdateAfterInstallCompleteVo ended;
  test::Command completion([&](const auto& notification) {
    ended = *test::bodyAs<const UpdateAfterInstallCompleteVo>(notification);
  });
  test::answer("APPLY_UPDATES_COMPLETE_NOTIFICATION", completion);

  SingleProductSession* session = panel.open("1.0");
  // The row and the host's answer name the same code, which ties the update to this product.
  session->row()->installedCodes = {"{DRAW}"};
  panel.host.answer("getApplicableVeltoCodes", test::channelReply("{DRAW}"));
  test::replaceUpdates(panel, test::update("U", {"C"}));
  // A mark that must turn up in the update's install request, to show that the session's earlier
  // check is handed on.
  session->conflictingProcessData.dialogMessage = "earlier";
  run(session, PRODUCT_APPLY_UPDATES_AFTER_INSTALL_STATE);
  EXPECT_EQ(started.productSessionData, session->row());
  // The update is given the name of the completion and the session to report, so the workflow goes
  // on only after the update has ended.
  EXPECT_STREQ(started.completionNotification.name, "APPLY_UPDATES_COMPLETE_NOTIFICATION");
  EXPECT_EQ(started.productSession, session);
  EXPECT_TRUE(started.isAfterInstallUpdate);
  EXPECT_EQ(started.installRequest.conflictingProcesses.dialogMessage, "earlier");
  // While the update runs, the manager itself must not announce the end.
  EXPECT_EQ(ended.session, nullptr);

  // A previous version is wanted as it was.
  session->isPreviousVersionInstall = true;
  // No update is started this time. The completion is sent at once and counts as done, not as
  // incomplete.
  EXPECT_THAT(run(session, PRODUCT_APPLY_UPDATES_AFTER_INSTALL_STATE),
              ElementsAre("APPLY_UPDATES_COMPLETE_NOTIFICATION"));
  EXPECT_EQ(ended.session, session);
  EXPECT_TRUE(ended.isDone);
  EXPECT_FALSE(ended.isIncomplete);
}

TEST_F(ProductSessionWorkflowManagerTest, RemovesTheOlderVersionsOneByOne) {
  panel.addRow("DRAW", "1.0")->isInstalled = true;
  SingleProductSession* session = panel.open("2.0", {.olderVersions = {{{"DRAW", "1.0"}}}});
  EXPECT_THAT(run(session, UNINSTALL_OLD_VERSIONS_STATE), ElementsAre("INIT_UNINSTALL_WORKFLOW"));
  // Points to the first entry of olderVersions, the one whose removal was just requested. Only
  // this first step is run here.
  EXPECT_EQ(session->olderVersionIndex, 0);
  EXPECT_EQ(static_cast<ProdProgressMode&>(*session->row()->currentView).percent, 70);
}

}  // namespace
}  // namespace velto::ProductsPanel
