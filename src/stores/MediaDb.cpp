/*
 * Answers questions about the product on an install medium with a few fixed SQL queries. Each
 * result arrives as one flat list of texts, row after row, and results with five columns go
 * through `appendRows`, which cuts that list into records. The constructor only keeps the path, so
 * `open` has to come before the queries.
 */
#include "stores/MediaDb.h"

#include "dbcore/EngineCodes.h"

namespace velto::ProductsPanel {
namespace {

// The rows of a query with five columns, whose order is that of the record's fields.
template <typename Row>
void appendRows(std::vector<std::string>& texts, std::vector<Row>& rows) {
  // Stops before an incomplete row: 12 texts give the records that start at 0 and 5, and the last
  // two texts are dropped.
  for (std::size_t i = 0; i + 5 <= texts.size(); i += 5) {
    rows.push_back({std::move(texts[i]), std::move(texts[i + 1]), std::move(texts[i + 2]),
                    std::move(texts[i + 3]), std::move(texts[i + 4])});
  }
}

}  // namespace

MediaDb::MediaDb(const std::string& path) : dbPath(path) {}

bool MediaDb::open() {
  return init(dbPath) == dbcore::kEngineOk;
}

bool MediaDb::getMediaSignature(std::string& signature) {
  std::vector<std::string> ids;
  if (queryBound("SELECT ProductID FROM Suites", {}, ids) != dbcore::kEngineOk || ids.size() != 1) {
    return false;
  }
  signature = ids.front();
  return true;
}

bool MediaDb::getPayloadListForMediaSignature(const std::string& signature,
                                              std::vector<PayloadsTableData>& rows) {
  std::vector<std::string> texts;
  // `IN` yields a payload once, even if `SuitePayloads` names it twice for the product.
  const int result = queryBound(
      "SELECT PayloadID, payload_family, payload_name, payload_version, payload_type FROM Payloads "
      "WHERE PayloadID IN (SELECT PayloadID FROM SuitePayloads WHERE ProductID = ?) "
      "ORDER BY PayloadID",
      {signature}, texts);
  appendRows(texts, rows);
  return result == dbcore::kEngineOk;
}

bool MediaDb::getPayloadDependencyData(const std::string& payloadId, bool includeConflicts,
                                       std::vector<DependencyTableData>& rows) {
  std::string query =
      "SELECT PayloadIDb, type, product_family, product_name, version FROM DependencyData "
      "WHERE PayloadID = ? AND type != 'upgrade'";
  // This can simply be appended because the query still ends within its `WHERE` clause. An `ORDER
  // BY` would have to come after it.
  if (!includeConflicts) query += " AND type != 'conflict'";
  std::vector<std::string> texts;
  const int result = queryBound(query, {payloadId}, texts);
  appendRows(texts, rows);
  return result == dbcore::kEngineOk;
}

bool MediaDb::getPayloadProxy(const std::string& payloadId, std::string& payloadInfo) {
  std::vector<std::string> documents;
  // An empty document counts as none, and `payloadInfo` then keeps its old value.
  if (queryBound("SELECT value FROM PayloadData WHERE PayloadID = ? AND key = 'PayloadInfo'",
                 {payloadId}, documents) != dbcore::kEngineOk ||
      documents.empty() || documents.front().empty()) {
    return false;
  }
  payloadInfo = documents.front();
  return true;
}

}  // namespace velto::ProductsPanel
