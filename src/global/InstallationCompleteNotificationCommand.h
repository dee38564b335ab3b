#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Has the desktop tell the user that a product was installed or updated. What was posted about the
// product as an offer is marked as complete before.
class InstallationCompleteNotificationCommand : public BaseCommand {
 public:
  InstallationCompleteNotificationCommand();

 private:
  void run(const InstallCompleteNotificationBody* request);
};

}  // namespace velto::ProductsPanel
