#include "updates/HandleUpdateSessionNativeData.h"

#include <algorithm>
#include <iterator>
#include <string>
#include <string_view>

#include "core/base/NotificationDataVO.h"
#include "sessions/SessionRegistries.h"
#include "updates/SingleUpdateSession.h"
#include "yelmutils/Log.h"

namespace velto::ProductsPanel {

namespace {

// Which notification passes on each message of the interface layer. No message is only for the end
// of a download: its progress reports that.
struct Route {
  std::string_view message;
  Signal<UpdateSessionDataVo> signal;
};
constexpr Route kRoutes[] = {
    {"CloseSessionResult",
     notifications::UpdateSessionStateManager::UPDATE_SESSION_CLOSED_NOTIFICATION},
    {"UpdateDownloadProgress",
     notifications::UpdateDownloadCommands::HANDLE_UPDATE_DOWNLOAD_PROGRESS},
    {"UpdateDownloadError", notifications::UpdateDownloadCommands::HANDLE_UPDATE_DOWNLOAD_ERROR},
    {"DeploymentLockUpdate",
     notifications::UpdateSessionStateManager::DEPLOYMENT_LOCK_ACQUIRED_NOTIFICATION},
    {"UpdaterInstallError", notifications::UpdateInstallCommands::HANDLE_UPDATE_INSTALL_ERROR},
    {"UpdateInstallProgress", notifications::UpdateInstallCommands::HANDLE_UPDATE_INSTALL_PROGRESS},
    {"cancelComplete", notifications::UpdateSessionStateManager::DOWNLOAD_CANCELLED_NOTIFICATION},
};

}  // namespace

HandleUpdateSessionNativeData::HandleUpdateSessionNativeData() {
  on(notifications::HandleUpdateSessionNativeData::HANDLE_UPDATE_SESSION_NATIVE_DATA,
     &HandleUpdateSessionNativeData::run);
}

void HandleUpdateSessionNativeData::run(const NotificationDataVO* result) {
  constexpr char kComponent[] = "HandleUpdateSessionNativeData";
  if (result == nullptr) {
    PANEL_LOG(Error, kComponent, "Couldn't get NotificationDataVO instance!");
    return;
  }
  const std::string key =
      QZMGlobalCommonUtils::getSessionKeyFromNativeAsyncXml(result->messageData);
  SingleUpdateSession* session =
      findProxy<AllUpdateSessionsProxy>()->getAppropriateSessionProxyForSessId(key);
  if (session == nullptr) {
    PANEL_LOG(Warning, kComponent,
              "There is no udpate session for the IL data with session id - %s", key.c_str());
    return;
  }
  const auto* route = std::ranges::find(kRoutes, result->messageName, &Route::message);
  if (route != std::end(kRoutes)) {
    notify(route->signal, session->addNotificationBody(result->messageData));
  }
}

}  // namespace velto::ProductsPanel
