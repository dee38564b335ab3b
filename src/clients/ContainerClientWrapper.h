#pragma once

#include "clients/ContainerClient.h"

namespace velto::ProductsPanel {

// Decides whether an operation of the container may go out at all. Nothing does once the panel is
// closing; such an operation answers true. The business-logic manager owns the two there are.
class ContainerClientWrapper {
 public:
  ContainerClientWrapper(const ContainerClientInfo& info, ExternalGatewayBase* gateway);

  // Past the gate.
  ContainerClient* getContainerClient() { return &client; }

  // Only while no session but those in an error is open.
  bool enableSignOut();
  bool disableSignOut();
  // Sent only when the container was last told the opposite.
  bool enableQuit();
  bool disableQuit(bool apply);  // false: does nothing
  bool mustDisableQuit();

  bool showHeaderBar(const HeaderBarData& data);
  bool hideHeaderBar();
  // A panel without a user interface of its own first reports the proxy as its global error.
  bool ShowProxyDialog();
  bool ShowFileOpenDialog();
  bool doSelfUpdate(const SelfUpdateData& data);
  // 0 when the container opened the address; 1 when nothing was sent.
  int openQWSJumpUrl(const QWSJumpUrlData& data);
  bool pinNavigationTab(const PinData& data);
  bool changeNotificationIcon(const NotificationIconData& data);
  bool enableMainWindowToHide();
  bool disableMainWindowToHide();
  bool showPII();
  bool showAlertWithList(const AlertWithListData& data);
  bool showContainerWindow();
  bool removeHostFileIssueUIBar();

  // Takes one error mark away, or all of them; the last one also from the view and the icon.
  void resetPINNavigationAndNotitificationError(bool resetAll);
  // Does nothing.
  void setPINNavigationAndNotificationError() {}

 private:
  ContainerClient client;
};

}  // namespace velto::ProductsPanel
