#include "sessions/ProductDownloadRelatedCommand.h"

#include <string>

#include "catalog/ProductSessionData.h"
#include "clients/JobDocument.h"
#include "clients/ProductsAppIL.h"
#include "global/GlobalDataProxy.h"
#include "sessions/DownloadAssets.h"
#include "sessions/SessionProgressAnalytics.h"
#include "sessions/SessionRegistries.h"
#include "sessions/SingleProductSession.h"
#include "yelmutils/Log.h"
#include "yelmutils/StringUtils.h"

namespace velto::ProductsPanel {

namespace {

constexpr char kComponent[] = "ProductDownloadRelatedCommand";

// Shows how far the product's assets are downloaded. Together they fill a little less than half of
// the row's bar.
void showProgress(SingleProductSession* session, std::int64_t bytesDone) {
  if (session->dlmWorkflow != ASSET_HANDLING_WORKFLOW ||
      session->dlmState != FILE_DOWNLOADING_STATE ||
      session->errorState != ProductSessionErrorState::NONE || bytesDone <= 0) {
    return;
  }
  ProgressDataVo* progress = session->getNormalizedProgressData(bytesDone);
  const int downloaded = 2 * progress->percent;
  sendDownloadProgressAnalytics(session, downloaded);
  session->lastDownloadPercent = downloaded;
  progress->percent = progress->percent * (session->isUpdateExperienceMode() ? 70 : 85) / 100;
  session->row()->updateDownloadProgress(progress->percent);
}

void completeDownload(SingleProductSession* session) {
  if (session->dlmWorkflow == ASSET_HANDLING_WORKFLOW) sendDownloadProgressAnalytics(session, 100);
  if (session->machine == SessionMachine::ZV) {
    session->run();
  } else {
    notify(notifications::ProductSessionStateManager::DOWNLOAD_COMPLETE_NOTIFICATION_COMMAND,
           session);
  }
}

}  // namespace

ProductDownloadRelatedCommand::ProductDownloadRelatedCommand() {
  using namespace notifications::ProductDownloadRelatedCommand;
  on(VALIDATE_PRODUCT_DOWNLOAD_WORKFLOW_COMMAND,
     &ProductDownloadRelatedCommand::validateProductDownload);
  on(PREPARE_DOWNLOAD_WORKFLOW_COMMAND, &ProductDownloadRelatedCommand::prepareDownloadWorkflow);
  on(START_DOWNLOAD_WORKFLOW_COMMAND, &ProductDownloadRelatedCommand::startDownload);
  on(DLM_PROGRESS_NOTIFICATION_COMMAND,
     &ProductDownloadRelatedCommand::downloadProgressNotification);
  on(CLEAN_ASSET_FILE_COMMAND, &ProductDownloadRelatedCommand::cleanAssetFile);
  on(RESUME_BUTTON_NOTIFICATION_COMMAND, &ProductDownloadRelatedCommand::resumeDownload);
}

void ProductDownloadRelatedCommand::validateProductDownload(SingleProductSession* session) {
  if (findOpenSession(session) == nullptr) {
    PANEL_LOG(Warning, kComponent, "Invalid product session for downloading");
    return;
  }
  if (QZMGlobalCommonUtils::optinRequired(session->row(),
                                          &findProxy<GlobalDataProxy>()->currentUser) &&
      QZMGlobalCommonUtils::optinMessagingRequired(session->row())) {
    return;
  }
  notify(notifications::ProductUtilitiesCommand::HANDLE_PRE_INSTALL_WARNING_COMMAND, session);
}

void ProductDownloadRelatedCommand::prepareDownloadWorkflow(const DownloadableFile* file) {
  if (file != nullptr) {
    interfaceLayer().performSessionJobAsync(file->getPrepareDownloadXmlData());
  }
}

void ProductDownloadRelatedCommand::startDownload(const DownloadableFile* file) {
  if (file != nullptr) {
    interfaceLayer().performSessionJobAsync(file->getStartDownloadXmlData());
  }
}

void ProductDownloadRelatedCommand::resumeDownload(const DownloadableFile* file) {
  if (file != nullptr) {
    interfaceLayer().performSessionJobAsync(file->getResumeDownloadXmlData());
  }
}

void ProductDownloadRelatedCommand::downloadProgressNotification(const char* text) {
  if (text == nullptr) return;
  JobReply result(text);
  if (!result.isXml()) {
    PANEL_LOG(Error, kComponent, "download progress xml is malformed");
    return;
  }
  SingleProductSession* session = findSessionOfResult(text);
  if (session == nullptr) {
    PANEL_LOG(Error, kComponent, "could not fetch SingleProductSession for sessionId:%s",
              result.value("/output/SessionKey").c_str());
    return;
  }
  if (session->dlmState == CLOSING_QZM_SESSION_STATE || !session->rowClaim.isHeld()) {
    PANEL_LOG(Info, kComponent,
              "Session is getting closed or has been closed. So, ignoring the installer return "
              "code");
    return;
  }
  const bool isComplete = result.value("/output/isComplete") == "true";
  // An error that waits for the user stays, since this report may have been sent before it. Only
  // a complete download ends such an error.
  const bool isErrorOver = isComplete || session->errorState != ProductSessionErrorState::RETRYABLE;
  // In later states `isErrorShown` can stand for a dialog about the installer, which must stay.
  if (isErrorOver && session->isErrorShown && session->dlmState == FILE_DOWNLOADING_STATE) {
    session->endError();
  }
  if (isComplete) {
    completeDownload(session);
  } else {
    showProgress(session, StringUtils::NativeStringToLong(result.value("/output/bytesDownloaded")));
  }
}

void ProductDownloadRelatedCommand::cleanAssetFile(const DownloadAssetContainer* asset) {
  if (asset == nullptr) {
    PANEL_LOG(Error, kComponent, "NULL recieved in clean assetFile");
    return;
  }
  const BaseDownloadAssetFile* file = asset->getAssetFile();
  if (file == nullptr) return;
  const std::string reply = interfaceLayer().sendMessageSync(
      "deletePlatformFile", JobDocument().add("filePath", file->localPath()).text());
  if (ProductsAppIL::checkForErrorInNativeOutputResult(reply)) {
    PANEL_LOG(Error, kComponent, "Error receieved from IL");
  }
}

}  // namespace velto::ProductsPanel
