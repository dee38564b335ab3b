#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Asks the updater which channels the user has switched off, and takes its answer.
class ReadUpdatesPreferenceCommand : public BaseCommand {
 public:
  ReadUpdatesPreferenceCommand();
  void execute(const INotification& notification) override;

 private:
  void askUpdater(const INotification&);
  void readAnswer(const INotification& notification);

  static const Handler<ReadUpdatesPreferenceCommand> kHandlers[2];
};

// Tells the updater the channels of the installed products.
class PopulateUpdaterPrefs : public BaseCommand {
 public:
  void execute(const INotification&) override;
};

}  // namespace velto::ProductsPanel
