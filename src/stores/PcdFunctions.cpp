#include "stores/PcdFunctions.h"

#include <string>

#include "stores/StoreFiles.h"
#include "stores/StoreSession.h"

using namespace velto::ProductsPanel;

namespace {

constexpr int kStoreIsLost = 5;

// Opens the store, and brings the tables of the cache up to date, too.
int openWithCache(int (*open)(Store, StoreSession**, int), StoreSession** session, bool readOnly) {
  const int result = open(Store::DomainData, session, openFlagsFor(readOnly));
  if (result != StoreResult::OK) return result;
  StoreSession* cache = nullptr;
  pcdOpenCacheSession(&cache, false);
  return closeSession(cache);
}

}  // namespace

// --- Domain data ---

int pcdOpenSession(StoreSession** session, bool readOnly) {
  return openWithCache(openSession, session, readOnly);
}

int pcdOpenSessionNoCreate(StoreSession** session, bool readOnly) {
  return openWithCache(openSessionNoCreate, session, readOnly);
}

int pcdOpenCacheSession(StoreSession** session, bool readOnly) {
  return openSession(Store::DomainCache, session, openFlagsFor(readOnly));
}

int pcdOpenCacheSessionNoCreate(StoreSession** session, bool readOnly) {
  return openSessionNoCreate(Store::DomainCache, session, openFlagsFor(readOnly));
}

int pcdCloseSession(StoreSession* session) {
  return closeSession(session);
}

int pcdSessionCommit(StoreSession* session) {
  return commitSession(session);
}

int pcdSessionRollback(StoreSession* session) {
  return rollbackSession(session);
}

int pcdGetLastModTime(unsigned* seconds) {
  return getLastModTime(Store::DomainData, seconds);
}

int pcdCacheGetLastModTime(unsigned* seconds) {
  return getLastModTime(Store::DomainCache, seconds);
}

int pcdGetDomainData(StoreSession* session, int domain, const char* subDomain, const char* key,
                     const char** value) {
  return querySingle(session, value,
                     "SELECT value FROM domain_data "
                     "WHERE domain = '%d' AND subDomain = '%q' AND key = '%q'",
                     domain, subDomain, key);
}

int pcdSetDomainData(StoreSession* session, int domain, const char* subDomain, const char* key,
                     const char* value) {
  if (value == nullptr) return pcdRemoveDomainData(session, domain, subDomain, key);
  return queryNR(session,
                 "INSERT OR REPLACE INTO domain_data (domain, subDomain, key, value) "
                 "VALUES ('%d', '%q', '%q', '%q')",
                 domain, subDomain, key, value);
}

int pcdRemoveDomainData(StoreSession* session, int domain, const char* subDomain, const char* key) {
  return queryNR(session,
                 "DELETE FROM domain_data "
                 "WHERE domain = '%d' AND subDomain = '%q' AND key = '%q'",
                 domain, subDomain, key);
}

int pcdGetDomainDataKeys(StoreSession* session, int domain, const char* subDomain,
                         const char*** keys) {
  return queryList(session, keys,
                   "SELECT key FROM domain_data WHERE domain = '%d' AND subDomain = '%q'", domain,
                   subDomain);
}

int pcdGetDomainDataSubdomains(StoreSession* session, int domain, const char*** subDomains) {
  return queryList(session, subDomains,
                   "SELECT DISTINCT subDomain FROM domain_data WHERE domain = '%d'", domain);
}

// --- Caps ---

int capsOpenSession(StoreSession** session, bool readOnly) {
  return openSession(Store::Caps, session, openFlagsFor(readOnly));
}

int capsOpenSessionNoCreate(StoreSession** session, bool readOnly) {
  return openSessionNoCreate(Store::Caps, session, openFlagsFor(readOnly));
}

int capsCloseSession(StoreSession* session) {
  return closeSession(session);
}

int capsSessionCommit(StoreSession* session) {
  return commitSession(session);
}

int capsSessionRollback(StoreSession* session) {
  return rollbackSession(session);
}

int capsGetLastModTime(unsigned* seconds) {
  return getLastModTime(Store::Caps, seconds);
}

int capsBackup() {
  return backupStore(Store::Caps);
}

int capsVerifyIntegrity() {
  return withoutExceptions([] {
    std::string path, backup;
    if (!getStorePath(Store::Caps, path) || !getBackupPath(Store::Caps, backup)) {
      return StoreResult::OK;
    }
    return !capsiFileExists(path) && capsiFileExists(backup) ? kStoreIsLost : StoreResult::OK;
  });
}
