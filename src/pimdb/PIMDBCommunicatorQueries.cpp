#include "pimdb/PIMDBCommunicator.h"
#include "yelmutils/StringUtils.h"

namespace PIMWrapper {

PIMDBWrapperStatus PIMDBCommunicator::getProductInstallStatus(const char* sapCode,
                                                              const char* productVersion,
                                                              ZVProcessorFamily processorFamily,
                                                              ZVInstallStatus* status) {
  if (!isProduct(sapCode, productVersion, processorFamily)) return PIMDB_INVALID_ARGUMENT;
  static constexpr Query kQuery = {
      {"Status"},
      "product_installation_info",
      "Error in getting product install status for sapCode='%s' and version='%s'. Error Code: %d"};
  QueryMap map;
  insertIntoQueryMap(map, sapCode, productVersion, processorFamily);
  const auto [result, rows] = select(kQuery, map, sapCode, productVersion);
  if (status != nullptr && (result == PIMDB_SUCCESS || result == PIMDB_NOT_FOUND)) {
    *status = getInstallStatusFromString(valueAt(rows, 0, 0).c_str());
  }
  return result;
}

PIMDBWrapperStatus PIMDBCommunicator::getPackageInstallStatus(
    const char* sapCode, const char* productVersion, ZVProcessorFamily processorFamily,
    const char* packageName, const char* packageVersion, ZVInstallStatus* status) {
  if (!isProduct(sapCode, productVersion, processorFamily) ||
      isAnyMissing({packageName, packageVersion, status})) {
    return PIMDB_INVALID_ARGUMENT;
  }
  static constexpr Query kQuery = {
      {"count(*)"},
      "package_installation_info",
      "Error in getting product install status for "
      "sapCode='%s',version='%s',packageName='%s',packageVersion='%s'. Error Code: %d"};
  QueryMap map;
  insertIntoQueryMap(map, sapCode, productVersion, processorFamily, packageName, packageVersion);
  const auto [result, rows] =
      select(kQuery, map, sapCode, productVersion, packageName, packageVersion);
  if (result == PIMDB_SUCCESS) {
    *status = static_cast<ZVInstallStatus>(valueAt(rows, 0, 0) == "0" ? 0 : ZV_STATUS_INSTALLED);
  }
  return result;
}

PIMDBWrapperStatus PIMDBCommunicator::getProductMetaInfo(const char* sapCode,
                                                         const char* productVersion,
                                                         ZVProcessorFamily processorFamily,
                                                         const char* key, std::string& value) {
  if (!isProduct(sapCode, productVersion, processorFamily)) return PIMDB_INVALID_ARGUMENT;
  static constexpr Query kQuery = {
      {"Value"},
      "product_installation_meta_info",
      "Error in getting product install status for sapCode='%s' and version='%s'. Error Code: %d"};
  QueryMap map;
  insertIntoQueryMap(map, sapCode, productVersion, processorFamily, nullptr, nullptr, key);
  const auto [status, rows] = select(kQuery, map, sapCode, productVersion);
  rows.getValueAtRowAndColumn(0, 0, value);
  return status;
}

PIMDBWrapperStatus PIMDBCommunicator::getProductMetaInfo(const char* sapCode,
                                                         const char* productVersion,
                                                         ZVProcessorFamily processorFamily,
                                                         ProductMetaInfoKey key,
                                                         std::string& value) {
  return getProductMetaInfo(sapCode, productVersion, processorFamily,
                            getStringFromProductMetaInfoKey(key), value);
}

PIMDBWrapperStatus PIMDBCommunicator::getPackageMetaInfo(
    const char* sapCode, const char* productVersion, ZVProcessorFamily processorFamily,
    const char* packageName, const char* packageVersion, const char* key, std::string& value) {
  if (!isProduct(sapCode, productVersion, processorFamily)) return PIMDB_INVALID_ARGUMENT;
  static constexpr Query kQuery = {
      {"Value"},
      "package_installation_meta_info",
      "Error in getting product install status for sapCode='%s' and version='%s'. Error Code: %d"};
  QueryMap map;
  insertIntoQueryMap(map, sapCode, productVersion, processorFamily, packageName, packageVersion,
                     key);
  const auto [status, rows] = select(kQuery, map, sapCode, productVersion);
  rows.getValueAtRowAndColumn(0, 0, value);
  return status;
}

PIMDBWrapperStatus PIMDBCommunicator::getPackageMetaInfo(
    const char* sapCode, const char* productVersion, ZVProcessorFamily processorFamily,
    const char* packageName, const char* packageVersion, PackageMetaInfoKey key,
    std::string& value) {
  return getPackageMetaInfo(sapCode, productVersion, processorFamily, packageName, packageVersion,
                            getStringFromPackageMetaInfoKey(key), value);
}

PIMDBWrapperStatus PIMDBCommunicator::getProductInstalledVersions(const char* sapCode,
                                                                  ZVProcessorFamily processorFamily,
                                                                  const char* language,
                                                                  std::string& versions) {
  if (isAnyMissing({sapCode}) || !isValidProcessorFamily(processorFamily)) {
    return PIMDB_INVALID_ARGUMENT;
  }
  static constexpr Query kQuery = {
      {"ProductVersion"},
      "product_installation_info",
      "Error in getting installed product versions for sapcode='%s'. Error Code: %d"};
  QueryMap map;
  insertIntoQueryMap(map, sapCode, nullptr, processorFamily);
  const auto [status, rows] = select(kQuery, map, sapCode);
  std::vector<std::string> found;
  for (int row = 0; row < rows.getNumberOfRows(); ++row) {
    const std::string version = valueAt(rows, row, 0);
    if (language != nullptr) {
      std::string languages;
      getProductMetaInfo(sapCode, version.c_str(), processorFamily, ProductMetaInfoKey::InstallLang,
                         languages);
      if (languages.find(language) == std::string::npos) continue;
    }
    found.push_back(version);
  }
  versions += StringUtils::CombineStrings(found, ",");
  return status;
}

}  // namespace PIMWrapper
