#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Has the interface layer look for updates, and fills the container of updates with its answer.
class UpdatesRelatedCommand : public BaseCommand {
 public:
  UpdatesRelatedCommand();

 private:
  void fetchAvailableUpdates();
  // The body is the interface layer's answer.
  void saveUpdatesInformation(const NotificationDataVO* result);
  void parseAvailableUpdates();
};

// Nothing is left to do there: each row's language is resolved on its own.
class ProductsRelatedCommand : public BaseCommand {
 public:
  ProductsRelatedCommand();
};

}  // namespace velto::ProductsPanel
