#pragma once

#include <string>

namespace velto::ProductsPanel {

// One desktop notification.
struct NotificationEngineObjectVo {
  // The `notification` element.
  void createNotificationXmlForCurrentObject(std::string& xml) const;
  // From such an element. One that isn't XML changes nothing.
  void deserializeNotificationDataXml(const std::string& xml);

  std::string notificationId;  // the engine's; only read
  std::string type;
  std::string subType;
  std::string state;          // "NEW", "COMPLETE", "EXPIRED" or none
  std::string sourceContext;  // written as `notification-id`, read from `source-context`
  int priority = -1;          // written from 0 on
  std::string payload;        // a document of NotificationPayloads.h
  std::string requestContext;
  std::string ackNamespace;
};

// The way to the host's notification engine. Nothing waits for its answers: they come as host
// messages.
class NECommunicator {
 public:
  static constexpr char MESSAGE[] = "vorq.notifications";

  static NECommunicator* getInstance();

  // False, and nothing sent, for an empty name.
  bool sendMessageToWNSClient(const std::string& name, const std::string& xml);
  void sendNewNotification(const NotificationEngineObjectVo& notification);
  // Changes one that was sent before.
  void updateNotification(const NotificationEngineObjectVo& notification);
};

}  // namespace velto::ProductsPanel
