/*
 * Loads two product tables into one sorted map with a single query, then answers lookups from
 * memory without asking the database again. `read` hands the map to `addRow`, which merges the
 * rows of both tables into one entry per product version. The lookups find nothing until `read`
 * has run, and they add no entries themselves.
 */
#include "pimdb/StoredProducts.h"

#include "pimdb/PIMDBCommunicator.h"

namespace PIMWrapper {
namespace {

// Reads both tables in one statement, so that nothing changes between them. The first column says
// which table a row is from.
constexpr char kEverything[] =
    "SELECT 'status', SAPCode, ProductVersion, ProcessorFamily, '', Status "
    "FROM product_installation_info UNION ALL "
    "SELECT 'metaInfo', SAPCode, ProductVersion, ProcessorFamily, Key, Value "
    "FROM product_installation_meta_info";

template <typename Map, typename Key>
const typename Map::mapped_type* find(const Map& map, const Key& key) {
  const auto found = map.find(key);
  return found == map.end() ? nullptr : &found->second;
}

}  // namespace

bool StoredProducts::read(PIMSqliteWrapper& database) {
  products.clear();
  return database.executeGeneralSQLQueryWithCallbackAndContext(kEverything, addRow, &products);
}

int StoredProducts::addRow(void* products, int, const char* const* values, const char* const*) {
  // A NULL column counts as an empty text, since a `std::string` can't be made from a null
  // pointer.
  const auto text = [values](int column) { return values[column] ? values[column] : ""; };
  // The first row of either table makes the entry, so a product version that has only meta
  // information exists here without a status.
  Content& content = (*static_cast<Products*>(
      products))[{text(1), text(2), PIMDBCommunicator::toProcessorFamilyEnum(text(3))}];
  if (*values[0] == 's') {
    content.status = text(5);
  } else {
    // For a repeated key the first value stays, whereas a repeated status takes the last one.
    content.metaInfo.emplace(text(4), text(5));
  }
  return 0;
}

const std::string* StoredProducts::status(const Product& product) const {
  const Content* content = find(products, product);
  return content && content->status ? &*content->status : nullptr;
}

const std::string* StoredProducts::metaInfo(const Product& product, const std::string& key) const {
  const Content* content = find(products, product);
  return content ? find(content->metaInfo, key) : nullptr;
}

std::vector<std::string> StoredProducts::versions(const std::string& sapCode,
                                                  ZVProcessorFamily family) const {
  std::vector<std::string> versions;
  // Keys sort by code first, so a product's entries are adjacent and the loop can stop at the next
  // code. Versions sort as texts: "10.0" comes before "9.0".
  for (auto next = products.lower_bound({sapCode, "", ZV_PROCESSOR_32BIT}); next != products.end();
       ++next) {
    const auto& [code, version, itsFamily] = next->first;
    if (code != sapCode) break;
    if (itsFamily == family && next->second.status) versions.push_back(version);
  }
  return versions;
}

}  // namespace PIMWrapper
