#pragma once

namespace velto::ProductsPanel {

class ProductSessionData;
class SingleProductSession;
class SingleUpdateSession;

// What a click in the list does. `row` is the one in which the user has clicked, and null when it
// isn't known.

void handleInstallClickAction(ProductSessionData* row);
void handleUpdateClickAction(ProductSessionData* row);
void handleCancelClickAction(ProductSessionData* row);
void handleRetryClickAction(ProductSessionData* row);
void handleLaunchAppClickAction(ProductSessionData* row);
void handleUninstallClickAction(ProductSessionData* row);

// Remembers a click in a row on which somebody works, and repeats it when that work has ended.
// `action` is "Install", "Update" or "Uninstall". Only the last click in a row counts. A reset of
// all data doesn't forget it, but a sign-out and the end of the panel's window do.
void clickLater(const ProductSessionData* row, const char* action);

// Installs all updates on offer, and the newer versions that replace installed ones. First asks for
// administrator rights, and waits for the answer, but not for the installs.
void handleUpdateAllClickAction();
// Cancels the updates that the interface layer installs. In spite of the name, those of a
// "zvPackage" go on, and so do installs of newer versions.
void handlecancelUpdateAllClickAction();
// Installs all new versions that are offered beside installed older ones. First asks for
// administrator rights, and waits for the answer, but not for the installs.
void handleInstallAllClickAction();

// Sends the product list with a row of its own for `older`, an installed version that is about to
// be removed. Usually only `newer`, which is offered to replace it, has a row. Call
// `startUninstall` right afterwards, or the next list lacks the row again.
void listSeparately(ProductSessionData* older, ProductSessionData* newer);
// Begins to remove the row's product. If the product is being updated, the removal waits for the
// end of that. If it can't be removed, the list looks as before.
void startUninstall(ProductSessionData* row);

// Returns the open session that installs or removes the row's product, or updates it with "Setup".
// Null when there is none. Updates by the interface layer have sessions of another type, which
// getSingleUpdateSession() returns.
SingleProductSession* getSingleProductSession(ProductSessionData* row);
// Returns the open update session that works on the row, or null.
SingleUpdateSession* getSingleUpdateSession(ProductSessionData* row);

}  // namespace velto::ProductsPanel
