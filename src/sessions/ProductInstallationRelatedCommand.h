#pragma once

#include <string>

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

class SingleProductSession;

// Has the interface layer install a product from what was downloaded, or remove one. The state
// machine that drives the session starts that, and is told when it has succeeded. When an install
// fails, `HandleProductErrorCommand` is told instead.
class ProductInstallationRelatedCommand : public BaseCommand {
 public:
  ProductInstallationRelatedCommand();

 private:
  // --- Start and end of the installer (ProductInstallationRelatedCommand.cpp) ---

  void startInstallation(SingleProductSession* session);
  void cancelCurrentInstallation(const DownloadAssetContainer* asset);
  void resumeCurrentInstallation(SingleProductSession* session);
  void handleUpdateAfterInstallDownloadProgress(const UpdateAfterInstallProgressVo* progress);
  void handleUpdateAfterInstallInstallationProgress(const UpdateAfterInstallProgressVo* progress);

  // --- What to install (…Media.cpp for ZORB, …Deployment.cpp for other packages) ---

  void fetchMediaInformation(SingleProductSession* session);
  void parseMediaInformation(SingleProductSession* session);
  void generateDeploymentFileForNonZORBProduct(SingleProductSession* session);
  // Ends the session's install with an error: gives the deployment lock back, which lets only one
  // installer work at a time, and has the row show the error. `error` is an XML document that names
  // the session.
  static void fail(SingleProductSession* session, const std::string& error);

  // --- Progress (…Progress.cpp) ---

  void updateProductInstallProgress(const char* text);
};

}  // namespace velto::ProductsPanel
