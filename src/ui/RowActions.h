#pragma once

namespace velto::ProductsPanel {

class ProductSessionData;
class SingleProductSession;
class SingleUpdateSession;

// What a click in a product row does. The row is the one with the click's context, null when there
// is none.

void handleInstallClickAction(ProductSessionData* row);
void handleUpdateClickAction(ProductSessionData* row);
void handleCancelClickAction(ProductSessionData* row);
void handleRetryClickAction(ProductSessionData* row);
void handleLaunchAppClickAction(ProductSessionData* row);
void handleUninstallClickAction(ProductSessionData* row);

// Has the click wait until the row is free: "Install", "Update" or "Uninstall". Of several the last
// one counts.
void clickLater(const ProductSessionData* row, const char* action);

void handleUpdateAllClickAction();
void handlecancelUpdateAllClickAction();
void handleInstallAllClickAction();

// Gives an installed version a row of its own beside the one that takes its place, so that its
// uninstall is shown. Comes before `startUninstall`.
void listSeparately(ProductSessionData* older, ProductSessionData* newer);
// When it is refused, the rows are what they were before.
void startUninstall(ProductSessionData* row);

// The row's open session, null when there is none.
SingleProductSession* getSingleProductSession(ProductSessionData* row);
SingleUpdateSession* getSingleUpdateSession(ProductSessionData* row);

}  // namespace velto::ProductsPanel
