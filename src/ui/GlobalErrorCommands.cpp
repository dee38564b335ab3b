/*
 * Stops a run when an error is reported, and resumes it when the user answers. The two error
 * handlers show the error unless it is an updates run, and then call stopRun, which marks the
 * session as failed and leaves the state machine. The retry handler reads that mark: if it is set,
 * it clears it and executes the workflow again, and otherwise it just brings the product list up
 * to date. So currentStateStatus is what connects the commands.
 */
#include "ui/GlobalErrorCommands.h"

#include <algorithm>
#include <string>

#include "clients/ContainerClientWrapper.h"
#include "core/base/ManagerServices.h"
#include "global/GlobalDataProxy.h"
#include "global/GlobalSessionProxy.h"
#include "operations/PanelRefresh.h"
#include "ui/ErrorKinds.h"
#include "ui/ErrorUtilsClass.h"
#include "ui/PanelView.h"
#include "ui/ProxyDialogueVo.h"

namespace velto::ProductsPanel {

namespace {

// Stops the run until the user tries again. If no run is going on, nothing may be marked as failed:
// the next run would count as stopped from the start.
void stopRun(GlobalSessionProxy& session) {
  if (session.currentGlobalState == GlobalSessionProxy::DOWNLOADING_STATE) return;
  session.currentStateStatus = GlobalSessionProxy::FAILED;
  session.exitGlobalStateMachine();
}

void showNetworkScrim() {
  AlertData alert;
  alert.visibilityState = AlertData::ScrimType::NO_NETWORK;
  alert.isModal = true;
  alert.onActionMessage = "OnSkimErrorClose";
  managerServices().getContainerBL()->getContainerClient()->showAlert(alert);
}

}  // namespace

GlobalErrorHandler::GlobalErrorHandler() {
  on(notifications::GlobalErrorHandler::HANDLE_GLOBAL_ERROR_NOTIFICATION, &GlobalErrorHandler::run);
}

void GlobalErrorHandler::run(const char* document) {
  auto& session = *findProxy<GlobalSessionProxy>();
  if (!session.isUpdatesRun()) {
    GenericFatalErrorVo error;
    // A null document is read as an empty one, so the user still gets an error and the run still
    // stops.
    error.initGenericFatalError(document ? document : "", "GlobalErrorType");
    ErrorUtilsClass::showGlobalError(&error);
  }
  stopRun(session);
}

DownloadErrorHandler::DownloadErrorHandler() {
  on(notifications::DownloadErrorHandler::DOWNLOAD_ERROR_HANDLER_CMD, &DownloadErrorHandler::run);
}

void DownloadErrorHandler::run(const char* document) {
  auto& session = *findProxy<GlobalSessionProxy>();
  if (!session.isUpdatesRun()) {
    DownloadErrorVo error;
    error.processGdeErrXml(document ? document : "");
    const bool needsCredentials = error.errCategory == DownloadErrorVo::proxyErrCategory;
    if (needsCredentials) {
      // Cancel has no notification to send. Going on with the credentials sends the retry command,
      // so it ends in GlobalErrorRetryHandler::run.
      requestProxyCredentials(
          {.cancelNotification = {},
           .continueNotification =
               notifications::GlobalErrorRetryHandler::GLOBAL_ERROR_RETRY_HANDLER_CMD});
    }
    ErrorUtilsClass::showGlobalError(&error);
    if (error.showScrim) showNetworkScrim();
    auto* data = findProxy<GlobalDataProxy>();
    // Reported just for periodic refreshes, and not while the user is being asked for credentials.
    if (!needsCredentials && data->refreshes.isPeriodic()) data->reportDownloadError();
  }
  stopRun(session);
}

GlobalErrorRetryHandler::GlobalErrorRetryHandler() {
  on(notifications::GlobalErrorRetryHandler::GLOBAL_ERROR_RETRY_HANDLER_CMD,
     &GlobalErrorRetryHandler::run);
}

void GlobalErrorRetryHandler::run() {
  auto& session = *findProxy<GlobalSessionProxy>();
  ContainerClientWrapper* container = managerServices().getContainerBL();
  container->resetPINNavigationAndNotitificationError(false);
  session.hasUnsavedPreferences = false;
  // No run has failed, or a later one has replaced it. The user's answers to the error and to the
  // network proxy's dialog both come here, perhaps long afterwards.
  if (session.currentStateStatus == GlobalSessionProxy::SUCCEEDED) {
    notify(notifications::RefreshProductsArrayListCommand::REFRESH_PRODUCTS_ARRAY_LIST_COMMAND);
    // A single unlisted request is enough to refresh everything.
    if (std::ranges::any_of(session.globalSessionData.inputDownloadRequests,
                            &QZMInputParams::isUnlisted)) {
      QZMGlobalCommonUtils::refresh({RefreshScope::ALL, RefreshSource::MANUAL, true});
    }
    return;
  }
  // Has to be cleared before the workflow starts, or the resumed run would count as failed. It
  // also makes a second answer harmless: if the user chooses Retry and then completes the
  // credentials dialog, the first answer resumes the run, and the second finds SUCCEEDED and takes
  // the branch above.
  session.currentStateStatus = GlobalSessionProxy::SUCCEEDED;
  QZMGlobalCommonUtils::showSpinner();
  container->disableSignOut();
  notify(notifications::StateManager::EXECUTE_WORKFLOW);
}

}  // namespace velto::ProductsPanel
