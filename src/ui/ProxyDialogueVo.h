#pragma once

#include <vector>

#include "core/base/Signal.h"

namespace velto::ProductsPanel {

// A request for the user's credentials for the network proxy, with the notifications that answer
// it.
struct ProxyRequest {
  PendingNotification cancelNotification;
  PendingNotification continueNotification;
  // The session that needs the credentials. NONE when a run does.
  SessionNumber owner = SessionNumber::NONE;
};

// The requests for credentials of the network proxy that the user hasn't answered yet, oldest
// first. One answer is for all of them. `GlobalSessionData` has the only object of this class.
class ProxyDialogueVo {
 public:
  void resetVO() { requests.clear(); }

  std::vector<ProxyRequest> requests;
};

// Has the container ask the user for the credentials of the network proxy, and remembers who needs
// them.
void requestProxyCredentials(ProxyRequest request);

// Forgets that the session needs the credentials of the network proxy.
void dropProxyRequests(SessionNumber owner);

namespace QZMGlobalCommonUtils {

// Takes the user's name and password for the network proxy from a `proxy-preferences` document, and
// gives them to the interface layer.
void saveProxyCredentials(const std::string& proxyXml);

}  // namespace QZMGlobalCommonUtils

}  // namespace velto::ProductsPanel
