#include "sessions/ProductInstallationRelatedCommand.h"

#include "catalog/ProductSessionData.h"
#include "clients/Analytics.h"
#include "clients/JobDocument.h"
#include "clients/ProductsAppIL.h"
#include "sessions/DownloadAssets.h"
#include "sessions/SessionRegistries.h"
#include "sessions/SingleProductSession.h"
#include "yelmutils/FileUtils.h"
#include "yelmutils/Log.h"
#include "yelmutils/StringUtils.h"

namespace velto::ProductsPanel {

namespace {

constexpr char kComponent[] = "ProductInstallationRelatedCommand";

// Makes the files into which the installer writes its summary and the sub-codes of its errors. It
// expects to find them.
bool createMiscFilesInTempLocationForDE(SingleProductSession* session) {
  const std::string folder = session->getCurrSessionData()->getTempLocation() + "/";
  std::string name;
  StringUtils::GUIDString(name);
  session->analyticsFilePath = folder + name;
  const bool hasSummary =
      YELMUtils::FileUtils::CreateFileWithContentAtPath(folder + "Summary.htm", "");
  return YELMUtils::FileUtils::CreateFileWithContentAtPath(session->analyticsFilePath, "") &&
         hasSummary;
}

// The last tenth of the row's bar is for the updates that follow an install.
void showUpdateProgress(const UpdateAfterInstallProgressVo* progress, int start) {
  if (progress == nullptr) return;
  ProductSessionData* row = progress->productSessionData;
  row->updateInstallProgress(start + progress->percent / 20,
                             {.isCancelEnabled = !row->isUpdateExperienceMode()});
}

}  // namespace

ProductInstallationRelatedCommand::ProductInstallationRelatedCommand() {
  using namespace notifications::ProductInstallationRelatedCommand;
  on(FETCH_MEDIA_INFORMATION_COMMAND, &ProductInstallationRelatedCommand::fetchMediaInformation);
  on(PARSE_MEDIA_INFORMATION_COMMAND, &ProductInstallationRelatedCommand::parseMediaInformation);
  on(START_INSTALL_NOTIFICATION_COMMAND, &ProductInstallationRelatedCommand::startInstallation);
  on(INSTALL_PROGRESS_NOTIFICATION_COMMAND,
     &ProductInstallationRelatedCommand::updateProductInstallProgress);
  on(CANCEL_CURRENT_INSTALL_FILE_COMMAND,
     &ProductInstallationRelatedCommand::cancelCurrentInstallation);
  on(GENERATE_DEPLOYMENT_FILE_NON_ZORB_COMMAND,
     &ProductInstallationRelatedCommand::generateDeploymentFileForNonZORBProduct);
  on(RESUME_INSTALL_NOTIFICATION_COMMAND,
     &ProductInstallationRelatedCommand::resumeCurrentInstallation);
  on(UPDATE_AFTER_INSTALL_DL_PROGRESS_COMMAND,
     &ProductInstallationRelatedCommand::handleUpdateAfterInstallDownloadProgress);
  on(UPDATE_AFTER_INSTALL_IL_PROGRESS_COMMAND,
     &ProductInstallationRelatedCommand::handleUpdateAfterInstallInstallationProgress);
}

void ProductInstallationRelatedCommand::startInstallation(SingleProductSession* session) {
  if (findOpenSession(session) == nullptr) {
    PANEL_LOG(Error, kComponent, "NULL received in start instllation");
    return;
  }
  if (!createMiscFilesInTempLocationForDE(session)) {
    PANEL_LOG(Error, kComponent, "could not create Summary File or file for sub error codes!");
  }
  std::string job;
  if (session->dlmState == START_UNINSTALL_STATE ||
      session->uninstallStep == UninstallStep::START_NEXT_DOCUMENT) {
    session->getStartUninstallationQZMNativeArgumentXml(job);
  } else {
    session->getStartInstallationQZMNativeArgumentXml(job);
    sendAnalyticsEvent("VORQ_INSTALL_START", session);
  }
  interfaceLayer().startSessionRun(session->sessionId(), "InstallProgress", job);
}

void ProductInstallationRelatedCommand::cancelCurrentInstallation(
    const DownloadAssetContainer* asset) {
  if (asset == nullptr) {
    PANEL_LOG(Error, kComponent, "NULL received in cancelCurrentInstallation");
    return;
  }
  std::string job;
  asset->getAssetFile()->getCancelInstallationQZMNativeArgumentXml(job);
  interfaceLayer().performSessionJobAsync(job);
}

void ProductInstallationRelatedCommand::resumeCurrentInstallation(SingleProductSession* session) {
  if (findOpenSession(session) == nullptr) {
    PANEL_LOG(Error, kComponent, "Received NULL in resumeCurrentInstallation");
    return;
  }
  const std::string sessionId = session->sessionId();
  const std::string reply = interfaceLayer().performSessionJobSync(
      JobDocument(sessionId, "resumeCurrentInstallation").text());
  if (!ProductsAppIL::checkForErrorInNativeOutputResult(reply)) return;
  PANEL_LOG(Warning, kComponent, "Resume Installation Failed : This should never come");
  fail(session, errorOfSession(reply, sessionId));
}

void ProductInstallationRelatedCommand::handleUpdateAfterInstallDownloadProgress(
    const UpdateAfterInstallProgressVo* progress) {
  showUpdateProgress(progress, 90);
}

void ProductInstallationRelatedCommand::handleUpdateAfterInstallInstallationProgress(
    const UpdateAfterInstallProgressVo* progress) {
  showUpdateProgress(progress, 95);
}

void ProductInstallationRelatedCommand::fail(SingleProductSession* session,
                                             const std::string& error) {
  notify(notifications::ProductUtilitiesCommand::RELEASE_DEPLOYEMENT_LOCK_COMMAND, session);
  notify(notifications::HandleProductErrorCommand::HANDLE_ERROR_NOTIFICATION_COMMAND,
         error.c_str());
}

}  // namespace velto::ProductsPanel
