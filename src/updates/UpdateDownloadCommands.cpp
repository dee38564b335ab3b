#include "updates/UpdateDownloadCommands.h"

#include "catalog/ProductSessionData.h"
#include "clients/Analytics.h"
#include "clients/ContainerClientWrapper.h"
#include "clients/ProductsAppIL.h"
#include "core/base/ManagerServices.h"
#include "global/ProductsAppConfiguration.h"
#include "platform/Clock.h"
#include "ui/ErrorKinds.h"
#include "ui/ProxyDialogueVo.h"
#include "updates/SingleUpdateSession.h"
#include "updates/UpdateReport.h"
#include "updates/UpdateSessionSteps.h"
#include "updates/UpdaterUse.h"
#include "yelmutils/Log.h"

namespace velto::ProductsPanel {

namespace {

constexpr char kComponent[] = "UpdateDownloadCommands";

bool isDownloading(const SingleUpdateSession* session) {
  return session->state == SingleUpdateSession::START_DOWNLOAD ||
         session->state == SingleUpdateSession::DOWNLOADING;
}

void endNetworkRetries(SingleUpdateSession* session) {
  if (session->errorState != SingleUpdateSession::UPDATE_ERROR_NETWORK_RETRY) return;
  clearError(session);
  session->state = SingleUpdateSession::DOWNLOADING;
  session->networkRetryCount = 0;
}

void showProgress(SingleUpdateSession* session, int percent) {
  ProductSessionData* row = session->productSessionData;
  if (session->isAfterInstall()) {
    const UpdateAfterInstallProgressVo progress{row, percent};
    notify(
        notifications::ProductInstallationRelatedCommand::UPDATE_AFTER_INSTALL_DL_PROGRESS_COMMAND,
        &progress);
  } else {
    row->updateDownloadProgress(percent);
  }
}

void askForProxyCredentials(SingleUpdateSession* session) {
  session->ResetUpdateSession();
  closeUnusedUpdater();
  requestProxyCredentials(
      {{notifications::UpdateErrorHandlingCommands::HANDLE_UPDATE_ERROR_CANCEL_NOTIFICATION,
        session},
       {notifications::UpdateErrorHandlingCommands::HANDLE_UPDATE_ERROR_RETRY_NOTIFICATION,
        session},
       session->number});
  leaveQueues(session);
}

void sendErrorAnalyticsEvent(SingleUpdateSession* session, const DownloadErrorVo& error) {
  ETSInfoVO event;
  event.eventName = "VORQ_APPS_UPDATE_ERROR";
  event.errorType = "DownloadError";
  event.errorCode = error.errCode;
  event.updateSession = session;
  sendAnalyticsEvent(event);
}

void tryNetworkConnectivity(SingleUpdateSession* session) {
  platform::sleepMs(ProductsAppConfiguration::autoRecoverNetworkRetryInterval);
  if (!session->rowClaim.isHeld()) {
    PANEL_LOG(Info, kComponent,
              "tryNetworkConnectivity : Session is getting closed or has been closed. So, ignoring "
              "the network retrying option");
    return;
  }
  PANEL_LOG(Detail, kComponent, "Trying for network connectivity after some seconds");
  notify(notifications::UpdateErrorHandlingCommands::UPDATE_RETRY_BUTTON_SIMULATED_CLICK, session);
}

}  // namespace

UpdateDownloadCommands::UpdateDownloadCommands() {
  using namespace notifications::UpdateDownloadCommands;
  on(START_UPDATES_DOWNLOAD, &UpdateDownloadCommands::startUpdateDownload);
  on(HANDLE_UPDATE_DOWNLOAD_PROGRESS, &UpdateDownloadCommands::handleUpdateDownloadProgress);
  on(CANCEL_CURRENT_UPDATE_DOWNLOAD, &UpdateDownloadCommands::cancelCurrentUpdateDownload);
  on(HANDLE_UPDATE_DOWNLOAD_ERROR, &UpdateDownloadCommands::handleUpdateDownloadError);
}

void UpdateDownloadCommands::startUpdateDownload(SingleUpdateSession* session) {
  if (!isOpen(session, kComponent)) return;
  sendUpdateEvent(session, "VORQ_APPS_UPDATE_DL_START");
  interfaceLayer().startSessionRun(session->sessionKey, "UpdateDownloadProgress",
                                   session->getStartUpdateDownloadNativeArguments());
}

void UpdateDownloadCommands::cancelCurrentUpdateDownload(SingleUpdateSession* session) {
  if (!isOpen(session, kComponent)) return;
  sendUpdateEvent(session, "VORQ_APPS_UPDATE_DL_CANCEL");
  interfaceLayer().performSessionJobAsync(session->getCancelUpdateDownloadNativeArguments());
}

void UpdateDownloadCommands::handleUpdateDownloadProgress(UpdateSessionDataVo* data) {
  if (!isOpen(data, kComponent)) return;
  SingleUpdateSession* session = data->session;
  UpdateReport report(data->text);
  const bool isComplete = report.isTrue("//output/downloadComplete");
  if (session->state == SingleUpdateSession::CANCELLING_DOWNLOAD &&
      (isComplete || report.isError())) {
    // The download had ended before the cancel reached it.
    notify(notifications::UpdateSessionStateManager::DOWNLOAD_CANCELLED_NOTIFICATION, data);
    return;
  }
  if (!isDownloading(session) || !session->rowClaim.isHeld()) {
    PANEL_LOG(Warning, kComponent,
              "Session is not in DOWNLOADING state so ignoring the download progress.");
    return;
  }
  if (report.isError()) {
    PANEL_LOG(Info, kComponent, "Error received in download progress for session id = %s",
              session->sessionKey.c_str());
    notify(notifications::UpdateErrorHandlingCommands::HANDLE_UPDATE_ERROR_NOTIFICATION,
           data->text.c_str());
    return;
  }
  endNetworkRetries(session);
  if (isComplete) {
    notify(notifications::UpdateSessionStateManager::DOWNLOAD_COMPLETE_NOTIFICATION, data);
    return;
  }
  const int percent =
      session->GetNormalizedDownloadProgressData(report.number("//output/bytesDownloaded"))
          ->percent;
  showProgress(session, percent);
  PANEL_LOG(Trace, kComponent, "Current download progress for session id %s = %d",
            session->sessionKey.c_str(), percent);
}

void UpdateDownloadCommands::handleUpdateDownloadError(UpdateSessionDataVo* data) {
  if (!isOpen(data, kComponent)) return;
  SingleUpdateSession* session = data->session;
  if (session->state == SingleUpdateSession::CANCELLING_DOWNLOAD) {
    // The download has stopped, as the cancel wanted.
    notify(notifications::UpdateSessionStateManager::DOWNLOAD_CANCELLED_NOTIFICATION, data);
    return;
  }
  if (!isDownloading(session)) {
    PANEL_LOG(Info, kComponent, "Ignoring the download error for session = %s",
              session->sessionKey.c_str());
    return;
  }
  DownloadErrorVo error;
  error.processGdeErrXml(data->text);
  error.setTitleZstrID("ErrorUpdateFailed");
  handleDownloadError(session, error);
  managerServices().getContainerBL()->enableSignOut();
}

void UpdateDownloadCommands::handleDownloadError(SingleUpdateSession* session,
                                                 DownloadErrorVo& error) {
  notify(notifications::HeaderBarManager::REMOVE_FROM_HEADER_BAR_QUEUE, &session->headerBarJob);
  if (error.errCategory == DownloadErrorVo::proxyErrCategory) {
    askForProxyCredentials(session);
  } else if (error.errCategory == BaseErrorVo::errAutoRecoverableCategory) {
    retryLater(session, error);
  } else {
    ETSInfoVO event;
    event.errorType = "DownloadError";
    event.errorCode = error.errCode;
    failUpdateSession(session, error, event);
  }
}

void UpdateDownloadCommands::retryLater(SingleUpdateSession* session, DownloadErrorVo& error) {
  if (session->errorState != SingleUpdateSession::UPDATE_ERROR_NETWORK_RETRY) {
    session->SetUpdateSessionState(SingleUpdateSession::START_DOWNLOAD,
                                   SingleUpdateSession::UPDATE_ERROR_NETWORK_RETRY);
    session->isRetryableErrorShown = true;
    session->productSessionData->updateErrorFromBaseVO(error, true);
    sendErrorAnalyticsEvent(session, error);
  }
  if (session->networkRetryCount < ProductsAppConfiguration::autoRecoverNetworkMaxRetiesCount) {
    ++session->networkRetryCount;
    if (ProductsAppConfiguration::shouldAutoRecoverNetwork) tryNetworkConnectivity(session);
  } else {
    PANEL_LOG(Detail, kComponent, "Exceeded the max retries for auto recoverable error.");
    session->productSessionData->updateErrorFromBaseVO(error, true);
    session->networkRetryCount = 0;
  }
}

}  // namespace velto::ProductsPanel
