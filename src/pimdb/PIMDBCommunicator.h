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

// Reads and writes the database of installed products: each product by its product code, version
// and processor family, its packages, what else is known about both ("meta info"), and to which
// other products it refers because it needs them. Installers write it; the panel only reads.
//
// Texts are UTF-8. A missing (null) or invalid argument gives PIMDB_INVALID_ARGUMENT before
// anything else is done, and a failed operation leaves its outputs alone. A list that would be
// empty gives PIMDB_NOT_FOUND. Records that are handed out belong to this object. One thread uses
// it at a time.
class PIMDBCommunicator {
 public:
  using QueryMap = PIMSqliteWrapper::KeyValueMap;

  PIMDBCommunicator() = default;
  virtual ~PIMDBCommunicator() = default;
  PIMDBCommunicator(const PIMDBCommunicator&) = delete;
  PIMDBCommunicator& operator=(const PIMDBCommunicator&) = delete;

  // --- Opening and conversions (PIMDBCommunicator.cpp) ---

  // Returns the path of this machine's database, which need not exist yet. Empty when the system
  // has no folder for it.
  static std::string databasePath();
  // Opens the database. Does nothing when it is open.
  PIMDBWrapperStatus init(DBOpenMode mode);
  // Closes the database.
  PIMDBWrapperStatus finalize();
  // Reads all products now, so that later questions about single products are answered from memory,
  // whatever is written meanwhile. If that fails, such questions go on reading the database.
  void keepProducts();
  // Sets the logger for what happens here. It has to outlive this object, whose destructor still
  // logs.
  void setLogger(YELMUtils::YELMLogger* newLogger);

  // Whether one of the pointers is null.
  static bool isAnyMissing(std::initializer_list<const void*> required);
  // Whether the arguments name one product version: no text is missing, and the family can be
  // stored.
  static bool isProduct(const char* sapCode, const char* productVersion, ZVProcessorFamily family);
  static bool isValidInstallStatus(ZVInstallStatus status);
  static bool isValidProcessorFamily(ZVProcessorFamily family);
  static std::string toProcessorFamilyString(ZVProcessorFamily family);
  static ZVProcessorFamily toProcessorFamilyEnum(const std::string& text);
  static std::string toInstallStatusString(ZVInstallStatus status);
  static ZVInstallStatus getInstallStatusFromString(const char* text);
  // Returns the text that stands for the key in the database. Empty for a number that is no key.
  static const char* getStringFromProductMetaInfoKey(ProductMetaInfoKey key);
  // Returns the text that stands for the key in the database. Empty for a number that is no key.
  static const char* getStringFromPackageMetaInfoKey(PackageMetaInfoKey key);
  // Returns the status that stands for a result code of the SQL engine.
  static PIMDBWrapperStatus mapSqliteErrorToPIMDBWrapperStatus(int engineCode);

  // Adds the given values to the map, by the names of their columns. Leaves out texts that are null
  // and processor families that can't be stored.
  static void insertIntoQueryMap(QueryMap& map, const char* sapCode, const char* productVersion,
                                 ZVProcessorFamily processorFamily,
                                 const char* packageName = nullptr,
                                 const char* packageVersion = nullptr, const char* key = nullptr,
                                 const char* referencingSapCode = nullptr,
                                 const char* referencingProductVersion = nullptr,
                                 ZVProcessorFamily referencingProcessorFamily = ZV_PROCESSOR_NONE);

  // --- Single values (PIMDBCommunicatorQueries.cpp) ---

