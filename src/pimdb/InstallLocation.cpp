#include "pimdb/InstallLocation.h"

#include <string_view>

#include "platform/AliasRecord.h"
#include "yelmutils/FileUtils.h"
#include "yelmutils/StringUtils.h"

using YELMUtils::FileUtils;

namespace PIMWrapper {
namespace {

constexpr char kInstallDir[] = "InstallDir";
constexpr char kInstallDirAlias[] = "installDirAliasData";
constexpr char kLaunchPathAlias[] = "launchPathAliasData";
constexpr std::string_view kInstallDirToken = "[INSTALLDIR]";
constexpr std::string_view kBundleEnd = ".app/";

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
    isApplicationFound = resolveAliasData(kLaunchPathAlias, launchPath) == PIMDB_SUCCESS;
    if (platform::isInTrash(installDir) || platform::isInTrash(launchPath)) return PIMDB_NOT_FOUND;
  } else if (status == PIMDB_NOT_FOUND) {
    status =
        store.getProductMetaInfo(sapCode, productVersion, processorFamily, kInstallDir, installDir);
    if (status == PIMDB_SUCCESS && !FileUtils::PathExists(installDir)) {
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

PIMDBWrapperStatus InstallLocation::findApplication(const std::string& installDir) {
  if (isApplicationFound) return PIMDB_SUCCESS;
  std::optional<std::string> launchPath;
  PIMDBWrapperStatus status = getLaunchPath(launchPath);
  if (status == PIMDB_NOT_FOUND) {
    std::string aliasData;
    status = store.getProductMetaInfo(sapCode, productVersion, processorFamily, kLaunchPathAlias,
                                      aliasData);
    if (status == PIMDB_NOT_FOUND) return PIMDB_SUCCESS;
    return aliasData.empty() ? status : PIMDB_NOT_FOUND;
  }
  if (status != PIMDB_SUCCESS) return status;

  std::string path = *launchPath + '/';
  const std::size_t bundle = path.find(kBundleEnd);
  if (bundle == std::string::npos) return PIMDB_SUCCESS;
  path.erase(bundle + kBundleEnd.size());
  const std::size_t token = StringUtils::ToUpper(path).find(kInstallDirToken);
  if (token != std::string::npos) path.replace(token, kInstallDirToken.size(), installDir);
  FileUtils::ResolveToken(path, path, true);
  const bool isGone = path.starts_with('/') && !FileUtils::PathExists(path);
  return isGone ? PIMDB_NOT_FOUND : PIMDB_SUCCESS;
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
