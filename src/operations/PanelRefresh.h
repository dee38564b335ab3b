#pragma once

#include "global/RefreshRequests.h"

namespace velto::ProductsPanel {

class ProductSessionData;

namespace QZMGlobalCommonUtils {

// Loads as much data again as the request says: at once, or as soon as no session is open. A full
// refresh also waits until earlier clicks in the list are handled, but not for a run that is under
// way: it takes the place of that. A smaller refresh waits until the run has ended.
//
// Sessions that have stopped with an error are closed, so that they don't delay the refresh. Only a
// session that needs another install folder stays open when the products alone are refreshed: the
// user's choice of the folder causes such a refresh.
void refresh(const RefreshRequest& request);
// Loads all data again: at once, or as soon as no session is open. With `refreshFeatureData`, first
// asks which features the server has switched on or off. Earlier messages of the server that
// something new is on offer are ignored from now on.
void doFullRefresh(bool refreshFeatureData, RefreshSource source = RefreshSource::LOGIN);
// Starts the refresh that waits, if there is one and nothing delays it any more, such as an open
// session. Call it whenever a session or a run may have ended.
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
