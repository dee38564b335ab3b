#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Has the desktop tell the user that a product was installed or updated. Before that, marks the
// desktop notification that had offered it as complete.
class InstallationCompleteNotificationCommand : public BaseCommand {
 public:
  InstallationCompleteNotificationCommand();

 private:
  void run(const InstallCompleteNotificationBody* request);
};

}  // namespace velto::ProductsPanel
