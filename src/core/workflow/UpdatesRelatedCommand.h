#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Tells the interface layer to look for updates, and fills `UpdatesContainer` with its answer. A
// run does both, one step after the other.
class UpdatesRelatedCommand : public BaseCommand {
 public:
  UpdatesRelatedCommand();

 private:
  void fetchAvailableUpdates();
  // Keeps the interface layer's answer as a text, and has the run go on: its next step reads the
  // updates from that text. Stops the run with an error when the answer can't be read.
  void saveUpdatesInformation(const NotificationDataVO* result);
  void parseAvailableUpdates();
};

// Answers the notification "RESOLVE_INSTALL_LANGUAGE" by doing nothing: the language is chosen for
// each row on its own.
class ProductsRelatedCommand : public BaseCommand {
 public:
  ProductsRelatedCommand();
};

}  // namespace velto::ProductsPanel
