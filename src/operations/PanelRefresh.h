#pragma once

#include <atomic>

namespace velto::ProductsPanel {

class ProductSessionData;

namespace QZMGlobalCommonUtils {

// These three wait until the last session closes, and close those in an error.
void doFullRefresh(bool refreshFeatureData);
// Without the flag, what the panel knows stays until the run replaces it.
void startPanelWorkflow(bool resetAllData);
void resolveAndRefreshProductsIfSessionsClosed();

void resolveAndRefreshProducts();
// The same for one row, after something was tried with its product.
void resolveAndRefreshProduct(ProductSessionData* row);
// Looks for updates anew, with a run of its own.
void refreshUpdates();
// Closes the sessions that are in an error. Whoever closes the last one serves the mark.
void waitForSessions(std::atomic<bool>& pendingMark);

}  // namespace QZMGlobalCommonUtils

}  // namespace velto::ProductsPanel
