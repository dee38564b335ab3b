#include "stores/XJInstallerMedia.h"

#include <cstdio>

#include "yelmutils/Log.h"

namespace velto::ProductsPanel {
namespace {

constexpr char kComponent[] = "XJInstallerMedia";

// For a medium that names no language at all.
constexpr const char* kAllLanguages[] = {
    "en_US", "en_GB", "en_AE", "en_IL", "fr_CA", "fr_FR", "fr_MA", "es_ES", "es_LA", "es_NA",
    "es_MX", "de_DE", "it_IT", "pt_BR", "nl_NL", "sv_SE", "da_DK", "fi_FI", "nb_NO", "ja_JP",
    "ko_KR", "zh_CN", "zh_TW", "cs_CZ", "pl_PL", "ru_RU", "tr_TR", "hu_HU", "uk_UA", "ro_RO",
    "el_GR", "bg_BG", "hr_HR", "sk_SK", "sl_SI", "et_EE", "lv_LV", "lt_LT"};

PayloadRole roleOf(const Payload& payload) {
  switch (payload.kind) {
    case Payload::LANG_PACK:
      return PayloadRole::LANGUAGE_PACK;
    case Payload::PATCH:
      return PayloadRole::PATCH;
    case Payload::PROTECTED:
      return PayloadRole::PROTECTED;
    case Payload::NORMAL:
      break;
  }
  if (!payload.isTopLevel()) return PayloadRole::SHARED_COMPONENT;
  return payload.isThirdPartyComponent ? PayloadRole::THIRD_PARTY_PRODUCT : PayloadRole::PRODUCT;
}

}  // namespace

XJInstallerMedia::XJInstallerMedia(const std::string& mediaFolder,
                                   const XJInstallerMediaPreferences* preferences,
                                   const SystemInformation* systemInfo)
    : mediaDb(mediaFolder + "/payloads/Media_db.db"),
      preferences(preferences),
      systemInfo(systemInfo),
      deploymentSession{mediaFolder, {}, {}} {}

XJInstallerMedia::MediaErrorCode XJInstallerMedia::fetchMediaInfo() {
  if (preferences->uninstallMode) return UNINSTALL_MODE;
  if (!readSetupManifest()) return SETUP_MANIFEST_NOT_READ;
  if (!mediaDb.open()) return DATABASE_NOT_OPENED;
  if (!mediaDb.getMediaSignature(deploymentSession.mediaSignature)) return NO_MEDIA_SIGNATURE;
  if (const MediaErrorCode error = readPayloads()) return error;
  if (!obtainDriverPayload()) return NO_DRIVER_PAYLOAD;

  for (Payload* payload : mainList()) {
    if (!mapDependencyOfPayload(*payload)) return DEPENDENCY_NOT_MAPPED;
  }
  // The list grows inside the loop, by what its payloads need.
  const Payload::List& exceptions = storage.getListOfType(PayloadStorage::X64_EXCEPTIONS);
  for (std::size_t i = 0; i < exceptions.size(); ++i) {
    removeNonRequired32BitDependency(*exceptions[i]);
  }

  markPPandSTI();
  if (!checkDriverStatus()) return DRIVER_REFUSED;
  setLanguageList();
  fetchTopLevelConflictingIds();
  return SUCCESS;
}

bool XJInstallerMedia::readSetupManifest() {
  return deploymentSession.setupManifest.init(
      SetupManifest::pathOnMedium(deploymentSession.mediaFolder));
}

XJInstallerMedia::MediaErrorCode XJInstallerMedia::readPayloads() {
  std::vector<PayloadsTableData> rows;
  if (!mediaDb.getPayloadListForMediaSignature(deploymentSession.mediaSignature, rows)) {
    return PAYLOAD_LIST_NOT_READ;
  }
  int index = 0;
  for (const PayloadsTableData& row : rows) {
    std::printf("Fetching Payload %d\n", index++);
    auto payload = std::make_unique<Payload>(row);
    if (!mediaDb.getPayloadDependencyData(row.payloadId, preferences->includeConflicts,
                                          payload->dependencies)) {
      return DEPENDENCIES_NOT_READ;
    }
    std::string info;
    if (!mediaDb.getPayloadProxy(row.payloadId, info) || !payload->addProxyInfo(info)) {
      return NO_PAYLOAD_INFO;
    }
    const bool isHeldBack = payload->is64Bit && !systemInfo->is64Bit;
    storage.addPayload(std::move(payload),
                       isHeldBack ? PayloadStorage::X64_EXCEPTIONS : PayloadStorage::MAIN);
  }
  return SUCCESS;
}

bool XJInstallerMedia::obtainDriverPayload() {
  driverPayload =
      storage.getPayloadByVeltoCode(deploymentSession.mediaSignature, PayloadStorage::MAIN);
  if (driverPayload) driverPayload->isDriver = true;
  return driverPayload != nullptr;
}

void XJInstallerMedia::markPPandSTI() {
  PANEL_LOG(Info, kComponent, "Doing marking of PP and STIs");
  for (Payload* payload : mainList()) payload->role = roleOf(*payload);
}

bool XJInstallerMedia::checkDriverStatus() const {
  PANEL_LOG(Info, kComponent, "Performing special checks for the Driver payload");
  if (driverPayload->hasConflictInstalled) {
    PANEL_LOG(InvalidInput, kComponent,
              "The driver payload has a conflicting payload installed. Remove the previous version "
              "and then install again");
    return false;
  }
  if (driverPayload->systemRequirement.isHardStop) {
    PANEL_LOG(InvalidInput, kComponent,
              "The driver payload's system requirements are not met. It is a hard stop.");
    return false;
  }
  return true;
}

void XJInstallerMedia::setLanguageList() {
  PANEL_LOG(Info, kComponent, "Setting up the language list");
  languageList = deploymentSession.setupManifest.languages;
  if (languageList.empty()) {
    PANEL_LOG(Warning, kComponent,
              "No language found in Setup manifest. Setting language list from payload languages");
    for (const Payload* payload : mainList()) {
      if (payload->role != PayloadRole::PRODUCT) continue;
      languageList.insert(payload->languages.begin(), payload->languages.end());
      for (const Payload* pack : payload->languagePacks) {
        languageList.insert(pack->languages.begin(), pack->languages.end());
      }
    }
  }
  if (languageList.empty()) {
    PANEL_LOG(Warning, kComponent,
              "No language list found from payloads. Adding the static total overall list");
    languageList.insert(std::begin(kAllLanguages), std::end(kAllLanguages));
  }
}

void XJInstallerMedia::fetchTopLevelConflictingIds() {
  for (const Payload* payload : mainList()) {
    if (!payload->isDriver && payload->role != PayloadRole::PRODUCT) continue;
    for (const DependencyTableData& row : payload->dependencies) {
      if (row.type == "conflict") conflictingIds.push_back(row.payloadIdB);
    }
  }
}

}  // namespace velto::ProductsPanel
