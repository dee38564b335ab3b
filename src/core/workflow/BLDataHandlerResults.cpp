#include <algorithm>
#include <iterator>

#include "core/base/ManagerServices.h"
#include "core/workflow/BLDataHandlerCommand.h"
#include "global/GlobalDataProxy.h"
#include "global/GlobalSessionProxy.h"
#include "yelmutils/Log.h"
#include "yelmutils/XmlNode.h"

// What the interface layer reports about the global sessions. The state of the run tells which of
// its steps waits for a download: catalogue and icons have the same session.
namespace velto::ProductsPanel {

const BLDataHandlerCommand::Route BLDataHandlerCommand::kGlobalResults[] = {
    {"DownloadProgress", &BLDataHandlerCommand::handleGlobalDownload},
    {"UpdatesFetchResult", &BLDataHandlerCommand::handleFetchedUpdates},
    {"onGetPreferencesComplete", &BLDataHandlerCommand::handleUpdaterPreferences},
    {"DownloadError", &BLDataHandlerCommand::handleGlobalDownloadError},
    {"UpdaterCFUError", &BLDataHandlerCommand::handleGlobalDownloadError},
    {"GenericFatalError", &BLDataHandlerCommand::handleGlobalFatalError},
};

void BLDataHandlerCommand::handlerGlobalSessionNotification(const HostMessage& message) {
  const std::string& name = message.record.messageName;
  const auto* route = std::ranges::find(kGlobalResults, name, &Route::name);
  if (route != std::end(kGlobalResults)) {
    (this->*route->handle)(message);
  } else {
    PANEL_LOG(Warning, "BL_COMMAND_HANDLER", "Message Dropped - %s", name.c_str());
  }
}

void BLDataHandlerCommand::handleGlobalDownload(const HostMessage& message) {
  const YELMUtils::XmlNode output(message.document, "output");
  if (output.child("isComplete").text() != "true") return;
  const GlobalSessionProxy::GlobalState state = message.session.currentGlobalState;
  if (state == GlobalSessionProxy::FETCH_ALL_PRODUCTS_INFORMATION_STATE) {
    notify(notifications::StateManager::AVAILABLE_PRODUCTS_FETCHED);
  } else if (state == GlobalSessionProxy::PRE_FETCH_ICONS_STATE) {
    notify(notifications::IconsRelatedCommand::ICONS_PREFETCH_RESULT, &message.record);
  }
}

void BLDataHandlerCommand::handleFetchedUpdates(const HostMessage& message) {
  notify(notifications::UpdatesRelatedCommand::UPDATES_FETCH_RESULT, &message.record);
}

void BLDataHandlerCommand::handleUpdaterPreferences(const HostMessage& message) {
  notify(notifications::ReadUpdatesPreferenceCommand::ON_GET_PREFERENCES_COMPLETE, &message.record);
}

// A retry asks for the icons again only when nobody seems to be fetching them.
bool BLDataHandlerCommand::stopFetchingIcons(const HostMessage& message) {
  if (message.session.currentGlobalState != GlobalSessionProxy::PRE_FETCH_ICONS_STATE) {
    return false;
  }
  message.data.icons = IconsState::MISSING;
  return true;
}

void BLDataHandlerCommand::handleGlobalDownloadError(const HostMessage& message) {
  if (stopFetchingIcons(message) && !message.data.isSignedIn) {
    PANEL_LOG(Info, "BLDataHandlerCommand",
              "Setting hasIconsPrefetched = false since error received in Icons download");
    // Nobody looks at the panel yet, unless the client was started to install a product.
    if (message.session.getCurrentWorkflow() != GlobalStateMachineVo::FULL_RUN ||
        !isProductInstallMode()) {
      return;
    }
  }
  notify(notifications::DownloadErrorHandler::DOWNLOAD_ERROR_HANDLER_CMD,
         message.record.messageData.c_str());
}

void BLDataHandlerCommand::handleGlobalFatalError(const HostMessage& message) {
  stopFetchingIcons(message);
  notify(notifications::GlobalErrorHandler::HANDLE_GLOBAL_ERROR_NOTIFICATION,
         message.record.messageData.c_str());
}

}  // namespace velto::ProductsPanel
