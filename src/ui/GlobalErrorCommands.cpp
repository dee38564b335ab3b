#include "ui/GlobalErrorCommands.h"

#include <string>

#include "clients/ContainerClientWrapper.h"
#include "core/base/ManagerServices.h"
#include "global/GlobalDataProxy.h"
#include "global/GlobalSessionProxy.h"
#include "ui/ErrorKinds.h"
#include "ui/ErrorUtilsClass.h"
#include "ui/PanelView.h"
#include "ui/ProxyDialogueVo.h"

namespace velto::ProductsPanel {

namespace {

std::string errorDocumentOf(const PanelMVC::Interfaces::INotification& notification) {
  const auto* document = bodyAs<const char>(notification);
  return document ? document : "";
}

// The run rests until the user retries. Errors also come while none is going, as when preferences
// can't be saved: the next one must not find itself stopped.
void stopRun(GlobalSessionProxy& session) {
  if (session.currentGlobalState == GlobalSessionProxy::DOWNLOADING_STATE) return;
  session.currentStateStatus = 0;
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

void GlobalErrorHandler::execute(const INotification& notification) {
  auto& session = *findProxy<GlobalSessionProxy>();
  if (!session.isUpdatesRun()) {
    GenericFatalErrorVo error;
    error.initGenericFatalError(errorDocumentOf(notification), "GlobalErrorType");
    ErrorUtilsClass::showGlobalError(&error);
  }
  stopRun(session);
}

void DownloadErrorHandler::execute(const INotification& notification) {
  auto& session = *findProxy<GlobalSessionProxy>();
  if (!session.isUpdatesRun()) {
    DownloadErrorVo error;
    error.processGdeErrXml(errorDocumentOf(notification));
    const bool needsCredentials = error.errCategory == DownloadErrorVo::proxyErrCategory;
    if (needsCredentials) {
      ProxyRequest request;
      request.continueNotification =
          notifications::GlobalErrorRetryHandler::GLOBAL_ERROR_RETRY_HANDLER_CMD;
      requestProxyCredentials(request);
    }
    ErrorUtilsClass::showGlobalError(&error);
    if (error.showScrim) showNetworkScrim();
    auto* data = findProxy<GlobalDataProxy>();
    if (!needsCredentials && data->refreshTrigger == GlobalDataProxy::PERIODIC) {
      data->reportDownloadError();
    }
  }
  stopRun(session);
}

void GlobalErrorRetryHandler::execute(const INotification&) {
  auto& session = *findProxy<GlobalSessionProxy>();
  ContainerClientWrapper* container = managerServices().getContainerBL();
  container->resetPINNavigationAndNotitificationError(false);
  // The answers to the error and to the proxy dialog both come here, perhaps long after another run
  // took the failed one's place.
  if (session.currentStateStatus == 1) {
    if (session.currentGlobalState == GlobalSessionProxy::DOWNLOADING_STATE) {
      notify(notifications::RefreshProductsArrayListCommand::REFRESH_PRODUCTS_ARRAY_LIST_COMMAND);
    }
    return;
  }
  session.currentStateStatus = 1;
  session.isGlobalWorkflowEnabled = true;
  QZMGlobalCommonUtils::showSpinner();
  container->disableSignOut();
  notify(notifications::StateManager::EXECUTE_WORKFLOW);
}

}  // namespace velto::ProductsPanel
