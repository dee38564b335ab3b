#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Takes the user name and password for the network proxy from the interface layer's preferences.
class ReadGlobalPrefCommand : public BaseCommand {
 public:
  ReadGlobalPrefCommand();

 private:
  void run();
};

// Loads the user's preferences from the preference store. If the store has none, stores those that
// the panel has, or the defaults. Preferences that the panel already has aren't replaced in an
// updates run, when the store's answer can't be read, or after the store has refused to save them.
class LoadPreferencesForCurrentUserCommand : public BaseCommand {
 public:
  LoadPreferencesForCurrentUserCommand();

 private:
  void run();
};

}  // namespace velto::ProductsPanel
