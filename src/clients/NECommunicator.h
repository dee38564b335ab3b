#pragma once

#include <string>

namespace velto::ProductsPanel {

// A desktop notification, as the notification engine takes it.
struct NotificationEngineObjectVo {
  // Sets `xml` to the notification as an XML text with the root element `notification`. The panel
  // doesn't call this.
  void createNotificationXmlForCurrentObject(std::string& xml) const;
  // Sets the members to what an XML text with the root element `notification` says. Changes nothing
  // when the text isn't XML. The panel doesn't call this.
  void deserializeNotificationDataXml(const std::string& xml);

  std::string notificationId;  // given by the notification engine; never sent to it
  std::string type;            // "APPS_NOTIFICATIONS" for those of the panel
  std::string subType;         // the kind, such as "APP_INSTALL_NOTIFICATIONS"
  // In a notification that offers something, such as an update: "NEW" at first, "COMPLETE" once the
  // interface layer has installed it, and "EXPIRED" when it is no longer on offer. Empty in a
  // notification that only reports the end of an install or update.
  std::string state;
  // Who has sent the notification: "APPS_PANEL" for the panel.
  std::string sourceContext;
  int priority = -1;    // how urgent the notification is; never set by the panel, and so not sent
  std::string payload;  // what the notification says, as XML (NotificationPayloads.h)
  std::string requestContext;
  std::string ackNamespace;
};

// Talks to the host's notification engine, which shows notifications on the user's desktop. No
// function waits for an answer: answers come as host messages.
class NECommunicator {
 public:
  // The name that every message to the notification engine has. The message's data says what the
  // engine is to do.
  static constexpr char MESSAGE[] = "vorq.notifications";

  static NECommunicator* getInstance();

  // Sends a message to the notification engine. `xml` is its data. Returns false only when the
  // message has no name, and then sends nothing.
  bool sendMessageToWNSClient(const std::string& name, const std::string& xml);
  // Posts a notification to the engine. One with the state "EXPIRED" takes back the earlier one
  // that has the same `subType` and is about the same row.
  void sendNewNotification(const NotificationEngineObjectVo& notification);
  // Sends a notification again after it has changed, such as to the state "COMPLETE". No id says
  // which earlier one is meant, only `subType` and the context of the row in `payload`.
  void updateNotification(const NotificationEngineObjectVo& notification);
};

}  // namespace velto::ProductsPanel
