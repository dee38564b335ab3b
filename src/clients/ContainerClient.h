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

// The way to one component of the hosting container. Each operation is one message; unless it says
// otherwise, it answers whether the reply was "true". What the user does later comes back as a host
// message.
class ContainerClient {
 public:
  // The gateway isn't owned.
  ContainerClient(const ContainerClientInfo& info, ExternalGatewayBase* gateway);
  virtual ~ContainerClient() = default;

  // For messages without an operation of their own. The reply.
  virtual std::string sendMessageFromClient(const std::string& message, const std::string& payload,
                                            bool isAsync, bool mainThread);
  void fillClientInfo(ActionReceiverClientInfo& info) const;

  // Those with an action receiver get this applet as it.
  bool showStatusBar(StatusBarData data);
  bool hideStatusBar();
  bool ShowFileOpenDialog();
  bool ShowFileOpenDialog(const std::string& data);
  bool ShowProxyDialog();
  bool showNavigationBar();
  bool hideNavigationBar();
  bool showBottomBarWithClose(const std::string& data);
  bool removeBottomBarWithClose(const std::string& data);
  bool updateDock(const DockData& data);
  bool pinNavigationTab(const PinData& data);
  bool showHeaderBar(const HeaderBarData& data);
  bool hideHeaderBar();
  bool changeNotificationIcon(const NotificationIconData& data);
  bool showAlert(AlertData data);
  bool ShowContinueOfflineBar(AlertData data);
  bool showWaitingSpinnerToUI();
  bool showAlertWithList(AlertWithListData data);
  bool showTrayNotification(TrayNotificationData data, bool force);
  bool enableSignOut();
  bool disableSignOut();
  bool enableMainWindowToHide();
  bool disableMainWindowToHide();
  // 0 when the container opened the address; an empty reply is 1.
  int openQWSJumpUrl(const QWSJumpUrlData& data);
  // The reply.
  std::string launchQWSJumpUrl(const std::string& data);
  bool openHelpLink();
  bool enableQuit();
  bool disableQuit();
  bool enablePreferences();
  bool disablePreferences();
  // False for an empty profile.
  bool getProfileDataXml(std::string& profile);
  bool doSelfUpdate(const SelfUpdateData& data);
  bool restartDrovel();
  bool getProxyCredentials(ProxyCredentials& credentials);
  bool isOfflineMode();
  // False only while the notice is being shown.
  bool showPII();
  bool ShowContainerWindow();
};

}  // namespace velto::ProductsPanel
