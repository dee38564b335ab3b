#include "ui/ProxyDialogueVo.h"

#include <utility>

#include "clients/ContainerClientWrapper.h"
#include "clients/ProductsAppIL.h"
#include "core/base/ManagerServices.h"
#include "core/base/Notify.h"
#include "global/GlobalSessionProxy.h"
#include "yelmutils/Log.h"
#include "yelmutils/XMLParser.h"
#include "yelmutils/XmlNode.h"

namespace velto::ProductsPanel {

void requestProxyCredentials(ProxyRequest request) {
  auto& requests = findProxy<GlobalSessionProxy>()->globalSessionData.proxyDialogue.requests;
  // Whoever asks twice gets one answer.
  dropProxyRequests(request.owner);
  requests.push_back(std::move(request));
  // The dialog is shown even if it should be open already: the container may have lost it together
  // with its window.
  managerServices().getContainerBL()->ShowProxyDialog();
}

void dropProxyRequests(SessionNumber owner) {
  auto& requests = findProxy<GlobalSessionProxy>()->globalSessionData.proxyDialogue.requests;
  std::erase_if(requests, [owner](const ProxyRequest& request) { return request.owner == owner; });
}

void QZMGlobalCommonUtils::saveProxyCredentials(const std::string& proxyXml) {
  YELMUtils::XMLParser document;
  if (!document.initWithXMLString(proxyXml)) {
    PANEL_LOG(Warning, "QZMGlobalCommonUtils", "Failed to init parser with xml");
    return;
  }
  const auto preferences = YELMUtils::XmlNode(document).descendant("proxy-preferences");
  const auto user = preferences.child("proxy-user");
  const auto password = preferences.child("proxy-password");
  auto* session = findProxy<GlobalSessionProxy>();
  if (!user || !password || session == nullptr) {
    PANEL_LOG(Warning, "QZMGlobalCommonUtils", "Failed to set proxy details");
    return;
  }
  session->globalPreference.proxyUserName.set(user.text());
  session->globalPreference.proxyPassword.set(password.text());
  // If this fails, the network proxy refuses the next download, and the user is asked again.
  static_cast<void>(interfaceLayer().setProxyCredentials(user.text(), password.text()));
}

}  // namespace velto::ProductsPanel
