#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Chooses the row whose progress the header bar shows. The rows that want it queue up as session
// jobs.
class HeaderBarManager : public BaseCommand {
 public:
  HeaderBarManager();
  void execute(const INotification& notification) override;

 private:
  static const Handler<HeaderBarManager> kHandlers[2];

  // The body is the row.
  void select(const INotification& notification);
  // The body is a job with the row: one that waits leaves its queue, the active one ends.
  void removeFromQueue(const INotification& notification);
};

}  // namespace velto::ProductsPanel
