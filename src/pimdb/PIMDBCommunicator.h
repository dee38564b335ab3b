#pragma once

#include <cstdint>
#include <initializer_list>
#include <optional>
#include <set>
#include <string>
#include <tuple>
#include <utility>
#include <vector>

#include "pimdb/MemoryManager.h"
#include "pimdb/PIMSqliteWrapper.h"
#include "pimdb/PimDbTypes.h"
#include "pimdb/ResultSet.h"
#include "pimdb/StoredProducts.h"
#include "yelmutils/Log.h"

namespace PIMWrapper {

// The record of what is installed on this machine: products by code, version and processor family,
// their packages, what else is known about both, and which product needs which other one.
// Installers write it; the panel only reads.
//
// Texts are UTF-8. A missing (null) or invalid argument gives PIMDB_INVALID_ARGUMENT before
// anything else is done, and a failed operation leaves its outputs alone. Records that are handed
// out belong to this object. One thread uses it at a time.
class PIMDBCommunicator {
 public:
  using QueryMap = PIMSqliteWrapper::KeyValueMap;

  PIMDBCommunicator() = default;
  virtual ~PIMDBCommunicator() = default;
  PIMDBCommunicator(const PIMDBCommunicator&) = delete;
  PIMDBCommunicator& operator=(const PIMDBCommunicator&) = delete;

  // --- Opening and conversions (PIMDBCommunicator.cpp) ---

  // Where the machine's database is, or would be. Empty when there is no place for it.
  static std::string databasePath();
  // Opens it. Does nothing when it is open.
  PIMDBWrapperStatus init(DBOpenMode mode);
  PIMDBWrapperStatus finalize();
  // Has the questions about single products answered from what is stored now, whatever is written
  // later. Nothing changes when that can't be read.
  void keepProducts();
  // The logger hears of the close too, so it has to outlive this object.
  void setLogger(YELMUtils::YELMLogger* newLogger);

  static bool isAnyMissing(std::initializer_list<const void*> required);
  // Whether these name one product version.
  static bool isProduct(const char* sapCode, const char* productVersion, ZVProcessorFamily family);
  static bool isValidInstallStatus(ZVInstallStatus status);
  static bool isValidProcessorFamily(ZVProcessorFamily family);
  static std::string toProcessorFamilyString(ZVProcessorFamily family);
  static ZVProcessorFamily toProcessorFamilyEnum(const std::string& text);
  static std::string toInstallStatusString(ZVInstallStatus status);
  static ZVInstallStatus getInstallStatusFromString(const char* text);
  // Empty for a value without a key.
  static const char* getStringFromProductMetaInfoKey(ProductMetaInfoKey key);
  static const char* getStringFromPackageMetaInfoKey(PackageMetaInfoKey key);
  static PIMDBWrapperStatus mapSqliteErrorToPIMDBWrapperStatus(int engineCode);

  // Adds the columns whose values are given: texts that aren't null, families that can be stored.
  static void insertIntoQueryMap(QueryMap& map, const char* sapCode, const char* productVersion,
                                 ZVProcessorFamily processorFamily,
                                 const char* packageName = nullptr,
                                 const char* packageVersion = nullptr, const char* key = nullptr,
                                 const char* referencingSapCode = nullptr,
                                 const char* referencingProductVersion = nullptr,
                                 ZVProcessorFamily referencingProcessorFamily = ZV_PROCESSOR_NONE);

  // --- Single values (PIMDBCommunicatorQueries.cpp) ---

