#pragma once

#include <set>

#include "clients/ContainerClient.h"

namespace velto::ProductsPanel {

// Decides whether an operation of the container may go out at all. Nothing does once the panel is
// closing; such an operation answers true. The business-logic manager owns the two there are.
class ContainerClientWrapper {
 public:
  ContainerClientWrapper(const ContainerClientInfo& info, ExternalGatewayBase* gateway)
      : client(info, gateway) {}

  // Past the gate.
  ContainerClient* getContainerClient() { return &client; }

  // Only while no session but those in an error is open.
  bool enableSignOut();
  bool disableSignOut() { return isClosed() || client.disableSignOut(); }
  // The user may quit unless somebody is against it, such as a session that removes a product or an
  // open dialog. Only who has forbidden it can allow it again. Sent only when that changes
  // something.
  bool enableQuit(const void* who);
  bool disableQuit(const void* who, bool apply) { return !apply || mustDisableQuit(who); }
  bool mustDisableQuit(const void* who);

  bool showHeaderBar(const HeaderBarData& bar) { return isClosed() || client.showHeaderBar(bar); }
  bool hideHeaderBar() { return isClosed() || client.hideHeaderBar(); }
  // A panel without a user interface of its own first reports the proxy as its global error.
  bool ShowProxyDialog();
  bool ShowFileOpenDialog() { return isClosed() || client.ShowFileOpenDialog(); }
  bool doSelfUpdate(const SelfUpdateData& update) {
    return isClosed() || client.doSelfUpdate(update);
  }
  // 0 when the container opened the address; 1 when nothing was sent.
  [[nodiscard]] int openQWSJumpUrl(const QWSJumpUrlData& address) {
    return isClosed() ? 1 : client.openQWSJumpUrl(address);
  }
  bool pinNavigationTab(const PinData& pin) { return isClosed() || client.pinNavigationTab(pin); }
  bool changeNotificationIcon(const NotificationIconData& icon) {
    return isClosed() || client.changeNotificationIcon(icon);
  }
  bool enableMainWindowToHide() { return isClosed() || client.enableMainWindowToHide(); }
  bool disableMainWindowToHide() { return isClosed() || client.disableMainWindowToHide(); }
  bool showPII() { return isClosed() || client.showPII(); }
  bool showAlertWithList(const AlertWithListData& alert) {
    return isClosed() || client.showAlertWithList(alert);
  }
  bool showContainerWindow() { return isClosed() || client.ShowContainerWindow(); }
  bool removeHostFileIssueUIBar() {
    return isClosed() || client.removeBottomBarWithClose("<container/>");
  }

  // Takes one error mark away, or all of them; the last one also from the view and the icon.
  void resetPINNavigationAndNotitificationError(bool resetAll);
  // Does nothing: no mark is ever set.
  void setPINNavigationAndNotificationError() {}

  int pinErrorCount = 0;

 private:
  static bool isClosed();

  ContainerClient client;
  std::set<const void*> quitOpponents;
};

}  // namespace velto::ProductsPanel
