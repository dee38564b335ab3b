#include "ui/ProxyDialogueVo.h"

#include <utility>

#include "clients/ContainerClientWrapper.h"
#include "core/base/ManagerServices.h"
#include "core/base/Notify.h"
#include "global/GlobalSessionProxy.h"

namespace velto::ProductsPanel {

void requestProxyCredentials(ProxyRequest request) {
  auto& requests = findProxy<GlobalSessionProxy>()->globalSessionData.proxyDialogue.requests;
  // Whoever asks twice gets one answer.
  dropProxyRequests(request.continueNotification.body());
  requests.push_back(std::move(request));
  // Also when one should be open: the container may have lost it with its window.
  managerServices().getContainerBL()->ShowProxyDialog();
}

void dropProxyRequests(const void* session) {
  auto& requests = findProxy<GlobalSessionProxy>()->globalSessionData.proxyDialogue.requests;
  std::erase_if(requests, [session](const ProxyRequest& request) {
    return request.continueNotification.body() == session;
  });
}

}  // namespace velto::ProductsPanel
