#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Asks the updater which channels the user has switched off. The answer comes later, and is stored
// then. If it can't be read, the panel shows an error.
class ReadUpdatesPreferenceCommand : public BaseCommand {
 public:
  ReadUpdatesPreferenceCommand();

 private:
  void askUpdater();
  void readAnswer(const NotificationDataVO* message);
};

// Tells the updater which channels the installed products have, so that the user can switch them
// off there.
class PopulateUpdaterPrefs : public BaseCommand {
 public:
  PopulateUpdaterPrefs();

 private:
  void run();
};

}  // namespace velto::ProductsPanel
