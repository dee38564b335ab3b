#pragma once

#include <set>

#include "clients/ContainerClient.h"

namespace velto::ProductsPanel {

// Talks to one component of the container until the panel is closing. From then on nothing is sent,
// and each function that returns a bool returns true. The business-logic manager owns the only two
// objects.
class ContainerClientWrapper {
 public:
  ContainerClientWrapper(const ContainerClientInfo& info, ExternalGatewayBase* gateway)
      : client(info, gateway) {}

  // The client itself. It sends its messages even while the panel is closing.
  ContainerClient* getContainerClient() { return &client; }

  // Allows the user to sign out, unless a session is open that hasn't stopped with an error.
  bool enableSignOut();
  bool disableSignOut() { return isClosed() || client.disableSignOut(); }
  // Takes back what mustDisableQuit() has done for `who`. The user may quit again when it isn't in
  // force for anybody else. The container is told only when that changes.
  bool enableQuit(const void* who);
  // Does the same as mustDisableQuit() when `apply` is set, and nothing otherwise.
  bool disableQuit(const void* who, bool apply) { return !apply || mustDisableQuit(who); }

  // Keeps the user from quitting, until enableQuit() is called with the same `who`. That is whoever
  // needs it, such as a session that removes a product, or an open dialog.
  bool mustDisableQuit(const void* who);

  bool showHeaderBar(const HeaderBarData& bar) { return isClosed() || client.showHeaderBar(bar); }
  bool hideHeaderBar() { return isClosed() || client.hideHeaderBar(); }
  // Asks the user for his name and password for the network proxy. When the client was launched to
  // install one product, the panel shows an error first.
  bool ShowProxyDialog();
  bool ShowFileOpenDialog() { return isClosed() || client.ShowFileOpenDialog(); }
  bool doSelfUpdate(const SelfUpdateData& update) {
    return isClosed() || client.doSelfUpdate(update);
  }
  // Opens the web address in the container, with the user signed in. Returns 0 when that was done.
  // Otherwise the caller has to open the address in a browser.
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

  // Removes one error mark, or all of them. With the last one, the panel's window and the
  // container's icon stop showing an error.
  void resetPINNavigationAndNotitificationError(bool resetAll);
  // Does nothing: the panel never sets an error mark.
  void setPINNavigationAndNotificationError() {}

  int pinErrorCount = 0;

 private:
  // Whether the panel is closing, so that nothing may be sent.
  static bool isClosed();

  ContainerClient client;
  std::set<const void*> quitOpponents;  // who keeps the user from quitting
};

}  // namespace velto::ProductsPanel
