#pragma once

#include <map>
#include <string>

#include "clients/ContainerAlerts.h"
#include "clients/ContainerBars.h"

namespace velto::ProductsPanel {

class ExternalGatewayBase;

// The panel's ids and version as the sender of messages to the container, and the component of the
// container that gets them.
struct ContainerClientInfo {
  std::string appletID;
  std::string appletVersion;
  std::string appletInstanceID;
  std::string targetID;  // the receiver, never empty: "K7Container_BL" or "K7Container_UINative"
  std::string targetVersion;
};

// A web address that the container opens with the user signed in, and what the identity service
// needs for that.
struct QWSJumpUrlData {
  std::string toXmlString() const;

  std::string clientId;
  std::string redirectURI;  // the web address to open
  std::string scope;
  std::string responseType;
  std::string proxyUserName;
  std::string proxyPassword;
  std::string errorHandlingEnabled;
};

// What the container needs for an update of the client itself: the arguments, by their names, with
// which it launches the client again afterwards.
struct SelfUpdateData {
  std::string toXmlString() const;

  std::map<std::string, std::string> arguments;
};

// The user's name and password for the network proxy, as `ContainerClient::getProxyCredentials`
// gets them from the container. The panel doesn't use this class.
struct ProxyCredentials {
  // Reads name and password from the container's document. What the document doesn't have stays as
  // it is. Returns false when the text isn't XML.
  bool initWithXml(const std::string& xml);

  std::string proxyUser;
  std::string proxyPassword;
};

// How `ContainerClient::sendMessageFromClient` sends a message. By default, it waits until the
// container has handled the message.
struct SendOptions {
  bool isAsync = false;     // whether to return before the container has done its work
  bool mainThread = false;  // whether the container handles the message on its main thread
};

// Talks to one component of the container. Most functions only hand over a message, and don't wait
// until the container has done what it asks for: true means that the message was accepted. What the
// user does later arrives as a host message.
class ContainerClient {
 public:
  // Sends all messages through the gateway, which isn't owned.
  ContainerClient(const ContainerClientInfo& info, ExternalGatewayBase* gateway)
      : clientInfo(info), gateway(gateway) {}
  virtual ~ContainerClient() = default;

  // Sends a message to the container, and returns the reply. Meant for messages that have no
  // function here. `payload` is the message's data, usually XML. `options` says whether to wait
  // until the container has done its work.
  virtual std::string sendMessageFromClient(const std::string& message, const std::string& payload,
                                            const SendOptions& options);
  // Sets `info` to the panel's ids and version. The container then tells the panel what the user
  // does with the alert, bar or notification that `info` belongs to.
  void fillClientInfo(ActionReceiverClientInfo& info) const;

  // Bars.

  // Shows a bar at the bottom of the window. Returns false when the container doesn't agree. The
  // panel doesn't call this.
  bool showStatusBar(StatusBarData bar) { return tell("ShowStatusBar", addressed(bar)); }

  // Hides the bar that showStatusBar() has shown. Returns false when the container doesn't agree.
  // The panel doesn't call this.
  bool hideStatusBar() { return tell("HideStatusBar"); }

  // Shows the container's navigation bar, which has the tabs. Returns false when the container
  // doesn't agree. The panel doesn't call this.
  bool showNavigationBar() { return tell("ShowNavigationBar"); }

  // Hides the container's navigation bar, which has the tabs. Returns false when the container
  // doesn't agree. The panel doesn't call this.
  bool hideNavigationBar() { return tell("HideNavigationBar"); }

  // Shows the progress of a product in the bar at the top of the window. Returns false when the
  // container doesn't agree. The panel doesn't call this.
  bool showHeaderBar(const HeaderBarData& bar) { return tell("ShowHeaderBar", bar.toXmlString()); }

  // Hides the bar at the top of the window, which shows a product's progress. Returns false when
  // the container doesn't agree. The panel doesn't call this.
  bool hideHeaderBar() { return tell("HideHeaderBar"); }

