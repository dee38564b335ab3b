#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Marks the user as signed out, and forgets his profile, features and choices. Also ends the run
// that loads his list, and takes back the desktop's notifications.
//
// His sessions were cancelled before, by the manager. The rows stay until the reset of all data
// that follows.
class UserSignoutEventCommand : public BaseCommand {
 public:
  UserSignoutEventCommand();

 private:
  void run();
};

}  // namespace velto::ProductsPanel
