#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Has the desktop tell the user that a product was installed or updated. If an earlier desktop
// notification has offered that, first marks the earlier one as complete, but not for a product of
// the type "zvPackage". The session starts this when its work is done.
class InstallationCompleteNotificationCommand : public BaseCommand {
 public:
  InstallationCompleteNotificationCommand();

 private:
  void run(const InstallCompleteNotificationBody* request);
};

}  // namespace velto::ProductsPanel
