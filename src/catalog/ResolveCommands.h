#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

class ProductSessionData;

// To resolve a row is to choose its language and build, fix the versions that it depends on, and
// work out its mode. The commands leave rows alone whose workflow runs.

class ResolveAllProductsInTheListCommand : public BaseCommand {
 public:
  ResolveAllProductsInTheListCommand();

 private:
  void run(const ResolveAllProductsOptions* options);
};

class ResolveAllStandAlonePatchesCommand : public BaseCommand {
 public:
  ResolveAllStandAlonePatchesCommand();

 private:
  void run();
};

class ResolveAndRefreshAllProductsCommand : public BaseCommand {
 public:
  ResolveAndRefreshAllProductsCommand();

 private:
  void run();
};

// One row: first its language and build, then its dependencies.
class ResolveInstallLanguageForProductSession : public BaseCommand {
 public:
  ResolveInstallLanguageForProductSession();

 private:
  void resolveLanguage(const ResolveLanguageRequest* request);
  void resolveDependencies(ProductSessionData* row);
};

}  // namespace velto::ProductsPanel
