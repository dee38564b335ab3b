#include "sessions/ProductExtractionRelatedCommand.h"

#include <string>

#include "clients/JobDocument.h"
#include "clients/ProductsAppIL.h"
#include "sessions/DownloadAssets.h"
#include "yelmutils/Log.h"

namespace velto::ProductsPanel {

const BaseCommand::Handler<ProductExtractionRelatedCommand>
    ProductExtractionRelatedCommand::kHandlers[] = {
        {notifications::ProductExtractionRelatedCommand::
             ASSET_FILE_EXTRACT_START_NOTIFICATION_COMMAND,
         &ProductExtractionRelatedCommand::startFileExtraction},
        {notifications::ProductExtractionRelatedCommand::EXTRACTION_PROGRESS_NOTIFICATION_COMMAND,
         &ProductExtractionRelatedCommand::handleExtractionProgresss},
};

ProductExtractionRelatedCommand::ProductExtractionRelatedCommand() {
  addHandlers(kHandlers);
}

void ProductExtractionRelatedCommand::execute(const INotification& notification) {
  runHandler(*this, kHandlers, notification);
}

void ProductExtractionRelatedCommand::startFileExtraction(const INotification& notification) {
  const auto* file = bodyAs<const BaseDownloadAssetFile>(notification);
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

void ProductExtractionRelatedCommand::handleExtractionProgresss(const INotification& notification) {
  const auto* text = bodyAs<const char>(notification);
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
