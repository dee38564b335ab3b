#include "stores/MdbFunctions.h"

#include <iterator>
#include <string>
#include <vector>

#include "stores/SetupManifest.h"
#include "stores/StoreFiles.h"
#include "stores/StoreSession.h"

using namespace velto::ProductsPanel;

namespace {

constexpr char kUsualDEVersion[] = "5";

// Hands out the rows as records of texts, with a record of nulls behind them. The fields stand in
// the order of the columns.
template <typename Record>
int queryRecords(StoreSession* session, Record** records, const char* format, const char* id) {
  static_assert(sizeof(Record) % sizeof(const char*) == 0);
  if (isAnyMissing(session, records, id)) return StoreResult::INVALID_ARGUMENT;
  *records = nullptr;
  return withoutExceptions([&] {
    StoreTable rows;
    const int result = session->store.queryTable(rows, format, id);
    if (result != StoreResult::OK) return result;

    void* memory = session->store.allocBuffer((rows.rowCount() + 1) * sizeof(Record));
    auto field = static_cast<const char**>(memory);
    for (const char* cell : rows.cells) *field++ = cell ? cell : "";
    *records = static_cast<Record*>(memory);
    return StoreResult::OK;
  });
}

// Copies the only row into the caller's record.
template <typename Record>
int queryRecord(StoreSession* session, Record* record, const char* format, const char* id) {
  if (record == nullptr) return StoreResult::INVALID_ARGUMENT;
  Record* found = nullptr;
  const int result = queryRecords(session, &found, format, id);
  if (result == StoreResult::OK) *record = *found;
  return result;
}

}  // namespace

// --- Sessions ---

int mdbOpenSession(StoreSession** session, int openFlags) {
  return openSession(Store::Media, session, openFlags);
}

int mdbOpenSessionNoCreate(StoreSession** session, int openFlags) {
  return openSessionNoCreate(Store::Media, session, openFlags);
}

int mdbOpenSessionWithPath(StoreSession** session, const char* folder, bool versioned) {
  return openSessionWithPath(Store::Media, folder, versioned, session);
}

int mdbCloseSession(StoreSession* session) {
  return closeSession(session);
}

int mdbSessionCommit(StoreSession* session) {
  return commitSession(session);
}

int mdbSessionRollback(StoreSession* session) {
  return rollbackSession(session);
}

// --- Products and payloads ---

int mdbGetProductIDList(StoreSession* session, const char*** productIDs) {
  return queryList(session, productIDs, "SELECT DISTINCT ProductID FROM Suites");
}

int mdbGetProduct(StoreSession* session, const char* productID, MdbProductInfo* product) {
  return queryRecord(session, product,
                     "SELECT ProductID, group_name, group_family, display_name FROM Suites "
                     "WHERE ProductID = '%q'",
                     productID);
}

int mdbGetPayloads(StoreSession* session, const char*** payloadIDs) {
  return queryList(session, payloadIDs, "SELECT DISTINCT PayloadID FROM Payloads");
}

int mdbGetPayload(StoreSession* session, const char* payloadID, MdbPayloadInfo* payload) {
  return queryRecord(session, payload,
                     "SELECT PayloadID, payload_name, payload_family, payload_version, "
                     "payload_type FROM Payloads WHERE PayloadID = '%q'",
                     payloadID);
}

int mdbGetProductPayloads(StoreSession* session, const char* productID, const char*** payloadIDs) {
  return queryList(session, payloadIDs,
                   "SELECT PayloadID FROM SuitePayloads WHERE ProductID = '%q'", productID);
}

int mdbGetPayloadProducts(StoreSession* session, const char* payloadID, const char*** productIDs) {
  return queryList(session, productIDs,
                   "SELECT ProductID FROM SuitePayloads WHERE PayloadID = '%q'", payloadID);
}

int mdbGetPayloadsForInventory(StoreSession* session, const char* channelID,
                               const char*** payloadIDs) {
  return queryList(session, payloadIDs,
                   "SELECT PayloadID FROM PayloadData JOIN Payloads USING (PayloadID) "
                   "WHERE key = 'ChannelID' AND value = '%q' AND payload_type != 'patch'",
                   channelID);
}

// --- What is known about a payload ---

int mdbGetPayloadData(StoreSession* session, const char* payloadID, int domain, const char* key,
                      const char** value) {
  return querySingle(session, value,
                     "SELECT value FROM PayloadData "
                     "WHERE PayloadID = '%q' AND domain = '%d' AND key = '%q'",
                     payloadID, domain, key);
}

