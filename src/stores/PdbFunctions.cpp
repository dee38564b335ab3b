#include "stores/PdbFunctions.h"

#include <cstdlib>

#include "platform/Clock.h"
#include "stores/PcdFunctions.h"
#include "stores/StoreFiles.h"
#include "stores/StoreSession.h"

using namespace velto::ProductsPanel;

namespace {

namespace InstallState {
enum { NOT_INSTALLED = 0, INSTALLED = 2, ANY = 4 };
}

namespace Relation {
enum { CONFLICTS = 0, UPGRADES = 1, REQUIRES = 2, LAST = 7 };
}

constexpr int kLastDomain = 5;

bool isRelation(int type) {
  return type >= 0 && type <= Relation::LAST;
}

bool canAskFor(int type) {
  return isRelation(type) && type != Relation::REQUIRES;
}

int addDependencies(StoreSession* session, const char* payloadID, int type, const char** otherIDs) {
  int result = StoreResult::OK;
  for (; result == StoreResult::OK && otherIDs && *otherIDs; ++otherIDs) {
    result = pdbAddPayloadDependency(session, payloadID, type, *otherIDs);
  }
  return result;
}

// Refuses the payload when one that conflicts with it is known. Either of the two may have recorded
// the conflict.
int refuseConflicts(StoreSession* session, const char* payloadID) {
  const char* conflicting = nullptr;
  const int result =
      querySingle(session, &conflicting,
                  "SELECT PayloadID FROM payloads WHERE PayloadID IN ("
                  "SELECT PayloadID FROM dependencies WHERE PayloadIDb = '%q' AND type = 0 UNION "
                  "SELECT PayloadIDb FROM dependencies WHERE PayloadID = '%q' AND type = 0)",
                  payloadID, payloadID);
  if (result == StoreResult::OK) return StoreResult::CONFLICTING_PAYLOAD;
  return result == StoreResult::NOT_FOUND ? StoreResult::OK : result;
}

// Records which payloads replace others. This one is replaced by the first payload that upgrades
// it, and replaces all that it upgrades.
int recordUpgrades(StoreSession* session, const char* payloadID) {
  const int result =
      queryNR(session,
              "INSERT OR REPLACE INTO upgraded_payloads (payloadIDOriginal, payloadIDUpgraded) "
              "SELECT PayloadIDb, PayloadID FROM dependencies WHERE PayloadIDb = '%q' AND type = 1 "
              "AND PayloadID IN (SELECT PayloadID FROM payloads) ORDER BY rowid LIMIT 1",
              payloadID);
  if (result != StoreResult::OK) return result;
  return queryNR(session,
                 "INSERT OR REPLACE INTO upgraded_payloads (payloadIDOriginal, payloadIDUpgraded) "
                 "SELECT PayloadIDb, PayloadID FROM dependencies WHERE PayloadID = '%q' AND "
                 "type = 1 AND PayloadIDb IN (SELECT PayloadID FROM payloads)",
                 payloadID);
}

}  // namespace

// --- Sessions ---

int pdbOpenSession(StoreSession** session, int openFlags) {
  return openSession(Store::Payloads, session, openFlags);
}

int pdbOpenSessionNoCreate(StoreSession** session, int openFlags) {
  return openSessionNoCreate(Store::Payloads, session, openFlags);
}

int pdbCloseSession(StoreSession* session) {
  return closeSession(session);
}

int pdbSessionCommit(StoreSession* session) {
  const int result = commitSession(session);
  if (result == StoreResult::OK) capsBackup();
  return result;
}

int pdbSessionRollback(StoreSession* session) {
  return rollbackSession(session);
}

int pdbGetLastModTime(unsigned* seconds) {
  return getLastModTime(Store::Payloads, seconds);
}

int pdbBackup() {
  return backupStore(Store::Payloads);
}

// --- Payloads ---

int pdbGetPayloads(StoreSession* session, unsigned state, const char*** payloadIDs) {
  if (state > InstallState::ANY) return StoreResult::INVALID_ARGUMENT;
  return queryList(session, payloadIDs,
                   "SELECT PayloadID FROM payloads WHERE %u IN (installState, %d) "
                   "ORDER BY installTime",
                   state, InstallState::ANY);
}

