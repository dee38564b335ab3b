#pragma once

#include <vector>

#include "core/base/Signal.h"

namespace velto::ProductsPanel {

// Who waits for the user's proxy credentials, and what to send once they are there or refused.
struct ProxyRequest {
  PendingNotification cancelNotification;
  PendingNotification continueNotification;
  // The session that waits, if there is one.
  SessionNumber owner = SessionNumber::NONE;
};

// The requests that the user hasn't answered yet, oldest first. Each has the container show its
// dialog, and one answer serves all of them. Embedded in the global session data.
class ProxyDialogueVo {
 public:
  void resetVO() { requests.clear(); }

  std::vector<ProxyRequest> requests;
};

// Remembers the request, and has the container show its dialog.
void requestProxyCredentials(ProxyRequest request);

// Forgets what the session asked for.
void dropProxyRequests(SessionNumber owner);

namespace QZMGlobalCommonUtils {

// Takes the network proxy's user and password from a `proxy-preferences` document.
void saveProxyCredentials(const std::string& proxyXml);

}  // namespace QZMGlobalCommonUtils

}  // namespace velto::ProductsPanel
