#pragma once

#include <set>

#include "clients/ContainerClient.h"

namespace velto::ProductsPanel {

// Talks to one component of the container. Once the client is quitting, nothing is sent any more,
// and each function that returns a bool returns true. The business-logic manager owns the only two
// objects: one for the container's business logic, and one for its user interface.
class ContainerClientWrapper {
 public:
  ContainerClientWrapper(const ContainerClientInfo& info, ExternalGatewayBase* gateway)
      : client(info, gateway) {}

  // Returns the object that sends the messages, for those that have no function here. It sends them
  // even while the client is quitting.
  ContainerClient* getContainerClient() { return &client; }

  // Lets the user sign out again, unless a session is still at work or an "update all" is running.
  // Sessions that have stopped with an error don't count. Returns false only when the container
  // doesn't agree.
  bool enableSignOut();
  // Keeps the user from signing out. Returns false when the container doesn't agree.
  bool disableSignOut() { return isClosed() || client.disableSignOut(); }

  // Ends what mustDisableQuit() has begun for `who`. The user may quit again as soon as nobody else
  // keeps him from it. Returns false when the container doesn't agree.
  bool enableQuit(const void* who);
  // Calls mustDisableQuit() if `apply` is true, and otherwise does nothing. Returns false when the
  // container doesn't agree. The panel doesn't call this.
  bool disableQuit(const void* who, bool apply) { return !apply || mustDisableQuit(who); }

  // Keeps the user from quitting the client until enableQuit() is called with the same `who`: the
  // address of the object that needs the client, such as a session or an open dialog. Returns false
  // when the container doesn't agree.
  bool mustDisableQuit(const void* who);

  // Shows the progress of a product in the bar at the top of the window. Returns false when the
  // container doesn't agree. The panel doesn't call this.
  bool showHeaderBar(const HeaderBarData& bar) { return isClosed() || client.showHeaderBar(bar); }

  // Hides the bar at the top of the window, which shows a product's progress. Returns false when
  // the container doesn't agree. The panel doesn't call this.
  bool hideHeaderBar() { return isClosed() || client.hideHeaderBar(); }

  // Asks the container to show the dialog in which the user enters his name and password for the
  // network proxy. Doesn't wait for the user: the host message "proxyCredentialsUpdated" or
  // "proxyInputCancelled" comes later. Returns false when the container doesn't accept the request
  // for the dialog.
  //
  // When the client was launched to install one product, the container also shows that the proxy
  // has refused a connection.
  bool ShowProxyDialog();
  // Lets the user choose a folder, without waiting for him. His choice comes later, as the host
  // message "ShowFileOpenDialog_Response". Returns false when the container doesn't agree.
  bool ShowFileOpenDialog() { return isClosed() || client.ShowFileOpenDialog(); }

  // Has the client quit, update itself, and start again. Returns false when the container doesn't
  // agree.
  bool doSelfUpdate(const SelfUpdateData& update) {
    return isClosed() || client.doSelfUpdate(update);
  }
  // Has the container open the web address, with the user signed in. When the result isn't 0, the
  // caller has to open the address in a browser. 0 also comes back when the container gives no
  // answer, and then perhaps no page has opened. While the client is quitting, returns 1.
  [[nodiscard]] int openQWSJumpUrl(const QWSJumpUrlData& address) {
    return isClosed() ? 1 : client.openQWSJumpUrl(address);
  }
  // Sets or removes the mark on a tab of the container. Returns false when the container doesn't
  // agree. The panel doesn't call this.
  bool pinNavigationTab(const PinData& pin) { return isClosed() || client.pinNavigationTab(pin); }

  // Changes the container's notification icon, which shows the client's state, such as "offline".
  // Returns false when the container doesn't agree.
  bool changeNotificationIcon(const NotificationIconData& icon) {
    return isClosed() || client.changeNotificationIcon(icon);
  }
  // Lets the user hide the client's main window. Returns false when the container doesn't agree.
  // The panel doesn't call this.
  bool enableMainWindowToHide() { return isClosed() || client.enableMainWindowToHide(); }

  // Keeps the user from hiding the client's main window. Returns false when the container doesn't
  // agree. The panel doesn't call this.
  bool disableMainWindowToHide() { return isClosed() || client.disableMainWindowToHide(); }

  // Asks the container to show its privacy notice. The result is the reverse of what one expects:
  // false when the notice is shown now, and true when it isn't. The panel doesn't call this.
  bool showPII() { return isClosed() || client.showPII(); }

  // Has the container show an alert, and doesn't wait for that. The user's click comes later, as
  // the host message that `onActionMessage` names. Returns false when the host doesn't accept the
  // message.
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

  // Tells the panel's window to remove the mark for an error from the panel's tab, and the
  // container to show its normal notification icon. `resetAll` makes no difference, because
  // `pinErrorCount` is always 0.
  void resetPINNavigationAndNotitificationError(bool resetAll);
  // Does nothing. The name says that it shows an error at the panel's tab and at the container's
  // notification icon, but the panel never does so.
  void setPINNavigationAndNotificationError() {}

  // How many errors are shown at the panel's tab. Nothing raises this number, so it is always 0.
  int pinErrorCount = 0;

 private:
  // Whether the client is quitting, so that nothing may be sent.
  static bool isClosed();

  ContainerClient client;
  // The addresses of those who keep the user from quitting.
  std::set<const void*> quitOpponents;
};

}  // namespace velto::ProductsPanel
