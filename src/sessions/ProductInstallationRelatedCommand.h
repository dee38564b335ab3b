#pragma once

#include <string>

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

class SingleProductSession;

// Has the interface layer install a product from what was downloaded, or remove one.
class ProductInstallationRelatedCommand : public BaseCommand {
 public:
  ProductInstallationRelatedCommand();

 private:
  // --- Runs of the installer (ProductInstallationRelatedCommand.cpp) ---

  void startInstallation(SingleProductSession* session);
  void cancelCurrentInstallation(const DownloadAssetContainer* asset);
  void resumeCurrentInstallation(SingleProductSession* session);
  void handleUpdateAfterInstallDownloadProgress(const UpdateAfterInstallProgressVo* progress);
  void handleUpdateAfterInstallInstallationProgress(const UpdateAfterInstallProgressVo* progress);

  // --- What to install (…Media.cpp for the panel's own packages, …Deployment.cpp for others) ---

  void fetchMediaInformation(SingleProductSession* session);
  void parseMediaInformation(SingleProductSession* session);
  void generateDeploymentFileForNonZORBProduct(SingleProductSession* session);
  // The session can't install: it gives the deployment lock back, and its row shows the error of
  // the document.
  static void fail(SingleProductSession* session, const std::string& error);

  // --- How far it is (…Progress.cpp) ---

  void updateProductInstallProgress(const char* text);
};

}  // namespace velto::ProductsPanel
