#pragma once

#include "global/RefreshRequests.h"

namespace velto::ProductsPanel {

class ProductSessionData;

namespace QZMGlobalCommonUtils {

// Loads as much data again as the request says: at once, or as soon as no session is open. A full
// refresh also waits for clicks in the list, which it replaces. Sessions that have stopped with an
// error are closed, so that they don't delay the refresh. Only a session that needs another install
// folder stays open when the products alone are refreshed: the user's choice of the folder causes
// such a refresh.
void refresh(const RefreshRequest& request);
// Loads all data again: at once, or as soon as no session is open. `refreshFeatureData` includes
// the features that the server has switched on. Earlier messages of the server that something new
// is on offer are ignored from now on.
void doFullRefresh(bool refreshFeatureData, RefreshSource source = RefreshSource::LOGIN);
// Starts the refresh that waits, if there is one and no session is open. Call it whenever a session
// or a run may have ended.
void startPostponedRefresh();

// Starts the full run after a user has signed in, or has it go on if it waits for the user. If a
// session is open, all data is loaded again after its end instead.
void startPanelWorkflow();
// Finds out again what can be done with each product that nobody works on.
void resolveProducts();
// Finds out again what can be done with each product that nobody works on, and sends the list to
// the user interface.
void resolveAndRefreshProducts();
// Finds out again what can be done with the row's product, unless somebody works on it, and sends
// the list to the user interface. Call it after something was tried with the product.
void resolveAndRefreshProduct(ProductSessionData* row);

}  // namespace QZMGlobalCommonUtils

}  // namespace velto::ProductsPanel
