#pragma once

#include "stores/StoreHandle.h"

// Functions for other programs to read and write the local media database: what the install media
// of all installed ZORB products say about these and their payloads.

#ifdef __cplusplus
extern "C" {
#endif

// A product in the media database.
typedef struct {
  const char* ProductID;
  const char* group_name;
  const char* group_family;
  const char* display_name;
} MdbProductInfo;

// A payload in the media database.
typedef struct {
  const char* PayloadID;
  const char* payload_name;
  const char* payload_family;
  const char* payload_version;
  const char* payload_type;
} MdbPayloadInfo;

// A payload's dependency on another one, `PayloadIDb`, which may be named by family and product
// name instead. What isn't stored is an empty text.
typedef struct {
  const char* PayloadID;
  const char* PayloadIDb;
  const char* product_family;
  const char* product_name;
  const char* type;
  const char* version;
} MdbDependencyInfo;

// --- Sessions ---

// Opens the local media database. The flags are those of the SQL engine: 1 to read only, 6 to write
// and to create what is missing.
PANEL_EXPORT int mdbOpenSession(StoreSession** session, int openFlags);
// Opens the local media database if it exists, and returns NOT_FOUND (8) otherwise. The flags are
// those of `mdbOpenSession`.
PANEL_EXPORT int mdbOpenSessionNoCreate(StoreSession** session, int openFlags);
// Opens the media database in this folder, such as a medium's. Its tables are brought up to date
// only when `versioned`. Triggers that the file has don't run, only the program's own.
PANEL_EXPORT int mdbOpenSessionWithPath(StoreSession** session, const char* folder, bool versioned);
PANEL_EXPORT int mdbCloseSession(StoreSession* session);
PANEL_EXPORT int mdbSessionCommit(StoreSession* session);
PANEL_EXPORT int mdbSessionRollback(StoreSession* session);

// --- Products and payloads ---

PANEL_EXPORT int mdbGetProductIDList(StoreSession* session, const char*** productIDs);
PANEL_EXPORT int mdbGetProduct(StoreSession* session, const char* productID,
                               MdbProductInfo* product);
PANEL_EXPORT int mdbGetPayloads(StoreSession* session, const char*** payloadIDs);
PANEL_EXPORT int mdbGetPayload(StoreSession* session, const char* payloadID,
                               MdbPayloadInfo* payload);
PANEL_EXPORT int mdbGetProductPayloads(StoreSession* session, const char* productID,
                                       const char*** payloadIDs);
PANEL_EXPORT int mdbGetPayloadProducts(StoreSession* session, const char* payloadID,
                                       const char*** productIDs);
// Lists the payloads of an update channel, without patch payloads.
PANEL_EXPORT int mdbGetPayloadsForInventory(StoreSession* session, const char* channelID,
                                            const char*** payloadIDs);

// --- What is known about a payload ---

// Reads what is stored about the payload under this key. The domain is a small number that groups
// keys.
PANEL_EXPORT int mdbGetPayloadData(StoreSession* session, const char* payloadID, int domain,
                                   const char* key, const char** value);
// Lists the payloads for which this value is stored under the key. The domain is a small number
// that groups keys.
PANEL_EXPORT int mdbGetPayloadIDList(StoreSession* session, int domain, const char* key,
                                     const char* value, const char*** payloadIDs);
// Lists the payload's dependencies, as pairs: the id of the other payload and the dependency's
// type. Where the other payload is named by family and product name, its id is null; these pairs
// come last.
PANEL_EXPORT int mdbGetDependencyData(StoreSession* session, const char* payloadID,
                                      const char*** idsAndTypes);
// Lists the payload's dependencies, as an array of records that ends with a record of nulls.
PANEL_EXPORT int mdbGetDependencyDataEx(StoreSession* session, const char* payloadID,
                                        MdbDependencyInfo** dependencies);
PANEL_EXPORT int mdbGetDependencyPayloadListOfType(StoreSession* session, const char* payloadID,
                                                   const char* type, const char*** payloadIDs);

// --- What is known about a product ---

PANEL_EXPORT int mdbGetBrandingData(StoreSession* session, const char* productID,
                                    const char* resourceType, const char** data);
PANEL_EXPORT int mdbGetEulaLanguageList(StoreSession* session, const char* productID,
                                        const char*** langCodes);
// Reads the text of the product's licence agreement in this language. Only newer media have it.
PANEL_EXPORT int mdbGetEulaDataRaw(StoreSession* session, const char* productID,
                                   const char* langCode, const char** eula);
// Reads the product's licence agreement in this language: its text in Base64, or what an older
// medium has instead.
PANEL_EXPORT int mdbGetEulaData(StoreSession* session, const char* productID, const char* langCode,
                                const char** eula);
// Tells which version of the deployment engine the product needs, "5" when its medium doesn't say.
// A null as `productID` stands for the first product.
PANEL_EXPORT int mdbGetDEVersion(StoreSession* session, const char** version,
                                 const char* productID);

// --- Media ---

// Reads the setup manifest of the medium in this folder, an XML document.
PANEL_EXPORT int GetSetupManifest(StoreSession* session, const char* mediaFolder,
                                  const char** manifest);
// Adds the media database in the folder to the local one. `progress` is called with the percentage
// done, and may be null. When it returns another number than 0, the work ends, and nothing is
// added.
//
// Record the medium's payloads first (PdbFunctions.h). Otherwise `mdbPerformCleanup` may remove
// what was added.
PANEL_EXPORT int UpdateLocalMediaDB(const char* sourceFolder, int (*progress)(double percent));
// Removes from the local media database what no payload in the payload store needs. Returns BUSY
// (14), and removes nothing, while a session writes into the payload store, even one of the
// caller's. Single deletions that fail aren't reported.
PANEL_EXPORT int mdbPerformCleanup(void);

#ifdef __cplusplus
}
#endif
