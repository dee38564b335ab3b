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

  // Returns the object that sends the messages. It also sends them while the panel is closing.
  ContainerClient* getContainerClient() { return &client; }

  // Allows the user to sign out, unless a session is open that hasn't stopped with an error.
  // Returns false when the container doesn't agree.
  bool enableSignOut();
  // Keeps the user from signing out. Returns false when the container doesn't agree.
  bool disableSignOut() { return isClosed() || client.disableSignOut(); }

  // Takes back what mustDisableQuit() has done for `who`. The user may quit again as soon as nobody
  // else needs the client. Returns false when the container doesn't agree.
  bool enableQuit(const void* who);
  // Calls mustDisableQuit() when `apply` is set, otherwise does nothing. Returns false when the
  // container doesn't agree.
  bool disableQuit(const void* who, bool apply) { return !apply || mustDisableQuit(who); }

  // Keeps the user from quitting, until enableQuit() is called with the same `who`. That is the
  // address of whoever needs the client, such as a session that removes a product, or an open
  // dialog. Returns false when the container doesn't agree.
  bool mustDisableQuit(const void* who);

  // Shows the progress of a product in the bar at the top of the window. Returns false when the
  // container doesn't agree.
  bool showHeaderBar(const HeaderBarData& bar) { return isClosed() || client.showHeaderBar(bar); }

  // Returns false when the container doesn't agree.
  bool hideHeaderBar() { return isClosed() || client.hideHeaderBar(); }

  // Asks the user for his name and password for the network proxy. When the client was launched to
  // install one product, the panel shows an error first. Returns false when the container doesn't
  // agree.
  bool ShowProxyDialog();
  // Lets the user choose a folder. It comes later, as the host message
  // "ShowFileOpenDialog_Response". Returns false when the container doesn't agree.
  bool ShowFileOpenDialog() { return isClosed() || client.ShowFileOpenDialog(); }

  // Has the client quit, update itself, and start again. Returns false when the container doesn't
  // agree.
  bool doSelfUpdate(const SelfUpdateData& update) {
    return isClosed() || client.doSelfUpdate(update);
  }
  // Opens the web address in the container, with the user signed in. Returns 0 when that was done.
  // After any other number the caller has to open the address in a browser.
  [[nodiscard]] int openQWSJumpUrl(const QWSJumpUrlData& address) {
    return isClosed() ? 1 : client.openQWSJumpUrl(address);
  }
  // Sets a mark on a tab of the container. Returns false when the container doesn't agree.
  bool pinNavigationTab(const PinData& pin) { return isClosed() || client.pinNavigationTab(pin); }

  // Changes the container's notification icon. Returns false when the container doesn't agree.
  bool changeNotificationIcon(const NotificationIconData& icon) {
    return isClosed() || client.changeNotificationIcon(icon);
  }
  // Lets the user hide the client's main window. Returns false when the container doesn't agree.
  bool enableMainWindowToHide() { return isClosed() || client.enableMainWindowToHide(); }

  // Keeps the user from hiding the client's main window. Returns false when the container doesn't
  // agree.
  bool disableMainWindowToHide() { return isClosed() || client.disableMainWindowToHide(); }

  // Shows the container's privacy notice. Returns false while the notice is being shown.
  bool showPII() { return isClosed() || client.showPII(); }

  // Shows an alert. Returns false when the container doesn't agree.
  bool showAlertWithList(const AlertWithListData& alert) {
    return isClosed() || client.showAlertWithList(alert);
  }
  // Brings the client's main window to the front. Returns false when the container doesn't agree.
  bool showContainerWindow() { return isClosed() || client.ShowContainerWindow(); }

  // Removes the bar about a problem with the machine's hosts file. Returns false when the container
  // doesn't agree.
  bool removeHostFileIssueUIBar() {
    return isClosed() || client.removeBottomBarWithClose("<container/>");
  }

  // Takes back one error mark of the panel, or all of them with `resetAll`. With the last one, the
  // panel's window and the container's icon stop showing an error.
  void resetPINNavigationAndNotitificationError(bool resetAll);
  // Does nothing: the panel never sets an error mark.
  void setPINNavigationAndNotificationError() {}

  // How many error marks the panel has set. That is always 0 so far.
  int pinErrorCount = 0;

 private:
  // Whether the panel is closing, so that nothing may be sent.
  static bool isClosed();

  ContainerClient client;
  // The addresses of those who keep the user from quitting.
  std::set<const void*> quitOpponents;
};

}  // namespace velto::ProductsPanel
