#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Marks the user as signed out and forgets the features that the service switched on for them, and
// their preferences. The desktop's notifications end. The profile stays until the next one comes.
class UserSignoutEventCommand : public BaseCommand {
 public:
  UserSignoutEventCommand();

 private:
  void run();
};

}  // namespace velto::ProductsPanel
