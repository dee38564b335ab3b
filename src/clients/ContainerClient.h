#pragma once

#include <map>
#include <string>

#include "clients/ContainerAlerts.h"
#include "clients/ContainerBars.h"

namespace velto::ProductsPanel {

class ExternalGatewayBase;

// This applet, and the component of the container that the messages go to.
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

struct SelfUpdateData {
  std::string toXmlString() const;

  std::map<std::string, std::string> arguments;
};

struct ProxyCredentials {
  // False for what isn't XML. A missing element leaves its field alone.
  bool initWithXml(const std::string& xml);

  std::string proxyUser;
  std::string proxyPassword;
};

// How a message gets there: unless it says otherwise, the sender waits for the reply.
struct SendOptions {
  bool isAsync = false;
  bool mainThread = false;
};

// The way to one component of the hosting container. Each operation is one message; unless it says
// otherwise, it answers whether the reply was "true". What the user does later comes back as a host
// message.
class ContainerClient {
 public:
  // The gateway isn't owned.
  ContainerClient(const ContainerClientInfo& info, ExternalGatewayBase* gateway)
      : clientInfo(info), gateway(gateway) {}
  virtual ~ContainerClient() = default;

  // For messages without an operation of their own. The reply.
  virtual std::string sendMessageFromClient(const std::string& message, const std::string& payload,
                                            const SendOptions& options);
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
  bool showTrayNotification(TrayNotificationData notification, bool force) {
    return tell("ShowTrayNotification", addressed(notification, force));
  }
  bool showWaitingSpinnerToUI() { return ask("ShowWaitingSpinner", ""); }
  // False only while the notice is being shown.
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
  // 0 when the container opened the address, also when it says nothing.
  [[nodiscard]] int openQWSJumpUrl(const QWSJumpUrlData& address);
  // The reply.
  std::string launchQWSJumpUrl(const std::string& xml) { return reply("LaunchQWSJumpURL", xml); }
  bool openHelpLink() { return tell("OpenHelpLink"); }

  // The container itself.
  // False for an empty profile.
  bool getProfileDataXml(std::string& profile);
  // False, and no change, when there are none.
  bool getProxyCredentials(ProxyCredentials& credentials);
  bool isOfflineMode() { return ask("IsOfflineMode"); }
  bool ShowContainerWindow() { return ask("ShowContainerWindow"); }
  bool doSelfUpdate(const SelfUpdateData& update) {
    return ask("DoSelfUpdate", update.toXmlString());
  }
  bool restartDrovel() { return tell("RestartDrovel"); }

  // Whether payloads with an action receiver get this applet as it.
  bool fillReceiverInfo = true;

 private:
  static constexpr char NOTHING[] = "<container/>";

  // tell() doesn't wait for the container, ask() and reply() do.
  bool tell(const std::string& message, const std::string& payload = NOTHING);
  bool tellMainThread(const std::string& message, const std::string& payload);
  bool ask(const std::string& message, const std::string& payload = NOTHING);
  std::string reply(const std::string& message, const std::string& payload = NOTHING);

  template <typename Payload>
  std::string addressed(Payload& payload, bool force = false) const {
    if (fillReceiverInfo || force) fillClientInfo(payload.actionReceiver);
    return payload.toXmlString();
  }

  const ContainerClientInfo clientInfo;
  ExternalGatewayBase* const gateway;
};

}  // namespace velto::ProductsPanel