  // Shows a bar at the bottom of the window that the user can close. `xml` describes it to the
  // container. Returns false when the container doesn't agree. The panel doesn't call this.
  bool showBottomBarWithClose(const std::string& xml) {
    return tell("ShowBottomBarWithClose", xml);
  }
  // Removes the bar at the bottom of the window that the user can close. `xml` is the message's
  // data: the panel always passes "<container/>". Returns false when the container doesn't agree.
  bool removeBottomBarWithClose(const std::string& xml) {
    return tell("RemoveBottomBarWithClose", xml);
  }

  // Marks on icons and tabs.

  // Sets the badge on the client's icon in the dock. Returns false when the container doesn't
  // agree. The panel doesn't call this.
  bool updateDock(const DockData& dock) { return tell("UpdateDock", dock.toXmlString()); }

  // Sets or removes the mark on a tab of the container. Returns false when the container doesn't
  // agree. The panel doesn't call this.
  bool pinNavigationTab(const PinData& pin) { return tell("PinNavigationTab", pin.toXmlString()); }

  // Changes the container's notification icon, which shows the client's state, such as "offline".
  // Returns false when the container doesn't agree.
  bool changeNotificationIcon(const NotificationIconData& icon) {
    return tell("ChangeNotificationIcon", icon.toXmlString());
  }

  // Dialogs and alerts.

  // Lets the user choose a folder, without waiting for him. His choice comes later, as the host
  // message "ShowFileOpenDialog_Response". Returns false when the container doesn't agree.
  bool ShowFileOpenDialog() { return tellMainThread("ShowFileOpenDialog", NOTHING); }

  // Lets the user choose a file or folder, without waiting for him. `xml` describes the dialog to
  // the container. Returns false when the container doesn't agree. The panel doesn't call this.
  bool ShowFileOpenDialog(const std::string& xml) {
    return tellMainThread("ShowFileOpenDialogWithData", xml);
  }
  // Asks the user for his name and password for the network proxy, without waiting for him. The
  // host message "proxyCredentialsUpdated" or "proxyInputCancelled" comes later. Returns false when
  // the container doesn't agree.
  bool ShowProxyDialog() { return tell("ShowProxyDialog"); }

  // Shows an alert or takes it away, as `visibilityState` of `alert` says. The user's click comes
  // later, as the host message that `onActionMessage` names. Returns false when the container
  // doesn't agree.
  bool showAlert(AlertData alert) { return ask("ShowAlert", addressed(alert)); }

  // Has the container show an alert, and doesn't wait for that. The user's click comes later, as
  // the host message that `onActionMessage` names. Returns false when the host doesn't accept the
  // message.
  bool showAlertWithList(AlertWithListData alert) {
    return tell("ShowAlertWithList", addressed(alert));
  }
  // Shows a bar that lets the user go on without the network. Returns false when the container
  // doesn't agree. The panel doesn't call this.
  bool ShowContinueOfflineBar(AlertData alert) {
    return ask("ShowContinueOfflineBar", addressed(alert));
  }
  // Shows a notification at the container's tray icon. Returns false when the container doesn't
  // agree. With `force`, a click on the notification is reported to the panel even when
  // `fillReceiverInfo` isn't set. The panel doesn't call this.
  bool showTrayNotification(TrayNotificationData notification, bool force) {
    return tell("ShowTrayNotification", addressed(notification, force));
  }
  // Shows a spinner in the container's window. Returns false when the container doesn't agree. The
  // panel doesn't call this.
  bool showWaitingSpinnerToUI() { return ask("ShowWaitingSpinner", ""); }

  // Asks the container to show its privacy notice. The result is the reverse of what one expects:
  // false when the notice is shown now, and true when it isn't. The panel doesn't call this.
  bool showPII() { return reply("showPII") != "PII_ShowingNow"; }

  // What the user may do.

  // Lets the user sign out. Returns false when the container doesn't agree.
  bool enableSignOut() { return tell("EnableSignOut"); }

  // Keeps the user from signing out. Returns false when the container doesn't agree.
  bool disableSignOut() { return tell("DisableSignOut"); }

  // Lets the user quit the client. Returns false when the container doesn't agree.
  bool enableQuit() { return tell("EnableQuit"); }

