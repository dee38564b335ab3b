#pragma once

#include <string>

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

class SingleProductSession;

// Has the interface layer install a product from what was downloaded, or remove one.
class ProductInstallationRelatedCommand : public BaseCommand {
 public:
  ProductInstallationRelatedCommand();
  void execute(const INotification& notification) override;

 private:
  static const Handler<ProductInstallationRelatedCommand> kHandlers[];

  // --- Runs of the installer (ProductInstallationRelatedCommand.cpp) ---

  void startInstallation(const INotification& notification);
  void cancelCurrentInstallation(const INotification& notification);
  void resumeCurrentInstallation(const INotification& notification);
  void handleUpdateAfterInstallDownloadProgress(const INotification& notification);
  void handleUpdateAfterInstallInstallationProgress(const INotification& notification);

  // --- What to install (…Media.cpp for the panel's own packages, …Deployment.cpp for others) ---

  void fetchMediaInformation(const INotification& notification);
  void parseMediaInformation(const INotification& notification);
  void generateDeploymentFileForNonZORBProduct(const INotification& notification);
  // The session can't install: it gives the deployment lock back, and its row shows the error of
  // the document.
  static void fail(SingleProductSession* session, const std::string& error);

  // --- How far it is (…Progress.cpp) ---

  void updateProductInstallProgress(const INotification& notification);
};

}  // namespace velto::ProductsPanel
