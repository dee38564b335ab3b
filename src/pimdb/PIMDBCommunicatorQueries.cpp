#include "pimdb/PIMDBCommunicator.h"
#include "yelmutils/StringUtils.h"

namespace PIMWrapper {
namespace {

std::pair<PIMDBWrapperStatus, std::string> answerOf(const std::string* kept) {
  if (kept == nullptr) return {PIMDB_NOT_FOUND, ""};
  return {PIMDB_SUCCESS, *kept};
}

}  // namespace

PIMDBCommunicator::TextAnswer PIMDBCommunicator::selectText(const Query& query,
                                                            const Product& product,
                                                            const char* key) {
  const auto& [sapCode, version, family] = product;
  QueryMap map;
  insertIntoQueryMap(map, sapCode.c_str(), version.c_str(), family, nullptr, nullptr, key);
  const auto [status, rows] = select(query, map, sapCode.c_str(), version.c_str());
  return {status, valueAt(rows, 0, 0)};
}

std::pair<PIMDBWrapperStatus, std::vector<std::string>> PIMDBCommunicator::selectVersions(
    const char* sapCode, ZVProcessorFamily family) {
  std::vector<std::string> versions;
  if (keptProducts) {
    versions = keptProducts->versions(sapCode, family);
    return {versions.empty() ? PIMDB_NOT_FOUND : PIMDB_SUCCESS, versions};
  }
  static constexpr Query kQuery = {
      {"ProductVersion"},
      "product_installation_info",
      "Error in getting installed product versions for sapcode='%s'. Error Code: %d"};
  QueryMap map;
  insertIntoQueryMap(map, sapCode, nullptr, family);
  const auto [status, rows] = select(kQuery, map, sapCode);
  rows.getColumnValues("ProductVersion", versions);
  return {status, versions};
}

PIMDBWrapperStatus PIMDBCommunicator::getProductInstallStatus(const char* sapCode,
                                                              const char* productVersion,
                                                              ZVProcessorFamily processorFamily,
                                                              ZVInstallStatus* status) {
  if (!isProduct(sapCode, productVersion, processorFamily)) return PIMDB_INVALID_ARGUMENT;
  static constexpr Query kQuery = {
      {"Status"},
      "product_installation_info",
      "Error in getting product install status for sapCode='%s' and version='%s'. Error Code: %d"};
  const Product product{sapCode, productVersion, processorFamily};
  const auto [result, text] =
      keptProducts ? answerOf(keptProducts->status(product)) : selectText(kQuery, product);
  if (status != nullptr && (result == PIMDB_SUCCESS || result == PIMDB_NOT_FOUND)) {
    *status = getInstallStatusFromString(text.c_str());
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
  const Product product{sapCode, productVersion, processorFamily};
  const auto [status, text] = keptProducts && key ? answerOf(keptProducts->metaInfo(product, key))
                                                  : selectText(kQuery, product, key);
  if (status == PIMDB_SUCCESS) value = text;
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
  const auto [status, stored] = selectVersions(sapCode, processorFamily);
  std::vector<std::string> found;
  for (const std::string& version : stored) {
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