  // `status` may be null. A product that isn't stored counts as not installed.
  PIMDBWrapperStatus getProductInstallStatus(const char* sapCode, const char* productVersion,
                                             ZVProcessorFamily processorFamily,
                                             ZVInstallStatus* status);
  // Here a package that isn't stored is a success with status 0.
  PIMDBWrapperStatus getPackageInstallStatus(const char* sapCode, const char* productVersion,
                                             ZVProcessorFamily processorFamily,
                                             const char* packageName, const char* packageVersion,
                                             ZVInstallStatus* status);
  PIMDBWrapperStatus getProductMetaInfo(const char* sapCode, const char* productVersion,
                                        ZVProcessorFamily processorFamily, const char* key,
                                        std::string& value);
  PIMDBWrapperStatus getProductMetaInfo(const char* sapCode, const char* productVersion,
                                        ZVProcessorFamily processorFamily, ProductMetaInfoKey key,
                                        std::string& value);
  PIMDBWrapperStatus getPackageMetaInfo(const char* sapCode, const char* productVersion,
                                        ZVProcessorFamily processorFamily, const char* packageName,
                                        const char* packageVersion, const char* key,
                                        std::string& value);
  PIMDBWrapperStatus getPackageMetaInfo(const char* sapCode, const char* productVersion,
                                        ZVProcessorFamily processorFamily, const char* packageName,
                                        const char* packageVersion, PackageMetaInfoKey key,
                                        std::string& value);
  // Appends the versions, joined by commas: all, or those whose languages contain the text.
  PIMDBWrapperStatus getProductInstalledVersions(const char* sapCode,
                                                 ZVProcessorFamily processorFamily,
                                                 const char* language, std::string& versions);

  // --- Lists (PIMDBCommunicatorLists.cpp) ---

  PIMDBWrapperStatus getAllProductsList(ZVProdRefStruct*** list, std::int32_t** count);
  // Those that no other product refers to.
  PIMDBWrapperStatus getAllTopLevelProductsList(ZVProdRefStruct*** list, std::int32_t** count);
  // The products that the given one refers to, and those that refer to it.
  PIMDBWrapperStatus getProductDependentProductList(const char* sapCode, const char* productVersion,
                                                    ZVProcessorFamily processorFamily,
                                                    ZVProdRefStruct*** list, std::int32_t** count);
  PIMDBWrapperStatus getProductReferenceProductList(const char* sapCode, const char* productVersion,
                                                    ZVProcessorFamily processorFamily,
                                                    ZVProdRefStruct*** list, std::int32_t** count);
  // The products that refer to the package, side by side in one block.
  PIMDBWrapperStatus getPackageDependentProductList(const char* packageName,
                                                    const char* packageVersion,
                                                    ZVProdRefStruct** list, std::int32_t** count);
  // A processor family that can't be stored stands for both.
  PIMDBWrapperStatus getInstalledPackagesForProduct(const char* sapCode, const char* productVersion,
                                                    ZVProcessorFamily processorFamily,
                                                    ZVProdStruct** product);

  // --- Writing and removing (PIMDBCommunicatorWriters.cpp) ---

  PIMDBWrapperStatus addProduct(const char* sapCode, const char* productVersion,
                                ZVProcessorFamily processorFamily, ZVInstallStatus installStatus);
  // With `join` the value is put before the stored ones, unless their text contains it.
  PIMDBWrapperStatus addProductMetaInfo(const char* sapCode, const char* productVersion,
                                        ZVProcessorFamily processorFamily, const char* key,
                                        const char* value, bool join);
  PIMDBWrapperStatus addProductMetaInfo(const char* sapCode, const char* productVersion,
                                        ZVProcessorFamily processorFamily, ProductMetaInfoKey key,
                                        const char* value, bool join);
  // `addReference` also records that the product refers to the package.
  PIMDBWrapperStatus addPackageInfo(const char* sapCode, const char* productVersion,
                                    ZVProcessorFamily processorFamily, const char* packageName,
                                    const char* packageVersion, bool addReference);
  PIMDBWrapperStatus addPackageMetaInfo(const char* sapCode, const char* productVersion,
                                        ZVProcessorFamily processorFamily, const char* packageName,
                                        const char* packageVersion, const char* key,
                                        const char* value, bool join);
  PIMDBWrapperStatus addPackageMetaInfo(const char* sapCode, const char* productVersion,
                                        ZVProcessorFamily processorFamily, const char* packageName,
                                        const char* packageVersion, PackageMetaInfoKey key,
                                        const char* value, bool join);
  // The first product refers to the second.
  PIMDBWrapperStatus addDependentProduct(const char* sapCode, const char* productVersion,
                                         ZVProcessorFamily processorFamily,
                                         const char* referencedSapCode,
                                         const char* referencedProductVersion,
                                         ZVProcessorFamily referencedProcessorFamily);

  PIMDBWrapperStatus beginTransction(const char* name);
  PIMDBWrapperStatus endTransaction(const char* name);

