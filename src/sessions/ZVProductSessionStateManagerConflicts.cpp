/*
 * Gathers the products whose running processes could block an operation, sends them off to be
 * checked, and builds the dialog for conflicts that turn up later. populateAffectingConfictData()
 * fills session->affectedApps, and checkForConflictingProcesses() copies that list into its
 * request, so the list has to be filled first. The answers to either question come back as
 * notifications that carry the session.
 */
#include <algorithm>

#include "catalog/ProductSessionData.h"
#include "catalog/ProductsContainer.h"
#include "clients/Analytics.h"
#include "sessions/ConflictRequest.h"
#include "sessions/SingleProductSession.h"
#include "sessions/ZVProductSessionStateManager.h"
#include "ui/BaseErrorVo.h"
#include "ui/PopupBuilder.h"

// Processes that are in the way. The user is asked about them before "Setup" begins its work, and
// again when "Setup" finds some by itself.
namespace velto::ProductsPanel {

namespace {

ConflictAnswers conflictAnswers(SingleProductSession* session) {
  return {notifications::ZVProductSessionStateManager::EXECUTE_ZV_PRODUCT_STATE_MACHINE_COMMAND,
          notifications::ZVProductSessionStateManager::CANCEL_ZV_PRODUCT_OPERATION_COMMAND,
          notifications::ProductSessionStateManager::CONFLICTING_PROCESS_LINK_NOTIFICATION_COMMAND,
          session, session->number};
}

}  // namespace

void ZVProductSessionStateManager::populateAffectingConfictData(SingleProductSession* session) {
  auto& apps = session->affectedApps;
  apps.clear();
  const ProductSessionData* row = session->row();
  row->populateConflictingDataForProductSession(session->zvWorkflow, apps);
  // Only an install goes on from here, since it can also replace a patch or remove older versions,
  // whose processes matter as well.
  if (session->zvWorkflow != ZV_INSTALL_WORKFLOW) return;
  ProductSessionData* patch = session->isPreviousVersionInstall
                                  ? productsContainer().patchInstalledForZVProduct(row)
                                  : nullptr;
  if (patch != nullptr && patch->isLocalizedProdInfoAvailableForThisProdSess()) {
    const ConflictingProcessVO::_singleAppData app(patch);
    // The row's own data may have listed the patch already, and a second entry would have the same
    // product checked twice.
    if (std::ranges::find(apps, app) == apps.end()) apps.push_back(app);
  }
  // Has to run before the loop, which reads olderVersions.
  session->calculateOlderVersionsToUninstall();
  for (const ProductSessionData* older : session->olderVersions) {
    // Asked with the uninstall workflow, whatever the session does itself, because these versions
    // are removed.
    older->populateConflictingDataForProductSession(ZV_UNINSTALL_WORKFLOW, apps);
  }
}

void ZVProductSessionStateManager::checkForConflictingProcesses(SingleProductSession* session) {
  ConflictingProcessVO& check = session->conflictingProcessData;
  check.appsToCheck = session->affectedApps;
  fillConflictRequest(check, session->row(), session->zvWorkflow, conflictAnswers(session));
  check.dialogAnalyticsEvent->productSession = session;
  notify(notifications::ConflictingProcessRelatedCommand::CHECK_FOR_CONFLICTING_PROCESS_COMMAND,
         &check);
}

void ZVProductSessionStateManager::showConflictingProcessDialog(
    SingleProductSession* session, const BaseErrorVo& error,
    const std::vector<std::string>& processNames) {
  auto dialog = makeInstallerConflictDialog(session, error, processNames);
  dialog->primaryButton = dialogButton(
      "$$$/VORQ/AppsPanel/Continue",
      {notifications::ZVProductSessionStateManager::RETRY_ZV_PRODUCT_CONFLICTING_ERROR_COMMAND,
       session});
  // One notification serves both the Cancel button and the popup itself, so the two can't drift
  // apart.
  const PendingNotification cancel{
      notifications::ZVProductSessionStateManager::CANCEL_ZV_PRODUCT_CONFLICTING_ERROR_COMMAND,
      session};
  dialog->tertiaryButton = dialogButton("$$$/VORQ/AppsPanel/Cancel", cancel);

  ETSInfoVO event;
  event.productSession = session;
  event.errorCode = error.errCode;
  event.errorInfo = session->conflictingProcessList;
  if (session->zvWorkflow == ZV_UPDATE_WORKFLOW) {
    event.eventName = "VORQ_APPS_UPDATE_ERROR";
    event.errorType = "InstallationError";
  } else if (session->zvWorkflow == ZV_UNINSTALL_WORKFLOW) {
    event.eventName = "VORQ_APPS_UNINSTALL_ERROR";
    event.extraAttributes["Error_Type"] = "Uninstallation Error";
  }
  // An install sets no name above, so it sends no event from here.
  if (!event.eventName.empty()) sendAnalyticsEvent(event);
  showPopup(std::move(dialog), session->number, cancel);
}

void ZVProductSessionStateManager::cancelConflictDialog(SingleProductSession* session) {
  sendInstallerConflictEvent(session, "Cancel");
  session->cancel();
}

// Sends the same command that the proxy credentials request holds for its retry, so both prompts
// resume the session in the same way.
void ZVProductSessionStateManager::retryConflictDialog(SingleProductSession* session) {
  sendInstallerConflictEvent(session, "Retry");
  notify(notifications::ZVProductSessionStateManager::HANDLE_ERROR_RETRY_COMMAND, session);
}

}  // namespace velto::ProductsPanel
