#pragma once

#include <string>

#include "core/base/PlatformLock.h"

namespace velto::ProductsPanel {

// Guards the rows, about which the host's thread asks while the worker rebuilds them. The worker
// holds it while it changes which rows there are and which are listed, replaces a row's product,
// language set or view, or stores a row's text; the host's thread while it copies. Nobody holds it
// while sending, or while asking a companion or the database. The updates are the worker's alone.
//
//   const std::lock_guard lock(modelLock());
PlatformLock& modelLock();

// What other threads may know of a row: a copy, never the row.
struct RowSnapshot {
  // The row's last document, which holds its error.
  std::string rowXml;
  std::string displayName;
  bool isAppUpdate = false;
  bool hasIncludedUpdates = false;
};

}  // namespace velto::ProductsPanel