  // Reads the stored status of a product version; `status` may be null. For one that isn't stored,
  // returns PIMDB_NOT_FOUND, and the status is "not installed".
  PIMDBWrapperStatus getProductInstallStatus(const char* sapCode, const char* productVersion,
                                             ZVProcessorFamily processorFamily,
                                             ZVInstallStatus* status);
  // Tells whether a package of the product is stored: `status` becomes ZV_STATUS_INSTALLED if it
  // is, and 0 if it isn't. Both are a success.
  PIMDBWrapperStatus getPackageInstallStatus(const char* sapCode, const char* productVersion,
                                             ZVProcessorFamily processorFamily,
                                             const char* packageName, const char* packageVersion,
                                             ZVInstallStatus* status);
  // Reads the text that is stored about the product under this key. PIMDB_NOT_FOUND when there is
  // none.
  PIMDBWrapperStatus getProductMetaInfo(const char* sapCode, const char* productVersion,
                                        ZVProcessorFamily processorFamily, const char* key,
                                        std::string& value);
  // Reads the text that is stored about the product under this key. PIMDB_NOT_FOUND when there is
  // none.
  PIMDBWrapperStatus getProductMetaInfo(const char* sapCode, const char* productVersion,
                                        ZVProcessorFamily processorFamily, ProductMetaInfoKey key,
                                        std::string& value);
  // Reads the text that is stored about the package under this key. PIMDB_NOT_FOUND when there is
  // none.
  PIMDBWrapperStatus getPackageMetaInfo(const char* sapCode, const char* productVersion,
                                        ZVProcessorFamily processorFamily, const char* packageName,
                                        const char* packageVersion, const char* key,
                                        std::string& value);
  // Reads the text that is stored about the package under this key. PIMDB_NOT_FOUND when there is
  // none.
  PIMDBWrapperStatus getPackageMetaInfo(const char* sapCode, const char* productVersion,
                                        ZVProcessorFamily processorFamily, const char* packageName,
                                        const char* packageVersion, PackageMetaInfoKey key,
                                        std::string& value);
  // Appends the stored versions of the product to `versions`, joined by commas. If `language` isn't
  // null, only those whose list of languages contains this text.
  PIMDBWrapperStatus getProductInstalledVersions(const char* sapCode,
                                                 ZVProcessorFamily processorFamily,
                                                 const char* language, std::string& versions);

  // --- Lists (PIMDBCommunicatorLists.cpp) ---

  PIMDBWrapperStatus getAllProductsList(ZVProdRefStruct*** list, std::int32_t** count);
  // Lists the products to which no other product refers.
  PIMDBWrapperStatus getAllTopLevelProductsList(ZVProdRefStruct*** list, std::int32_t** count);
  // Lists the products to which the given one refers.
  PIMDBWrapperStatus getProductDependentProductList(const char* sapCode, const char* productVersion,
                                                    ZVProcessorFamily processorFamily,
                                                    ZVProdRefStruct*** list, std::int32_t** count);
  // Lists the products that refer to the given one.
  PIMDBWrapperStatus getProductReferenceProductList(const char* sapCode, const char* productVersion,
                                                    ZVProcessorFamily processorFamily,
                                                    ZVProdRefStruct*** list, std::int32_t** count);
  // Lists the products that refer to the package. Here `list` becomes an array of records, not of
  // pointers as in the other lists.
  PIMDBWrapperStatus getPackageDependentProductList(const char* packageName,
                                                    const char* packageVersion,
                                                    ZVProdRefStruct** list, std::int32_t** count);
  // Lists the packages of the product. With ZV_PROCESSOR_NONE, those for both processor families.
  PIMDBWrapperStatus getInstalledPackagesForProduct(const char* sapCode, const char* productVersion,
                                                    ZVProcessorFamily processorFamily,
                                                    ZVProdStruct** product);

  // --- Writing and removing (PIMDBCommunicatorWriters.cpp) ---

  // Stores a product version with its status. Replaces the status of one that is stored already.
  PIMDBWrapperStatus addProduct(const char* sapCode, const char* productVersion,
                                ZVProcessorFamily processorFamily, ZVInstallStatus installStatus);
  // Stores a value about the product under this key, and replaces the stored one. With `join`, puts
  // the new value before the stored one instead, with a comma between them, unless the stored one
  // contains it already.
  PIMDBWrapperStatus addProductMetaInfo(const char* sapCode, const char* productVersion,
                                        ZVProcessorFamily processorFamily, const char* key,
                                        const char* value, bool join);
  // Stores a value about the product under this key, and replaces the stored one. With `join`, puts
  // the new value before the stored one instead, with a comma between them, unless the stored one
  // contains it already.
  PIMDBWrapperStatus addProductMetaInfo(const char* sapCode, const char* productVersion,
                                        ZVProcessorFamily processorFamily, ProductMetaInfoKey key,
                                        const char* value, bool join);
  // Stores a package of the product. With `addReference`, also records that the product refers to
  // the package.
  PIMDBWrapperStatus addPackageInfo(const char* sapCode, const char* productVersion,
                                    ZVProcessorFamily processorFamily, const char* packageName,
                                    const char* packageVersion, bool addReference);
  // Stores a value about the package under this key, and replaces the stored one. With `join`, puts
  // the new value before the stored one instead, with a comma between them, unless the stored one
  // contains it already.
  PIMDBWrapperStatus addPackageMetaInfo(const char* sapCode, const char* productVersion,
                                        ZVProcessorFamily processorFamily, const char* packageName,
                                        const char* packageVersion, const char* key,
                                        const char* value, bool join);
  // Stores a value about the package under this key, and replaces the stored one. With `join`, puts
  // the new value before the stored one instead, with a comma between them, unless the stored one
  // contains it already.
  PIMDBWrapperStatus addPackageMetaInfo(const char* sapCode, const char* productVersion,
                                        ZVProcessorFamily processorFamily, const char* packageName,
                                        const char* packageVersion, PackageMetaInfoKey key,
                                        const char* value, bool join);
  // Records that the first product refers to the second.
  PIMDBWrapperStatus addDependentProduct(const char* sapCode, const char* productVersion,
                                         ZVProcessorFamily processorFamily,
                                         const char* referencedSapCode,
                                         const char* referencedProductVersion,
                                         ZVProcessorFamily referencedProcessorFamily);

