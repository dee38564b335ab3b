#pragma once

#ifdef __cplusplus
#include <string>
#endif

#include "stores/StoreHandle.h"

// The payloads that the installer knows: which are installed, how they relate to each other, and
// data about them by domain, a small number.

#ifdef __cplusplus
extern "C" {
#endif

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

// The flags are the SQL engine's: 1 to read only, 6 to write and to create what is missing.
PANEL_EXPORT int pdbOpenSession(StoreSession** session, int openFlags);
PANEL_EXPORT int pdbOpenSessionNoCreate(StoreSession** session, int openFlags);
PANEL_EXPORT int pdbCloseSession(StoreSession* session);
// Also makes a backup of the caps store.
PANEL_EXPORT int pdbSessionCommit(StoreSession* session);
PANEL_EXPORT int pdbSessionRollback(StoreSession* session);
PANEL_EXPORT int pdbGetLastModTime(unsigned* seconds);
PANEL_EXPORT int pdbBackup(void);

// --- Payloads ---

// Those with an install state from 0 to 3, or all for 4; the oldest come first.
PANEL_EXPORT int pdbGetPayloads(StoreSession* session, unsigned state, const char*** payloadIDs);
PANEL_EXPORT int pdbGetPayload(StoreSession* session, const char* payloadID,
                               PdbPayloadInfo* payload);
PANEL_EXPORT int pdbGetInstallState(StoreSession* session, const char* payloadID, int* state);
// To 0 for "not installed" or 2 for "installed". The latter is refused with 16 while a payload is
// known that conflicts with this one. Afterwards the payloads that it upgrades count as replaced.
PANEL_EXPORT int pdbSetInstallState(StoreSession* session, const char* payloadID, int state);
// The payload isn't installed yet. The lists name payloads that it conflicts with and that it
// upgrades; they end with a null and may be null.
PANEL_EXPORT int pdbAddPayload(StoreSession* session, const char* payloadID,
                               const char* productFamily, const char* productName,
                               const char* version, const char* signature, const char** conflicts,
                               const char** upgrades);
// The payloads that it replaced go with it.
PANEL_EXPORT int pdbRemovePayload(StoreSession* session, const char* payloadID);

// --- Relations ---

// Types: 0 conflicts with, 1 upgrades, 2 requires, 3 required, 4 critical, 5 recommended, 6 loads
// the patch, 7 loads the language pack. Two payloads have one relation, and 2 can't be asked for.
PANEL_EXPORT int pdbGetPayloadDependency(StoreSession* session, const char* payloadID, int type,
                                         const char*** payloadIDs);
// The payloads that have this relation to the given one.
PANEL_EXPORT int pdbGetPayloadDependencyReverse(StoreSession* session, const char* payloadID,
                                                int type, const char*** payloadIDs);
PANEL_EXPORT int pdbGetPayloadDependencyKeysAndValues(StoreSession* session, int type,
                                                      const char*** pairs);
PANEL_EXPORT int pdbAddPayloadDependency(StoreSession* session, const char* payloadID, int type,
                                         const char* otherID);
// All relations of the type for a null as `otherID`.
PANEL_EXPORT int pdbRemovePayloadDependency(StoreSession* session, const char* payloadID, int type,
                                            const char* otherID);

// Pairs of a payload and the one that replaced it.
PANEL_EXPORT int pdbGetUpgradedPayloadsKeysAndValues(StoreSession* session, const char*** pairs);
PANEL_EXPORT int pdbAddUpgradedPayloads(StoreSession* session, const char* replacedID,
                                        const char* upgradingID);
PANEL_EXPORT int pdbRemoveUpgradePayloads(StoreSession* session, const char* upgradingID);

// --- Data ---

PANEL_EXPORT int pdbGetPayloadData(StoreSession* session, const char* payloadID, int domain,
                                   const char* key, const char** value);
PANEL_EXPORT int pdbGetPayloadDataKeys(StoreSession* session, const char* payloadID, int domain,
                                       const char*** keys);
PANEL_EXPORT int pdbGetPayloadDataKeysAndValues(StoreSession* session, const char* payloadID,
                                                int domain, const char*** pairs);
// A null as `value` removes the entry.
PANEL_EXPORT int pdbSetPayloadData(StoreSession* session, const char* payloadID, int domain,
                                   const char* key, const char* value);
PANEL_EXPORT int pdbRemovePayloadData(StoreSession* session, const char* payloadID, int domain,
                                      const char* key);
// For domains from 0 to 5.
PANEL_EXPORT int pdbRemovePayloadDomainData(StoreSession* session, const char* payloadID,
                                            int domain);

// --- User actions ---

// One after the other: product, actor and time, in seconds since 1970.
PANEL_EXPORT int pdbGetUserAction(StoreSession* session, const char*** actions);
PANEL_EXPORT int pdbGetUserActionForProductID(StoreSession* session, const char* productID,
                                              const char*** actions);
PANEL_EXPORT int pdbSetUserAction(StoreSession* session, const char* productID, const char* actor);
PANEL_EXPORT int pdbRemoveUserAction(StoreSession* session, const char* productID);

// --- Updates ---

// Whether an update of the channel fits what is installed: one of its payloads is there, and none
// was lost.
PANEL_EXPORT int pdbCanApplyUpdateForInventory(StoreSession* session, const char* channelID,
                                               bool* canApply);

#ifdef __cplusplus
// A text that finds the file again after it was moved.
PANEL_EXPORT bool pdbGetAliasDataForFile(const std::string& path, std::string& aliasText);
}
#endif
