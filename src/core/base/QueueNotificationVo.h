#pragma once

#include "core/base/Signal.h"

namespace velto::ProductsPanel {

// A job for the session job queues. It belongs to its sender, who keeps it until it has left its
// queue, and makes another one for another queue.
struct QueueNotificationVo {
  enum queueTypes {
    UPDATE_DOWNLOADS = 0,
    PRODUCT_SESSIONS = 2,  // and the installs of update sessions
    POPUPS = 3,
    HEADER_BAR = 4,
  };

  const queueTypes queueType;
  // Sent when the job becomes active.
  PendingNotification notification = {};
};

}  // namespace velto::ProductsPanel
