#pragma once

#include <string>

namespace velto::ProductsPanel {

class ProductSessionData;

// Bodies of notifications. They belong to the sender.

// The body of "INSTALLATION_COMPLETE_COMMAND", which tells the user's desktop that a product was
// installed or updated.
struct InstallCompleteNotificationBody {
  ProductSessionData* productSessionData = nullptr;
  // True after an install, even if it has replaced an older version. False when only updates were
  // installed. This and the row decide what the desktop notification announces: an install or an
  // update. Has no effect when `subType` is set.
  bool freshInstall = true;
  // The kind of desktop notification, such as "APP_INSTALL_NOTIFICATIONS". When this is empty,
  // `freshInstall` and the row decide whether an install or an update is announced.
  std::string subType = {};
  // Whether the panel itself launches the product after the install, as willLaunch() says. The
  // desktop notification passes this on.
  bool willLaunch = false;
};

// The body of "RESOLVE_ALL_PRODUCTS_IN_LIST_COMMAND", which resolves all rows.
struct ResolveAllProductsOptions {
  // Whether versions that the panel has installed since the last full run are resolved, too. If
  // not, they keep their build and language. Rows on which somebody works are never resolved.
  bool forceResolve = false;
  // Has no effect: the rows of stand-alone updates are always resolved.
  bool skipStandAlonePatches = false;
};

// The body of "RESOLVE_INSTALL_LANGUAGE_FOR_SINGLE_PRODUCT_COMMAND", which resolves one row.
// Despite the names, that isn't only about the language: the row's build and mode are chosen, too.
struct ResolveLanguageRequest {
  ProductSessionData* productSession = nullptr;
  // Whether to resolve the row even if the panel has installed its version since the last full run.
  // If not, such a row keeps its build and language. A row on which somebody works is never
  // resolved.
  bool forceResolve = false;
  // The language to install, such as "de_DE". When this is empty, the one in the user's preferences
  // is used.
  std::string language = {};
};

// The body of "REFRESH_PRODUCTS_ARRAY_LIST_COMMAND", which sends the list to the panel's window.
struct ProductListRefreshBody {
  // Whether to send the whole list. If not, the rows that show work in progress are left out.
  bool isFullRefresh = true;
  // Whether to bring the desktop notifications about updates and new versions up to date first.
  bool notifyAvailableUpdates = true;
};

}  // namespace velto::ProductsPanel
