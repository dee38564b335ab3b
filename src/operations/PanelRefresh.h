#pragma once

#include "global/RefreshRequests.h"

namespace velto::ProductsPanel {

class ProductSessionData;

namespace QZMGlobalCommonUtils {

// Loads as much data again as the request says, now or when no session is open. Closes sessions
// that have stopped with an error, since they would delay it. But a refresh of the products leaves
// those alone that wait for another install folder: the user's choice of a folder is what asks for
// it. A full refresh also waits for clicks in the list, which it replaces.
void refresh(const RefreshRequest& request);
// Loads all data again, now or when no session is open. `refreshFeatureData` includes the features
// that the server has switched on. Earlier messages of the server about something new are ignored
// from now on.
void doFullRefresh(bool refreshFeatureData, RefreshSource source = RefreshSource::LOGIN);
// Starts the refresh that waits, if no session is open. Call it whenever a session or a run may
// have ended.
void startPostponedRefresh();

// Starts the run for a user who has signed in, or has it go on. If a session is open, this waits
// for its end.
void startPanelWorkflow();
// Finds out again what can be done with each product.
void resolveProducts();
// Finds out again what can be done with each product, and sends the list to the user interface.
void resolveAndRefreshProducts();
// Finds out again what can be done with the row's product, and sends the list to the user
// interface. Call it after something was tried with the product.
void resolveAndRefreshProduct(ProductSessionData* row);

}  // namespace QZMGlobalCommonUtils

}  // namespace velto::ProductsPanel
