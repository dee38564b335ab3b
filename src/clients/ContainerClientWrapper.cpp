#include "clients/ContainerClientWrapper.h"

#include "core/base/ManagerServices.h"
#include "yelmutils/XmlBuilder.h"

namespace velto::ProductsPanel {

bool ContainerClientWrapper::isClosed() {
  return !managerServices().ShouldCommunicationWithContainer();
}

bool ContainerClientWrapper::enableSignOut() {
  return isClosed() || managerServices().anyNonErrorSessionOpen() || client.enableSignOut();
}

// The manager's flag is set even if nothing is sent to the container: the shut-down waits for it.
bool ContainerClientWrapper::enableQuit(const void* who) {
  quitOpponents.erase(who);
  if (!quitOpponents.empty()) return true;
  const bool wasEnabled = managerServices().exchangeQuitEnabled(true);
  return wasEnabled || isClosed() || client.enableQuit();
}

bool ContainerClientWrapper::mustDisableQuit(const void* who) {
  quitOpponents.insert(who);
  const bool wasEnabled = managerServices().exchangeQuitEnabled(false);
  return !wasEnabled || isClosed() || client.disableQuit();
}

bool ContainerClientWrapper::ShowProxyDialog() {
  if (isClosed()) return true;
  if (isProductInstallMode()) managerServices().showProxyError();
  return client.ShowProxyDialog();
}

void ContainerClientWrapper::resetPINNavigationAndNotitificationError(bool resetAll) {
  if (resetAll) pinErrorCount = 0;
  if (pinErrorCount > 0 && --pinErrorCount > 0) return;
  managerServices().sendMessageToUI("SetPinStatus",
                                    YELMUtils::buildXml("data", {{"showError", "FALSE"}}),
                                    {.name = "pin", .isWhole = true});
  managerServices().getContainerBL()->changeNotificationIcon(NotificationIconData());
}

}  // namespace velto::ProductsPanel
