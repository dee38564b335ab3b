#pragma once

#include <string>

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Keeps the desktop's notifications about updates and new versions in step with the product list. A
// row gets one when it begins to offer something, and loses it when it no longer does. After a
// reset of all data, they are posted again. Doesn't ask whether the user wants to see them: that is
// up to the desktop. Usually `RefreshProductsArrayListCommand` starts this, before it sends a list.
class SendAvailableUpdatesNotificationCommand : public BaseCommand {
 public:
  enum UpdateType { Updates = 0, NewVersions = 1 };

  SendAvailableUpdatesNotificationCommand();

  // Takes back the desktop notification about the row with this `viewContext`. While the row keeps
  // its offer, the panel posts no new notification about it before the next full run.
  static void discardUpdateAvailableNotification(const std::string& viewContext, UpdateType type);

 private:
  void SendUpdatesNotification();
  void SendNewVersionsNotification();
  void sendUpdateCompleteNotification(const ProductSessionData* row);
  void sendAppUpdateCompleteNotification(const ProductSessionData* row);
};

}  // namespace velto::ProductsPanel
