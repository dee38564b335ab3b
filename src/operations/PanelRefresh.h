#pragma once

#include "global/RefreshRequests.h"

namespace velto::ProductsPanel {

class ProductSessionData;

namespace QZMGlobalCommonUtils {

// Loads that much anew, now or when the panel is quiet, which means that no session is open.
// Sessions in an error are closed for it, but a refresh of the products spares those that wait for
// another install folder: choosing one asks for it. A full one also waits for clicks in the list
// that it drops.
void refresh(const RefreshRequest& request);
// The same for everything. The server's triggers of before count no more.
void doFullRefresh(bool refreshFeatureData, RefreshSource source = RefreshSource::LOGIN);
// Begins what waited. To be called whenever the panel may have become quiet.
void startPostponedRefresh();

// Goes on with the run that waits for a user, who has signed in.
void startPanelWorkflow();
void resolveProducts();
void resolveAndRefreshProducts();
// The same for one row, after something was tried with its product.
void resolveAndRefreshProduct(ProductSessionData* row);

}  // namespace QZMGlobalCommonUtils

}  // namespace velto::ProductsPanel
