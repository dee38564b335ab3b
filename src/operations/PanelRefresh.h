#pragma once

#include "global/RefreshRequests.h"

namespace velto::ProductsPanel {

class ProductSessionData;

namespace QZMGlobalCommonUtils {

// Refreshes the panel, as far as the request's scope says: ALL loads all data again, UPDATES only
// looks for updates, and PRODUCTS only finds out again what can be done with each product. While a
// session is open, that waits until the last one has closed.
//
// A full refresh replaces a run that is under way, but lets the worker handle earlier clicks in the
// list first. A smaller refresh waits until the run has ended.
//
// Cancels the sessions that show an error, since the refresh would wait for them. With the scope
// PRODUCTS, it spares those that have failed because of their install folder, and doesn't wait for
// them: the user may have just chosen another one.
void refresh(const RefreshRequest& request);
// Loads all data again: at once, or as soon as no session is open. With `refreshFeatureData`, first
// asks which features the server has switched on or off.
void doFullRefresh(bool refreshFeatureData, RefreshSource source = RefreshSource::LOGIN);
// Starts the refresh that waits, if there is one and nothing delays it any more, such as an open
// session. Call it whenever a session or a run may have ended, or a click was handled.
void startPostponedRefresh();

// Called when a user has signed in. Starts a full run, or has one go on that waits for the user. If
// a session is open, all data is loaded again after its end instead.
void startPanelWorkflow();
// Finds out again what can be done with each product that nobody works on. Doesn't send the list to
// the user interface.
void resolveProducts();
// Finds out again what can be done with each product that nobody works on, and sends the list to
// the user interface.
void resolveAndRefreshProducts();
// Finds out again what can be done with the row's product, unless somebody works on it. Doesn't
// send the list to the user interface.
void resolveProduct(ProductSessionData* row);
// Finds out again what can be done with the row's product, unless somebody works on it, and sends
// the list to the user interface. Call it after something was tried with the product.
void resolveAndRefreshProduct(ProductSessionData* row);

}  // namespace QZMGlobalCommonUtils

}  // namespace velto::ProductsPanel
