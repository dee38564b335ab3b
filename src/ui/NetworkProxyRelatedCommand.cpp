#include "ui/NetworkProxyRelatedCommand.h"

#include <utility>

#include "core/base/NotificationDataVO.h"
#include "global/GlobalSessionProxy.h"
#include "sessions/SessionRegistries.h"
#include "ui/ProxyDialogueVo.h"
#include "yelmutils/Log.h"

namespace velto::ProductsPanel {

namespace {

constexpr char kComponent[] = "NetworkProxyRelatedCommand";

// An answer may end a session that waits for the next one.
bool isStillWaiting(const ProxyRequest& request) {
  const void* session = request.notificationBody;
  return session == nullptr || findOpenSession(session) != nullptr ||
         findProxy<AllUpdateSessionsProxy>()->isRegistered(session);
}

// Sends every request its answer; the line is logged when none has one.
void answerRequests(std::string ProxyRequest::*notification, const char* unansweredLine) {
  // Whoever is answered may ask again.
  const auto requests =
      std::exchange(findProxy<GlobalSessionProxy>()->globalSessionData.proxyDialogue.requests, {});
  bool isAnswered = false;
  for (const ProxyRequest& request : requests) {
    const std::string& name = request.*notification;
    if (name.empty() || !isStillWaiting(request)) continue;
    isAnswered = true;
    notify(name.c_str(), request.notificationBody);
  }
  if (!isAnswered) PANEL_LOG(Warning, kComponent, "%s", unansweredLine);
}

}  // namespace

const BaseCommand::Handler<NetworkProxyRelatedCommand> NetworkProxyRelatedCommand::kHandlers[] = {
    {notifications::NetworkProxyRelatedCommand::PROXY_CREDENTIAL_CONTINUE_CLICKED_COMMAND,
     &NetworkProxyRelatedCommand::resume},
    {notifications::NetworkProxyRelatedCommand::PROXY_POP_UP_CANCEL_SIGNAL_COMMAND,
     &NetworkProxyRelatedCommand::cancel},
};

NetworkProxyRelatedCommand::NetworkProxyRelatedCommand() {
  addHandlers(kHandlers);
}

void NetworkProxyRelatedCommand::execute(const INotification& notification) {
  runHandler(*this, kHandlers, notification);
}

void NetworkProxyRelatedCommand::resume(const INotification& notification) {
  // Another panel of the client may have asked: the credentials serve this one too.
  QZMGlobalCommonUtils::saveProxyCredentials(
      bodyAs<const NotificationDataVO>(notification)->messageData);
  answerRequests(&ProxyRequest::continueNotification,
                 "Continue Proxy notification not sent as this may be from differnt pannel.");
}

void NetworkProxyRelatedCommand::cancel(const INotification&) {
  answerRequests(&ProxyRequest::cancelNotification,
                 "Cancel notification not sent because of insufficient data");
}

}  // namespace velto::ProductsPanel
