#include "updates/UpdateInstallCommands.h"

#include <string>

#include "catalog/ProductSessionData.h"
#include "catalog/UpdatesContainer.h"
#include "clients/JobDocument.h"
#include "clients/ProductsAppIL.h"
#include "global/GlobalSessionProxy.h"
#include "updates/SingleUpdateSession.h"
#include "updates/UpdateReport.h"
#include "updates/UpdateSessionSteps.h"
#include "yelmutils/Log.h"

namespace velto::ProductsPanel {

namespace {

constexpr char kComponent[] = "UpdateInstallCommands";

void startJob(const std::string& job) {
  interfaceLayer().performSessionJobAsync(job);
}

void showProgress(SingleUpdateSession* session, UpdateReport& report) {
  ProductSessionData* row = session->productSessionData;
  const int percent = session->GetNormalizedInstallProgressData(
      static_cast<int>(report.number("//output/percentage")));
  if (session->isAfterInstall()) {
    const UpdateAfterInstallProgressVo progress{row, percent};
    notify(
        notifications::ProductInstallationRelatedCommand::UPDATE_AFTER_INSTALL_IL_PROGRESS_COMMAND,
        &progress);
  } else {
    row->updateInstallProgress(percent, {.isCancelEnabled = !session->IsLastUpdateInstalling()});
  }
  PANEL_LOG(Trace, kComponent, "Current update install progress for product %s = %d",
            row->baseProduct->displayName.c_str(), percent);
}

}  // namespace

UpdateInstallCommands::UpdateInstallCommands() {
  using namespace notifications::UpdateInstallCommands;
  on(START_UPDATES_INSTALL, &UpdateInstallCommands::startUpdateInstall);
  on(HANDLE_UPDATE_INSTALL_PROGRESS, &UpdateInstallCommands::handleUpdateInstallProgress);
  on(CANCEL_CURRENT_UPDATE_INSTALL, &UpdateInstallCommands::cancelCurrentUpdateInstall);
  on(HANDLE_UPDATE_INSTALL_ERROR, &UpdateInstallCommands::handleUpdateInstallError);
  on(ACQUIRE_DEPLOYMENT_LOCK, &UpdateInstallCommands::acquireDeploymentLock);
  on(RELEASE_DEPLOYMENT_LOCK, &UpdateInstallCommands::releaseDeploymentLock);
  on(CONTINUE_UPDATES_INSTALL, &UpdateInstallCommands::continueUpdateInstall);
}

void UpdateInstallCommands::startUpdateInstall(SingleUpdateSession* session) {
  if (!isOpen(session, kComponent)) return;
  sendUpdateEvent(session, "VORQ_APPS_UPDATE_INSTALL_START");
  interfaceLayer().startSessionRun(session->sessionKey, "UpdateInstallProgress",
                                   session->getStartUpdateInstallNativeArguments());
}

void UpdateInstallCommands::cancelCurrentUpdateInstall(SingleUpdateSession* session) {
  if (!isOpen(session, kComponent)) return;
  const std::string job = session->getCancelUpdateInstallNativeArguments();
  // The user had cancelled before this. The session closes right afterwards, so the request has to
  // be done by then.
  if (session->state == SingleUpdateSession::CANCELLING_INSTALL) {
    interfaceLayer().performSessionJobSync(job);
  } else {
    startJob(job);
  }
}

void UpdateInstallCommands::continueUpdateInstall(SingleUpdateSession* session) {
  if (isOpen(session, kComponent)) {
    startJob(session->getContinueUpdateInstallNativeArguments());
  }
}

void UpdateInstallCommands::acquireDeploymentLock(SingleUpdateSession* session) {
  if (isOpen(session, kComponent)) {
    startJob(JobDocument(session->sessionKey, "acquireDeployementLock").text());
  }
}

void UpdateInstallCommands::releaseDeploymentLock(SingleUpdateSession* session) {
  if (isOpen(session, kComponent)) {
    startJob(JobDocument(session->sessionKey, "releaseCurrentDeploymentLock").text());
  }
}

void UpdateInstallCommands::handleUpdateInstallProgress(UpdateSessionDataVo* data) {
  if (!isOpen(data, kComponent)) return;
  SingleUpdateSession* session = data->session;
  UpdateReport report(data->text);
  const bool isComplete = report.isTrue("//output/installComplete");
  const bool isCancelled = session->state == SingleUpdateSession::CANCELLING_INSTALL;
  if (session->state != SingleUpdateSession::INSTALLING && !isCancelled) {
    PANEL_LOG(Warning, kComponent, "Session is in %d state, ignoring install progress.",
              session->state);
    return;
  }
  if (isComplete && !report.isError()) {
    session->isProductUpdated = true;
    const std::string installed = session->GetCurrentSingleUpdateForInstall();
    session->productSessionData->updateData.keepNaming(installed);
    findProxy<GlobalSessionProxy>()->updatesContainer->removeUpdate(installed);
  }
  if (isCancelled) {
    if (isComplete || report.isError()) closeCancelledSession(session);
    return;
  }
  if (report.isError()) {
    PANEL_LOG(Warning, kComponent, "Error received in update install progress for product %s",
              session->productSessionData->baseProduct->displayName.c_str());
    notify(notifications::UpdateErrorHandlingCommands::HANDLE_UPDATE_ERROR_NOTIFICATION,
           data->text.c_str());
    return;
  }
  if (session->errorState == SingleUpdateSession::UPDATE_ERROR_NETWORK_RETRY) clearError(session);
  if (isComplete) {
    notify(notifications::UpdateSessionStateManager::INSTALL_COMPLETE_NOTIFICATION, data);
  } else {
    showProgress(session, report);
  }
}

}  // namespace velto::ProductsPanel
