#include "catalog/ProductSessionData.h"
#include "clients/JobDocument.h"
#include "global/Preferences.h"
#include "sessions/DownloadAssets.h"
#include "sessions/ProductInstallationRelatedCommand.h"
#include "sessions/SessionRegistries.h"
#include "sessions/SingleProductSession.h"
#include "stores/DeploymentDocument.h"

namespace velto::ProductsPanel {

void ProductInstallationRelatedCommand::generateDeploymentFileForNonZORBProduct(
    SingleProductSession* session) {
  const DownloadAssetContainer* asset =
      findOpenSession(session) ? session->getCurrentAsset() : nullptr;
  if (asset == nullptr) return;
  const ProductSessionData& row = *session->row();
  const std::string language = row.installLanguage();
  if (language.empty()) {
    fail(session, errorDocument(session->sessionId(), "mediaCorrupt"));
    return;
  }

  BaseDownloadAssetFile& file = *asset->getAssetFile();
  const std::string location = row.sessionPreferences->installLocation.get();
  DeploymentDocument document;
  if (!location.empty()) document.addProperty("INSTALLDIR", location);
  document.addProperty("installLanguage", language);
  if (!file.extractedMediaLocation.empty()) {
    document.addProperty("installSourcePath", file.extractedMediaLocation);
  }
  if (!file.getProxyFilePath().empty()) {
    document.addProperty("proxyFile", file.getProxyFilePath());
    document.addProperty("proxyBackupPath", row.getNonZorbProxyFilePath());
  }
  document.addPayload("", "install");
  file.deploymentXml.clear();
  document.getXMLString(file.deploymentXml);
  notify(notifications::ProductSessionStateManager::MEDIA_INFORMATION_PARSED_NOTIFICATION_COMMAND,
         session);
}

}  // namespace velto::ProductsPanel
