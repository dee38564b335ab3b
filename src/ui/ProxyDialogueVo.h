#pragma once

#include <vector>

#include "core/base/Signal.h"

namespace velto::ProductsPanel {

// A request to ask the user for his name and password for the network proxy. When he has given
// them, `continueNotification` is sent, and when he refuses, `cancelNotification`.
struct ProxyRequest {
  PendingNotification cancelNotification;
  PendingNotification continueNotification;
  // The session that needs the user's name and password. NONE when a run needs them.
  SessionNumber owner = SessionNumber::NONE;
};

// All requests for the user's name and password for the network proxy that he hasn't answered yet,
// oldest first. His next answer counts for all of them. `GlobalSessionData` has the only object of
// this class.
class ProxyDialogueVo {
 public:
  void resetVO() { requests.clear(); }

  std::vector<ProxyRequest> requests;
};

// Has the container ask the user for his name and password for the network proxy, even if it is
// doing so already. Keeps the request until he answers.
void requestProxyCredentials(ProxyRequest request);

// Forgets the session's requests for the name and password for the network proxy, so that the
// user's answer no longer reaches it.
void dropProxyRequests(SessionNumber owner);

namespace QZMGlobalCommonUtils {

// Reads the user's name and password for the network proxy, keeps them, and gives them to the
// interface layer. `proxyXml` is the content of one of two host messages: "SignInComplete" comes
// when the user has signed in to the client, and "proxyCredentialsUpdated" when he has entered the
// name and password in a dialog.
void saveProxyCredentials(const std::string& proxyXml);

}  // namespace QZMGlobalCommonUtils

}  // namespace velto::ProductsPanel
