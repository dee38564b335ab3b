#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Has the desktop tell the user that a product was installed or updated. What was posted about the
// product as an offer is marked as complete before.
class InstallationCompleteNotificationCommand : public BaseCommand {
 public:
  // The body is an InstallCompleteNotificationBody.
  void execute(const INotification& notification) override;
};

}  // namespace velto::ProductsPanel
