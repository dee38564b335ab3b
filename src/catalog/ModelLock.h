#pragma once

#include <string>

#include "core/base/PlatformLock.h"

namespace velto::ProductsPanel {

// Returns the lock that guards the rows, since the host's thread asks about them while the worker
// changes them. The functions of `ProductsContainer` and `ProductSessionData` take it themselves
// where they need it. The thread that holds it may take it again.
//
// The worker holds it while it adds or removes rows, changes which rows are found by their names,
// replaces a row's build, language set or view, or stores a row's document. It reads rows without
// the lock. The host's thread holds the lock while it copies. Nobody holds it while sending a
// message or asking a companion or the database. Updates need no lock: other threads only read how
// many a row has, and that number is atomic.
//
//   const std::lock_guard lock(modelLock());
PlatformLock& modelLock();

// A copy of what threads other than the worker may know about a row. They never get the row itself.
struct RowSnapshot {
  // The row's last document for the user interface. When the user clicks the link in an alert about
  // the row's error, the panel reads the address from here.
  std::string rowXml;
  std::string displayName;
  // Whether the row offers to replace an installed older version.
  bool isAppUpdate = false;
  // Whether the updater offers updates for the row's installed version.
  bool hasIncludedUpdates = false;
};

}  // namespace velto::ProductsPanel
