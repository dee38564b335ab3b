#pragma once

#ifdef __cplusplus
#include <string>
#endif

#include "stores/StoreHandle.h"

// Functions for other programs to read and write the payload store: the payloads that the ZORB
// installer knows, which of them are installed, how they relate to each other, and data about them.
// A payload's id is its installer code, a GUID in braces. A domain, which is a small number, groups
// the keys of the data.

#ifdef __cplusplus
extern "C" {
#endif

// What the store knows about a payload. Missing texts are empty. The session owns the texts.
typedef struct {
  const char* payloadID;
  const char* productFamily;
  const char* productName;
  const char* version;
  const char* signature;
  // 0 when the payload isn't installed, 2 when it is. It may also be 1 or 3, which only other
  // installers set. Such a payload doesn't count as installed. But a product in the state 1 keeps
  // the desktop client from being uninstalled.
  int installState;
  int installTime;  // when the state was last set, in seconds since 1970
} PdbPayloadInfo;

// --- Sessions ---

// Opens the payload store. `openFlags` is 1 to only read it, or 6 to also write it and to make what
// is missing. Returns a `StoreResult`: with 1, a missing store gives ACCESS_DENIED (11).
// `pdbCloseSession` closes the session.
PANEL_EXPORT int pdbOpenSession(StoreSession** session, int openFlags);
// Opens the payload store if it exists. `openFlags` is 1 to only read it, or 6 to also write it.
// Returns a `StoreResult`, such as NOT_FOUND (8) when it doesn't exist: then `*session` stays as it
// is. `pdbCloseSession` closes the session.
PANEL_EXPORT int pdbOpenSessionNoCreate(StoreSession** session, int openFlags);
// Commits the changes, closes the session, and frees all that it has handed out. The session is
// closed even when the commit fails. Returns a `StoreResult`.
PANEL_EXPORT int pdbCloseSession(StoreSession* session);
// Commits the changes since the last commit. The session stays open. Returns a `StoreResult`.
//
// This doesn't back up the payload store: only `pdbBackup` does. But after a successful commit it
// backs up another store, caps.db, and doesn't report whether that has failed.
PANEL_EXPORT int pdbSessionCommit(StoreSession* session);
// Undoes the changes since the last commit. The session stays open. Returns a `StoreResult`.
PANEL_EXPORT int pdbSessionRollback(StoreSession* session);
// Tells when the payload store was last changed, in seconds since 1970. Returns a `StoreResult`,
// such as NOT_FOUND (8) when the store doesn't exist.
PANEL_EXPORT int pdbGetLastModTime(unsigned* seconds);
// Copies the payload store into the folder "backup", which lies beside the store's own folder.
// Replaces the previous copy. Returns a `StoreResult`.
PANEL_EXPORT int pdbBackup(void);

// --- Payloads ---

// Lists the ids of the payloads in this install state: 0 for not installed, 2 for installed, 1 or 3
// for the states that only other installers set, or 4 for payloads in any state. They stand in the
// order in which their states were last set. The session owns the list, which ends with a null.
// Returns a `StoreResult`, such as NOT_FOUND (8) for an empty list.
PANEL_EXPORT int pdbGetPayloads(StoreSession* session, unsigned state, const char*** payloadIDs);
// Reads what the store knows about the payload. The session owns the texts in `payload`. Returns a
// `StoreResult`, such as NOT_FOUND (8) when the payload isn't stored.
PANEL_EXPORT int pdbGetPayload(StoreSession* session, const char* payloadID,
                               PdbPayloadInfo* payload);
// Reads the payload's install state: 0 for not installed, 2 for installed. `state` may also become
// 1 or 3, which only other installers set. Such a payload doesn't count as installed. But a product
// in the state 1 keeps the desktop client from being uninstalled. Returns a `StoreResult`, such as
// NOT_FOUND (8) when the payload isn't stored.
PANEL_EXPORT int pdbGetInstallState(StoreSession* session, const char* payloadID, int* state);
// Sets the install state of a payload in the store: 0 for not installed, 2 for installed. Returns a
// `StoreResult`, which is also OK when the payload isn't in the store: then nothing is set.
//
// A payload can't become installed while the store has one that conflicts with it, even if that one
// isn't installed. Then the result is CONFLICTING_PAYLOAD (16), and nothing changes.
//
// With 2, this also records which payloads were replaced: those in the store that this one
// upgrades. If the store has a payload that upgrades this one, this one counts as replaced, too.
// Setting 0 later doesn't remove these records. `pdbSessionCommit` commits all that.
PANEL_EXPORT int pdbSetInstallState(StoreSession* session, const char* payloadID, int state);
// Stores a payload as not installed, even if it was stored as installed before. `conflicts` and
// `upgrades` are lists of the payloads that it conflicts with or upgrades, by their ids. Each list
// ends with a null, and may be null itself. Relations that are stored already stay. `signature` may
// be any text: it is only stored. `pdbSessionCommit` commits the change. Returns a `StoreResult`.
PANEL_EXPORT int pdbAddPayload(StoreSession* session, const char* payloadID,
                               const char* productFamily, const char* productName,
                               const char* version, const char* signature, const char** conflicts,
                               const char** upgrades);
// Removes this payload from the store, and all payloads that it has replaced. The change lasts only
// when `pdbSessionCommit` or `pdbCloseSession` has committed it. Returns a `StoreResult`, which is
// also OK when the store doesn't have the payload.
//
// The list of what the payload has replaced stays: `pdbRemoveUpgradePayloads` removes it.
PANEL_EXPORT int pdbRemovePayload(StoreSession* session, const char* payloadID);

// --- Relations ---

// Lists the ids of the payloads to which this one has a relation of this type:
//
//   0 conflict                4 critical dependency        6 "loadPatch"
//   1 upgrade                 5 recommended dependency     7 "loadLangPack"
//   3 required dependency
//
// The session owns the list, which ends with a null. Returns a `StoreResult`, such as NOT_FOUND (8)
// for an empty list.
//
// `pdbSetInstallState` looks at conflicts and upgrades. What the other types mean is up to the
// installers that store them. One more, type 2 ("requires"), can be stored and removed, but asking
// for it gives INVALID_ARGUMENT (10).
PANEL_EXPORT int pdbGetPayloadDependency(StoreSession* session, const char* payloadID, int type,
                                         const char*** payloadIDs);
// Lists the ids of the payloads that have a relation of this type to the given one.
// `pdbGetPayloadDependency` explains the types. The session owns the list, which ends with a null.
// Returns a `StoreResult`, such as NOT_FOUND (8) for an empty list.
PANEL_EXPORT int pdbGetPayloadDependencyReverse(StoreSession* session, const char* payloadID,
                                                int type, const char*** payloadIDs);
// Lists all relations of this type, with two ids for each: the payload that has the relation, and
// the one to which it has it. `pdbGetPayloadDependency` explains the types. The session owns the
// list, which ends with a null. Returns a `StoreResult`, such as NOT_FOUND (8) for an empty list.
PANEL_EXPORT int pdbGetPayloadDependencyKeysAndValues(StoreSession* session, int type,
                                                      const char*** pairs);
// Stores a relation of `payloadID` to `otherID`. If they have one already, this replaces it.
// `pdbSessionCommit` commits the change. `pdbGetPayloadDependency` explains the types. Returns a
// `StoreResult`, such as CONSTRAINT_FAILED (6) when `payloadID` isn't in the store; `otherID`
// needn't be.
PANEL_EXPORT int pdbAddPayloadDependency(StoreSession* session, const char* payloadID, int type,
                                         const char* otherID);
// Removes the relation of this type that `payloadID` has to `otherID`. When `otherID` is null,
// removes all relations of this type that `payloadID` has. `pdbSessionCommit` commits the change.
// `pdbGetPayloadDependency` explains the types. Returns a `StoreResult`.
PANEL_EXPORT int pdbRemovePayloadDependency(StoreSession* session, const char* payloadID, int type,
                                            const char* otherID);

// Lists all payloads that were replaced, with two ids for each: the payload's own, and that of the
// payload that has replaced it. The session owns the list, which ends with a null. Returns a
// `StoreResult`, such as NOT_FOUND (8) for an empty list.
PANEL_EXPORT int pdbGetUpgradedPayloadsKeysAndValues(StoreSession* session, const char*** pairs);
// Records that the payload `upgradingID` has replaced the payload `replacedID`. Neither needs to be
// in the store. `pdbSessionCommit` commits the change. Returns a `StoreResult`.
PANEL_EXPORT int pdbAddUpgradedPayloads(StoreSession* session, const char* replacedID,
                                        const char* upgradingID);
// Forgets which payloads this one has replaced. The payloads themselves stay in the store.
// `pdbSessionCommit` commits the change. Returns a `StoreResult`.
PANEL_EXPORT int pdbRemoveUpgradePayloads(StoreSession* session, const char* upgradingID);

// --- Data ---

// Reads the text that is stored about the payload under this key. `domain` is a number from 0 to 5,
// which groups keys. The session owns the text. Returns a `StoreResult`, such as NOT_FOUND (8) when
// there is none.
PANEL_EXPORT int pdbGetPayloadData(StoreSession* session, const char* payloadID, int domain,
                                   const char* key, const char** value);
// Lists the keys under which texts about the payload are stored in this domain. `domain` is a
// number from 0 to 5, which groups keys. The session owns the list, which ends with a null. Returns
// a `StoreResult`, such as NOT_FOUND (8) for an empty list.
PANEL_EXPORT int pdbGetPayloadDataKeys(StoreSession* session, const char* payloadID, int domain,
                                       const char*** keys);
// Lists all that is stored about the payload in this domain: each key, followed by its text.
// `domain` is a number from 0 to 5, which groups keys. The session owns the list, which ends with a
// null. Returns a `StoreResult`, such as NOT_FOUND (8) for an empty list.
PANEL_EXPORT int pdbGetPayloadDataKeysAndValues(StoreSession* session, const char* payloadID,
                                                int domain, const char*** pairs);
// Stores a text about the payload under this key. `domain` is a number from 0 to 5, which groups
// keys. A null as `value` removes the stored text. `pdbSessionCommit` commits the change. Returns a
// `StoreResult`, such as CONSTRAINT_FAILED (6) when the payload isn't in the store.
PANEL_EXPORT int pdbSetPayloadData(StoreSession* session, const char* payloadID, int domain,
                                   const char* key, const char* value);
// Removes the text that is stored about the payload under this key. `domain` is a number from 0 to
// 5, which groups keys. `pdbSessionCommit` commits the change. Returns a `StoreResult`.
PANEL_EXPORT int pdbRemovePayloadData(StoreSession* session, const char* payloadID, int domain,
                                      const char* key);
// Removes all texts that are stored about the payload in this domain. `domain` is a number from 0
// to 5, which groups keys. `pdbSessionCommit` commits the change. Returns a `StoreResult`.
PANEL_EXPORT int pdbRemovePayloadDomainData(StoreSession* session, const char* payloadID,
                                            int domain);

// --- User actions ---

// Lists all user actions: the records of who has done something with a product. What was done isn't
// recorded. Each record has three texts: the product's id, who it was, and the time in seconds
// since 1970. The session owns the list, which ends with a null. Returns a `StoreResult`, such as
// NOT_FOUND (8) for an empty list.
PANEL_EXPORT int pdbGetUserAction(StoreSession* session, const char*** actions);
// Lists the user actions on this product: the records of who has done something with it. Each has
// three texts: the product's id, who it was, and the time in seconds since 1970. The session owns
// the list, which ends with a null. Returns a `StoreResult`, such as NOT_FOUND (8) for an empty
// list.
PANEL_EXPORT int pdbGetUserActionForProductID(StoreSession* session, const char* productID,
                                              const char*** actions);
// Adds a record that `actor` has done something with the product, with the current time. Earlier
// records stay. What was done isn't recorded. `actor` may be any text. `pdbSessionCommit` commits
// the change. Returns a `StoreResult`.
PANEL_EXPORT int pdbSetUserAction(StoreSession* session, const char* productID, const char* actor);
// Removes the user actions on this product: all records of who has done something with it.
// `pdbSessionCommit` commits the change. Returns a `StoreResult`.
PANEL_EXPORT int pdbRemoveUserAction(StoreSession* session, const char* productID);

// --- Updates ---

// Tells in `canApply` whether updates of this channel can be applied. They can when the store lists
// payloads of the channel as installed, and all of these can still be found on the disk, even if
// they were moved. Patch payloads don't count.
//
// Go by `canApply` alone. Even when it is true, the returned `StoreResult` may be a failure, such
// as NOT_FOUND (8) because the store lacks one of the payloads.
PANEL_EXPORT int pdbCanApplyUpdateForInventory(StoreSession* session, const char* channelID,
                                               bool* canApply);

#ifdef __cplusplus
// Makes a text that finds the file or folder again after it was moved. An installer stores the text
// about a payload in domain 0 under the key "KeyFolderAlias", and `pdbGetInstalledPayloadState`
// reads it there. Returns false when the file or folder doesn't exist.
PANEL_EXPORT bool pdbGetAliasDataForFile(const std::string& path, std::string& aliasText);
}
#endif
