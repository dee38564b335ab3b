#include "updates/InitUpdateSessionCommand.h"

#include <memory>

#include "catalog/InstalledProducts.h"
#include "catalog/ProductSessionData.h"
#include "catalog/ProductsContainer.h"
#include "clients/ContainerClientWrapper.h"
#include "clients/ProductsAppIL.h"
#include "core/base/ManagerServices.h"
#include "operations/PanelRefresh.h"
#include "sessions/SessionRegistries.h"
#include "sessions/SingleProductSession.h"
#include "updates/SingleUpdateSession.h"
#include "updates/UpdateSessionSteps.h"
#include "yelmutils/Log.h"

namespace velto::ProductsPanel {

namespace {

constexpr char kComponent[] = "InitUpdateSessionCommand";

// --- "zvPackage" ---

bool canStartZVUpdate(const ProductSessionData* row) {
  if (row->isWorkflowActive() || productsContainer().isBeingRemoved(row) ||
      (!row->isOfferedAsPreviousVersion && row->isInstalledInSession &&
       !row->buildVersionUpdateApplicableForZVProduct())) {
    PANEL_LOG(Warning, kComponent,
              "Product is either already installed or product workflow is already going on %s ",
              row->baseProduct->displayName.c_str());
    return false;
  }
  if (row->sessionPreferences == nullptr) {
    PANEL_LOG(Warning, kComponent,
              "Localized Product or preferences is null. May be no best language is available for "
              "this product");
    return false;
  }
  return !findProxy<ProductsSessionProxy>()->isTooLateToBegin(kComponent);
}

void startZVUpdate(const UpdateStateMachineVo& request) {
  ProductSessionData* row = request.productSessionData;
  if (!canStartZVUpdate(row)) return;
  if (QZMGlobalCommonUtils::isUnlistedPatchInstalled(row)) {
    // Another program has installed a later version since the list was made.
    QZMGlobalCommonUtils::resolveAndRefreshProduct(row);
    return;
  }
  auto session =
      std::make_unique<SingleProductSession>(row, ZV_UPDATE_WORKFLOW, request.installRequest);
  if (!row->isEOLProduct()) session->isPreviousVersionInstall = row->isOfferedAsPreviousVersion;
  session->isOlderVersionUninstall = row->isProdanAppUpdate();
  SingleProductSession* opened = openProductSession(std::move(session));
  if (opened == nullptr) {
    row->resetViewVo(true);
    return;
  }
  row->isInstalledInSession = false;
  opened->run();
}

// --- All others ---

// Whether the removal hasn't waited in the queue yet. Then nothing has been removed so far.
bool isBeforeQueue(UninstallStep step) {
  switch (step) {
    case UninstallStep::ASK_FOR_ELEVATION:
    case UninstallStep::ELEVATION_GRANTED:
    case UninstallStep::CHECK_CONFLICTING_PROCESSES:
    case UninstallStep::BEGIN:
      return true;
    case UninstallStep::WAIT_IN_QUEUE:
    case UninstallStep::WAIT_DEPLOYMENT_LOCK:
    case UninstallStep::DEPLOYMENT_LOCK_ACQUIRED:
    case UninstallStep::START_NEXT_DOCUMENT:
    case UninstallStep::DOCUMENT_RUNNING:
    case UninstallStep::FINISHED:
    case UninstallStep::CANCELLED:
      return false;
  }
  return false;
}

// Ends a removal of the row's product that still waits for the user or has failed. A removal that
// belongs to an install goes on.
void abandonUninstall(const ProductSessionData* row) {
  SingleProductSession* uninstall =
      findProxy<ProductsSessionProxy>()->getAppropriateSessionProxyForViewVo(row->viewContext);
  if (uninstall == nullptr || uninstall->machine != SessionMachine::REMOVAL ||
      uninstall->isOlderVersionUninstall ||
      (!isBeforeQueue(uninstall->uninstallStep) && !uninstall->hasFailed())) {
    return;
  }
  notify(notifications::ProductUtilitiesCommand::CLOSE_DLM_SESSION_NOTIFICATION_COMMAND, uninstall);
  retireSession(uninstall);
}

bool canStartUpdate(const UpdateStateMachineVo& request) {
  ProductSessionData* row = request.productSessionData;
  if ((row->isWorkflowActive() && !request.isAfterInstallUpdate) || row->isUpdateCompleted) {
    PANEL_LOG(Info, kComponent,
              "Product updates are either already installed or update workflow is already going on "
              "- %s",
              row->baseProduct->displayName.c_str());
    return false;
  }
  row->isOfferedAsPreviousVersion = false;
  return !findProxy<AllUpdateSessionsProxy>()->isTooLateToBegin(kComponent);
}

// Opens the native session and enters the session in the registry. Null when that fails.
SingleUpdateSession* open(std::unique_ptr<SingleUpdateSession> session) {
  SessionInfo native{.sessionType = SessionInfo::UPDATE};
  if (!interfaceLayer().createNativeSession(native, false)) {
    return nullptr;
  }
  session->sessionKey = native.sessionKey;
  session->tempLocation = native.tempPath;
  auto* sessions = findProxy<AllUpdateSessionsProxy>();
  SingleUpdateSession* opened =
      sessions->addUpdateSessionAndUpdateProxy(native.sessionKey, std::move(session));
  sessions->addProductViewVoAndUpdateProxy(opened->productSessionData->viewContext, opened);
  return opened;
}

// Opens a session for the row's updates and starts it. False when there is nothing to update, or
// when the session can't begin.
bool startUpdate(const UpdateStateMachineVo& request) {
  if (!canStartUpdate(request)) return false;
  ProductSessionData* row = request.productSessionData;
  auto session = std::make_unique<SingleUpdateSession>(row, request);
  SingleUpdateSession* opened = open(std::move(session));
  if (opened == nullptr) {
    if (!request.isAfterInstallUpdate) row->resetViewVo(true);
    return false;
  }
  notify(notifications::SessionRelatedEventCommand::SESSION_START_NOTIFICATION_CMD);
  runSession(opened);
  return true;
}

}  // namespace

InitUpdateSessionCommand::InitUpdateSessionCommand() {
  on(notifications::InitUpdateSessionCommand::INIT_UPDATE_SESSION, &InitUpdateSessionCommand::run);
}

void InitUpdateSessionCommand::run(const UpdateStateMachineVo* request) {
  if (request == nullptr || request->productSessionData == nullptr) {
    PANEL_LOG(Error, kComponent, "%s",
              request ? "Couldn't get ProductSessionData instance!" : "Notification body is NULL!");
    return;
  }
  ProductSessionData* row = request->productSessionData;
  row->sendChangeCollapseStateForSectionToUI();
  if (row->isZVProduct()) {
    startZVUpdate(*request);
    return;
  }
  abandonUninstall(row);
  if (startUpdate(*request) || !request->isAfterInstallUpdate) return;
  // The session of the install waits until its updates have ended.
  const UpdateAfterInstallCompleteVo end{
      .session = request->productSession, .isDone = true, .isIncomplete = !row->isUpdateCompleted};
  notify(request->completionNotification, &end);
}

}  // namespace velto::ProductsPanel
