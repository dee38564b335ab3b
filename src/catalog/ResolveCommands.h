#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

class ProductSessionData;

// To resolve a row is to choose its language and build, to find the versions that it depends on,
// and to work out its mode. These commands leave a row alone while somebody works on its product.

// Resolves all rows, those for stand-alone updates included, except where somebody works on the
// product. Without `forceResolve`, a version that the panel has installed since the last full run
// keeps its build and language, and only its mode is found out again.
class ResolveAllProductsInTheListCommand : public BaseCommand {
 public:
  ResolveAllProductsInTheListCommand();

 private:
  void run(const ResolveAllProductsOptions* options);
};

// Resolves the rows for stand-alone updates, except those that somebody works on.
// `ResolveAllProductsInTheListCommand` starts this when it has resolved all other rows.
class ResolveAllStandAlonePatchesCommand : public BaseCommand {
 public:
  ResolveAllStandAlonePatchesCommand();

 private:
  void run();
};

// Resolves all rows that nobody works on, and sends the list to the user interface. The
// notification for this command is never sent.
class ResolveAndRefreshAllProductsCommand : public BaseCommand {
 public:
  ResolveAndRefreshAllProductsCommand();

 private:
  void run();
};

// Resolves a single row: finds out its language, build and mode, and the products that its version
// needs. Skips a row on which somebody works. If the panel has installed the row's version since
// the last full run, finds out only the mode, unless `forceResolve` is set.
//
// To have a row resolved, send `RESOLVE_INSTALL_LANGUAGE_FOR_SINGLE_PRODUCT_COMMAND`.
class ResolveInstallLanguageForProductSession : public BaseCommand {
 public:
  ResolveInstallLanguageForProductSession();

 private:
  void resolveLanguage(const ResolveLanguageRequest* request);
  void resolveDependencies(ProductSessionData* row);
};

}  // namespace velto::ProductsPanel
