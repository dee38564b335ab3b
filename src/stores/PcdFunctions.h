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

// Opens the domain-data store, and brings the cache up to date. When only the cache can't be
// opened, returns INVALID_ARGUMENT (10), and the session is open nevertheless.
PANEL_EXPORT int pcdOpenSession(StoreSession** session, bool readOnly);
// Opens the domain-data store if it exists, and brings the cache up to date. When only the cache
// can't be opened, returns INVALID_ARGUMENT (10), and the session is open nevertheless.
PANEL_EXPORT int pcdOpenSessionNoCreate(StoreSession** session, bool readOnly);
PANEL_EXPORT int pcdOpenCacheSession(StoreSession** session, bool readOnly);
PANEL_EXPORT int pcdOpenCacheSessionNoCreate(StoreSession** session, bool readOnly);
PANEL_EXPORT int pcdCloseSession(StoreSession* session);
PANEL_EXPORT int pcdSessionCommit(StoreSession* session);
PANEL_EXPORT int pcdSessionRollback(StoreSession* session);
// Tells when the domain-data store was last changed, in seconds since 1970.
PANEL_EXPORT int pcdGetLastModTime(unsigned* seconds);
// Tells when the cache was last changed, in seconds since 1970.
PANEL_EXPORT int pcdCacheGetLastModTime(unsigned* seconds);

// Reads a value from the domain-data store or from the cache, whichever the session is for.
PANEL_EXPORT int pcdGetDomainData(StoreSession* session, int domain, const char* subDomain,
                                  const char* key, const char** value);
// Stores a value in the domain-data store or in the cache, whichever the session is for. A null as
// `value` removes the stored one.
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
// Tells when the caps store was last changed, in seconds since 1970.
PANEL_EXPORT int capsGetLastModTime(unsigned* seconds);
PANEL_EXPORT int capsBackup(void);
// Returns 5 when the caps store is missing although there is a backup of it, and 0 otherwise.
PANEL_EXPORT int capsVerifyIntegrity(void);

#ifdef __cplusplus
}
#endif
