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

// Reads the user's preferences from the host's store. What is known of them stays while the store
// tells nothing that can be read, and whatever it tells an updates run, or after it has refused
// them. A user of whom nothing is known gets the defaults; they are saved when the store has none.
class LoadPreferencesForCurrentUserCommand : public BaseCommand {
 public:
  LoadPreferencesForCurrentUserCommand();

 private:
  void run();
};

}  // namespace velto::ProductsPanel
