#pragma once

#include <string>

namespace velto::ProductsPanel {

class ProductSessionData;

// Small records that travel as the body of one notification. The sender keeps them.

// "INSTALLATION_COMPLETE_COMMAND"
struct InstallCompleteNotificationBody {
  ProductSessionData* productSessionData = nullptr;
  // Unless set, a row in update mode counts as updated, not as installed.
  bool freshInstall = true;
  // Empty lets the receiver choose.
  std::string subType = {};
  // At once, so that nobody has to offer it.
  bool willLaunch = false;
};

// "RESOLVE_ALL_PRODUCTS_IN_LIST_COMMAND"
struct ResolveAllProductsOptions {
  // The versions that this run installed too.
  bool forceResolve = false;
  // Never read: the stand-alone rows are always resolved.
  bool skipStandAlonePatches = false;
};

// "RESOLVE_INSTALL_LANGUAGE_FOR_SINGLE_PRODUCT_COMMAND"
struct ResolveLanguageRequest {
  ProductSessionData* productSession = nullptr;
  bool forceResolve = false;
  // Empty for the language of the preferences.
  std::string language = {};
};

// "REFRESH_PRODUCTS_ARRAY_LIST_COMMAND"
struct ProductListRefreshBody {
  // A partial refresh leaves out the rows whose workflow runs.
  bool isFullRefresh = true;
  // Renews the desktop's notifications first.
  bool notifyAvailableUpdates = true;
};

}  // namespace velto::ProductsPanel
