#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Chooses the row whose progress the header bar shows. Each session that wants it for its row waits
// with a job of its own: an install and the updates after it share a row.
class HeaderBarManager : public BaseCommand {
 public:
  HeaderBarManager();

 private:
  // The body is the row.
  void select(const ProductSessionData* row);
  // The body is the session's job, which names the row.
  void removeFromQueue(const QueueNotificationVo* job);
};

}  // namespace velto::ProductsPanel
