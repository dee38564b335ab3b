#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Remembers the row whose progress is shown in the header bar, the bar at the top of the client's
// window. The rows wait for that in a queue of `GlobalSessionData`. Each session has a job of its
// own there, even where two share a row: an install, and the updates that follow it.
class HeaderBarManager : public BaseCommand {
 public:
  HeaderBarManager();

 private:
  // Called when it is this row's turn to show its progress in the header bar, at the top of the
  // client's window. Notes only the row's `viewContext`: the row itself then sends its progress
  // there. Null changes nothing.
  void select(const ProductSessionData* row);
  // Takes this job out of the header bar's queue. If it is the job's turn, the next one gets it.
  // Other jobs for the same row stay. Does nothing when the job has no row.
  void removeFromQueue(const QueueNotificationVo* job);
};

}  // namespace velto::ProductsPanel
