#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

class ProductSessionData;

// To resolve a row is to choose its language and build, fix the versions that it depends on, and
// work out its mode. The commands leave rows alone whose workflow runs.

class ResolveAllProductsInTheListCommand : public BaseCommand {
 public:
  void execute(const INotification& notification) override;
};

class ResolveAllStandAlonePatchesCommand : public BaseCommand {
 public:
  void execute(const INotification&) override;
};

class ResolveAndRefreshAllProductsCommand : public BaseCommand {
 public:
  void execute(const INotification&) override;
};

// One row: first its language and build, then its dependencies.
class ResolveInstallLanguageForProductSession : public BaseCommand {
 public:
  ResolveInstallLanguageForProductSession();
  void execute(const INotification& notification) override;

 private:
  void resolveLanguage(const INotification& notification);
  void resolveDependencies(const INotification& notification);

  static const Handler<ResolveInstallLanguageForProductSession> kHandlers[2];
};

}  // namespace velto::ProductsPanel
