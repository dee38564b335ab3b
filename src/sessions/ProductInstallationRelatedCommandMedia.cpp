#include <map>
#include <vector>

#include "catalog/InstallLanguage.h"
#include "catalog/LocalizedProduct.h"
#include "catalog/ProductSessionData.h"
#include "clients/JobDocument.h"
#include "clients/ProductsAppIL.h"
#include "global/GlobalDataProxy.h"
#include "global/Preferences.h"
#include "operations/DeploymentEvents.h"
#include "sessions/DownloadAssets.h"
#include "sessions/ProductInstallationRelatedCommand.h"
#include "sessions/SessionRegistries.h"
#include "sessions/SingleProductSession.h"
#include "stores/DeploymentDocument.h"
#include "stores/XJInstallerMedia.h"
#include "yelmutils/Log.h"
#include "yelmutils/StringUtils.h"

// What a product's extracted medium says: what has to be removed first, and what to install.
namespace velto::ProductsPanel {

namespace {

constexpr char kComponent[] = "ProductInstallationRelatedCommand";
constexpr char kMediaCorrupt[] = "mediaCorrupt";

using Payloads = std::map<std::string, std::string>;

bool isInstalled(const Payloads& installed, const std::string& code) {
  const auto payload = installed.find(code);
  return payload != installed.end() && payload->second == "1";
}

// Whether this is the installer code of the session's own product.
bool isOwn(const SingleProductSession& session, const std::string& code) {
  return StringUtils::ToLower(code) ==
         StringUtils::ToLower(session.row()->localizedProduct->productCode);
}

// Has those of the payloads removed that are installed. Payloads of one product go into one
// document, which is found by the signature of the product's medium.
void addUninstallDataFromList(SingleProductSession* session, const std::vector<std::string>& codes,
                              const Payloads& installed, UninstallPayloadType type) {
  std::vector<std::string> removed;
  for (const std::string& code : codes) {
    if (isOwn(*session, code) || !isInstalled(installed, code)) continue;
    std::string signature = interfaceLayer().getMediaSignatureOfInstalledProduct(code);
    PANEL_LOG(Warning, kComponent, "Installed conflicting payload: %s  mediaSignature: %s",
              code.c_str(), signature.c_str());
    if (signature.empty()) {
      PANEL_LOG(Warning, kComponent, "mediaSignature not found for payload: %s", code.c_str());
      signature = code;
    }
    UninstallPayloadInfo payload(type);
    payload.payloadCode = code;
    session->uninstallData.addUninstallData(payload, signature);
    removed.insert(removed.end(), {code, signature});
  }
  QZMGlobalCommonUtils::watchVersionsInTheWay(*session, removed);
}

// Finds out what has to be removed before the install. Returns false when something is installed
// that is in conflict with the product and mustn't be removed.
bool makeWay(SingleProductSession* session, const std::vector<std::string>& conflicts) {
  const Payloads installed = interfaceLayer().getInstalledPayloads({}, true);
  if (installed.empty()) return true;
  const BaseProduct& product = *session->row()->baseProduct;
  if (product.removeConflicts) {
    addUninstallDataFromList(session, conflicts, installed, CONFLICTING_PAYLOAD);
  } else {
    for (const std::string& code : conflicts) {
      if (isOwn(*session, code) || !isInstalled(installed, code)) continue;
      PANEL_LOG(Warning, kComponent, "Conflicting beta version installed on the machine");
      return false;
    }
  }
  if (product.upgradesOlderVersion) {
    addUninstallDataFromList(session, session->row()->localizedProduct->upgradeProductCodes,
                             installed, UPGRADE_PAYLOAD);
  }
  constexpr bool kKeepUserPreferences = true;  // the new version may take them over
  session->uninstallData.generateUninstallXMLs(kKeepUserPreferences);
  return true;
}

void readLaunchPath(SingleProductSession* session, const XJInstallerMedia& media) {
  media.getLaunchablePayload(session->launchablePayload);
  session->launchPath = session->launchablePayload.launchPath;
  if (!session->launchPath.empty()) session->row()->launchPath = session->launchPath;
}

// Returns the language to install. For a product with many languages, that is the best one on the
// medium.
std::string handleMulProducts(SingleProductSession* session, const XJInstallerMedia& media) {
  ProductSessionData* row = session->row();
  const std::string language = row->installLanguage();
  if (!row->baseProduct->isProductMul()) return language;
  row->baseProduct->addLangEntriesForMulBuild(media.languageList);
  const std::string best =
      QZMGlobalCommonUtils::getNextBestLanguage(row, language, media.languageList, true);
  if (best.empty()) return language;
  row->sessionPreferences->installLanguage.set(best);
  session->deploymentLanguage = best;
  return best;
}

// Whether the document tells the installer to install anything. It doesn't when the medium lacks
// the language.
bool installsAnything(const std::string& deployment) {
  std::string action;
  return DeploymentDocument(deployment)
      .stringValueForXQuery("/Deployment/Payloads/Payload/Action[. = 'install']", action);
}

// Reads the medium, and fills in what the installer is told. Returns the type of the error, or an
// empty text.
const char* readMedia(SingleProductSession* session, BaseDownloadAssetFile& file) {
  const SystemUtilities& machine = findProxy<GlobalDataProxy>()->systemInfo;
  SystemInformation system;
  system.setSystemInfo(machine.statisticsXml);
  const XJInstallerMediaPreferences preferences{.reserved = true, .includeConflicts = true};
  XJInstallerMedia media(file.mediaPayloadPath, &preferences, &system);
  if (const auto error = media.fetchMediaInfo(); error != XJInstallerMedia::SUCCESS) {
    PANEL_LOG(Error, kComponent, "Got %d from XJInstallerMedia", error);
    return kMediaCorrupt;
  }
  // An earlier try may have left something here.
  session->uninstallData.resetUninstallData();
  if (!makeWay(session, media.conflictingIds)) return "betaVersionInstalled";

  file.deployArgsXml = media.deploymentArguments.getArgumentsXML(machine.quoteArguments);
  readLaunchPath(session, media);
  const std::string language = handleMulProducts(session, media);
  if (language.empty()) return kMediaCorrupt;
  file.deploymentXml.clear();
  if (!media.generateDeploymentFileForLang(
          language, session->row()->sessionPreferences->installLocation.get(),
          file.deploymentXml) ||
      !installsAnything(file.deploymentXml)) {
    PANEL_LOG(Error, kComponent, "Failed to generte deployment file for the product.");
    return kMediaCorrupt;
  }
  return "";
}

}  // namespace

void ProductInstallationRelatedCommand::fetchMediaInformation(SingleProductSession* session) {
  const DownloadAssetContainer* asset =
      findOpenSession(session) ? session->getCurrentAsset() : nullptr;
  if (asset == nullptr) return;
  std::string job = JobDocument().text();
  asset->getAssetFile()->getFetchMediaInformationQZMNativeArgumentXml(job);
  const std::string reply = interfaceLayer().performSessionJobSync(job);
  if (ProductsAppIL::checkForErrorInNativeOutputResult(reply)) {
    PANEL_LOG(Error, kComponent, "Recieved invalid xml: %s from InterfaceLayer", reply.c_str());
    fail(session, errorOfSession(reply, session->sessionId()));
    return;
  }
  asset->getAssetFile()->parseFetchMediaOutput(reply);
  notify(notifications::ProductInstallationRelatedCommand::PARSE_MEDIA_INFORMATION_COMMAND,
         session);
}

void ProductInstallationRelatedCommand::parseMediaInformation(SingleProductSession* session) {
  const DownloadAssetContainer* asset =
      findOpenSession(session) ? session->getCurrentAsset() : nullptr;
  if (asset == nullptr) return;
  const std::string error = readMedia(session, *asset->getAssetFile());
  if (!error.empty()) {
    fail(session, errorDocument(session->sessionId(), error));
    return;
  }
  notify(notifications::ProductSessionStateManager::MEDIA_INFORMATION_PARSED_NOTIFICATION_COMMAND,
         session);
}

}  // namespace velto::ProductsPanel
