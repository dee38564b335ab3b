#include <algorithm>

#include "stores/DeploymentDocument.h"
#include "stores/XJInstallerMedia.h"
#include "yelmutils/Log.h"

namespace velto::ProductsPanel {
namespace {

constexpr char kComponent[] = "XJInstallerMedia";

// Whether the payload is selected by itself. All others follow the selection of such a payload.
bool isIndependent(const Payload& payload) {
  return payload.role == PayloadRole::PRODUCT || payload.role == PayloadRole::PROTECTED ||
         payload.role == PayloadRole::THIRD_PARTY_PRODUCT;
}

// Returns why this payload can't be installed, whatever it depends on. NONE when it can.
Payload::PayloadErrorCode obstacleTo(const Payload& payload, const std::string& language) {
  if (payload.systemRequirement.isHardStop) return Payload::REQUIREMENTS_HARD_STOP;
  if (payload.hasConflictInstalled) return Payload::CONFLICT_INSTALLED;
  if (!payload.isAvailableForLang(language)) return Payload::NOT_FOR_LANGUAGE;
  if (payload.needsNoAction && isIndependent(payload)) return Payload::NEEDS_NO_ACTION;
  return Payload::NONE;
}

void setApplicability(Payload& payload, const std::string& language) {
  const bool isMet = payload.systemRequirement.isMet;
  payload.setErrorState(false, !isMet, isMet ? Payload::NONE : Payload::REQUIREMENTS_NOT_MET);
  const Payload::PayloadErrorCode obstacle = obstacleTo(payload, language);
  payload.isApplicable = obstacle == Payload::NONE;
  if (!payload.isApplicable) payload.setErrorState(true, false, obstacle);

  if (payload.isHiddenByUICustomization) {
    PANEL_LOG(Warning, kComponent, "Payload %s is disabled and would not be visible special case",
              payload.name.c_str());
    payload.isApplicable = false;
  }
  if (payload.isInstalled && payload.isApplicable && !payload.repairable) {
    PANEL_LOG(Warning, kComponent, "Payload %s is already installed but cannot re repaired.",
              payload.name.c_str());
    payload.isApplicable = false;
  }
}

// Returns what the interface layer has to do with the payload. Null when it needn't be told:
// language packs and required components come with the payload that they belong to.
const char* actionFor(const Payload& payload) {
  switch (payload.role) {
    case PayloadRole::LANGUAGE_PACK:
      return nullptr;
    case PayloadRole::SHARED_COMPONENT: {
      const bool isOffered = payload.isEnabled || payload.systemRequirement.isHardStop;
      return !payload.isChecked && isOffered ? "donotinstall" : nullptr;
    }
    default:
      return payload.isChecked && payload.isEnabled ? "install" : nullptr;
  }
}

}  // namespace

bool XJInstallerMedia::generateDeploymentFileForLang(const std::string& language,
                                                     const std::string& folder,
                                                     std::string& document) {
  installLanguage = language;
  installDir = folder;
  setPayloadApplicabilityForLang(language);

  const SetupManifest& manifest = deploymentSession.setupManifest;
  for (Payload* payload : mainList()) payload->setDefaultCheckedStatus(language, manifest);
  SelectionPass pass{language, manifest};
  for (Payload* payload : mainList()) {
    if (isIndependent(*payload)) payload->updateDynamic(pass);
  }
  return generateDeploymentFile(document);
}

void XJInstallerMedia::setPayloadApplicabilityForLang(const std::string& language) {
  PANEL_LOG(Detail, kComponent,
            "*****************Finding the payload applicability for language "
            "%s**********************",
            language.c_str());
  for (Payload* payload : mainList()) setApplicability(*payload, language);

  PANEL_LOG(
      Detail, kComponent,
      "*****************Setting the current applicability with dependencies consideration for "
      "all payloads*****************");
  for (Payload* payload : mainList()) {
    payload->isDisabled = !payload->isApplicable;
    if (payload->isDisabled || payload->isAvailableWithDependencies(language)) continue;
    payload->isDisabled = true;
    payload->setErrorState(true, false, Payload::DEPENDENCY_NOT_APPLICABLE);
    PANEL_LOG(Warning, kComponent,
              "Payload %s is not applicable with its dependencies. So it would be disabled",
              payload->name.c_str());
  }
  PANEL_LOG(Detail, kComponent,
            "*****************Marking of current session applicability done*****************");
}

bool XJInstallerMedia::generateDeploymentFile(std::string& document) const {
  DeploymentDocument deployment;
  if (!installDir.empty()) deployment.addProperty("INSTALLDIR", installDir);
  deployment.addProperty("installLanguage", installLanguage);
  deployment.addProperty("installSourcePath", deploymentSession.mediaFolder);
  for (const Payload* payload : mainList()) {
    if (const char* action = actionFor(*payload)) {
      deployment.addPayload(payload->payloadId, action);
    }
  }
  return deployment.getXMLString(document);
}

void XJInstallerMedia::createDEArgsXML() {
  for (const Payload* payload : mainList()) {
    if (payload->role != PayloadRole::THIRD_PARTY_PRODUCT || !payload->isChecked) continue;
    for (const auto& [name, value] : payload->engineInstallArgs) {
      deploymentArguments.addArgument(name, value);
    }
  }
}

bool XJInstallerMedia::getLaunchablePayload(LaunchablePayloadInfo& info) const {
  const Payload* launchable = driverPayload;
  if (launchable == nullptr || launchable->appLaunchPath.empty()) {
    const auto found = std::ranges::find_if(mainList(), [](const Payload* payload) {
      const bool isProduct = payload->role == PayloadRole::PRODUCT ||
                             payload->role == PayloadRole::THIRD_PARTY_PRODUCT;
      return isProduct && !payload->appLaunchPath.empty();
    });
    if (found == mainList().end()) return false;
    launchable = *found;
  }
  info = {launchable->appLaunchPath, launchable->is64Bit, launchable->payloadId};
  return true;
}

}  // namespace velto::ProductsPanel
