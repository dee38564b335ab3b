#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Asks the updater which channels the user has switched off, and stores the answer in
// `UpdatesPreference` when it comes. Each run waits for that. If the answer can't be read, the
// panel shows an error.
class ReadUpdatesPreferenceCommand : public BaseCommand {
 public:
  ReadUpdatesPreferenceCommand();

 private:
  void askUpdater();
  void readAnswer(const NotificationDataVO* message);
};

// Finds out which channels the installed products have, and tells the updater, so that the user can
// switch them off there. A run does this when it has shown the list. Waits for the interface
// layer's answer about each product.
class PopulateUpdaterPrefs : public BaseCommand {
 public:
  PopulateUpdaterPrefs();

 private:
  void run();
};

}  // namespace velto::ProductsPanel
