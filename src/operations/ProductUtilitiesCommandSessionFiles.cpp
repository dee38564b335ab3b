#include <string>

#include "clients/JobDocument.h"
#include "clients/ProductsAppIL.h"
#include "operations/ProductUtilitiesCommand.h"
#include "sessions/DownloadAssets.h"
#include "sessions/SessionRegistries.h"
#include "sessions/SingleProductSession.h"
#include "yelmutils/Log.h"
#include "yelmutils/XMLParser.h"
#include "yelmutils/XmlNode.h"

namespace velto::ProductsPanel {

namespace {

constexpr char kComponent[] = "ProductUtilitiesCommand";

}  // namespace

// --- What was downloaded ---

void ProductUtilitiesCommand::parseProductManifest(SingleProductSession* session) {
  if (findOpenSession(session) == nullptr) return;
  const std::string path = session->getManifest()->localPath();
  YELMUtils::XMLParser manifest;
  if (!manifest.initWithXMLPath(path)) {
    PANEL_LOG(Error, kComponent, "Failed to init xmlParser with data in manifest from %s",
              path.c_str());
    return;
  }
  int count = 0;
  void* const assets = manifest.getNodeListForXQuery("/manifest/asset_list/asset", &count);
  for (int i = 0; i < count; ++i) {
    std::string asset;
    manifest.getXMLStringOfNode(manifest.getNodeAtIndexFromNodeList(assets, i), asset);
    if (!session->addDownloadAsset(asset)) {
      PANEL_LOG(Error, kComponent, "Failed to add asset: %s to the SingleProductSession",
                asset.c_str());
    }
  }
}

void ProductUtilitiesCommand::parseProductProxyFile(SingleProductSession* session) {
  const DownloadAssetContainer* asset =
      findOpenSession(session) ? session->getCurrentAsset() : nullptr;
  if (asset == nullptr || asset->getProxyFile() == nullptr) return;
  const std::string path = asset->getProxyFile()->localPath();
  asset->getAssetFile()->setProxyFilePath(path);
  YELMUtils::XMLParser proxy;
  if (!proxy.initWithXMLPath(path)) {
    PANEL_LOG(Error, kComponent, "Failed to init xmlParser for proxy file at %s", path.c_str());
    return;
  }
  session->launchPath =
      YELMUtils::XmlNode(proxy, "PayloadInfo").child("AppLaunch").attribute("path");
}

void ProductUtilitiesCommand::parseProductValidationFile(const DownloadAssetContainer* asset) {
  if (asset == nullptr) return;
  asset->getAssetFile()->setValidationFilePath(asset->getValidationFile()->localPath());
}

// --- The deployment lock ---

void ProductUtilitiesCommand::acquireDeploymentLock(SingleProductSession* session) {
  if (findOpenSession(session) == nullptr) {
    PANEL_LOG(Error, kComponent, "NULL received in acquire Deployment Lock");
    return;
  }
  interfaceLayer().performSessionJobAsync(
      JobDocument(session->sessionId(), "acquireDeployementLock").text());
}

void ProductUtilitiesCommand::releaseDeploymentLock(SingleProductSession* session) {
  if (findOpenSession(session) == nullptr) return;
  const std::string reply = interfaceLayer().performSessionJobSync(
      JobDocument(session->sessionId(), "releaseCurrentDeploymentLock").text());
  if (ProductsAppIL::checkForErrorInNativeOutputResult(reply)) {
    PANEL_LOG(Error, kComponent,
              "Error received from interface layer while releasing deployment lock");
  }
}

// --- The end ---

void ProductUtilitiesCommand::closeDLMSession(SingleProductSession* session) {
  if (findOpenSession(session) == nullptr) return;
  session->cleanExtractedFolders();
  std::string document;
  session->getSessionCloseNativeArgument(document);
  interfaceLayer().closeDLMSessionAsync(document);
}

void ProductUtilitiesCommand::cleanExtractedFolder(const DownloadAssetContainer* asset) {
  if (asset == nullptr) {
    PANEL_LOG(Warning, kComponent, "NULL received while cleanExtractedFolder ");
    return;
  }
  interfaceLayer().sendMessageSync(
      "unmountDmg",
      JobDocument().add("dirPath", asset->getAssetFile()->extractedMediaLocation).text());
}

}  // namespace velto::ProductsPanel
