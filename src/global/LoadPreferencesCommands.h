#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Takes the network proxy's user and password from the installer's preferences.
class ReadGlobalPrefCommand : public BaseCommand {
 public:
  ReadGlobalPrefCommand();

 private:
  void run();
};

// Reads the user's preferences from the host's store. A user who has none gets the defaults, and
// they are saved. They also hold while the store tells nothing, but are not saved then.
class LoadPreferencesForCurrentUserCommand : public BaseCommand {
 public:
  LoadPreferencesForCurrentUserCommand();

 private:
  void run();
};

}  // namespace velto::ProductsPanel
