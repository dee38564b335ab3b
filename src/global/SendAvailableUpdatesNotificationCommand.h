#pragma once

#include <string>

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Keeps the desktop's notifications about updates and new versions in step with the product list:
// each row gets one when it comes to offer something, and loses it when it no longer does.
class SendAvailableUpdatesNotificationCommand : public BaseCommand {
 public:
  enum UpdateType { Updates = 0, NewVersions = 1 };

  SendAvailableUpdatesNotificationCommand();
  void execute(const INotification& notification) override;

  // Takes back the notification of the row with that `viewContext`.
  static void discardUpdateAvailableNotification(const std::string& viewContext, UpdateType type);

 private:
  void SendUpdatesNotification(const INotification&);
  void SendNewVersionsNotification(const INotification&);
  void sendUpdateCompleteNotification(const INotification& notification);
  void sendAppUpdateCompleteNotification(const INotification& notification);

  static const Handler<SendAvailableUpdatesNotificationCommand> kHandlers[4];
};

}  // namespace velto::ProductsPanel