int mdbGetPayloadIDList(StoreSession* session, int domain, const char* key, const char* value,
                        const char*** payloadIDs) {
  return queryList(session, payloadIDs,
                   "SELECT PayloadID FROM PayloadData "
                   "WHERE domain = '%d' AND key = '%q' AND value = '%q'",
                   domain, key, value);
}

// A null ends a list for most callers, so dependencies without an id come last.
int mdbGetDependencyData(StoreSession* session, const char* payloadID, const char*** idsAndTypes) {
  return queryList(session, idsAndTypes,
                   "SELECT PayloadIDb, type FROM DependencyData WHERE PayloadID = '%q' "
                   "ORDER BY PayloadIDb IS NULL",
                   payloadID);
}

int mdbGetDependencyDataEx(StoreSession* session, const char* payloadID,
                           MdbDependencyInfo** dependencies) {
  return queryRecords(session, dependencies,
                      "SELECT PayloadID, PayloadIDb, product_family, product_name, type, version "
                      "FROM DependencyData WHERE PayloadID = '%q'",
                      payloadID);
}

int mdbGetDependencyPayloadListOfType(StoreSession* session, const char* payloadID,
                                      const char* type, const char*** payloadIDs) {
  return queryList(session, payloadIDs,
                   "SELECT DISTINCT PayloadIDb FROM DependencyData "
                   "WHERE PayloadID = '%q' AND type = '%q' ORDER BY PayloadIDb IS NULL",
                   payloadID, type);
}

// --- What is known about a product ---

int mdbGetBrandingData(StoreSession* session, const char* productID, const char* resourceType,
                       const char** data) {
  return querySingle(session, data,
                     "SELECT resource_data FROM Branding "
                     "WHERE ProductID = '%q' AND resource_type = '%q'",
                     productID, resourceType);
}

int mdbGetEulaLanguageList(StoreSession* session, const char* productID, const char*** langCodes) {
  const int result =
      queryList(session, langCodes, "SELECT DISTINCT langCode FROM EULA_Ref WHERE productID = '%q'",
                productID);
  if (result == StoreResult::OK) return result;
  return queryList(session, langCodes,
                   "SELECT DISTINCT langCode FROM EULA_Files WHERE productID = '%q'", productID);
}

int mdbGetEulaDataRaw(StoreSession* session, const char* productID, const char* langCode,
                      const char** eula) {
  return querySingle(session, eula,
                     "SELECT Content FROM EULA_Ref JOIN EULA_Content USING (eula_hash) "
                     "WHERE productID = '%q' AND langCode = '%q'",
                     productID, langCode);
}

int mdbGetEulaData(StoreSession* session, const char* productID, const char* langCode,
                   const char** eula) {
  if (mdbGetEulaDataRaw(session, productID, langCode, eula) != StoreResult::OK) {
    return querySingle(session, eula,
                       "SELECT eula FROM EULA_Files WHERE productID = '%q' AND langCode = '%q'",
                       productID, langCode);
  }
  return withoutExceptions([&] {
    const std::string_view content = *eula;
    std::string encoded;
    QUB::Base64Encode(content.begin(), content.end(), std::back_inserter(encoded));
    *eula = session->store.copyText(encoded);
    return StoreResult::OK;
  });
}

int mdbGetDEVersion(StoreSession* session, const char** version, const char* productID) {
  if (isAnyMissing(session, version)) return StoreResult::INVALID_ARGUMENT;
  if (productID == nullptr) {
    const char** productIDs = nullptr;
    const int result = mdbGetProductIDList(session, &productIDs);
    if (result != StoreResult::OK) return result;
    productID = *productIDs;
  }
  const int result = mdbGetPayloadData(session, productID, 0, "DEVersion", version);
  if (result != StoreResult::OK || **version == '\0') *version = kUsualDEVersion;
  return StoreResult::OK;
}

// --- Media ---

int GetSetupManifest(StoreSession* session, const char* mediaFolder, const char** manifest) {
  if (isAnyMissing(session, mediaFolder, manifest)) return StoreResult::INVALID_ARGUMENT;
  return withoutExceptions([&] {
    const std::string path = SetupManifest::pathOnMedium(mediaFolder);
    std::vector<char> content;
    if (!capsiFileExists(path) || !capsiLoadFileContent(path, content)) {
      return StoreResult::NOT_FOUND;
    }
    *manifest = session->store.copyText({content.data(), content.size()});
    return StoreResult::OK;
  });
}
