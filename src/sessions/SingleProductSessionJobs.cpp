#include <algorithm>
#include <utility>

#include "catalog/LocalizedProduct.h"
#include "catalog/ProductSessionData.h"
#include "clients/JobDocument.h"
#include "sessions/ConflictRequest.h"
#include "sessions/DownloadAssets.h"
#include "sessions/SingleProductSession.h"

// What the interface layer is told when it installs or removes a product.
namespace velto::ProductsPanel {

using YELMUtils::XmlBuilder;
using YELMUtils::XmlElement;
using YELMUtils::XmlFields;
using YELMUtils::XMLParser;

namespace {

// Adds the deployment document to the request, with further properties. Leaves out properties
// without a value.
void addDeployment(JobDocument& job, const std::string& text, const XmlFields& properties) {
  const XmlElement group = job.addGroup("deploymentXml");
  XmlBuilder deployment(text);
  XMLParser& document = deployment.document();
  if (!document.isInitialized()) return;
  const XmlElement list{document, document.getNodeForXQuery("//Deployment/Properties")};
  for (const auto& [name, value] : properties) {
    if (list.node != nullptr && !value.empty()) list.add("Property", value, {{"name", name}});
  }
  group.addDocument(std::move(deployment));
}

// Adds the installer's arguments to the request: first those that the medium names, then the
// others.
void addArguments(JobDocument& job, const std::string& ownArguments,
                  const std::vector<const char*>& arguments) {
  XmlBuilder list(ownArguments.empty() ? "<deployArgs/>" : ownArguments);
  if (!list.document().isInitialized()) return;
  for (const char* argument : arguments) list.add("arg", argument);
  job.root().addDocument(std::move(list));
}

constexpr char kOtherPackage[] = "--nonZORBMode=1";

}  // namespace

void SingleProductSession::getSessionCloseNativeArgument(std::string& jobXml) const {
  jobXml = JobDocument(jobXml).add("SessionKey", sessionId()).text();
}

void SingleProductSession::getStartInstallationQZMNativeArgumentXml(std::string& jobXml) {
  const DownloadAssetContainer* asset = getCurrentAsset();
  if (asset == nullptr) return;
  const BaseDownloadAssetFile& file = *asset->getAssetFile();
  const LocalizedProduct& languageSet = *row()->localizedProduct;
  const bool isZorb = languageSet.packageType == DeploymentType::ZORB;

  JobDocument job(jobXml);
  job.add("SessionKey", sessionId())
      .add("operation", "startInstallation")
      .add("mediaPayloadPath", file.mediaPayloadPath);
  addDeployment(job, file.deploymentXml,
                {{"prefMigration", importPreferences() ? "TRUE" : "FALSE"},
                 {"conflictingProcessInfo", getConflicingProcessInstallParamValue()},
                 {"analyticsFilePath", analyticsFilePath}});
  if (isZorb && !languageSet.deVersion.empty()) job.add("DEVersion", languageSet.deVersion);
  std::vector<const char*> arguments{"--skipSync=1"};
  if (!isZorb) arguments.push_back(kOtherPackage);
  addArguments(job, file.deployArgsXml, arguments);
  jobXml = job.text();
}

void SingleProductSession::getStartUninstallationQZMNativeArgumentXml(std::string& jobXml) {
  if (machine != SessionMachine::REMOVAL && getCurrentAsset() == nullptr) return;
  JobDocument job(jobXml);
  job.add("SessionKey", sessionId()).add("operation", "startInstallation").add("mode", "Uninstall");
  addDeployment(job, uninstallData.getUninstallXML(true),
                {{"conflictingProcessInfo", getConflicingProcessInstallParamValue()}});
  std::vector<const char*> arguments{"--skipUninstallRUV=1"};
  if (isOtherPackage()) arguments.push_back(kOtherPackage);
  addArguments(job, "", arguments);
  jobXml = job.text();
}

std::string SingleProductSession::getConflicingProcessInstallParamValue() {
  if (affectedApps.empty() && row()->isLocalizedProdInfoAvailableForThisProdSess()) {
    affectedApps.emplace_back(row());
  }
  bool isKnown = false;
  std::vector<ConflictingProcessVO::_conflictingProcessData> processes;
  for (const auto& [app, conflicts] : conflictingProcessData.conflictsByApp) {
    const bool isAffected = std::ranges::any_of(
        affectedApps, [&app = app](const auto& affected) { return affected.key() == app.key(); });
    if (!isAffected) continue;
    isKnown = true;
    for (const auto& process : conflicts) {
      if (std::ranges::find(processes, process) == processes.end()) processes.push_back(process);
    }
  }
  return isKnown ? writeConflictFile(dlmSessionData.getTempLocation(), processes) : "";
}

}  // namespace velto::ProductsPanel
