#pragma once

namespace velto::ProductsPanel {

// Has the interface layer close its updater, unless a run or an update session still needs it. The
// updater looks for updates, downloads them and installs them, for several at the same time; when
// it is closed, all of that ends, and nobody gets a result.
//
// Call this when a run or an update session has finished with the updater, and its state says so.
// Waits for the interface layer's reply. Who needs the updater next opens it again.
void closeUnusedUpdater();

}  // namespace velto::ProductsPanel
