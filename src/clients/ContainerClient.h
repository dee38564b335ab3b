#pragma once

#include <map>
#include <string>

#include "clients/ContainerAlerts.h"
#include "clients/ContainerBars.h"

namespace velto::ProductsPanel {

class ExternalGatewayBase;

// Who sends the messages to the container, and which of its components gets them.
struct ContainerClientInfo {
  std::string appletID;
  std::string appletVersion;
  std::string appletInstanceID;
  std::string targetID;  // "K7Container_BL" or "K7Container_UINative"
  std::string targetVersion;
};

// A web address that the container opens with the user signed in.
struct QWSJumpUrlData {
  std::string toXmlString() const;

  std::string clientId;
  std::string redirectURI;
  std::string scope;
  std::string responseType;
  std::string proxyUserName;
  std::string proxyPassword;
  std::string errorHandlingEnabled;
};

// The arguments with which the client is launched after it has updated itself.
struct SelfUpdateData {
  std::string toXmlString() const;

  std::map<std::string, std::string> arguments;
};

// The user's name and password for the network proxy. The panel doesn't use this class.
struct ProxyCredentials {
  // Reads name and password from the container's document. False when it isn't XML. What the
  // document doesn't have stays as it is.
  bool initWithXml(const std::string& xml);

  std::string proxyUser;
  std::string proxyPassword;
};

// How a message is sent. Unless `isAsync` is set, the sender waits for the reply.
struct SendOptions {
  bool isAsync = false;
  bool mainThread = false;
};

// Talks to one component of the container. Most functions send one message, and return whether the
// reply was "true". What the user does later arrives as a host message. Some functions have no
// caller in the panel.
class ContainerClient {
 public:
  // Sends all messages through the gateway, which isn't owned.
  ContainerClient(const ContainerClientInfo& info, ExternalGatewayBase* gateway)
      : clientInfo(info), gateway(gateway) {}
  virtual ~ContainerClient() = default;

  // Sends any message, and returns the reply. Meant for messages without a function of their own.
  virtual std::string sendMessageFromClient(const std::string& message, const std::string& payload,
                                            const SendOptions& options);
  // Fills in the panel as the component that is told what the user does.
  void fillClientInfo(ActionReceiverClientInfo& info) const;

  // Bars.

  bool showStatusBar(StatusBarData bar) { return tell("ShowStatusBar", addressed(bar)); }
  bool hideStatusBar() { return tell("HideStatusBar"); }
  bool showNavigationBar() { return tell("ShowNavigationBar"); }
  bool hideNavigationBar() { return tell("HideNavigationBar"); }
  bool showHeaderBar(const HeaderBarData& bar) { return tell("ShowHeaderBar", bar.toXmlString()); }
  bool hideHeaderBar() { return tell("HideHeaderBar"); }
  bool showBottomBarWithClose(const std::string& xml) {
    return tell("ShowBottomBarWithClose", xml);
  }
  bool removeBottomBarWithClose(const std::string& xml) {
    return tell("RemoveBottomBarWithClose", xml);
  }

  // Marks on icons and tabs.

  bool updateDock(const DockData& dock) { return tell("UpdateDock", dock.toXmlString()); }
  bool pinNavigationTab(const PinData& pin) { return tell("PinNavigationTab", pin.toXmlString()); }
  bool changeNotificationIcon(const NotificationIconData& icon) {
    return tell("ChangeNotificationIcon", icon.toXmlString());
  }

  // Dialogs and alerts.

  bool ShowFileOpenDialog() { return tellMainThread("ShowFileOpenDialog", NOTHING); }
  bool ShowFileOpenDialog(const std::string& xml) {
    return tellMainThread("ShowFileOpenDialogWithData", xml);
  }
  bool ShowProxyDialog() { return tell("ShowProxyDialog"); }
  bool showAlert(AlertData alert) { return ask("ShowAlert", addressed(alert)); }
  bool showAlertWithList(AlertWithListData alert) {
    return tell("ShowAlertWithList", addressed(alert));
  }
  bool ShowContinueOfflineBar(AlertData alert) {
    return ask("ShowContinueOfflineBar", addressed(alert));
  }
  // Shows a notification at the container's tray icon. With `force`, a click on it is reported to
  // the panel even when `fillReceiverInfo` isn't set.
  bool showTrayNotification(TrayNotificationData notification, bool force) {
    return tell("ShowTrayNotification", addressed(notification, force));
  }
  bool showWaitingSpinnerToUI() { return ask("ShowWaitingSpinner", ""); }
  // Shows the container's privacy notice. False while the notice is being shown.
  bool showPII() { return reply("showPII") != "PII_ShowingNow"; }

  // What the user may do.

  bool enableSignOut() { return tell("EnableSignOut"); }
  bool disableSignOut() { return tell("DisableSignOut"); }
  bool enableQuit() { return tell("EnableQuit"); }
  bool disableQuit() { return tell("DisableQuit"); }
  bool enablePreferences() { return tell("EnablePreferences"); }
  bool disablePreferences() { return tell("DisablePreferences"); }
  bool enableMainWindowToHide() { return tell("EnableMainWindowToHide"); }
  bool disableMainWindowToHide() { return tell("DisableMainWindowToHide"); }

  // Web addresses.

  // Opens the web address in the container, with the user signed in. Returns 0 when that was done
  // or the container says nothing. Otherwise the caller has to open the address in a browser.
  [[nodiscard]] int openQWSJumpUrl(const QWSJumpUrlData& address);
  // Opens the web address that the document describes. Returns the container's reply.
  std::string launchQWSJumpUrl(const std::string& xml) { return reply("LaunchQWSJumpURL", xml); }
  bool openHelpLink() { return tell("OpenHelpLink"); }

  // The container itself.

  // Gets the user's profile. False, and an empty text, when the container has none.
  bool getProfileDataXml(std::string& profile);
  // Gets the user's name and password for the network proxy. False, and `credentials` stay as they
  // are, when the container has none.
  bool getProxyCredentials(ProxyCredentials& credentials);
  bool isOfflineMode() { return ask("IsOfflineMode"); }
  bool ShowContainerWindow() { return ask("ShowContainerWindow"); }
  bool doSelfUpdate(const SelfUpdateData& update) {
    return ask("DoSelfUpdate", update.toXmlString());
  }
  bool restartDrovel() { return tell("RestartDrovel"); }

  // Whether the panel is told what the user does in a bar, an alert or a notification.
  bool fillReceiverInfo = true;

 private:
  static constexpr char NOTHING[] = "<container/>";

  // Sends a message without waiting for the container. Returns whether the reply was "true".
  bool tell(const std::string& message, const std::string& payload = NOTHING);
  // Sends a message for the container's main thread, without waiting. Returns whether the reply was
  // "true".
  bool tellMainThread(const std::string& message, const std::string& payload);
  // Sends a message, and waits for the container. Returns whether the reply was "true".
  bool ask(const std::string& message, const std::string& payload = NOTHING);
  // Sends a message, and waits for the container. Returns the reply.
  std::string reply(const std::string& message, const std::string& payload = NOTHING);

  // Writes the document. When `fillReceiverInfo` or `force` is set, the panel is told what the user
  // does.
  template <typename Payload>
  std::string addressed(Payload& payload, bool force = false) const {
    if (fillReceiverInfo || force) fillClientInfo(payload.actionReceiver);
    return payload.toXmlString();
  }

  const ContainerClientInfo clientInfo;
  ExternalGatewayBase* const gateway;
};

}  // namespace velto::ProductsPanel
