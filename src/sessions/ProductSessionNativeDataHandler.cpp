#include "sessions/ProductSessionNativeDataHandler.h"

#include <algorithm>
#include <iterator>
#include <string_view>

#include "core/base/NotificationDataVO.h"
#include "yelmutils/Log.h"

namespace velto::ProductsPanel {

namespace {

struct Route {
  std::string_view result;  // as the interface layer writes it
  Signal<const char> signal;
};

constexpr Route kRoutes[] = {
    {"DowloadPrepared",
     notifications::ProductSessionStateManager::DLM_DOWNLOAD_PREPARED_NOTIFICATION_COMMAND},
    {"DownloadProgress",
     notifications::ProductDownloadRelatedCommand::DLM_PROGRESS_NOTIFICATION_COMMAND},
    {"ExtractionProgress",
     notifications::ProductExtractionRelatedCommand::EXTRACTION_PROGRESS_NOTIFICATION_COMMAND},
    {"DeploymentLockUpdate",
     notifications::ProductSessionStateManager::DEPLOYMENT_LOCK_ACQUIRED_NOTIFICATION_COMMAND},
    {"InstallProgress",
     notifications::ProductInstallationRelatedCommand::INSTALL_PROGRESS_NOTIFICATION_COMMAND},
    {"CloseSessionResult",
     notifications::ProductSessionStateManager::SESSION_CLOSE_NOTIFICATION_COMMAND},
    {"DownloadError", notifications::HandleProductErrorCommand::PRODUCT_DOWNLOAD_ERROR_COMMAND},
    {"ExtractionError",
     notifications::HandleProductErrorCommand::EXTRACTION_ERROR_NOTIFICATION_COMMAND},
    {"InstallError",
     notifications::HandleProductErrorCommand::PRODUCT_INSTALL_ERROR_HANDLE_COMMAND},
};

}  // namespace

ProductSessionNativeDataHandler::ProductSessionNativeDataHandler() {
  on(notifications::ProductSessionNativeDataHandler::HANDLE_PRODUCT_SESSION_NATIVE_DATA_COMMAND,
     &ProductSessionNativeDataHandler::run);
}

void ProductSessionNativeDataHandler::run(const NotificationDataVO* record) {
  const Route* route = std::ranges::find(kRoutes, record->messageName, &Route::result);
  if (route == std::end(kRoutes)) {
    PANEL_LOG(Warning, "ProductSessionNativeDataHandler", "No handler found for %s",
              record->messageName.c_str());
    return;
  }
  notify(route->signal, record->messageData.c_str());
}

}  // namespace velto::ProductsPanel
