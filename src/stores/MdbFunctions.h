#pragma once

#include "stores/StoreHandle.h"

// Functions for other programs to read and write the local media database. It keeps what install
// media say about ZORB products and their payloads, also when the media are gone. A payload's id is
// its installer code, a GUID in braces. A product has the id of the payload that stands for it.

#ifdef __cplusplus
extern "C" {
#endif

// What the media database says about a product. `mdbGetProduct` fills it in. What isn't stored is
// an empty text. The session owns the texts.
typedef struct {
  const char* ProductID;
  const char* group_name;
  const char* group_family;
  const char* display_name;
} MdbProductInfo;

// What the media database says about a payload. `mdbGetPayload` fills it in. What isn't stored is
// an empty text. The session owns the texts.
typedef struct {
  const char* PayloadID;
  const char* payload_name;
  const char* payload_family;
  const char* payload_version;
  const char* payload_type;
} MdbPayloadInfo;

// A relation of the payload `PayloadID` to the payload `PayloadIDb`, which it needs, extends,
// replaces or excludes, as `type` says (such as "required" or "conflict"). The other payload may be
// named by family and product name instead of its id. What isn't stored is an empty text. The
// session owns the texts.
typedef struct {
  const char* PayloadID;
  const char* PayloadIDb;
  const char* product_family;
  const char* product_name;
  const char* type;
  const char* version;
} MdbDependencyInfo;

// --- Sessions ---

// Opens the local media database. `openFlags` is 1 to only read it, or 6 to also write it and to
// make what is missing. Returns a `StoreResult`: with 1, a missing database gives ACCESS_DENIED
// (11). `mdbCloseSession` closes the session.
PANEL_EXPORT int mdbOpenSession(StoreSession** session, int openFlags);
// Opens the local media database, as `mdbOpenSession` does, but only if it exists. Returns a
// `StoreResult`, such as NOT_FOUND (8) when it doesn't exist.
PANEL_EXPORT int mdbOpenSessionNoCreate(StoreSession** session, int openFlags);
// Opens the media database "Media_db.db" in this folder, which is "payloads" on an install medium.
// Where the file can't be written, the session only reads it. A missing file is made, a missing
// folder isn't.
//
// With `versioned`, makes the tables in a new file, and brings older ones up to date. Without it, a
// new file has no tables. Returns a `StoreResult`. `mdbCloseSession` closes the session.
PANEL_EXPORT int mdbOpenSessionWithPath(StoreSession** session, const char* folder, bool versioned);
// Commits the changes, closes the session, and frees all that it has handed out. The session is
// closed even when the commit fails. Returns a `StoreResult`.
PANEL_EXPORT int mdbCloseSession(StoreSession* session);
// Commits the changes since the last commit. The session stays open. Returns a `StoreResult`.
PANEL_EXPORT int mdbSessionCommit(StoreSession* session);
// Undoes the changes since the last commit. The session stays open. Returns a `StoreResult`.
PANEL_EXPORT int mdbSessionRollback(StoreSession* session);

// --- Products and payloads ---

// Lists the ids of all products. The session owns the list, which ends with a null. Returns a
// `StoreResult`, such as NOT_FOUND (8) for an empty list.
PANEL_EXPORT int mdbGetProductIDList(StoreSession* session, const char*** productIDs);
// Reads what is stored about the product itself. The session owns the texts in `product`. Returns a
// `StoreResult`, such as NOT_FOUND (8) when the product isn't stored.
PANEL_EXPORT int mdbGetProduct(StoreSession* session, const char* productID,
                               MdbProductInfo* product);
// Lists the ids of all payloads. The session owns the list, which ends with a null. Returns a
// `StoreResult`, such as NOT_FOUND (8) for an empty list.
PANEL_EXPORT int mdbGetPayloads(StoreSession* session, const char*** payloadIDs);
// Reads what is stored about the payload itself. The session owns the texts in `payload`. Returns a
// `StoreResult`, such as NOT_FOUND (8) when the payload isn't stored.
PANEL_EXPORT int mdbGetPayload(StoreSession* session, const char* payloadID,
                               MdbPayloadInfo* payload);
// Lists the ids of the payloads that make up the product. The session owns the list, which ends
// with a null. Returns a `StoreResult`, such as NOT_FOUND (8) for an empty list.
PANEL_EXPORT int mdbGetProductPayloads(StoreSession* session, const char* productID,
                                       const char*** payloadIDs);
// Lists the ids of the products that the payload is a part of. The session owns the list, which
// ends with a null. Returns a `StoreResult`, such as NOT_FOUND (8) for an empty list.
PANEL_EXPORT int mdbGetPayloadProducts(StoreSession* session, const char* payloadID,
                                       const char*** productIDs);
// Lists the ids of the payloads that belong to this update channel, without patch payloads. The
// session owns the list, which ends with a null. Returns a `StoreResult`, such as NOT_FOUND (8) for
// an empty list.
PANEL_EXPORT int mdbGetPayloadsForInventory(StoreSession* session, const char* channelID,
                                            const char*** payloadIDs);

// --- What is known about a payload ---

// Reads the text that is stored about the payload under this key. `domain` is a small number that
// groups keys. The session owns the text. Returns a `StoreResult`, such as NOT_FOUND (8) when there
// is none.
PANEL_EXPORT int mdbGetPayloadData(StoreSession* session, const char* payloadID, int domain,
                                   const char* key, const char** value);
// Lists the ids of the payloads for which exactly this value is stored under the key. `domain` is a
// small number that groups keys. The session owns the list, which ends with a null. Returns a
// `StoreResult`, such as NOT_FOUND (8) for an empty list.
PANEL_EXPORT int mdbGetPayloadIDList(StoreSession* session, int domain, const char* key,
                                     const char* value, const char*** payloadIDs);
// Lists the payload's relations to others: to those that it needs, extends, replaces or conflicts
// with. There are two texts for each: the other payload's id, and the relation's type, such as
// "required", "upgrade" or "conflict". The session owns the list, which ends with a null. Returns a
// `StoreResult`, such as NOT_FOUND (8) for an empty list.
//
// Relations that name the other payload by its product family and name are missing here, or have an
// empty text as its id. `mdbGetDependencyDataEx` tells the family and the name.
PANEL_EXPORT int mdbGetDependencyData(StoreSession* session, const char* payloadID,
                                      const char*** idsAndTypes);
// Lists the payload's relations to others: to those that it needs, extends, replaces or conflicts
// with. The array ends with a record of nulls. In all others, what isn't stored is an empty text.
// The session owns the array. Returns a `StoreResult`, such as NOT_FOUND (8) when there are none.
// Then the array is null.
PANEL_EXPORT int mdbGetDependencyDataEx(StoreSession* session, const char* payloadID,
                                        MdbDependencyInfo** dependencies);
// Lists the ids of the payloads to which this one has a relation of this type, such as "required"
// or "conflict". Payloads that are named by product family and name instead of an id are missing
// here, or have an empty text as their id. The session owns the list, which ends with a null.
// Returns a `StoreResult`, such as NOT_FOUND (8) for an empty list.
PANEL_EXPORT int mdbGetDependencyPayloadListOfType(StoreSession* session, const char* payloadID,
                                                   const char* type, const char*** payloadIDs);

// --- What is known about a product ---

// Reads a part of the product's branding, which is how the maker presents it. `resourceType` is the
// part's name. Which parts there are, and what their texts mean, depends on the product. The
// session owns the text. Returns a `StoreResult`, such as NOT_FOUND (8) when there is no such part.
PANEL_EXPORT int mdbGetBrandingData(StoreSession* session, const char* productID,
                                    const char* resourceType, const char** data);
// Lists the languages of the product's licence agreement, such as "en_US". The session owns the
// list, which ends with a null. Returns a `StoreResult`, such as NOT_FOUND (8) for an empty list.
PANEL_EXPORT int mdbGetEulaLanguageList(StoreSession* session, const char* productID,
                                        const char*** langCodes);
// Reads the text of the product's licence agreement in a language, such as "en_US". The session
// owns the text. Returns a `StoreResult`, such as NOT_FOUND (8) when there is none: older media
// have it in another form, which only `mdbGetEulaData` reads.
PANEL_EXPORT int mdbGetEulaDataRaw(StoreSession* session, const char* productID,
                                   const char* langCode, const char** eula);
// Reads the product's licence agreement in a language, such as "en_US", and encodes it in Base64.
// What an older medium has stored is handed out as it is. The session owns the text. Returns a
// `StoreResult`, such as NOT_FOUND (8) when there is none.
PANEL_EXPORT int mdbGetEulaData(StoreSession* session, const char* productID, const char* langCode,
                                const char** eula);
// Reads which version of the deployment engine ("DE") the product needs to be installed. It is "5"
// when the medium doesn't say, and for an unknown product. The session owns the text. Returns a
// `StoreResult`.
//
// If `productID` is null, the first product in the database is taken. If there is none, the
// function returns NOT_FOUND (8).
PANEL_EXPORT int mdbGetDEVersion(StoreSession* session, const char** version,
                                 const char* productID);

// --- Media ---

// Reads the setup manifest of the install medium in this folder. That is an XML file, which tells
// the medium's languages, and which components an install leaves out unless another payload
// requires them. `session` may be one of any store, as it only owns the text. Returns a
// `StoreResult`, such as NOT_FOUND (8) when the medium has no manifest. Then `manifest` stays as it
// is.
PANEL_EXPORT int GetSetupManifest(StoreSession* session, const char* mediaFolder,
                                  const char** manifest);
// Copies what a medium's database says about its product into the local media database.
// `sourceFolder` is the one that holds the file "Media_db.db": on an install medium, that is the
// folder "payloads".
//
// `progress` may be null. It is called with the percentage that is done, and returns 0 to go on.
// With any other number the work ends, and nothing is added. Returns a `StoreResult`. After another
// failure, a part may have been added.
//
// Record the medium's payloads first (PdbFunctions.h). Otherwise `mdbPerformCleanup` may remove
// what was added.
PANEL_EXPORT int UpdateLocalMediaDB(const char* sourceFolder, int (*progress)(double percent));
// Removes from the local media database what no payload in the payload store needs. Returns a
// `StoreResult`. That is BUSY (14), and nothing is removed, while anybody has unfinished changes in
// the payload store. So commit your own first. Single deletions that fail aren't reported.
PANEL_EXPORT int mdbPerformCleanup(void);

#ifdef __cplusplus
}
#endif
