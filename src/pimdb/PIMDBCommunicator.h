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
// Texts are UTF-8. Most functions return PIMDB_INVALID_ARGUMENT for a null or invalid argument,
// before they do anything else. A failed operation leaves its outputs alone. A list that would be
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
  // Opens the database. Does nothing when it is open. With DB_READ_WRITE, makes the file if it is
  // missing.
  PIMDBWrapperStatus init(DBOpenMode mode);
  // Closes the database. The panel doesn't call this.
  PIMDBWrapperStatus finalize();
  // Reads all products now, so that later questions about single products are answered from memory.
  // Changes that anybody makes from then on aren't seen. If the products can't be read, such
  // questions go on reading the database.
  void keepProducts();
  // Sets the logger for this object's lines. The logger has to live longer than this object, whose
  // destructor still logs.
  void setLogger(YELMUtils::YELMLogger* newLogger);

  // Whether at least one of the pointers is null.
  static bool isAnyMissing(std::initializer_list<const void*> required);
  // Whether the arguments can name a product version: neither text is null, and the family can be
  // stored. Empty texts are accepted.
  static bool isProduct(const char* sapCode, const char* productVersion, ZVProcessorFamily family);
  // Whether the status is a number that can be stored, 0 to 3.
  static bool isValidInstallStatus(ZVInstallStatus status);
  // Whether this is a processor family that the database can store: 32 or 64 bits.
  static bool isValidProcessorFamily(ZVProcessorFamily family);
  // Returns the text that stands for the processor family in the database: "32Bit" or "64Bit".
  // Empty for any other.
  static std::string toProcessorFamilyString(ZVProcessorFamily family);
  // Returns the processor family for "32Bit" or "64Bit", and ZV_PROCESSOR_NONE for any other text.
  static ZVProcessorFamily toProcessorFamilyEnum(const std::string& text);
  // Returns the text that stands for the status in the database, such as "1". Empty for a number
  // that can't be stored.
  static std::string toInstallStatusString(ZVInstallStatus status);
  // Returns the install status for a text from the database, such as "1". For an empty text or an
  // unknown number, returns ZV_STATUS_NOT_INSTALLED. For a text that is no number, returns 0.
  // `text` must not be null.
  static ZVInstallStatus getInstallStatusFromString(const char* text);
  // Returns the text that stands for the key in the database, such as "InstallLang". Empty for a
  // number that is no key.
  static const char* getStringFromProductMetaInfoKey(ProductMetaInfoKey key);
  // Returns the text that stands for the key in the database, such as "InstallSize". Empty for a
  // number that is no key.
  static const char* getStringFromPackageMetaInfoKey(PackageMetaInfoKey key);
  // Returns the status that stands for a result code of the SQL engine.
  static PIMDBWrapperStatus mapSqliteErrorToPIMDBWrapperStatus(int engineCode);

  // Adds the given values to the map, by the names of their columns in the database. A column that
  // the map has already keeps its value. Leaves out texts that are null and processor families that
  // can't be stored.
  static void insertIntoQueryMap(QueryMap& map, const char* sapCode, const char* productVersion,
                                 ZVProcessorFamily processorFamily,
                                 const char* packageName = nullptr,
                                 const char* packageVersion = nullptr, const char* key = nullptr,
                                 const char* referencingSapCode = nullptr,
                                 const char* referencingProductVersion = nullptr,
                                 ZVProcessorFamily referencingProcessorFamily = ZV_PROCESSOR_NONE);

  // --- Single values (PIMDBCommunicatorQueries.cpp) ---

  // Reads the stored status of a product version; `status` may be null. When the database doesn't
  // have the product version, returns PIMDB_NOT_FOUND, and the status becomes "not installed".
  PIMDBWrapperStatus getProductInstallStatus(const char* sapCode, const char* productVersion,
                                             ZVProcessorFamily processorFamily,
                                             ZVInstallStatus* status);
  // Tells whether the database has this package of the product version: `status` becomes
  // ZV_STATUS_INSTALLED if it has, and 0 if it hasn't. Returns PIMDB_SUCCESS in both cases.
  PIMDBWrapperStatus getPackageInstallStatus(const char* sapCode, const char* productVersion,
                                             ZVProcessorFamily processorFamily,
                                             const char* packageName, const char* packageVersion,
                                             ZVInstallStatus* status);
  // Reads the text that is stored about the product version under this key, such as "InstallLang".
  // When there is none, returns PIMDB_NOT_FOUND and leaves `value` as it is.
  PIMDBWrapperStatus getProductMetaInfo(const char* sapCode, const char* productVersion,
                                        ZVProcessorFamily processorFamily, const char* key,
                                        std::string& value);
  // Reads the text that is stored about the product version under this key. When there is none,
  // returns PIMDB_NOT_FOUND and leaves `value` as it is.
  PIMDBWrapperStatus getProductMetaInfo(const char* sapCode, const char* productVersion,
                                        ZVProcessorFamily processorFamily, ProductMetaInfoKey key,
                                        std::string& value);
  // Reads the text that is stored about the package under this key, such as "InstallSize". When
  // there is none, returns PIMDB_NOT_FOUND and leaves `value` as it is.
  PIMDBWrapperStatus getPackageMetaInfo(const char* sapCode, const char* productVersion,
                                        ZVProcessorFamily processorFamily, const char* packageName,
                                        const char* packageVersion, const char* key,
                                        std::string& value);
  // Reads the text that is stored about the package under this key. When there is none, returns
  // PIMDB_NOT_FOUND and leaves `value` as it is.
  PIMDBWrapperStatus getPackageMetaInfo(const char* sapCode, const char* productVersion,
                                        ZVProcessorFamily processorFamily, const char* packageName,
                                        const char* packageVersion, PackageMetaInfoKey key,
                                        std::string& value);
  // Despite the function's name, lists all versions of the product that the database has, whatever
  // their install status. Appends them to `versions`, which should be empty before, as in
  // "1.0,2.0". If `language` isn't null, leaves out those in other languages; "en" also finds
  // "en_US".
  //
  // Returns PIMDB_NOT_FOUND when the database has no version of the product, but PIMDB_SUCCESS when
  // all are in other languages.
  PIMDBWrapperStatus getProductInstalledVersions(const char* sapCode,
                                                 ZVProcessorFamily processorFamily,
                                                 const char* language, std::string& versions);

  // --- Lists (PIMDBCommunicatorLists.cpp) ---

  // Lists all products in the database. `list` becomes an array of `**count` pointers to records.
  // All of that is valid as long as this object exists. When there are none, returns
  // PIMDB_NOT_FOUND and sets nothing.
  PIMDBWrapperStatus getAllProductsList(ZVProdRefStruct*** list, std::int32_t** count);
  // Lists the products to which no other product refers. `list` becomes an array of `**count`
  // pointers to records. All of that is valid as long as this object exists. When there are none,
  // returns PIMDB_NOT_FOUND and sets nothing.
  PIMDBWrapperStatus getAllTopLevelProductsList(ZVProdRefStruct*** list, std::int32_t** count);
  // Lists the products that the given one needs. Despite the function's name, these aren't the ones
  // that need it. `list` becomes an array of `**count` pointers to records. All of that is valid as
  // long as this object exists. When there are none, returns PIMDB_NOT_FOUND and sets nothing.
  PIMDBWrapperStatus getProductDependentProductList(const char* sapCode, const char* productVersion,
                                                    ZVProcessorFamily processorFamily,
                                                    ZVProdRefStruct*** list, std::int32_t** count);
  // Lists the products that need the given one, and so refer to it. `list` becomes an array of
  // `**count` pointers to records. All of that is valid as long as this object exists. When there
  // are none, returns PIMDB_NOT_FOUND and sets nothing.
  PIMDBWrapperStatus getProductReferenceProductList(const char* sapCode, const char* productVersion,
                                                    ZVProcessorFamily processorFamily,
                                                    ZVProdRefStruct*** list, std::int32_t** count);
  // Lists the products that use the package. Finds only those for which `addPackageInfo` was called
  // with `addReference`. Sets `*list` to an array of records, and `*count` to a pointer to their
  // number. This object owns the array and the number. When no product is found, returns
  // PIMDB_NOT_FOUND and sets nothing.
  PIMDBWrapperStatus getPackageDependentProductList(const char* packageName,
                                                    const char* packageVersion,
                                                    ZVProdRefStruct** list, std::int32_t** count);
  // Hands out a record with the packages of the product version, which this object owns. With
  // ZV_PROCESSOR_NONE, the packages for both processor families. When there are none, returns
  // PIMDB_NOT_FOUND and sets nothing.
  PIMDBWrapperStatus getInstalledPackagesForProduct(const char* sapCode, const char* productVersion,
                                                    ZVProcessorFamily processorFamily,
                                                    ZVProdStruct** product);

  // --- Writing and removing (PIMDBCommunicatorWriters.cpp) ---

  // Stores a product version with its status. If it is stored already, only the status changes.
  PIMDBWrapperStatus addProduct(const char* sapCode, const char* productVersion,
                                ZVProcessorFamily processorFamily, ZVInstallStatus installStatus);
  // Stores a text about the product version under this key, such as "InstallLang", in place of the
  // stored one. The database need not have the product version. With `join`, puts the new text
  // before the stored one, as in "new,old". But nothing changes if the stored text contains the new
  // one anywhere, even within a longer word.
  PIMDBWrapperStatus addProductMetaInfo(const char* sapCode, const char* productVersion,
                                        ZVProcessorFamily processorFamily, const char* key,
                                        const char* value, bool join);
  // Stores a text about the product version under this key, in place of the stored one. The
  // database need not have the product version. With `join`, puts the new text before the stored
  // one, as in "new,old". But nothing changes if the stored text contains the new one anywhere,
  // even within a longer word.
  PIMDBWrapperStatus addProductMetaInfo(const char* sapCode, const char* productVersion,
                                        ZVProcessorFamily processorFamily, ProductMetaInfoKey key,
                                        const char* value, bool join);
  // Stores a package of the product version. The database need not have that version. With
  // `addReference`, also records that the product refers to the package, so that
  // `getPackageDependentProductList` finds the product.
  PIMDBWrapperStatus addPackageInfo(const char* sapCode, const char* productVersion,
                                    ZVProcessorFamily processorFamily, const char* packageName,
                                    const char* packageVersion, bool addReference);
  // Stores a text about the package under this key, such as "InstallSize", in place of the stored
  // one. The database need not have the package. With `join`, puts the new text before the stored
  // one, as in "new,old". But nothing changes if the stored text contains the new one anywhere,
  // even within a longer word.
  PIMDBWrapperStatus addPackageMetaInfo(const char* sapCode, const char* productVersion,
                                        ZVProcessorFamily processorFamily, const char* packageName,
                                        const char* packageVersion, const char* key,
                                        const char* value, bool join);
  // Stores a text about the package under this key, in place of the stored one. The database need
  // not have the package. With `join`, puts the new text before the stored one, as in "new,old".
  // But nothing changes if the stored text contains the new one anywhere, even within a longer
  // word.
  PIMDBWrapperStatus addPackageMetaInfo(const char* sapCode, const char* productVersion,
                                        ZVProcessorFamily processorFamily, const char* packageName,
                                        const char* packageVersion, PackageMetaInfoKey key,
                                        const char* value, bool join);
  // Records that the product `sapCode` needs the product `referencedSapCode`, and so refers to it.
  PIMDBWrapperStatus addDependentProduct(const char* sapCode, const char* productVersion,
                                         ZVProcessorFamily processorFamily,
                                         const char* referencedSapCode,
                                         const char* referencedProductVersion,
                                         ZVProcessorFamily referencedProcessorFamily);

  // Begins a transaction, whose changes are lost unless `endTransaction` is called. Without one,
  // each change is stored at once. This object can have only one transaction at a time. Locks
  // nothing yet: until the first read or change, other programs can still write. The name has no
  // effect, but must not be null.
  PIMDBWrapperStatus beginTransction(const char* name);
  // Ends the transaction and keeps its changes. After a failure it may still be open. The name has
  // no effect, but must not be null.
  PIMDBWrapperStatus endTransaction(const char* name);

  // Removes a product version from the database, with what is known about it and its references to
  // other products. Its packages stay, and so do the references of other products to it. Returns
  // PIMDB_SUCCESS also when the database doesn't have it.
  PIMDBWrapperStatus deleteProductInfo(const char* sapCode, const char* productVersion,
                                       ZVProcessorFamily processorFamily);
  // Removes a package of the product version from the database, with what is known about it and the
  // product's reference to it. Returns PIMDB_SUCCESS also when the database doesn't have it.
  PIMDBWrapperStatus deletePackageInfo(const char* sapCode, const char* productVersion,
                                       ZVProcessorFamily processorFamily, const char* packageName,
                                       const char* packageVersion);
  // Removes the record that the product `sapCode` needs the product `referencedSapCode`. Both
  // products stay in the database. Returns PIMDB_SUCCESS also when there is no such record.
  PIMDBWrapperStatus deleteDependentProduct(const char* sapCode, const char* productVersion,
                                            ZVProcessorFamily processorFamily,
                                            const char* referencedSapCode,
                                            const char* referencedProductVersion,
                                            ZVProcessorFamily referencedProcessorFamily);
  // Removes a product version from the database, and its base version if one is stored under the
  // key "BaseVersion". Despite the function's name, removes them even if other products need them.
  // Also removes the packages of the product version, and the products that only it needs. Fails
  // only when the product version itself can't be removed; a missing one is no failure.
  PIMDBWrapperStatus deleteTopLevelProduct(const char* sapCode, const char* productVersion,
                                           ZVProcessorFamily processorFamily);

  // --- Report (PIMDBCommunicatorReport.cpp) ---

  // Writes an XML document about one product version, about all versions of a product
  // (`productVersion` is null), or about all products (`sapCode` is null, too). The document leaves
  // out products without packages. This object owns the text that `report` receives; `report` may
  // be null. The third argument has no effect. The panel doesn't call this.
  PIMDBWrapperStatus getProductInfo(const char* sapCode, const char* productVersion, const char*,
                                    char** report);

 private:
  // Which columns to read from which table, and what to log if that fails. The conditions are
  // passed to `select`.
  struct Query {
    std::initializer_list<const char*> columns;
    const char* table;
    // The line to log when the query fails, as a format for printf. Null to log nothing. Finding no
    // rows is no failure. The format's last argument is the status. Those before it, such as the
    // product code, are passed to `select`.
    const char* failure;
  };
  // The status and the rows of a query. PIMDB_SUCCESS comes with at least one row; without rows the
  // status is PIMDB_NOT_FOUND or a failure.
  using Selection = std::pair<PIMDBWrapperStatus, ResultSet>;
  // What a query for a single text gives: the status, and the text that was found.
  using TextAnswer = std::pair<PIMDBWrapperStatus, std::string>;
  using Product = StoredProducts::Product;

  static std::string valueAt(const ResultSet& rows, int row, int column);
  // Remembers in `first` the first failure of several steps, which are all tried. Call it after
  // each step, with the step's status. It changes `first` only while that is PIMDB_SUCCESS.
  // PIMDB_NOT_FOUND and PIMDB_INVALID_ARGUMENT don't count as failures.
  static void keepFailure(PIMDBWrapperStatus& first, PIMDBWrapperStatus status);

  // Returns the status for what a function of `sqliteWrapper` has returned. That is PIMDB_SUCCESS
  // for true, and for false the status that stands for the SQL engine's last error.
  PIMDBWrapperStatus statusOf(bool isDone) const;
  // Runs the query, and returns the rows that meet the conditions. If it fails, logs a line with
  // the format `Query::failure`; finding no rows is no failure. Pass the values for that format as
  // `logged`, but not the status: this function adds it as the last one.
  template <typename... Arguments>
  Selection select(const Query& query, const QueryMap& conditions, Arguments... logged);
  std::pair<PIMDBWrapperStatus, std::vector<std::string>> selectVersions(const char* sapCode,
                                                                         ZVProcessorFamily family);
  // Returns a text about the product version, from the table and column that `query` names. If
  // `key` isn't null, only the row with this key counts.
  TextAnswer selectText(const Query& query, const Product& product, const char* key = nullptr);
  PIMDBWrapperStatus write(const QueryMap& row, const char* table);
  PIMDBWrapperStatus writeMetaInfo(QueryMap row, const char* table, const char* value, bool join);
  PIMDBWrapperStatus remove(const QueryMap& conditions, std::initializer_list<const char*> tables);

  // Finds the products that this one needs. Returns the query's status, and a row for each product.
  Selection selectDependencies(const char* sapCode, const char* productVersion,
                               ZVProcessorFamily processorFamily);
  // Finds the products that need this one. Returns the query's status, and a row for each product.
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
  // The products that `keepProducts` has read. Without a value, every question goes to the
  // database.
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
