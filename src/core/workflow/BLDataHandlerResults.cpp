/*
 * Matches a message about a global session with the step that the run is waiting for.
 * handlerGlobalSessionNotification() looks up the name among the failures, then searches
 * `kAwaited` for an entry whose state, result and session fit. A result goes on as a notification
 * from that entry's handler, a failure goes to one of the two error handlers, and a message that
 * fits no entry is dropped. A failure while the icons are fetched also marks them as missing.
 */
#include <algorithm>
#include <iterator>

#include "core/base/ManagerServices.h"
#include "core/workflow/BLDataHandlerCommand.h"
#include "global/GlobalDataProxy.h"
#include "global/GlobalSessionProxy.h"
#include "yelmutils/Log.h"
#include "yelmutils/XmlNode.h"

// The results that the interface layer reports for the global sessions.
namespace velto::ProductsPanel {

namespace {

using State = GlobalSessionProxy::GlobalState;

constexpr char kDownloaded[] = "DownloadProgress";

// Each signal yields a plain function of its own, which fits the `handle` pointer in `kAwaited`. A
// lambda that captures the signal wouldn't.
template <const Signal<const NotificationDataVO>& signal>
void handOver(const NotificationDataVO& result) {
  notify(signal, &result);
}

// Messages about a download under way have the same name as the final one. Just the exact text
// "true" counts as the end.
bool isComplete(YELMUtils::XMLParser& download) {
  return YELMUtils::XmlNode(download, "output").child("isComplete").text() == "true";
}

void parseCatalogue(const NotificationDataVO&) {
  notify(notifications::StateManager::AVAILABLE_PRODUCTS_FETCHED);
}

// The result that each state of a run waits for, and the global session in which it was requested.
// The catalogue and the icons have the same result, and only the state tells them apart.
constexpr struct {
  State state;
  SessionInfo GlobalSessionData::*session;
  const char* result;
  void (*handle)(const NotificationDataVO& result);
} kAwaited[] = {
    {State::PRE_FETCH_ICONS_STATE, &GlobalSessionData::ffcSessionInfo, kDownloaded,
     handOver<notifications::IconsRelatedCommand::ICONS_PREFETCH_RESULT>},
    {State::READ_UPDATES_PREF_STATE, &GlobalSessionData::updatesSessionInfo,
     "onGetPreferencesComplete",
     handOver<notifications::ReadUpdatesPreferenceCommand::ON_GET_PREFERENCES_COMPLETE>},
    {State::FETCH_ALL_PRODUCTS_INFORMATION_STATE, &GlobalSessionData::ffcSessionInfo, kDownloaded,
     parseCatalogue},
    {State::FETCH_ALL_UPDATES_INFORMATION_STATE, &GlobalSessionData::updatesSessionInfo,
     "UpdatesFetchResult", handOver<notifications::UpdatesRelatedCommand::UPDATES_FETCH_RESULT>},
};

}  // namespace

const BLDataHandlerCommand::Route BLDataHandlerCommand::kGlobalFailures[] = {
    {"DownloadError", &BLDataHandlerCommand::handleGlobalDownloadError},
    {"UpdaterCFUError", &BLDataHandlerCommand::handleGlobalDownloadError},
    {"GenericFatalError", &BLDataHandlerCommand::handleGlobalFatalError},
};

void BLDataHandlerCommand::handlerGlobalSessionNotification(const HostMessage& message,
                                                            const std::string& sessionKey) {
  const std::string& name = message.record.messageName;
  const auto* failure = std::ranges::find(kGlobalFailures, name, &Route::name);
  const bool isFailure = failure != std::end(kGlobalFailures);
  // A failure fits by state and session alone, and an empty `sessionKey` fits any session. So
  // "DownloadProgress" with the key of `ffcSessionInfo` picks the icons entry in
  // PRE_FETCH_ICONS_STATE, but parseCatalogue() in FETCH_ALL_PRODUCTS_INFORMATION_STATE.
  const auto* awaited = std::ranges::find_if(kAwaited, [&](const auto& answer) {
    const SessionInfo& session = message.session.globalSessionData.*answer.session;
    return message.session.isAwaiting(answer.state) && (isFailure || name == answer.result) &&
           (sessionKey.empty() || sessionKey == session.sessionKey);
  });
  if (awaited == std::end(kAwaited)) {
    PANEL_LOG(Warning, "BL_COMMAND_HANDLER", "Message Dropped - %s", name.c_str());
  } else if (isFailure) {
    (this->*failure->handle)(message);
  } else if (!message.document.isInitialized()) {
    // The awaited answer has come but can't be read, so it is treated like a fatal error.
    handleGlobalFatalError(message);
  } else if (name != kDownloaded || isComplete(message.document)) {
    // An incomplete download doesn't get here: its message is passed over without a log entry, and
    // the run goes on waiting.
    awaited->handle(message.record);
  }
}

bool BLDataHandlerCommand::stopFetchingIcons(const HostMessage& message) {
  if (message.session.currentGlobalState != GlobalSessionProxy::PRE_FETCH_ICONS_STATE) {
    return false;
  }
  message.data.icons = IconsState::MISSING;
  return true;
}

void BLDataHandlerCommand::handleGlobalDownloadError(const HostMessage& message) {
  // stopFetchingIcons() stands first so that the icons are marked as missing even for a signed-in
  // user, who then gets the error below.
  if (stopFetchingIcons(message) && !message.data.isSignedIn) {
    PANEL_LOG(Info, "BLDataHandlerCommand",
              "Setting hasIconsPrefetched = false since error received in Icons download");
    // Nobody sees the panel before the sign-in, so no error is shown. That is different when the
    // client was launched to install one product.
    if (message.session.getCurrentWorkflow() != GlobalStateMachineVo::FULL_RUN ||
        !isProductInstallMode()) {
      return;
    }
  }
  notify(notifications::DownloadErrorHandler::DOWNLOAD_ERROR_HANDLER_CMD,
         message.record.messageData.c_str());
}

void BLDataHandlerCommand::handleGlobalFatalError(const HostMessage& message) {
  // The result is ignored: unlike a download error, a fatal error is reported even before the
  // sign-in.
  stopFetchingIcons(message);
  notify(notifications::GlobalErrorHandler::HANDLE_GLOBAL_ERROR_NOTIFICATION,
         message.record.messageData.c_str());
}

}  // namespace velto::ProductsPanel
