#pragma once

#include <string>

namespace velto::ProductsPanel {

class ProductSessionData;

// Bodies of notifications. They belong to the sender.

// The body of "INSTALLATION_COMPLETE_COMMAND", which tells the user's desktop that a product was
// installed or updated.
struct InstallCompleteNotificationBody {
  ProductSessionData* productSessionData = nullptr;
  // Whether the product was newly installed. If not, a row in update mode is reported as updated.
  bool freshInstall = true;
  // The kind of desktop notification, such as "APP_INSTALL_NOTIFICATIONS". When it is empty, it
  // follows from the row.
  std::string subType = {};
  // Whether the panel launches the product at once, so that the desktop needn't offer that.
  bool willLaunch = false;
};

// The body of "RESOLVE_ALL_PRODUCTS_IN_LIST_COMMAND", which resolves all rows.
struct ResolveAllProductsOptions {
  // Whether to resolve also the versions that were installed since the last full run.
  bool forceResolve = false;
  // Has no effect: the rows of stand-alone updates are always resolved.
  bool skipStandAlonePatches = false;
};

// The body of "RESOLVE_INSTALL_LANGUAGE_FOR_SINGLE_PRODUCT_COMMAND", which resolves one row.
struct ResolveLanguageRequest {
  ProductSessionData* productSession = nullptr;
  // Whether to resolve the row even if its version was installed since the last full run.
  bool forceResolve = false;
  // The language to install. When it is empty, that of the user's preferences.
  std::string language = {};
};

// The body of "REFRESH_PRODUCTS_ARRAY_LIST_COMMAND", which sends the list to the panel's window.
struct ProductListRefreshBody {
  // Whether to send the whole list, or only the rows without an open session.
  bool isFullRefresh = true;
  // Whether to renew the desktop notifications about updates and new versions before.
  bool notifyAvailableUpdates = true;
};

}  // namespace velto::ProductsPanel
