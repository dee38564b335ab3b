#pragma once

#ifdef __cplusplus
#include <string>
#endif

#include "stores/StoreHandle.h"

// Functions for other programs to read and write the payload store: the payloads that the ZORB
// installer knows, which of them are installed, how they relate to each other, and data about them.
// A domain, which is a small number, groups the keys of that data.

#ifdef __cplusplus
extern "C" {
#endif

// What the store knows about a payload. Missing texts are empty.
typedef struct {
  const char* payloadID;
  const char* productFamily;
  const char* productName;
  const char* version;
  const char* signature;
  int installState;
  int installTime;  // in seconds since 1970
} PdbPayloadInfo;

// --- Sessions ---

// Opens the payload store. The flags are those of the SQL engine: 1 to read only, 6 to write and to
// create what is missing.
PANEL_EXPORT int pdbOpenSession(StoreSession** session, int openFlags);
// Opens the payload store if it exists, and returns NOT_FOUND (8) otherwise. The flags are those of
// `pdbOpenSession`.
PANEL_EXPORT int pdbOpenSessionNoCreate(StoreSession** session, int openFlags);
PANEL_EXPORT int pdbCloseSession(StoreSession* session);
// Ends the transaction and keeps its changes. Then makes a backup of the caps store.
PANEL_EXPORT int pdbSessionCommit(StoreSession* session);
PANEL_EXPORT int pdbSessionRollback(StoreSession* session);
// Tells when the payload store was last changed, in seconds since 1970.
PANEL_EXPORT int pdbGetLastModTime(unsigned* seconds);
// Makes a backup of the payload store.
PANEL_EXPORT int pdbBackup(void);

// --- Payloads ---

// Lists the payloads with this install state, which is 0 to 3, or all payloads when `state` is 4.
// The oldest come first.
PANEL_EXPORT int pdbGetPayloads(StoreSession* session, unsigned state, const char*** payloadIDs);
PANEL_EXPORT int pdbGetPayload(StoreSession* session, const char* payloadID,
                               PdbPayloadInfo* payload);
PANEL_EXPORT int pdbGetInstallState(StoreSession* session, const char* payloadID, int* state);
// Sets the payload's install state: 0 for "not installed" or 2 for "installed". When another
// payload in the store conflicts with it, 2 is refused with CONFLICTING_PAYLOAD (16). A payload
// that becomes installed replaces those that it upgrades.
PANEL_EXPORT int pdbSetInstallState(StoreSession* session, const char* payloadID, int state);
// Stores a payload, which isn't installed yet. `conflicts` and `upgrades` are the ids of payloads
// that it conflicts with or upgrades. These lists end with a null, and may be null.
PANEL_EXPORT int pdbAddPayload(StoreSession* session, const char* payloadID,
                               const char* productFamily, const char* productName,
                               const char* version, const char* signature, const char** conflicts,
                               const char** upgrades);
// Removes the payload, and those that it has replaced.
PANEL_EXPORT int pdbRemovePayload(StoreSession* session, const char* payloadID);

// --- Relations ---

// Lists the payloads to which this one has a relation of the type:
//
//   0 conflicts with, 1 upgrades, 2 requires, 3 required, 4 critical, 5 recommended,
//   6 loads the patch, 7 loads the language pack
//
// The type 2 can be stored, but not asked for.
PANEL_EXPORT int pdbGetPayloadDependency(StoreSession* session, const char* payloadID, int type,
                                         const char*** payloadIDs);
// Lists the payloads that have a relation of the type to this one. `pdbGetPayloadDependency` has
// the types.
PANEL_EXPORT int pdbGetPayloadDependencyReverse(StoreSession* session, const char* payloadID,
                                                int type, const char*** payloadIDs);
// Lists all relations of the type, as pairs: a payload, and the one to which it has the relation.
// `pdbGetPayloadDependency` has the types.
PANEL_EXPORT int pdbGetPayloadDependencyKeysAndValues(StoreSession* session, int type,
                                                      const char*** pairs);
// Stores a relation of a payload to another one, in place of the one that they have already.
// `pdbGetPayloadDependency` has the types.
PANEL_EXPORT int pdbAddPayloadDependency(StoreSession* session, const char* payloadID, int type,
                                         const char* otherID);
// Removes the payload's relation of this type to another one, or to all others when `otherID` is
// null. `pdbGetPayloadDependency` has the types.
PANEL_EXPORT int pdbRemovePayloadDependency(StoreSession* session, const char* payloadID, int type,
                                            const char* otherID);

// Lists all replaced payloads, as pairs: a payload, and the one that has replaced it.
PANEL_EXPORT int pdbGetUpgradedPayloadsKeysAndValues(StoreSession* session, const char*** pairs);
// Records that a payload has replaced another one.
PANEL_EXPORT int pdbAddUpgradedPayloads(StoreSession* session, const char* replacedID,
                                        const char* upgradingID);
// Removes all records that this payload has replaced others.
PANEL_EXPORT int pdbRemoveUpgradePayloads(StoreSession* session, const char* upgradingID);

// --- Data ---

PANEL_EXPORT int pdbGetPayloadData(StoreSession* session, const char* payloadID, int domain,
                                   const char* key, const char** value);
PANEL_EXPORT int pdbGetPayloadDataKeys(StoreSession* session, const char* payloadID, int domain,
                                       const char*** keys);
PANEL_EXPORT int pdbGetPayloadDataKeysAndValues(StoreSession* session, const char* payloadID,
                                                int domain, const char*** pairs);
// Stores a value about the payload. A null as `value` removes the stored one.
PANEL_EXPORT int pdbSetPayloadData(StoreSession* session, const char* payloadID, int domain,
                                   const char* key, const char* value);
PANEL_EXPORT int pdbRemovePayloadData(StoreSession* session, const char* payloadID, int domain,
                                      const char* key);
// Removes all data that the payload has in this domain, which is 0 to 5.
PANEL_EXPORT int pdbRemovePayloadDomainData(StoreSession* session, const char* payloadID,
                                            int domain);

// --- User actions ---

// Lists all user actions, with three texts for each: the product, who acted, and the time in
// seconds since 1970.
PANEL_EXPORT int pdbGetUserAction(StoreSession* session, const char*** actions);
// Lists the user actions on this product, with three texts for each: the product, who acted, and
// the time in seconds since 1970.
PANEL_EXPORT int pdbGetUserActionForProductID(StoreSession* session, const char* productID,
                                              const char*** actions);
// Records that somebody has acted on the product now.
PANEL_EXPORT int pdbSetUserAction(StoreSession* session, const char* productID, const char* actor);
PANEL_EXPORT int pdbRemoveUserAction(StoreSession* session, const char* productID);

// --- Updates ---

// Tells whether an update of this channel fits what is installed: at least one of the channel's
// payloads is installed, and each of those can still be found.
PANEL_EXPORT int pdbCanApplyUpdateForInventory(StoreSession* session, const char* channelID,
                                               bool* canApply);

#ifdef __cplusplus
// Makes a text that finds the file again after it was moved. Returns false when there is no such
// file.
PANEL_EXPORT bool pdbGetAliasDataForFile(const std::string& path, std::string& aliasText);
}
#endif
