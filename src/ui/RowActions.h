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

// Repeats the user's click as soon as the row is free. `action` is "Install", "Update" or
// "Uninstall". If the user clicks several times, only the last click counts.
void clickLater(const ProductSessionData* row, const char* action);

// Updates all products that have an update.
void handleUpdateAllClickAction();
// Cancels all updates.
void handlecancelUpdateAllClickAction();
// Installs all new versions that are offered beside installed older ones.
void handleInstallAllClickAction();

// Gives an installed version a row of its own, apart from the newer version that is offered to
// replace it. The user sees its removal there. Call it before `startUninstall`.
void listSeparately(ProductSessionData* older, ProductSessionData* newer);
// Starts to remove the row's product. If that can't begin, the list shows the same as before.
void startUninstall(ProductSessionData* row);

// Returns the open product session that works on the row, or null.
SingleProductSession* getSingleProductSession(ProductSessionData* row);
// Returns the open update session that works on the row, or null.
SingleUpdateSession* getSingleUpdateSession(ProductSessionData* row);

}  // namespace velto::ProductsPanel
