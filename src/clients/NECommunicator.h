#pragma once

#include <string>

namespace velto::ProductsPanel {

// A desktop notification.
struct NotificationEngineObjectVo {
  // Writes the notification into `xml`, as the element `notification`.
  void createNotificationXmlForCurrentObject(std::string& xml) const;
  // Reads an element `notification`. Changes nothing when the text isn't XML.
  void deserializeNotificationDataXml(const std::string& xml);

  std::string notificationId;  // from the notification engine; never written
  std::string type;
  std::string subType;
  std::string state;          // "NEW", "COMPLETE", "EXPIRED" or none
  std::string sourceContext;  // written as `notification-id`, read from `source-context`
  int priority = -1;          // written unless it is negative
  std::string payload;        // a document of NotificationPayloads.h
  std::string requestContext;
  std::string ackNamespace;
};

// Talks to the host's notification engine. It waits for no answer: answers come as host messages.
class NECommunicator {
 public:
  static constexpr char MESSAGE[] = "vorq.notifications";

  static NECommunicator* getInstance();

  // Sends a message to the notification engine. False, and nothing is sent, when the name is empty.
  bool sendMessageToWNSClient(const std::string& name, const std::string& xml);
  void sendNewNotification(const NotificationEngineObjectVo& notification);
  // Changes a notification that was sent before.
  void updateNotification(const NotificationEngineObjectVo& notification);
};

}  // namespace velto::ProductsPanel
