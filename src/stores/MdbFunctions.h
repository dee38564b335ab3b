#pragma once

#include "stores/StoreHandle.h"

// The local media database: what the media of all installed products say about them.

#ifdef __cplusplus
extern "C" {
#endif

typedef struct {
  const char* ProductID;
  const char* group_name;
  const char* group_family;
  const char* display_name;
} MdbProductInfo;

typedef struct {
  const char* PayloadID;
  const char* payload_name;
  const char* payload_family;
  const char* payload_version;
  const char* payload_type;
} MdbPayloadInfo;

// What isn't stored is an empty text.
typedef struct {
  const char* PayloadID;
  const char* PayloadIDb;
  const char* product_family;
  const char* product_name;
  const char* type;
  const char* version;
} MdbDependencyInfo;

// --- Sessions ---

// The flags are the SQL engine's: 1 to read only, 6 to write and to create what is missing.
PANEL_EXPORT int mdbOpenSession(StoreSession** session, int openFlags);
PANEL_EXPORT int mdbOpenSessionNoCreate(StoreSession** session, int openFlags);
// Opens the media database in the folder, such as a medium's. Its tables are brought up to date
// only when `versioned`. Of its triggers, only the program's run.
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
// The payloads of an update channel, without patches.
PANEL_EXPORT int mdbGetPayloadsForInventory(StoreSession* session, const char* channelID,
                                            const char*** payloadIDs);

// --- What is known about a payload ---

PANEL_EXPORT int mdbGetPayloadData(StoreSession* session, const char* payloadID, int domain,
                                   const char* key, const char** value);
PANEL_EXPORT int mdbGetPayloadIDList(StoreSession* session, int domain, const char* key,
                                     const char* value, const char*** payloadIDs);
// Pairs of the other payload's id and the type. Those that are named otherwise have a null as id
// and come last.
PANEL_EXPORT int mdbGetDependencyData(StoreSession* session, const char* payloadID,
                                      const char*** idsAndTypes);
// An array that ends with a record of nulls.
PANEL_EXPORT int mdbGetDependencyDataEx(StoreSession* session, const char* payloadID,
                                        MdbDependencyInfo** dependencies);
PANEL_EXPORT int mdbGetDependencyPayloadListOfType(StoreSession* session, const char* payloadID,
                                                   const char* type, const char*** payloadIDs);

// --- What is known about a product ---

PANEL_EXPORT int mdbGetBrandingData(StoreSession* session, const char* productID,
                                    const char* resourceType, const char** data);
PANEL_EXPORT int mdbGetEulaLanguageList(StoreSession* session, const char* productID,
                                        const char*** langCodes);
// The text of the licence agreement, which only newer media have.
PANEL_EXPORT int mdbGetEulaDataRaw(StoreSession* session, const char* productID,
                                   const char* langCode, const char** eula);
// That text in Base64, or else what an older medium holds.
PANEL_EXPORT int mdbGetEulaData(StoreSession* session, const char* productID, const char* langCode,
                                const char** eula);
// The version of the deployment engine that the product needs, "5" when it doesn't say. Without an
// id it is that of the first product.
PANEL_EXPORT int mdbGetDEVersion(StoreSession* session, const char** version,
                                 const char* productID);

// --- Media ---

PANEL_EXPORT int GetSetupManifest(StoreSession* session, const char* mediaFolder,
                                  const char** manifest);
// Adds the media database in the folder to the local one. The callback may be null. It hears the
// percentage, and ends the work by answering other than 0: then nothing is added.
//
// Record the payloads first (PdbFunctions.h), or a clean-up may remove the medium again.
PANEL_EXPORT int UpdateLocalMediaDB(const char* sourceFolder, int (*progress)(double percent));
// Removes what no payload that is still known to the installer needs. Answers 14, and removes
// nothing, while a session records payloads, also one of the caller. Single deletions that fail are
// not reported.
PANEL_EXPORT int mdbPerformCleanup(void);

#ifdef __cplusplus
}
#endif
