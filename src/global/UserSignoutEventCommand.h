#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Marks the user as signed out, and ends all that was his: profile, features and choices, the run
// that loads his list, and the desktop's notifications.
class UserSignoutEventCommand : public BaseCommand {
 public:
  UserSignoutEventCommand();

 private:
  void run();
};

}  // namespace velto::ProductsPanel
