#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Reads the user's name and password for the network proxy from the interface layer, in each run.
// Despite its name it reads no other preferences.
class ReadGlobalPrefCommand : public BaseCommand {
 public:
  ReadGlobalPrefCommand();

 private:
  void run();
};

// Loads the user's preferences from the preference store, in each run. If the store has none for
// him, saves those of the panel there, unless the client was launched to install one product.
//
// Preferences that the panel has loaded before are kept in three cases: in an updates run, when the
// store's answer can't be read, and when the user's last changes couldn't be saved.
class LoadPreferencesForCurrentUserCommand : public BaseCommand {
 public:
  LoadPreferencesForCurrentUserCommand();

 private:
  void run();
};

}  // namespace velto::ProductsPanel