int pdbGetPayload(StoreSession* session, const char* payloadID, PdbPayloadInfo* payload) {
  if (payload == nullptr) return StoreResult::INVALID_ARGUMENT;
  const char** row = nullptr;
  const int result = queryList(
      session, &row,
      "SELECT PayloadID, ifnull(productFamily, ''), ifnull(productName, ''), ifnull(version, ''), "
      "ifnull(signature, ''), ifnull(installState, 0), ifnull(installTime, 0) FROM payloads "
      "WHERE PayloadID = '%q'",
      payloadID);
  if (result != StoreResult::OK) return result;
  *payload = {row[0], row[1], row[2], row[3], row[4], std::atoi(row[5]), std::atoi(row[6])};
  return result;
}

int pdbGetInstallState(StoreSession* session, const char* payloadID, int* state) {
  if (state == nullptr) return StoreResult::INVALID_ARGUMENT;
  const char* text = nullptr;
  const int result = querySingle(
      session, &text, "SELECT installState FROM payloads WHERE PayloadID = '%q'", payloadID);
  *state = text ? std::atoi(text) : InstallState::NOT_INSTALLED;
  return result;
}

int pdbSetInstallState(StoreSession* session, const char* payloadID, int state) {
  if (state != InstallState::NOT_INSTALLED && state != InstallState::INSTALLED) {
    return StoreResult::INVALID_ARGUMENT;
  }
  return whileLocked(session, [&] {
    int result = StoreResult::OK;
    if (state == InstallState::INSTALLED) {
      result = refuseConflicts(session, payloadID);
      if (result == StoreResult::OK) result = recordUpgrades(session, payloadID);
    }
    if (result != StoreResult::OK) return result;
    return queryNR(session,
                   "UPDATE payloads SET installState = %d, installTime = %lld "
                   "WHERE PayloadID = '%q'",
                   state, platform::nowInSeconds(), payloadID);
  });
}

int pdbAddPayload(StoreSession* session, const char* payloadID, const char* productFamily,
                  const char* productName, const char* version, const char* signature,
                  const char** conflicts, const char** upgrades) {
  int result = queryNR(session,
                       "INSERT OR REPLACE INTO payloads (PayloadID, productFamily, productName, "
                       "version, signature, installState, installTime) "
                       "VALUES ('%q', '%q', '%q', '%q', '%q', %d, %lld)",
                       payloadID, productFamily, productName, version, signature,
                       InstallState::NOT_INSTALLED, platform::nowInSeconds());
  if (result == StoreResult::OK) {
    result = addDependencies(session, payloadID, Relation::CONFLICTS, conflicts);
  }
  if (result == StoreResult::OK) {
    result = addDependencies(session, payloadID, Relation::UPGRADES, upgrades);
  }
  return result;
}

int pdbRemovePayload(StoreSession* session, const char* payloadID) {
  return queryNR(session,
                 "DELETE FROM payloads WHERE PayloadID = '%q' OR PayloadID IN ("
                 "SELECT payloadIDOriginal FROM upgraded_payloads WHERE payloadIDUpgraded = '%q')",
                 payloadID, payloadID);
}

// --- Relations ---

int pdbGetPayloadDependency(StoreSession* session, const char* payloadID, int type,
                            const char*** payloadIDs) {
  if (!canAskFor(type)) return StoreResult::INVALID_ARGUMENT;
  return queryList(session, payloadIDs,
                   "SELECT PayloadIDb FROM dependencies WHERE PayloadID = '%q' AND type = %d",
                   payloadID, type);
}

int pdbGetPayloadDependencyReverse(StoreSession* session, const char* payloadID, int type,
                                   const char*** payloadIDs) {
  if (!canAskFor(type)) return StoreResult::INVALID_ARGUMENT;
  return queryList(session, payloadIDs,
                   "SELECT PayloadID FROM dependencies WHERE PayloadIDb = '%q' AND type = %d",
                   payloadID, type);
}

int pdbGetPayloadDependencyKeysAndValues(StoreSession* session, int type, const char*** pairs) {
  if (!canAskFor(type)) return StoreResult::INVALID_ARGUMENT;
  return queryList(session, pairs, "SELECT PayloadID, PayloadIDb FROM dependencies WHERE type = %d",
                   type);
}

int pdbAddPayloadDependency(StoreSession* session, const char* payloadID, int type,
                            const char* otherID) {
  if (!isRelation(type)) return StoreResult::INVALID_ARGUMENT;
  return queryNR(session,
                 "INSERT OR REPLACE INTO dependencies (PayloadID, PayloadIDb, type) "
                 "VALUES ('%q', '%q', %d)",
                 payloadID, otherID, type);
}

