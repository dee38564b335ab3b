#include "pimdb/PIMDBCommunicator.h"

namespace PIMWrapper {

// Makes the records that are handed out. Each row has a product and the text that belongs to it in
// this list.
ZVProdRefStruct* PIMDBCommunicator::makeRecords(const ResultSet& rows, std::int32_t** count) {
  *count = memoryPool.allocate<std::int32_t>();
  **count = rows.getNumberOfRows();
  ZVProdRefStruct* records = memoryPool.allocate<ZVProdRefStruct>(**count);
  for (int row = 0; row < **count; ++row) {
    records[row] = {memoryPool.copy(valueAt(rows, row, 0)), memoryPool.copy(valueAt(rows, row, 1)),
                    toProcessorFamilyEnum(valueAt(rows, row, 2)),
                    memoryPool.copy(valueAt(rows, row, 3))};
  }
  return records;
}

PIMDBWrapperStatus PIMDBCommunicator::handOut(const Selection& products, ZVProdRefStruct*** list,
                                              std::int32_t** count) {
  const auto& [status, rows] = products;
  if (status != PIMDB_SUCCESS) return status;
  ZVProdRefStruct* records = makeRecords(rows, count);
  *list = memoryPool.allocate<ZVProdRefStruct*>(**count);
  for (int row = 0; row < **count; ++row) (*list)[row] = &records[row];
  return status;
}

PIMDBWrapperStatus PIMDBCommunicator::getAllProductsList(ZVProdRefStruct*** list,
                                                         std::int32_t** count) {
  if (isAnyMissing({list, count})) return PIMDB_INVALID_ARGUMENT;
  static constexpr Query kQuery = {{"SAPCode", "ProductVersion", "ProcessorFamily", "Status"},
                                   "product_installation_info",
                                   "Error in getting installed product list. Error Code: %d"};
  return handOut(select(kQuery, {}), list, count);
}

PIMDBWrapperStatus PIMDBCommunicator::getAllTopLevelProductsList(ZVProdRefStruct*** list,
                                                                 std::int32_t** count) {
  if (isAnyMissing({list, count})) return PIMDB_INVALID_ARGUMENT;
  static constexpr Query kQuery = {{"SAPCode", "ProductVersion", "ProcessorFamily", "Status"},
                                   "product_installation_info",
                                   "Error in getting installed product list. Error Code: ?%d"};
  const auto [status, products] = select(kQuery, {});
  if (status != PIMDB_SUCCESS) return status;

  PIMDBWrapperStatus failure = PIMDB_SUCCESS;
  ResultSet topLevel({kQuery.columns.begin(), kQuery.columns.end()});
  std::vector<std::string> product;
  for (int row = 0; products.getRecordAtIndex(row, product); ++row) {
    const PIMDBWrapperStatus references =
        selectReferences(product[0].c_str(), product[1].c_str(), toProcessorFamilyEnum(product[2]))
            .first;
    if (references == PIMDB_NOT_FOUND) topLevel.addRecord(product);
    keepFailure(failure, references);
  }
  if (failure != PIMDB_SUCCESS) return failure;
  const bool isFound = topLevel.getNumberOfRows() > 0;
  return handOut({isFound ? PIMDB_SUCCESS : PIMDB_NOT_FOUND, topLevel}, list, count);
}

PIMDBCommunicator::Selection PIMDBCommunicator::selectDependencies(
    const char* sapCode, const char* productVersion, ZVProcessorFamily processorFamily) {
  if (!isProduct(sapCode, productVersion, processorFamily)) {
    return {PIMDB_INVALID_ARGUMENT, ResultSet({})};
  }
  static constexpr Query kQuery = {
      {"SAPCode", "ProductVersion", "ProcessorFamily", "Type"},
      "product_reference_info",
      "Error in getting product dependent product list for product='%s' and version='%s'. "
      "Error Code: %d"};
  QueryMap map;
  insertIntoQueryMap(map, nullptr, nullptr, ZV_PROCESSOR_NONE, nullptr, nullptr, nullptr, sapCode,
                     productVersion, processorFamily);
  return select(kQuery, map, sapCode, productVersion);
}

PIMDBWrapperStatus PIMDBCommunicator::getProductDependentProductList(
    const char* sapCode, const char* productVersion, ZVProcessorFamily processorFamily,
    ZVProdRefStruct*** list, std::int32_t** count) {
  if (isAnyMissing({list, count})) return PIMDB_INVALID_ARGUMENT;
  return handOut(selectDependencies(sapCode, productVersion, processorFamily), list, count);
}

PIMDBCommunicator::Selection PIMDBCommunicator::selectReferences(
    const char* sapCode, const char* productVersion, ZVProcessorFamily processorFamily) {
  if (!isProduct(sapCode, productVersion, processorFamily)) {
    return {PIMDB_INVALID_ARGUMENT, ResultSet({})};
  }
  static constexpr Query kQuery = {
      {"ReferencingSAPCode", "ReferencingProductVersion", "ReferencingProcessorFamily", "Type"},
      "product_reference_info",
      "Error in getting product reference product list for product='%s' and version='%s'. "
      "Error Code: %d"};
  QueryMap map;
  insertIntoQueryMap(map, sapCode, productVersion, processorFamily);
  return select(kQuery, map, sapCode, productVersion);
}

PIMDBWrapperStatus PIMDBCommunicator::getProductReferenceProductList(
    const char* sapCode, const char* productVersion, ZVProcessorFamily processorFamily,
    ZVProdRefStruct*** list, std::int32_t** count) {
  if (isAnyMissing({list, count})) return PIMDB_INVALID_ARGUMENT;
  return handOut(selectReferences(sapCode, productVersion, processorFamily), list, count);
}

PIMDBWrapperStatus PIMDBCommunicator::getPackageDependentProductList(const char* packageName,
                                                                     const char* packageVersion,
                                                                     ZVProdRefStruct** list,
                                                                     std::int32_t** count) {
  if (isAnyMissing({packageName, packageVersion, list, count})) return PIMDB_INVALID_ARGUMENT;
  static constexpr Query kQuery = {
      {"SAPCode", "ProductVersion", "ProcessorFamily", "Type"},
      "Package_reference_info",
      "Error in getting package dependent product list for package='%s' and version='%s'. "
      "Error Code: %d"};
  QueryMap map;
  insertIntoQueryMap(map, nullptr, nullptr, ZV_PROCESSOR_NONE, packageName, packageVersion);
  const auto [status, rows] = select(kQuery, map, packageName, packageVersion);
  if (status == PIMDB_SUCCESS) *list = makeRecords(rows, count);
  return status;
}

PIMDBCommunicator::Selection PIMDBCommunicator::selectPackages(const char* sapCode,
                                                               const char* productVersion,
                                                               ZVProcessorFamily processorFamily) {
  static constexpr Query kQuery = {
      {"PackageName", "PackageVersion"},
      "package_installation_info",
      "Error in getting installed product list for sapCode='%s' and version='%s and processor "
      "family='%s''. Error Code: %d"};
  QueryMap map;
  insertIntoQueryMap(map, sapCode, productVersion, processorFamily);
  return select(kQuery, map, sapCode, productVersion,
                toProcessorFamilyString(processorFamily).c_str());
}

PIMDBWrapperStatus PIMDBCommunicator::getInstalledPackagesForProduct(
    const char* sapCode, const char* productVersion, ZVProcessorFamily processorFamily,
    ZVProdStruct** product) {
  if (isAnyMissing({sapCode, productVersion, product})) return PIMDB_INVALID_ARGUMENT;
  const auto [status, rows] = selectPackages(sapCode, productVersion, processorFamily);
  if (status != PIMDB_SUCCESS) return status;

  const int count = rows.getNumberOfRows();
  auto* packages = memoryPool.allocate<ZVPackageStruct>(count);
  auto** pointers = memoryPool.allocate<ZVPackageStruct*>(count);
  for (int row = 0; row < count; ++row) {
    packages[row] = {memoryPool.copy(valueAt(rows, row, 0)),
                     memoryPool.copy(valueAt(rows, row, 1))};
    pointers[row] = &packages[row];
  }
  *product = memoryPool.allocate<ZVProdStruct>();
  **product = {memoryPool.copy(sapCode), memoryPool.copy(productVersion), processorFamily, pointers,
               count};
  return status;
}

}  // namespace PIMWrapper
