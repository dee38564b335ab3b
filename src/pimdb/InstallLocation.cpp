#include "pimdb/InstallLocation.h"

#include "platform/AliasRecord.h"
#include "yelmutils/FileUtils.h"
#include "yelmutils/StringUtils.h"

namespace PIMWrapper {
namespace {

constexpr char kInstallDir[] = "InstallDir";
constexpr char kInstallDirAlias[] = "installDirAliasData";
constexpr char kLaunchPathAlias[] = "launchPathAliasData";

}  // namespace

InstallLocation::InstallLocation(PIMDBCommunicator& store, const char* sapCode,
                                 const char* productVersion, ZVProcessorFamily processorFamily)
    : store(store),
      sapCode(sapCode),
      productVersion(productVersion),
      processorFamily(processorFamily) {}

PIMDBWrapperStatus InstallLocation::getInstallDir(std::optional<std::string>& path) {
  std::string installDir;
  PIMDBWrapperStatus status = resolveAliasData(kInstallDirAlias, installDir);
  if (status == PIMDB_SUCCESS) {
    std::string launchPath;
    resolveAliasData(kLaunchPathAlias, launchPath);
    if (platform::isInTrash(installDir) || platform::isInTrash(launchPath)) return PIMDB_NOT_FOUND;
  } else if (status == PIMDB_NOT_FOUND) {
    status =
        store.getProductMetaInfo(sapCode, productVersion, processorFamily, kInstallDir, installDir);
    if (status == PIMDB_SUCCESS && !YELMUtils::FileUtils::PathExists(installDir)) {
      status = PIMDB_NOT_FOUND;
    }
  }
  path = installDir;
  return status;
}

PIMDBWrapperStatus InstallLocation::getLaunchPath(std::optional<std::string>& path) {
  std::string launchPath;
  PIMDBWrapperStatus status = resolveAliasData(kLaunchPathAlias, launchPath);
  if (platform::isInTrash(launchPath)) return PIMDB_NOT_FOUND;
  if (status == PIMDB_NOT_FOUND) {
    status = store.getProductMetaInfo(sapCode, productVersion, processorFamily,
                                      ProductMetaInfoKey::AppLaunch, launchPath);
  }
  path = launchPath;
  return status;
}

PIMDBWrapperStatus InstallLocation::set(const char* installDir, const char* launchPath) {
  if (installDir == nullptr) return PIMDB_INVALID_ARGUMENT;
  PIMDBWrapperStatus status = makeAliasData(kInstallDirAlias, installDir);
  if (status == PIMDB_SUCCESS) {
    status = store.addProductMetaInfo(sapCode, productVersion, processorFamily, kInstallDir,
                                      installDir, false);
  }
  if (status == PIMDB_SUCCESS && launchPath != nullptr) {
    status = makeAliasData(kLaunchPathAlias, launchPath);
  }
  return status;
}

PIMDBWrapperStatus InstallLocation::resolveAliasData(const char* key, std::string& path) {
  std::string aliasData, record;
  const PIMDBWrapperStatus status =
      store.getProductMetaInfo(sapCode, productVersion, processorFamily, key, aliasData);
  if (status != PIMDB_SUCCESS) return status;
  if (!aliasData.empty()) StringUtils::DecodeBase64Data(aliasData.c_str(), -1, record);
  path = platform::resolveAliasRecord(record);
  return path.empty() ? PIMDB_NOT_FOUND : PIMDB_SUCCESS;
}

PIMDBWrapperStatus InstallLocation::makeAliasData(const char* key, const char* path) {
  std::string aliasData;
  const std::string record = platform::makeAliasRecord(path);
  if (!record.empty()) {
    StringUtils::EncodeDataInBase64(record.data(), static_cast<int>(record.size()), aliasData);
  }
  return store.addProductMetaInfo(sapCode, productVersion, processorFamily, key, aliasData.c_str(),
                                  false);
}

}  // namespace PIMWrapper
