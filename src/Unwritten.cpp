// Operations that are declared, and that the linker asks for, before they are written. Each logs
// its name and ends the process.

// The headers through which the rooms meet.
#include "catalog/BaseProduct.h"
#include "catalog/ChannelSpecificInfo.h"
#include "catalog/ConflictingProcessVO.h"
#include "catalog/IconDimension.h"
#include "catalog/LocalizedProduct.h"
#include "catalog/ModelLock.h"
#include "catalog/ProductSessionData.h"
#include "catalog/ProductUpdateSessionData.h"
#include "catalog/ProductsContainer.h"
#include "catalog/RecommendingProductsInfo.h"
#include "catalog/UpdateDialogData.h"
#include "catalog/UpdateInfo.h"
#include "catalog/UpdatesContainer.h"
#include "catalog/UpdatesPreference.h"
#include "clients/Analytics.h"
#include "clients/CmdCntrClient.h"
#include "clients/CommunicationManager.h"
#include "clients/ContainerAlerts.h"
#include "clients/ContainerBars.h"
#include "clients/ContainerClient.h"
#include "clients/ContainerClientWrapper.h"
#include "clients/ContainerPayload.h"
#include "clients/ElevationManagerClient.h"
#include "clients/ErrorParameters.h"
#include "clients/JobDocument.h"
#include "clients/LayerBase.h"
#include "clients/NECommunicator.h"
#include "clients/NotificationPayloads.h"
#include "clients/ProductsAppIL.h"
#include "clients/ZVSetupExecInterface.h"
#include "core/base/BaseCommand.h"
#include "core/base/GlobalMessageHandler.h"
#include "core/base/GlobalStateMachineVo.h"
#include "core/base/ManagerServices.h"
#include "core/base/NotificationBodies.h"
#include "core/base/NotificationDataVO.h"
#include "core/base/NotificationNames.h"
#include "core/base/Notify.h"
#include "core/base/QZMInputParams.h"
#include "core/base/QueueNotificationVo.h"
#include "core/base/StringToEnumContainer.h"
#include "core/base/SynchronizedQueue.h"
#include "core/host/CoreHelper.h"
#include "core/host/ProcessMessageManager.h"
#include "core/manager/BLManager.h"
#include "core/workflow/ApplicationStartupCommand.h"
#include "core/workflow/BLDataHandlerCommand.h"
#include "global/CommandLineProxy.h"
#include "global/FeatureContainer.h"
#include "global/GlobalDataProxy.h"
#include "global/GlobalSessionData.h"
#include "global/GlobalSessionProxy.h"
#include "global/Preferences.h"
#include "global/PrefsManagerWrapper.h"
#include "global/ProductsAppConfiguration.h"
#include "global/QZMGlobalCommonUtils.h"
#include "global/ScreenInfoProxy.h"
#include "global/ShowPreferencesCommand.h"
#include "global/SystemUtilities.h"
#include "global/UserInfo.h"
#include "operations/BlockingInstall.h"
#include "operations/BlockingInstallVO.h"
#include "operations/FeatureRefresh.h"
#include "operations/PrivacyNotice.h"
#include "operations/ProductUninstallData.h"
#include "sessions/ConflictRequest.h"
#include "sessions/DownloadAssets.h"
#include "sessions/DownloadableFile.h"
#include "sessions/ReferencedProducts.h"
#include "sessions/SessionProgressAnalytics.h"
#include "sessions/SessionRegistries.h"
#include "sessions/SessionTypes.h"
#include "sessions/SingleProductSession.h"
#include "ui/BaseErrorVo.h"
#include "ui/BaseProdViewMode.h"
#include "ui/ErrorKinds.h"
#include "ui/ErrorUtilsClass.h"
#include "ui/PopupBuilder.h"
#include "ui/PopupManager.h"
#include "ui/PopupVo.h"
#include "ui/ProductErrorVo.h"
#include "ui/ProxyDialogueVo.h"
#include "ui/RowActions.h"
#include "ui/WebLinks.h"
#include "updates/SingleUpdateSession.h"
#include "updates/UpdateAllSessionData.h"
#include "updates/UpdateSessionSteps.h"
#include "updates/UpdateStateMachineVo.h"

namespace velto::ProductsPanel {

namespace {

[[noreturn]] void unwritten(const char* operation) {
  PANEL_LOG(Error, "Unwritten", "%s", operation);
  std::abort();
}

}  // namespace

// ui/
void dropPopups(const std::vector<const void*>&) {
  unwritten(__func__);
}

}  // namespace velto::ProductsPanel
