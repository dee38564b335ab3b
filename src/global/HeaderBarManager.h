#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Chooses the row whose progress the header bar shows. The rows that want it queue up as session
// jobs.
class HeaderBarManager : public BaseCommand {
 public:
  HeaderBarManager();

 private:
  // The body is the row.
  void select(const ProductSessionData* row);
  // The body is a job with the row: one that waits leaves its queue, the active one ends.
  void removeFromQueue(const QueueNotificationVo* job);
};

}  // namespace velto::ProductsPanel