  // Leaves the product's packages, and what others refer to.
  PIMDBWrapperStatus deleteProductInfo(const char* sapCode, const char* productVersion,
                                       ZVProcessorFamily processorFamily);
  PIMDBWrapperStatus deletePackageInfo(const char* sapCode, const char* productVersion,
                                       ZVProcessorFamily processorFamily, const char* packageName,
                                       const char* packageVersion);
  PIMDBWrapperStatus deleteDependentProduct(const char* sapCode, const char* productVersion,
                                            ZVProcessorFamily processorFamily,
                                            const char* referencedSapCode,
                                            const char* referencedProductVersion,
                                            ZVProcessorFamily referencedProcessorFamily);
  // Also removes its packages, its base version, and the products that only it refers to.
  PIMDBWrapperStatus deleteTopLevelProduct(const char* sapCode, const char* productVersion,
                                           ZVProcessorFamily processorFamily);

  // --- Report (PIMDBCommunicatorReport.cpp) ---

  // An XML document of one product version, of all versions of a product, or of all products. The
  // third text has no effect.
  PIMDBWrapperStatus getProductInfo(const char* sapCode, const char* productVersion, const char*,
                                    char** report);

 private:
  struct Query {
    std::initializer_list<const char*> columns;
    const char* table;
    const char* failure;  // the line to log, whose last argument is the status; null for none
  };
  // Without PIMDB_SUCCESS there are no rows, and no row gives PIMDB_NOT_FOUND.
  using Selection = std::pair<PIMDBWrapperStatus, ResultSet>;
  using TextAnswer = std::pair<PIMDBWrapperStatus, std::string>;
  using Product = StoredProducts::Product;

  static std::string valueAt(const ResultSet& rows, int row, int column);
  // Of several steps that all have to be tried, keeps the first status that is a failure of the
  // engine.
  static void keepFailure(PIMDBWrapperStatus& first, PIMDBWrapperStatus status);

  PIMDBWrapperStatus statusOf(bool isDone) const;  // isDone: what the SQL wrapper answered
  template <typename... Arguments>
  Selection select(const Query& query, const QueryMap& conditions, Arguments... logged);
  std::pair<PIMDBWrapperStatus, std::vector<std::string>> selectVersions(const char* sapCode,
                                                                         ZVProcessorFamily family);
  // The first text that the query finds about the product.
  TextAnswer selectText(const Query& query, const Product& product, const char* key = nullptr);
  PIMDBWrapperStatus write(const QueryMap& row, const char* table);
  PIMDBWrapperStatus writeMetaInfo(QueryMap row, const char* table, const char* value, bool join);
  PIMDBWrapperStatus remove(const QueryMap& conditions, std::initializer_list<const char*> tables);

  Selection selectDependencies(const char* sapCode, const char* productVersion,
                               ZVProcessorFamily processorFamily);
  Selection selectReferences(const char* sapCode, const char* productVersion,
                             ZVProcessorFamily processorFamily);
  Selection selectPackages(const char* sapCode, const char* productVersion,
                           ZVProcessorFamily processorFamily);
  ZVProdRefStruct* makeRecords(const ResultSet& rows, std::int32_t** count);
  PIMDBWrapperStatus handOut(const Selection& products, ZVProdRefStruct*** list,
                             std::int32_t** count);
  PIMDBWrapperStatus removeWithDependencies(const Product& product, std::set<Product>& inProgress);

  YELMUtils::YELMLogger* logger = nullptr;
  PIMSqliteWrapper sqliteWrapper;
  std::optional<StoredProducts> keptProducts;
  MemoryManager memoryPool;
};

template <typename... Arguments>
PIMDBCommunicator::Selection PIMDBCommunicator::select(const Query& query,
                                                       const QueryMap& conditions,
                                                       Arguments... logged) {
  ResultSet rows({query.columns.begin(), query.columns.end()});
  if (sqliteWrapper.getResultSetFromTableWithMapAndPredicates(conditions, " == ", " AND ",
                                                              query.table, rows)) {
    const bool isFound = rows.getNumberOfRows() > 0;
    return {isFound ? PIMDB_SUCCESS : PIMDB_NOT_FOUND, std::move(rows)};
  }
  const PIMDBWrapperStatus status = statusOf(false);
  if (logger && query.failure) logger->logMessage("", query.failure, logged..., status);
  return {status, ResultSet({})};
}

}  // namespace PIMWrapper