  // Keeps the user from quitting the client. Returns false when the container doesn't agree.
  bool disableQuit() { return tell("DisableQuit"); }

  // Lets the user open the client's preferences. Returns false when the container doesn't agree.
  // The panel doesn't call this.
  bool enablePreferences() { return tell("EnablePreferences"); }

  // Keeps the user from opening the client's preferences. Returns false when the container doesn't
  // agree. The panel doesn't call this.
  bool disablePreferences() { return tell("DisablePreferences"); }

  // Lets the user hide the client's main window. Returns false when the container doesn't agree.
  // The panel doesn't call this.
  bool enableMainWindowToHide() { return tell("EnableMainWindowToHide"); }

  // Keeps the user from hiding the client's main window. Returns false when the container doesn't
  // agree. The panel doesn't call this.
  bool disableMainWindowToHide() { return tell("DisableMainWindowToHide"); }

  // Web addresses.

  // Has the container open the web address, with the user signed in. When the result isn't 0, the
  // caller has to open the address in a browser. 0 also comes back when the container gives no
  // answer, and then perhaps no page has opened.
  [[nodiscard]] int openQWSJumpUrl(const QWSJumpUrlData& address);
  // Has the container open a web address, and returns its reply. Despite its name, `xml` may be the
  // address alone: the container gets it as it is. openQWSJumpUrl() doesn't call this function, but
  // sends another message.
  std::string launchQWSJumpUrl(const std::string& xml) { return reply("LaunchQWSJumpURL", xml); }

  // Opens the client's help page. Returns false when the container doesn't agree. The panel doesn't
  // call this.
  bool openHelpLink() { return tell("OpenHelpLink"); }

  // The container itself.

  // Gets the user's profile as XML. When the container has none, returns false and empties
  // `profile`. The panel doesn't call this.
  bool getProfileDataXml(std::string& profile);
  // Gets the user's name and password for the network proxy. When the container has none, returns
  // false and leaves `credentials` as they are. The panel doesn't call this.
  bool getProxyCredentials(ProxyCredentials& credentials);
  // Whether the client works without the network. The panel doesn't call this.
  bool isOfflineMode() { return ask("IsOfflineMode"); }

  // Brings the client's main window to the front. Returns false when the container doesn't agree.
  bool ShowContainerWindow() { return ask("ShowContainerWindow"); }

  // Has the client quit, update itself, and start again. Returns false when the container doesn't
  // agree.
  bool doSelfUpdate(const SelfUpdateData& update) {
    return ask("DoSelfUpdate", update.toXmlString());
  }
  // Starts the client's file-sync component, "DRVL", again. Returns false when the container
  // doesn't agree. The panel doesn't call this.
  bool restartDrovel() { return tell("RestartDrovel"); }

  // Whether the container tells the panel what the user does with the bars, alerts and
  // notifications that this object has shown.
  bool fillReceiverInfo = true;

 private:
  static constexpr char NOTHING[] = "<container/>";

  // Sends a message, and doesn't wait until the container has done what it asks for. Returns
  // whether the host's reply was "true".
  bool tell(const std::string& message, const std::string& payload = NOTHING);
  // Sends a message that the container handles on its main thread, and doesn't wait for that.
  // Returns whether the host's reply was "true".
  bool tellMainThread(const std::string& message, const std::string& payload);
  // Sends a message, and waits for the container. Returns whether the reply was "true".
  bool ask(const std::string& message, const std::string& payload = NOTHING);
  // Sends a message, and waits for the container. Returns the reply.
  std::string reply(const std::string& message, const std::string& payload = NOTHING);

  // Returns the payload as an XML text. First writes the panel's ids and version into `payload`, so
  // that the container tells the panel of the user's clicks. Without `force`, writes them only if
  // `ContainerClient::fillReceiverInfo` is set.
  template <typename Payload>
  std::string addressed(Payload& payload, bool force = false) const {
    if (fillReceiverInfo || force) fillClientInfo(payload.actionReceiver);
    return payload.toXmlString();
  }

  const ContainerClientInfo clientInfo;
  ExternalGatewayBase* const gateway;
};

}  // namespace velto::ProductsPanel
