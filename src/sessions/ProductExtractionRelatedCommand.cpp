#include "sessions/ProductExtractionRelatedCommand.h"

#include <string>

#include "clients/JobDocument.h"
#include "clients/ProductsAppIL.h"
#include "sessions/DownloadAssets.h"
#include "yelmutils/Log.h"

namespace velto::ProductsPanel {

ProductExtractionRelatedCommand::ProductExtractionRelatedCommand() {
  using namespace notifications::ProductExtractionRelatedCommand;
  on(ASSET_FILE_EXTRACT_START_NOTIFICATION_COMMAND,
     &ProductExtractionRelatedCommand::startFileExtraction);
  on(EXTRACTION_PROGRESS_NOTIFICATION_COMMAND,
     &ProductExtractionRelatedCommand::handleExtractionProgresss);
}

void ProductExtractionRelatedCommand::startFileExtraction(const BaseDownloadAssetFile* file) {
  if (file == nullptr) return;
  std::string job;
  if (file->getExtractionOperationQZMNativeArgumentXml(job)) {
    interfaceLayer().performSessionJobAsync(job);
    return;
  }
  notify(
      notifications::ProductSessionStateManager::ASSET_FILE_EXTRACT_COMPLETE_NOTIFICATION_COMMAND,
      file->getCurrSessionDataForFile()->getSessionId().c_str());
}

void ProductExtractionRelatedCommand::handleExtractionProgresss(const char* text) {
  if (text == nullptr) return;
  JobReply result(text);
  if (!result.isXml()) {
    PANEL_LOG(Error, "ProductExtractionRelatedCommand",
              "FAILED to init XMLParser with progressData:%s", text);
    return;
  }
  if (result.value("/output/isComplete") != "true") return;
  notify(
      notifications::ProductSessionStateManager::ASSET_FILE_EXTRACT_COMPLETE_NOTIFICATION_COMMAND,
      text);
}

}  // namespace velto::ProductsPanel
