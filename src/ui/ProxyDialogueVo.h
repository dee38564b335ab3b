#pragma once

#include <string>
#include <vector>

namespace velto::ProductsPanel {

// Who waits for the user's proxy credentials, and what to send once they are there or refused.
struct ProxyRequest {
  // The waiting session, or null. Borrowed.
  const void* notificationBody = nullptr;
  std::string cancelNotification;
  std::string continueNotification;
  // Not a session's.
  bool isGlobalRequest = true;
};

// The pending request. One answer serves everybody who asked before it came. Embedded in the global
// session data.
class ProxyDialogueVo : public ProxyRequest {
 public:
  void resetVO() { *this = {}; }

  // Requests that a later one took the place of, oldest first.
  std::vector<ProxyRequest> replacedRequests;
};

// Remembers the request and has the container show its dialog.
void requestProxyCredentials(ProxyRequest request);

// Forgets what the session asked for. Call it before the session is deleted.
void dropProxyRequests(const void* session);

}  // namespace velto::ProductsPanel