  PIMDBWrapperStatus beginTransction(const char* name);
  PIMDBWrapperStatus endTransaction(const char* name);

  // Removes a product version, what is known about it, and its references to other products. Its
  // packages stay, and so do the references of other products to it.
  PIMDBWrapperStatus deleteProductInfo(const char* sapCode, const char* productVersion,
                                       ZVProcessorFamily processorFamily);
  PIMDBWrapperStatus deletePackageInfo(const char* sapCode, const char* productVersion,
                                       ZVProcessorFamily processorFamily, const char* packageName,
                                       const char* packageVersion);
  // Removes the record that the first product refers to the second.
  PIMDBWrapperStatus deleteDependentProduct(const char* sapCode, const char* productVersion,
                                            ZVProcessorFamily processorFamily,
                                            const char* referencedSapCode,
                                            const char* referencedProductVersion,
                                            ZVProcessorFamily referencedProcessorFamily);
  // Removes a product version with its packages, its base version, and the products to which only
  // it refers. Fails only when the product version itself can't be removed.
  PIMDBWrapperStatus deleteTopLevelProduct(const char* sapCode, const char* productVersion,
                                           ZVProcessorFamily processorFamily);

  // --- Report (PIMDBCommunicatorReport.cpp) ---

  // Makes an XML document about one product version, about all versions of a product
  // (`productVersion` is null), or about all products (`sapCode` is null, too). It has only
  // products with packages. The third argument has no effect.
  PIMDBWrapperStatus getProductInfo(const char* sapCode, const char* productVersion, const char*,
                                    char** report);

 private:
  // A query for the columns of one table.
  struct Query {
    std::initializer_list<const char*> columns;
    const char* table;
    // What to log when the query fails: a format whose last argument is the status. Null for
    // nothing.
    const char* failure;
  };
  // The result of a query. PIMDB_SUCCESS comes with at least one row; without rows the status is
  // PIMDB_NOT_FOUND or a failure.
  using Selection = std::pair<PIMDBWrapperStatus, ResultSet>;
  using TextAnswer = std::pair<PIMDBWrapperStatus, std::string>;
  using Product = StoredProducts::Product;

  static std::string valueAt(const ResultSet& rows, int row, int column);
  // Collects the status of several steps that are all tried. Sets `first` to this step's status if
  // it is the first one that is a failure of the engine.
  static void keepFailure(PIMDBWrapperStatus& first, PIMDBWrapperStatus status);

  // Returns the status for what `sqliteWrapper` has answered: PIMDB_SUCCESS for true, else the one
  // for the engine's last error.
  PIMDBWrapperStatus statusOf(bool isDone) const;
  // Runs the query. `logged` are the arguments for the query's line in the log, without the status.
  template <typename... Arguments>
  Selection select(const Query& query, const QueryMap& conditions, Arguments... logged);
  std::pair<PIMDBWrapperStatus, std::vector<std::string>> selectVersions(const char* sapCode,
                                                                         ZVProcessorFamily family);
  // Returns the first text that the query finds about the product.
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
  // What `keepProducts` has read. Without a value, every question goes to the database.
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
