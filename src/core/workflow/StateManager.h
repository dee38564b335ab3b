#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Chooses the next state of a run, which is one pass from the start-up to the list of products.
// All that it knows lies in the proxies, so that several objects can serve its names.
class StateManager : public BaseCommand {
 public:
  void execute(const INotification& notification) override;
};

}  // namespace velto::ProductsPanel
