#pragma once

#include "stores/StoreHandle.h"

// Functions for other programs to use three stores of the ZORB installer. The domain-data store has
// data of its components, below a domain (a small number) and a sub-domain. The cache has the same
// form, and everybody may write it. The caps store has records of payloads and of collections of
// them; here it is only opened, checked and copied.
//
// If a program is killed while it writes the cache, only its user or root can undo the unfinished
// change, as nobody else may delete their files there. Others get IO_ERROR (4) or ACCESS_DENIED
// (11) until one of them opens the cache.

#ifdef __cplusplus
extern "C" {
#endif

// --- Domain data ---

// Opens the domain-data store (pcd.db). Makes it when it is missing, except with `readOnly`. The
// store is open if `*session` isn't null afterwards, and `pcdCloseSession` closes it.
//
// Returns a `StoreResult`, but go by `*session`: the result may also be a failure with the cache
// (cache.db), which this makes or updates, too.
PANEL_EXPORT int pcdOpenSession(StoreSession** session, bool readOnly);
// Opens the domain-data store (pcd.db) if it exists. Returns a `StoreResult`, such as NOT_FOUND (8)
// when it doesn't exist. `pcdCloseSession` closes the session.
//
// Once pcd.db is open, the function makes another store if that is missing: the cache (cache.db).
// "NoCreate" in the function's name is only about pcd.db. If the cache can't be opened, the result
// is a failure, although pcd.db is open. So set `*session` to null before the call: if it isn't
// null afterwards, pcd.db is open.
PANEL_EXPORT int pcdOpenSessionNoCreate(StoreSession** session, bool readOnly);
// Opens the cache (cache.db), which is made when it is missing, unless `readOnly` is set. Returns a
// `StoreResult`: with `readOnly`, a missing cache gives ACCESS_DENIED (11). `pcdCloseSession`
// closes the session.
PANEL_EXPORT int pcdOpenCacheSession(StoreSession** session, bool readOnly);
// Opens the cache (cache.db) if it exists. Returns a `StoreResult`, such as NOT_FOUND (8) when it
// doesn't exist: then `*session` stays as it is. `pcdCloseSession` closes the session.
PANEL_EXPORT int pcdOpenCacheSessionNoCreate(StoreSession** session, bool readOnly);
// Commits the changes, closes the session, and frees all that it has handed out. The session is
// closed even when the commit fails. Returns a `StoreResult`.
PANEL_EXPORT int pcdCloseSession(StoreSession* session);
// Commits the changes since the last commit. The session stays open. Returns a `StoreResult`.
PANEL_EXPORT int pcdSessionCommit(StoreSession* session);
// Undoes the changes since the last commit. The session stays open. Returns a `StoreResult`.
PANEL_EXPORT int pcdSessionRollback(StoreSession* session);
// Tells when the domain-data store was last changed, in seconds since 1970. Returns a
// `StoreResult`, such as NOT_FOUND (8) when it doesn't exist.
PANEL_EXPORT int pcdGetLastModTime(unsigned* seconds);
// Tells when the cache was last changed, in seconds since 1970. Returns a `StoreResult`, such as
// NOT_FOUND (8) when it doesn't exist.
PANEL_EXPORT int pcdCacheGetLastModTime(unsigned* seconds);

// Reads the text that is stored under this key in the session's store, pcd.db or cache.db.
// `domain`, a small number, and `subDomain` group keys. The session owns the text. Returns a
// `StoreResult`, such as NOT_FOUND (8) when there is none: then `*value` becomes null.
PANEL_EXPORT int pcdGetDomainData(StoreSession* session, int domain, const char* subDomain,
                                  const char* key, const char** value);
// Stores a text under this key in the session's store, pcd.db or cache.db. The change lasts only
// when `pcdSessionCommit` or `pcdCloseSession` has committed it. A null as `value` removes the
// stored text. `domain`, a small number, and `subDomain` group keys. Returns a `StoreResult`.
PANEL_EXPORT int pcdSetDomainData(StoreSession* session, int domain, const char* subDomain,
                                  const char* key, const char* value);
// Removes the text that is stored under this key in the session's store. That is the domain-data
// store for a session from `pcdOpenSession`, and the cache for one from `pcdOpenCacheSession`.
// `domain`, a small number, and `subDomain` group keys. `pcdSessionCommit` commits the change.
// Returns a `StoreResult`.
PANEL_EXPORT int pcdRemoveDomainData(StoreSession* session, int domain, const char* subDomain,
                                     const char* key);
// Lists the keys under which texts are stored in this domain and sub-domain. `domain`, a small
// number, and `subDomain` group keys. The session owns the list, which ends with a null. Returns a
// `StoreResult`, such as NOT_FOUND (8) for an empty list.
PANEL_EXPORT int pcdGetDomainDataKeys(StoreSession* session, int domain, const char* subDomain,
                                      const char*** keys);
// Lists the sub-domains in which texts are stored below this domain. Keys are grouped by a domain,
// which is a small number, and a sub-domain, which is a name. The session owns the list, which ends
// with a null. Returns a `StoreResult`, such as NOT_FOUND (8) for an empty list.
PANEL_EXPORT int pcdGetDomainDataSubdomains(StoreSession* session, int domain,
                                            const char*** subDomains);

// --- Caps ---

// Opens the caps store (caps.db), which is made when it is missing, unless `readOnly` is set.
// Returns a `StoreResult`: with `readOnly`, a missing store gives ACCESS_DENIED (11).
// `capsCloseSession` closes the session.
PANEL_EXPORT int capsOpenSession(StoreSession** session, bool readOnly);
// Opens the caps store (caps.db) if it exists. Returns a `StoreResult`, such as NOT_FOUND (8) when
// it doesn't exist: then `*session` stays as it is. `capsCloseSession` closes the session.
PANEL_EXPORT int capsOpenSessionNoCreate(StoreSession** session, bool readOnly);
// Commits the changes and closes the session, even when the commit fails. Returns a `StoreResult`.
PANEL_EXPORT int capsCloseSession(StoreSession* session);
// Commits the changes to the caps store (caps.db) since the last commit. The session stays open.
// Returns a `StoreResult`.
PANEL_EXPORT int capsSessionCommit(StoreSession* session);
// Undoes the changes to the caps store (caps.db) since the last commit. The session stays open.
// Returns a `StoreResult`.
PANEL_EXPORT int capsSessionRollback(StoreSession* session);
// Tells when the caps store was last changed, in seconds since 1970. Returns a `StoreResult`, such
// as NOT_FOUND (8) when it doesn't exist.
PANEL_EXPORT int capsGetLastModTime(unsigned* seconds);
// Copies the caps store into the folder "backup", which lies beside the store's own folder.
// Replaces the previous copy. Returns a `StoreResult`.
PANEL_EXPORT int capsBackup(void);
// Checks whether the caps store was lost. Returns 5 when it is missing although there is a backup
// of it, and 0 otherwise. Doesn't look into the store.
PANEL_EXPORT int capsVerifyIntegrity(void);

#ifdef __cplusplus
}
#endif