int pdbRemovePayloadDependency(StoreSession* session, const char* payloadID, int type,
                               const char* otherID) {
  if (otherID == nullptr) {
    return queryNR(session, "DELETE FROM dependencies WHERE PayloadID = '%q' AND type = %d",
                   payloadID, type);
  }
  return queryNR(session,
                 "DELETE FROM dependencies "
                 "WHERE PayloadID = '%q' AND type = %d AND PayloadIDb = '%q'",
                 payloadID, type, otherID);
}

int pdbGetUpgradedPayloadsKeysAndValues(StoreSession* session, const char*** pairs) {
  return queryList(session, pairs,
                   "SELECT payloadIDOriginal, payloadIDUpgraded FROM upgraded_payloads");
}

int pdbAddUpgradedPayloads(StoreSession* session, const char* replacedID, const char* upgradingID) {
  return queryNR(session,
                 "INSERT OR REPLACE INTO upgraded_payloads (payloadIDOriginal, payloadIDUpgraded) "
                 "VALUES ('%q', '%q')",
                 replacedID, upgradingID);
}

int pdbRemoveUpgradePayloads(StoreSession* session, const char* upgradingID) {
  return queryNR(session, "DELETE FROM upgraded_payloads WHERE payloadIDUpgraded = '%q'",
                 upgradingID);
}

// --- Data ---

int pdbGetPayloadData(StoreSession* session, const char* payloadID, int domain, const char* key,
                      const char** value) {
  return querySingle(session, value,
                     "SELECT value FROM payload_data "
                     "WHERE PayloadID = '%q' AND domain = '%d' AND key = '%q'",
                     payloadID, domain, key);
}

int pdbGetPayloadDataKeys(StoreSession* session, const char* payloadID, int domain,
                          const char*** keys) {
  return queryList(session, keys,
                   "SELECT key FROM payload_data WHERE PayloadID = '%q' AND domain = '%d'",
                   payloadID, domain);
}

int pdbGetPayloadDataKeysAndValues(StoreSession* session, const char* payloadID, int domain,
                                   const char*** pairs) {
  return queryList(session, pairs,
                   "SELECT key, value FROM payload_data WHERE PayloadID = '%q' AND domain = '%d'",
                   payloadID, domain);
}

int pdbSetPayloadData(StoreSession* session, const char* payloadID, int domain, const char* key,
                      const char* value) {
  if (value == nullptr) return pdbRemovePayloadData(session, payloadID, domain, key);
  return queryNR(session,
                 "INSERT OR REPLACE INTO payload_data (PayloadID, domain, key, value) "
                 "VALUES ('%q', '%d', '%q', '%q')",
                 payloadID, domain, key, value);
}

int pdbRemovePayloadData(StoreSession* session, const char* payloadID, int domain,
                         const char* key) {
  return queryNR(session,
                 "DELETE FROM payload_data "
                 "WHERE PayloadID = '%q' AND domain = '%d' AND key = '%q'",
                 payloadID, domain, key);
}

int pdbRemovePayloadDomainData(StoreSession* session, const char* payloadID, int domain) {
  if (domain < 0 || domain > kLastDomain) return StoreResult::INVALID_ARGUMENT;
  return queryNR(session, "DELETE FROM payload_data WHERE PayloadID = '%q' AND domain = '%d'",
                 payloadID, domain);
}

// --- User actions ---

int pdbGetUserAction(StoreSession* session, const char*** actions) {
  return queryList(session, actions, "SELECT product_id, actor, time_action FROM user_actions");
}

int pdbGetUserActionForProductID(StoreSession* session, const char* productID,
                                 const char*** actions) {
  return queryList(session, actions,
                   "SELECT product_id, actor, time_action FROM user_actions "
                   "WHERE product_id = '%q'",
                   productID);
}

int pdbSetUserAction(StoreSession* session, const char* productID, const char* actor) {
  return queryNR(session,
                 "INSERT INTO user_actions (product_id, actor, time_action) "
                 "VALUES ('%q', '%q', '%lld')",
                 productID, actor, platform::nowInSeconds());
}

int pdbRemoveUserAction(StoreSession* session, const char* productID) {
  return queryNR(session, "DELETE FROM user_actions WHERE product_id = '%q'", productID);
}

// --- Files ---

bool pdbGetAliasDataForFile(const std::string& path, std::string& aliasText) {
  return withoutExceptions([&] {
           return pdbiGetAliasDataForFile(path, aliasText) ? StoreResult::OK : StoreResult::FAILED;
         }) == StoreResult::OK;
}
