#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Marks the user as signed out, and forgets his profile, features and choices. Also ends the run
// that loads his list, and takes back the desktop's notifications. Doesn't cancel his sessions: the
// manager has done that before.
class UserSignoutEventCommand : public BaseCommand {
 public:
  UserSignoutEventCommand();

 private:
  void run();
};

}  // namespace velto::ProductsPanel
