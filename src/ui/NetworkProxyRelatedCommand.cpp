#include "ui/NetworkProxyRelatedCommand.h"

#include <utility>

#include "core/base/ManagerServices.h"
#include "core/base/NotificationDataVO.h"
#include "global/GlobalSessionProxy.h"
#include "sessions/SessionRegistries.h"
#include "ui/ProxyDialogueVo.h"
#include "yelmutils/Log.h"

namespace velto::ProductsPanel {

namespace {

constexpr char kComponent[] = "NetworkProxyRelatedCommand";

// Sends each request its answer, and forgets them all. Logs the line when nobody gets an answer.
void answerRequests(PendingNotification ProxyRequest::*notification, const char* unansweredLine) {
  // Whoever gets an answer may send a new request, which has to stay.
  const auto requests =
      std::exchange(findProxy<GlobalSessionProxy>()->globalSessionData.proxyDialogue.requests, {});
  bool isAnswered = false;
  for (const ProxyRequest& request : requests) {
    const PendingNotification& answer = request.*notification;
    // An earlier answer may have ended this session.
    if (answer.empty() || !isAnswerAwaited(request.owner)) continue;
    isAnswered = true;
    notify(answer);
  }
  if (!isAnswered) PANEL_LOG(Warning, kComponent, "%s", unansweredLine);
}

}  // namespace

NetworkProxyRelatedCommand::NetworkProxyRelatedCommand() {
  using namespace notifications::NetworkProxyRelatedCommand;
  on(PROXY_CREDENTIAL_CONTINUE_CLICKED_COMMAND, &NetworkProxyRelatedCommand::resume);
  on(PROXY_POP_UP_CANCEL_SIGNAL_COMMAND, &NetworkProxyRelatedCommand::cancel);
}

void NetworkProxyRelatedCommand::resume(const NotificationDataVO* message) {
  // Another panel of the client may have asked: the credentials serve this one too.
  QZMGlobalCommonUtils::saveProxyCredentials(message->messageData);
  // For a product's request, the installer of one product shows the proxy's error in place of the
  // product. A run that has failed because of the proxy shows its own list later.
  const auto& session = *findProxy<GlobalSessionProxy>();
  if (isProductInstallMode() && !session.globalSessionData.proxyDialogue.requests.empty() &&
      session.currentGlobalState == GlobalSessionProxy::DOWNLOADING_STATE) {
    notify(notifications::RefreshProductsArrayListCommand::REFRESH_PRODUCTS_ARRAY_LIST_COMMAND);
  }
  answerRequests(&ProxyRequest::continueNotification,
                 "Continue Proxy notification not sent as this may be from differnt pannel.");
}

void NetworkProxyRelatedCommand::cancel() {
  answerRequests(&ProxyRequest::cancelNotification,
                 "Cancel notification not sent because of insufficient data");
}

}  // namespace velto::ProductsPanel
