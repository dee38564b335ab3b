// Functions that need both the local media database and the payloads that the installer knows.

#include <string>

#include "stores/InstalledLocation.h"
#include "stores/MdbFunctions.h"
#include "stores/PdbFunctions.h"
#include "stores/StoreFiles.h"
#include "stores/StoreSession.h"

using namespace velto::ProductsPanel;

namespace {

// --- Clean-up ---

constexpr unsigned kAnyInstallState = 4;

constexpr const char* kPreparations[] = {
    // For each deleted licence, these triggers look through all others. kLastSteps does that once.
    // The triggers in the file itself don't run, and so can stay.
    "DROP TRIGGER IF EXISTS temp.ctd_eula_content",
    "DROP TRIGGER IF EXISTS temp.ctd_eula_version",
    // A trigger finds the products of each deleted payload with this index.
    "CREATE INDEX for_cleanup ON SuitePayloads(PayloadID)",
    // The ids of all payloads and products that the installer knows, in any state.
    "CREATE TEMP TABLE known(id TEXT PRIMARY KEY)",
};

// A payload that belongs to no product stays.
constexpr char kRemovePayloads[] =
    "DELETE FROM Payloads WHERE PayloadID NOT IN known "
    "AND PayloadID IN (SELECT PayloadID FROM SuitePayloads) "
    "AND PayloadID NOT IN (SELECT PayloadID FROM SuitePayloads WHERE ProductID IN known)";

constexpr char kRemoveProducts[] = "DELETE FROM Suites WHERE ProductID NOT IN known";

// Removes licences that no payload needs any more.
constexpr char kRemoveLicences[] =
    "DELETE FROM EULA_Version WHERE eula_hash IN "
    "(SELECT eula_hash FROM EULA_Content EXCEPT SELECT eula_hash FROM EULA_Ref)";

constexpr const char* kLastSteps[] = {
    "DROP INDEX for_cleanup",
    kRemoveLicences,
    "DELETE FROM EULA_Content WHERE eula_hash NOT IN (SELECT eula_hash FROM EULA_Ref)",
};

// Waits until no installer records payloads. It may add its medium while it does so. If this
// program waited for it with the media database locked, both would wait for each other.
void waitForInstallers() {
  StoreSession* payloads = nullptr;
  pdbOpenSessionNoCreate(&payloads, dbcore::kOpenOrCreate);
  whileLocked(payloads, [] { return StoreResult::OK; });
  pdbCloseSession(payloads);
}

int copyKnownIds(StoreSession* media) {
  StoreSession* payloads = nullptr;
  int result = pdbOpenSessionNoCreate(&payloads, dbcore::kOpenOrCreate);
  if (result != StoreResult::OK) return result;
  queryNR(payloads, "PRAGMA busy_timeout = 0");
  // The store is locked, so that this fails while somebody records payloads that can't be seen yet.
  result = whileLocked(payloads, [&] {
    const char** ids = nullptr;
    int copied = pdbGetPayloads(payloads, kAnyInstallState, &ids);
    if (copied == StoreResult::NOT_FOUND) copied = StoreResult::OK;
    for (; copied == StoreResult::OK && *ids; ++ids) {
      copied = queryNR(media, "INSERT INTO known VALUES ('%q')", *ids);
    }
    return copied;
  });
  pdbCloseSession(payloads);
  return result;
}

// Returns the result for the caller of the clean-up. Single steps may fail, for example if the
// first medium lacked a table: what they are about stays, and that is no error. A database that is
// damaged or can't be written is one.
int reported(int result) {
  const bool isSingle = result == StoreResult::NOT_FOUND || result == StoreResult::FAILED ||
                        result == StoreResult::CONSTRAINT_FAILED;
  return isSingle ? StoreResult::OK : result;
}

int removeUnneeded(StoreSession* media) {
  // A database without products or payloads is left alone.
  const char** ids = nullptr;
  int result = mdbGetProductIDList(media, &ids);
  if (result == StoreResult::OK) result = mdbGetPayloads(media, &ids);
  if (result != StoreResult::OK) return reported(result);

  for (const char* statement : kPreparations) {
    result = reported(queryNR(media, statement));
    if (result != StoreResult::OK) return result;
  }
  std::string path;
  if (!getStorePath(Store::Payloads, path)) return StoreResult::OPEN_FAILED;
  // Without this file nothing was ever installed. If it exists but can't be read, nothing is
  // removed.
  const bool hasPayloads = capsiPathExists(path);
  result = hasPayloads ? copyKnownIds(media) : StoreResult::OK;
  if (result != StoreResult::OK) return result;

  result = queryNR(media, kRemovePayloads);
  // The products stay if removing the payloads has failed: a payload without a product would never
  // be removed.
  if (result == StoreResult::OK && hasPayloads) result = queryNR(media, kRemoveProducts);
  for (const char* statement : kLastSteps) {
    if (reported(result) == StoreResult::OK) result = queryNR(media, statement);
  }
  return reported(result);
}

// --- Updates ---

// Two of the states that InstalledLocation.h explains.
constexpr int kNotInstalled = 0;
constexpr int kLost = 3;

}  // namespace

int mdbPerformCleanup() {
  StoreSession* media = nullptr;
  int result = mdbOpenSessionNoCreate(&media, dbcore::kOpenOrCreate);
  if (result != StoreResult::OK) return result;
  waitForInstallers();
  result = whileLocked(media, [&] { return removeUnneeded(media); });
  if (result == StoreResult::OK) result = mdbSessionCommit(media);
  if (result == StoreResult::OK) {
    queryNR(media, "VACUUM");
  } else {
    mdbSessionRollback(media);
  }
  const int closeResult = mdbCloseSession(media);
  return result == StoreResult::OK ? closeResult : result;
}

int pdbCanApplyUpdateForInventory(StoreSession* session, const char* channelID, bool* canApply) {
  if (isAnyMissing(session, channelID, canApply)) return StoreResult::INVALID_ARGUMENT;
  *canApply = false;
  StoreSession* media = nullptr;
  int result = mdbOpenSessionNoCreate(&media, dbcore::kOpenOrCreate);
  if (result != StoreResult::OK) return result;

  const char** payloads = nullptr;
  result = mdbGetPayloadsForInventory(media, channelID, &payloads);
  for (; *payloads; ++payloads) {
    int state = kNotInstalled;
    const char* folder = nullptr;
    result = pdbGetInstalledPayloadState(session, *payloads, &state, &folder);
    if (result != StoreResult::OK || state == kNotInstalled) continue;
    *canApply = state != kLost;
    if (state == kLost) break;
  }
  mdbCloseSession(media);
  return result;
}
