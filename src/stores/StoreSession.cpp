#include "stores/StoreSession.h"

#include <memory>

#include "platform/Enumerations.h"
#include "stores/StoreFiles.h"
#include "stores/StoreSchemas.h"

namespace velto::ProductsPanel {
namespace {

// In the order of Store.
constexpr struct StoreFile {
  const char* folder;  // below the folder of all stores
  const char* name;
  CapsiDataStore::Schemas schemas;
  schemaType type;
  bool isShared;
} kStores[] = {
    {"caps", "Media_db.db", gMdbSchemas, schemaType::Media, false},
    {"caps", "pdb.db", gPdbSchemas, schemaType::Payloads, false},
    {"Velto PCD", "pcd.db", gPcdSchemas, schemaType::Common, false},
    {"Velto PCD/cache", "cache.db", gHbSchemas, schemaType::Common, true},
    {"caps", "caps.db", gCapsSchemas, schemaType::Common, false},
};
static_assert(std::size(kStores) == platform::valueCount<Store>);

constexpr char kBackupFolder[] = "backup";

const StoreFile& fileOf(Store store) {
  return kStores[static_cast<int>(store)];
}

bool getFolder(const char* name, std::string& folder) {
  return capsiDbPath(folder) && capsiPathAppend(folder, name, folder);
}

int open(const StoreFile& file, const std::string& folder, bool skipAccess, bool isVersioned,
         int openFlags, StoreSession** session) {
  std::unique_ptr<StoreSession> opened(
      new StoreSession{CapsiDataStore(folder, file.name, file.schemas, file.isShared, skipAccess,
                                      file.type, isVersioned, openFlags)});
  const int result = opened->store.getState();
  if (result == StoreResult::OK) *session = opened.release();
  return result;
}

}  // namespace

// --- Sessions ---

int openSession(Store store, StoreSession** session, int openFlags) {
  if (session == nullptr) return StoreResult::INVALID_ARGUMENT;
  *session = nullptr;
  return withoutExceptions([&] {
    std::string folder;
    if (!getFolder(fileOf(store).folder, folder)) return StoreResult::OPEN_FAILED;
    return open(fileOf(store), folder, false, true, openFlags, session);
  });
}

int openSessionNoCreate(Store store, StoreSession** session, int openFlags) {
  if (session == nullptr) return StoreResult::INVALID_ARGUMENT;
  return withoutExceptions([&] {
    std::string path;
    if (!getStorePath(store, path) || !capsiFileExists(path)) return StoreResult::NOT_FOUND;
    return openSession(store, session, openFlags);
  });
}

int openSessionWithPath(Store store, const char* folder, bool isVersioned, StoreSession** session) {
  if (isAnyMissing(folder, session)) return StoreResult::INVALID_ARGUMENT;
  *session = nullptr;
  return withoutExceptions([&] {
    if (!capsiPathExists(folder)) return StoreResult::OPEN_FAILED;
    return open(fileOf(store), folder, true, isVersioned, dbcore::kOpenOrCreate, session);
  });
}

int closeSession(StoreSession* session) {
  if (session == nullptr) return StoreResult::INVALID_ARGUMENT;
  const std::unique_ptr<StoreSession> closed(session);
  return withoutExceptions([&] {
    const int result = closed->store.commit();
    const int closeResult = closed->store.dbClose();
    return result == StoreResult::OK ? closeResult : result;
  });
}

int commitSession(StoreSession* session) {
  if (session == nullptr) return StoreResult::INVALID_ARGUMENT;
  return withoutExceptions([&] { return session->store.commit(); });
}

int rollbackSession(StoreSession* session) {
  if (session == nullptr) return StoreResult::INVALID_ARGUMENT;
  return withoutExceptions([&] { return session->store.rollback(); });
}

// --- Files ---

bool getStorePath(Store store, std::string& path) {
  return getFolder(fileOf(store).folder, path) && capsiPathAppend(path, fileOf(store).name, path);
}

bool getBackupPath(Store store, std::string& path) {
  return getFolder(kBackupFolder, path) && capsiPathAppend(path, fileOf(store).name, path);
}

int getLastModTime(Store store, unsigned* seconds) {
  if (seconds == nullptr) return StoreResult::INVALID_ARGUMENT;
  return withoutExceptions([&] {
    std::string path;
    if (!getStorePath(store, path) || !capsiFileExists(path)) return StoreResult::NOT_FOUND;
    *seconds = capsiGetFileModTime(path);
    return StoreResult::OK;
  });
}

int backupStore(Store store) {
  return withoutExceptions([&] {
    std::string path, backupFolder, backup;
    if (!getStorePath(store, path) || !capsiFileExists(path) ||
        !getFolder(kBackupFolder, backupFolder) || !getBackupPath(store, backup)) {
      return StoreResult::NOT_FOUND;
    }
    const int result =
        capsiPathExists(backupFolder) ? StoreResult::OK : capsiCreateDirectory(backupFolder);
    return capsiCopyDatabaseFile(path, backup) ? result : StoreResult::IO_ERROR;
  });
}

}  // namespace velto::ProductsPanel
