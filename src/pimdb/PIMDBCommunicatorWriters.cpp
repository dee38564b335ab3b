#include "pimdb/PIMDBCommunicator.h"

namespace PIMWrapper {

PIMDBWrapperStatus PIMDBCommunicator::write(const QueryMap& row, const char* table) {
  return statusOf(sqliteWrapper.insertOrReplaceRecordWithMapIntoTable(row, table));
}

// Deletes the rows from one table after the other. Stops at the first failure.
PIMDBWrapperStatus PIMDBCommunicator::remove(const QueryMap& conditions,
                                             std::initializer_list<const char*> tables) {
  for (const char* table : tables) {
    if (!sqliteWrapper.deleteRecordWithMapFromDb(conditions, table)) return statusOf(false);
  }
  return PIMDB_SUCCESS;
}

PIMDBWrapperStatus PIMDBCommunicator::addProduct(const char* sapCode, const char* productVersion,
                                                 ZVProcessorFamily processorFamily,
                                                 ZVInstallStatus installStatus) {
  if (!isProduct(sapCode, productVersion, processorFamily) ||
      !isValidInstallStatus(installStatus)) {
    return PIMDB_INVALID_ARGUMENT;
  }
  QueryMap row{{"Status", toInstallStatusString(installStatus)}};
  insertIntoQueryMap(row, sapCode, productVersion, processorFamily);
  return write(row, "product_installation_info");
}

PIMDBWrapperStatus PIMDBCommunicator::writeMetaInfo(QueryMap row, const char* table,
                                                    const char* value, bool join) {
  row.emplace("Value", value);
  if (!join) return write(row, table);
  return statusOf(sqliteWrapper.insertOrJoinRecordWithMapIntoTable(row, "Value", table));
}

PIMDBWrapperStatus PIMDBCommunicator::addProductMetaInfo(const char* sapCode,
                                                         const char* productVersion,
                                                         ZVProcessorFamily processorFamily,
                                                         const char* key, const char* value,
                                                         bool join) {
  if (!isProduct(sapCode, productVersion, processorFamily) || isAnyMissing({value})) {
    return PIMDB_INVALID_ARGUMENT;
  }
  QueryMap row;
  insertIntoQueryMap(row, sapCode, productVersion, processorFamily, nullptr, nullptr, key);
  return writeMetaInfo(std::move(row), "product_installation_meta_info", value, join);
}

PIMDBWrapperStatus PIMDBCommunicator::addProductMetaInfo(const char* sapCode,
                                                         const char* productVersion,
                                                         ZVProcessorFamily processorFamily,
                                                         ProductMetaInfoKey key, const char* value,
                                                         bool join) {
  return addProductMetaInfo(sapCode, productVersion, processorFamily,
                            getStringFromProductMetaInfoKey(key), value, join);
}

PIMDBWrapperStatus PIMDBCommunicator::addPackageInfo(
    const char* sapCode, const char* productVersion, ZVProcessorFamily processorFamily,
    const char* packageName, const char* packageVersion, bool addReference) {
  if (!isProduct(sapCode, productVersion, processorFamily) ||
      isAnyMissing({packageName, packageVersion})) {
    return PIMDB_INVALID_ARGUMENT;
  }
  QueryMap row;
  insertIntoQueryMap(row, sapCode, productVersion, processorFamily, packageName, packageVersion);
  const PIMDBWrapperStatus status = write(row, "package_installation_info");
  if (status != PIMDB_SUCCESS || !addReference) return status;
  row.emplace("Type", "");
  return write(row, "Package_reference_info");
}

PIMDBWrapperStatus PIMDBCommunicator::addPackageMetaInfo(
    const char* sapCode, const char* productVersion, ZVProcessorFamily processorFamily,
    const char* packageName, const char* packageVersion, const char* key, const char* value,
    bool join) {
  if (!isProduct(sapCode, productVersion, processorFamily) ||
      isAnyMissing({packageName, packageVersion, key, value})) {
    return PIMDB_INVALID_ARGUMENT;
  }
  QueryMap row;
  insertIntoQueryMap(row, sapCode, productVersion, processorFamily, packageName, packageVersion,
                     key);
  return writeMetaInfo(std::move(row), "package_installation_meta_info", value, join);
}

PIMDBWrapperStatus PIMDBCommunicator::addPackageMetaInfo(
    const char* sapCode, const char* productVersion, ZVProcessorFamily processorFamily,
    const char* packageName, const char* packageVersion, PackageMetaInfoKey key, const char* value,
    bool join) {
  return addPackageMetaInfo(sapCode, productVersion, processorFamily, packageName, packageVersion,
                            getStringFromPackageMetaInfoKey(key), value, join);
}

PIMDBWrapperStatus PIMDBCommunicator::addDependentProduct(
    const char* sapCode, const char* productVersion, ZVProcessorFamily processorFamily,
    const char* referencedSapCode, const char* referencedProductVersion,
    ZVProcessorFamily referencedProcessorFamily) {
  if (!isProduct(sapCode, productVersion, processorFamily) ||
      !isProduct(referencedSapCode, referencedProductVersion, referencedProcessorFamily)) {
    return PIMDB_INVALID_ARGUMENT;
  }
  QueryMap row{{"Type", ""}};
  insertIntoQueryMap(row, referencedSapCode, referencedProductVersion, referencedProcessorFamily,
                     nullptr, nullptr, nullptr, sapCode, productVersion, processorFamily);
  return write(row, "product_reference_info");
}

PIMDBWrapperStatus PIMDBCommunicator::beginTransction(const char* name) {
  if (name == nullptr) return PIMDB_INVALID_ARGUMENT;
  const PIMDBWrapperStatus status = statusOf(sqliteWrapper.beginTransction(name));
  if (status != PIMDB_SUCCESS && logger) {
    logger->logMessage("", "error in beginning transaction Install");
  }
  return status;
}

PIMDBWrapperStatus PIMDBCommunicator::endTransaction(const char* name) {
  if (name == nullptr) return PIMDB_INVALID_ARGUMENT;
  const PIMDBWrapperStatus status = statusOf(sqliteWrapper.endTransaction(name));
  if (status != PIMDB_SUCCESS && logger) {
    logger->logMessage("", "error in committing transaction Install");
  }
  return status;
}

PIMDBWrapperStatus PIMDBCommunicator::deleteProductInfo(const char* sapCode,
                                                        const char* productVersion,
                                                        ZVProcessorFamily processorFamily) {
  if (!isProduct(sapCode, productVersion, processorFamily)) return PIMDB_INVALID_ARGUMENT;
  QueryMap product, referencing;
  insertIntoQueryMap(product, sapCode, productVersion, processorFamily);
  insertIntoQueryMap(referencing, nullptr, nullptr, ZV_PROCESSOR_NONE, nullptr, nullptr, nullptr,
                     sapCode, productVersion, processorFamily);
  const PIMDBWrapperStatus status =
      remove(product, {"product_installation_info", "product_installation_meta_info"});
  return status == PIMDB_SUCCESS ? remove(referencing, {"product_reference_info"}) : status;
}

PIMDBWrapperStatus PIMDBCommunicator::deletePackageInfo(const char* sapCode,
                                                        const char* productVersion,
                                                        ZVProcessorFamily processorFamily,
                                                        const char* packageName,
                                                        const char* packageVersion) {
  if (!isProduct(sapCode, productVersion, processorFamily) ||
      isAnyMissing({packageName, packageVersion})) {
    return PIMDB_INVALID_ARGUMENT;
  }
  QueryMap package;
  insertIntoQueryMap(package, sapCode, productVersion, processorFamily, packageName,
                     packageVersion);
  return remove(package, {"package_installation_info", "package_installation_meta_info",
                          "Package_reference_info"});
}

PIMDBWrapperStatus PIMDBCommunicator::deleteDependentProduct(
    const char* sapCode, const char* productVersion, ZVProcessorFamily processorFamily,
    const char* referencedSapCode, const char* referencedProductVersion,
    ZVProcessorFamily referencedProcessorFamily) {
  if (!isProduct(sapCode, productVersion, processorFamily) ||
      !isProduct(referencedSapCode, referencedProductVersion, referencedProcessorFamily)) {
    return PIMDB_INVALID_ARGUMENT;
  }
  QueryMap reference;
  insertIntoQueryMap(reference, referencedSapCode, referencedProductVersion,
                     referencedProcessorFamily, nullptr, nullptr, nullptr, sapCode, productVersion,
                     processorFamily);
  return remove(reference, {"product_reference_info"});
}

PIMDBWrapperStatus PIMDBCommunicator::deleteTopLevelProduct(const char* sapCode,
                                                            const char* productVersion,
                                                            ZVProcessorFamily processorFamily) {
  if (!isProduct(sapCode, productVersion, processorFamily)) return PIMDB_INVALID_ARGUMENT;
  std::set<Product> inProgress;
  return removeWithDependencies({sapCode, productVersion, processorFamily}, inProgress);
}

// Tries every step, even after others have failed: the product is removed when its own row is.
// Products may refer to each other in a circle, so one whose removal is in progress is left alone.
PIMDBWrapperStatus PIMDBCommunicator::removeWithDependencies(const Product& product,
                                                             std::set<Product>& inProgress) {
  if (!inProgress.insert(product).second) return PIMDB_SUCCESS;
  const char* code = std::get<0>(product).c_str();
  const char* version = std::get<1>(product).c_str();
  const ZVProcessorFamily family = std::get<2>(product);

  const ResultSet dependencies = selectDependencies(code, version, family).second;
  std::vector<std::string> record;
  for (int row = 0; dependencies.getRecordAtIndex(row, record); ++row) {
    const char* dependency = record[0].c_str();
    const char* listedVersion = record[1].c_str();
    const ZVProcessorFamily dependencyFamily = toProcessorFamilyEnum(record[2]);
    const ResultSet references =
        selectReferences(dependency, listedVersion, dependencyFamily).second;
    if (references.getNumberOfRows() != 1) continue;

    std::string latestVersion;
    getProductMetaInfo(dependency, listedVersion, dependencyFamily,
                       ProductMetaInfoKey::LatestInstalledVersion, latestVersion);
    if (latestVersion.empty()) latestVersion = listedVersion;
    removeWithDependencies({dependency, latestVersion, dependencyFamily}, inProgress);
    deleteDependentProduct(code, version, family, dependency, listedVersion, dependencyFamily);
  }

  const ResultSet packages = selectPackages(code, version, family).second;
  for (int row = 0; packages.getRecordAtIndex(row, record); ++row) {
    deletePackageInfo(code, version, family, record[0].c_str(), record[1].c_str());
  }

  std::string baseVersion;
  getProductMetaInfo(code, version, family, ProductMetaInfoKey::BaseVersion, baseVersion);
  if (!baseVersion.empty()) deleteProductInfo(code, baseVersion.c_str(), family);

  QueryMap own;
  insertIntoQueryMap(own, code, version, family);
  const PIMDBWrapperStatus status = remove(own, {"product_installation_info"});
  if (status == PIMDB_SUCCESS) deleteProductInfo(code, version, family);
  inProgress.erase(product);
  return status;
}

}  // namespace PIMWrapper
