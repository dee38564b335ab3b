#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Has the interface layer look for updates, and fills the container of updates with its answer.
class UpdatesRelatedCommand : public BaseCommand {
 public:
  UpdatesRelatedCommand();
  void execute(const INotification& notification) override;

 private:
  static const Handler<UpdatesRelatedCommand> kHandlers[3];

  void fetchAvailableUpdates(const INotification&);
  // The body is the interface layer's answer.
  void saveUpdatesInformation(const INotification& notification);
  void parseAvailableUpdates(const INotification&);
};

// Nothing is left to do there: each row's language is resolved on its own.
class ProductsRelatedCommand : public BaseCommand {
 public:
  void execute(const INotification&) override {}
};

}  // namespace velto::ProductsPanel
