#pragma once

#include "stores/StoreHandle.h"

// Data of the installer's components, by domain (a small number) and sub-domain: the domain-data
// store, and a cache of the same form that everybody may write. And the caps store, which belongs
// to the former installer technology.
//
// After a program was killed while it wrote the cache, only its user or root can undo that, as
// nobody else may delete their files there. Others get 4 or 11 until one of them opens the cache.

#ifdef __cplusplus
extern "C" {
#endif

// --- Domain data ---

// Answers 10 when the cache can't be opened too; the session is open nevertheless.
PANEL_EXPORT int pcdOpenSession(StoreSession** session, bool readOnly);
PANEL_EXPORT int pcdOpenSessionNoCreate(StoreSession** session, bool readOnly);
PANEL_EXPORT int pcdOpenCacheSession(StoreSession** session, bool readOnly);
PANEL_EXPORT int pcdOpenCacheSessionNoCreate(StoreSession** session, bool readOnly);
PANEL_EXPORT int pcdCloseSession(StoreSession* session);
PANEL_EXPORT int pcdSessionCommit(StoreSession* session);
PANEL_EXPORT int pcdSessionRollback(StoreSession* session);
PANEL_EXPORT int pcdGetLastModTime(unsigned* seconds);
PANEL_EXPORT int pcdCacheGetLastModTime(unsigned* seconds);

// For sessions of both stores.
PANEL_EXPORT int pcdGetDomainData(StoreSession* session, int domain, const char* subDomain,
                                  const char* key, const char** value);
// A null as `value` removes the entry.
PANEL_EXPORT int pcdSetDomainData(StoreSession* session, int domain, const char* subDomain,
                                  const char* key, const char* value);
PANEL_EXPORT int pcdRemoveDomainData(StoreSession* session, int domain, const char* subDomain,
                                     const char* key);
PANEL_EXPORT int pcdGetDomainDataKeys(StoreSession* session, int domain, const char* subDomain,
                                      const char*** keys);
PANEL_EXPORT int pcdGetDomainDataSubdomains(StoreSession* session, int domain,
                                            const char*** subDomains);

// --- Caps ---

PANEL_EXPORT int capsOpenSession(StoreSession** session, bool readOnly);
PANEL_EXPORT int capsOpenSessionNoCreate(StoreSession** session, bool readOnly);
PANEL_EXPORT int capsCloseSession(StoreSession* session);
PANEL_EXPORT int capsSessionCommit(StoreSession* session);
PANEL_EXPORT int capsSessionRollback(StoreSession* session);
PANEL_EXPORT int capsGetLastModTime(unsigned* seconds);
PANEL_EXPORT int capsBackup(void);
// Answers 5 when the store is gone while there is a backup of it.
PANEL_EXPORT int capsVerifyIntegrity(void);

#ifdef __cplusplus
}
#endif
