/*
 * Turns one asset of a manifest into files to download, and writes and reads the XML for what
 * follows: extraction or mounting, the question about the medium, and the installer's start and
 * cancellation. The asset's type picks its class, which decides the action of the extraction
 * request. The session's folder is copied at initialisation, so it must be set before; its key is
 * read when a request is written. `extractedMediaLocation` links the steps: it starts as a derived
 * path, and the extraction's result may replace it.
 */
#include "sessions/DownloadAssets.h"

#include "catalog/LocalizedProduct.h"
#include "catalog/ProductSessionData.h"
#include "clients/JobDocument.h"
#include "core/base/Notify.h"
#include "global/GlobalDataProxy.h"
#include "yelmutils/Log.h"

namespace velto::ProductsPanel {

using YELMUtils::XMLParser;

namespace {

// Extraction, mounting and the installer's start share this operation; the argument `actionType`
// tells them apart.
constexpr char kPostDownloadAction[] = "performPostDownloadAction";

// Adds to the request to the interface layer in `document`. An empty text becomes a new request.
void addRequest(std::string& document, const DownloadableFile& file, const char* operation,
                const YELMUtils::XmlFields& arguments = {}) {
  // Needs a file that was made with session data, since the key comes from there and not from the
  // caller.
  JobDocument job(document);
  job.add("SessionKey", file.getCurrSessionDataForFile()->getSessionId());
  job.add("operation", operation);
  for (const auto& [name, value] : arguments) job.add(name, value);
  document = job.text();
}

void addDeploymentLaunch(std::string& document, const BaseDownloadAssetFile& file) {
  addRequest(
      document, file, kPostDownloadAction,
      {{"actionType", "launchDeploymentWorkflow"}, {"mediaPath", file.extractedMediaLocation}});
}

template <typename File>
std::unique_ptr<BaseDownloadAssetFile> make(DLMSessionData* session) {
  return std::make_unique<File>(session);
}

// The classes for the assets, by the manifest's `asset_type`.
constexpr struct {
  // Compared exactly, case included, so each accepted spelling needs its own entry. An "exe" is
  // extracted like an archive.
  const char* type;
  std::unique_ptr<BaseDownloadAssetFile> (*make)(DLMSessionData* session);
} kAssetTypes[] = {
    {"zip", make<Download7zAssetFile>},  {"7Z", make<Download7zAssetFile>},
    {"7z", make<Download7zAssetFile>},   {"EXE", make<Download7zAssetFile>},
    {"exe", make<Download7zAssetFile>},  {"DMG", make<DownloadDmgAssetFile>},
    {"dmg", make<DownloadDmgAssetFile>},
};

std::unique_ptr<BaseDownloadAssetFile> makeAssetFile(XMLParser& asset, DLMSessionData* session) {
  std::string type;
  asset.stringValueForXQuery("/asset/asset_type", type);
  for (const auto& known : kAssetTypes) {
    if (type == known.type) return known.make(session);
  }
  // An unlisted type ends here and makes initFromManifestXml() return false.
  return nullptr;
}

std::string readAddress(XMLParser& asset, const char* query, const char* otherwise) {
  std::string address;
  asset.stringValueForXQuery(query, address);
  // The second element counts only if the first gives no text.
  if (address.empty()) asset.stringValueForXQuery(otherwise, address);
  return address;
}

// The file goes into the session's folder. An address without a host belongs to the product's
// server.
void setAddress(DownloadableFile& file, const std::string& manifestAddress) {
  const DLMSessionData& session = *file.getCurrSessionDataForFile();
  const ProductSessionData* row = session.getProductSessionDataForSession();
  std::string address = findProxy<GlobalDataProxy>()->getRedirectionUrl(manifestAddress);
  if (address.starts_with("/") && row != nullptr && row->localizedProduct != nullptr) {
    address.insert(0, row->localizedProduct->downloadBaseURL);
  }
  file.setLocalFolderPath(session.getTempLocation());
  file.setServerFilePath(address);
  file.setLocalFileName(QZMGlobalCommonUtils::getDownloadFileNameFromURL(address));
}

}  // namespace

bool BaseDownloadAssetFile::getExtractionOperationQZMNativeArgumentXml(std::string&) const {
  return true;
}

bool BaseDownloadAssetFile::getPostDownloadActionQZMNativeArgumentXml(std::string&) const {
  return true;
}

// Not virtual, since the question is the same for an archive and a disk image. Process the
// extraction's result first, because it may change the path sent here.
void BaseDownloadAssetFile::getFetchMediaInformationQZMNativeArgumentXml(
    std::string& document) const {
  addRequest(document, *this, "fetchMediaInformation", {{"mediaPath", extractedMediaLocation}});
}

void BaseDownloadAssetFile::getCancelInstallationQZMNativeArgumentXml(std::string& document) const {
  addRequest(document, *this, "abortCurrentInstallation");
}

void BaseDownloadAssetFile::processExtractionCompleteNotificationData(
    const std::string& resultXml) {
  // Without a usable result, the folder that initFromManifestXml() has set stays in force.
  if (resultXml.empty()) return;
  XMLParser result;
  if (!result.initWithXMLString(resultXml)) {
    PANEL_LOG(Warning, "BaseDownloadAssetFile", "Failed to init logger for extractedPath");
    return;
  }
  result.stringValueForXQuery("//extractedPath", extractedMediaLocation);
}

void BaseDownloadAssetFile::parseFetchMediaOutput(const std::string& replyXml) {
  XMLParser reply;
  if (!reply.initWithXMLString(replyXml)) {
    PANEL_LOG(Warning, "BaseDownloadAssetFile", "Failed to init xml in parserFetchMedia %s",
              replyXml.c_str());
    return;
  }
  reply.stringValueForXQuery("//mediaPayloadPath", mediaPayloadPath);
}

// The file's path is put together at this moment, so it follows a new name from
// processPrepareDownloadResult(). The output folder doesn't: it keeps the name taken from the
// manifest's address.
bool Download7zAssetFile::getExtractionOperationQZMNativeArgumentXml(std::string& document) const {
  addRequest(document, *this, kPostDownloadAction,
             {{"actionType", "7zextraction"},
              {"outputPath", extractedMediaLocation},
              {"filePath", localPath()}});
  return true;
}

bool Download7zAssetFile::getPostDownloadActionQZMNativeArgumentXml(std::string& document) const {
  addDeploymentLaunch(document, *this);
  return true;
}

bool DownloadDmgAssetFile::getExtractionOperationQZMNativeArgumentXml(std::string& document) const {
  addRequest(document, *this, kPostDownloadAction,
             {{"actionType", "dmgMount"},
              {"filePath", localPath()},
              {"outputPath", extractedMediaLocation}});
  return true;
}

bool DownloadDmgAssetFile::getPostDownloadActionQZMNativeArgumentXml(std::string& document) const {
  addDeploymentLaunch(document, *this);
  return true;
}

bool DownloadAssetContainer::initFromManifestXml(const std::string& assetXml,
                                                 DLMSessionData* sessionData) {
  constexpr char kComponent[] = "DownloadAssetContainer";
  if (sessionData->getProductSessionDataForSession() == nullptr) {
    PANEL_LOG(Error, kComponent, "Received NULL in inCurrSessData");
  }
  XMLParser asset;
  if (!asset.initWithXMLString(assetXml)) {
    PANEL_LOG(Info, kComponent, "failed in init of xmlParser in initFromManifest Xml");
  }

  // Made before the type is checked, so it exists even when this returns false for an unknown
  // type.
  validationFile = std::make_unique<DownloadAssetValidationFile>(sessionData);
  setAddress(*validationFile,
             readAddress(asset, "/asset/validation_data_rel_url", "/asset/validation_data"));

  std::string proxyAddress;
  asset.stringValueForXQuery("/asset/proxy_data", proxyAddress);
  if (!proxyAddress.empty()) {
    proxyFile = std::make_unique<DownloadAssetProxyFile>(sessionData);
    setAddress(*proxyFile, proxyAddress);
  }

  assetFile = makeAssetFile(asset, sessionData);
  if (!assetFile) return false;
  setAddress(*assetFile, readAddress(asset, "/asset/asset_rel_path", "/asset/asset_path"));
  // Refers to the asset file's own name, so setAddress() must have run. The folder's name drops
  // only the last extension: "a.tar.zip" in "/tmp/s" gives "/tmp/s/a.tar". A name without a dot
  // stays whole, because rfind() then returns npos and substr() takes everything.
  const std::string& name = assetFile->getLocalFileName();
  assetFile->extractedMediaLocation =
      sessionData->getTempLocation() + "/" + name.substr(0, name.rfind('.'));
  return true;
}

}  // namespace velto::ProductsPanel
