#pragma once

#include <new>
#include <string>
#include <type_traits>

#include "stores/CapsiDataStore.h"

// A database session: the open connection to a store. Other programs only know the name of the
// type.
struct StoreSession {
  velto::ProductsPanel::CapsiDataStore store;
};

// What the functions for other programs have in common (MdbFunctions.h, PdbFunctions.h,
// PcdFunctions.h). No exception leaves such a function. It returns INVALID_ARGUMENT when the
// session, or the place for its result, is null.

namespace velto::ProductsPanel {

// The installer's stores.
enum class Store {
  Media,        // the file Media_db.db
  Payloads,     // the file pdb.db
  DomainData,   // the file pcd.db
  DomainCache,  // the file cache.db
  Caps,         // the file caps.db
};

// Returns the `dbcore::OpenFlags` to open a store only to read, or to write it and to make what is
// missing.
constexpr int openFlagsFor(bool isReadOnly) {
  return isReadOnly ? dbcore::kOpenReadOnly : dbcore::kOpenOrCreate;
}

// Opens a store. After a failure `*session` is null.
int openSession(Store store, StoreSession** session, int openFlags);
// Opens a store if its file exists. Otherwise returns NOT_FOUND, and `*session` stays as it is.
int openSessionNoCreate(Store store, StoreSession** session, int openFlags);
// Opens a file like the store's in another folder, such as a medium's, to read and write it. The
// folder has to exist, and the file keeps its access rights. Its tables are brought up to date only
// when `isVersioned`.
int openSessionWithPath(Store store, const char* folder, bool isVersioned, StoreSession** session);
// Commits the transaction and closes the session. It is closed even when the commit fails.
int closeSession(StoreSession* session);
// Ends the transaction and keeps its changes.
int commitSession(StoreSession* session);
// Ends the transaction and undoes its changes.
int rollbackSession(StoreSession* session);

// Tells when the store's file was last changed, in seconds since 1970. Doesn't open the store.
int getLastModTime(Store store, unsigned* seconds);
// Copies the store's committed content into the folder "backup". The copy replaces the former one
// only when it is whole.
int backupStore(Store store);

// Tells the path of the store's file, which need not exist. Returns false when the machine has no
// folder for it.
bool getStorePath(Store store, std::string& path);
// Tells the path of the store's backup, which need not exist. Returns false when the machine has no
// folder for it.
bool getBackupPath(Store store, std::string& path);

// Runs the body of a function for other programs, and returns its result. An exception becomes
// OUT_OF_MEMORY or FAILED.
template <typename Work>
int withoutExceptions(Work work) noexcept {
  try {
    return work();
  } catch (const std::bad_alloc&) {
    return StoreResult::OUT_OF_MEMORY;
  } catch (...) {
    return StoreResult::FAILED;
  }
}

// Whether one of the arguments is a null pointer.
template <typename... Arguments>
bool isAnyMissing(Arguments... arguments) {
  const auto isMissing = [](auto argument) {
    if constexpr (std::is_pointer_v<decltype(argument)>) return argument == nullptr;
    return false;
  };
  return (isMissing(arguments) || ...);
}

// Does the whole work of a function for other programs that lists the result of one query. Returns
// INVALID_ARGUMENT when an argument is null.
//
//   return queryList(session, list, "SELECT PayloadID FROM Payloads WHERE type = '%q'", type);
template <typename... Arguments>
int queryList(StoreSession* session, const char*** list, const char* format,
              Arguments... arguments) {
  if (isAnyMissing(session, list, arguments...)) return StoreResult::INVALID_ARGUMENT;
  return withoutExceptions([&] { return session->store.queryList(list, format, arguments...); });
}

// Does the whole work of a function for other programs that reads a single text with one query.
// Returns INVALID_ARGUMENT when an argument is null.
template <typename... Arguments>
int querySingle(StoreSession* session, const char** text, const char* format,
                Arguments... arguments) {
  if (isAnyMissing(session, text, arguments...)) return StoreResult::INVALID_ARGUMENT;
  return withoutExceptions([&] { return session->store.querySingle(text, format, arguments...); });
}

// Does the whole work of a function for other programs that changes the store with one statement.
// Returns INVALID_ARGUMENT when an argument is null.
template <typename... Arguments>
int queryNR(StoreSession* session, const char* format, Arguments... arguments) {
  if (isAnyMissing(session, arguments...)) return StoreResult::INVALID_ARGUMENT;
  return withoutExceptions([&] { return session->store.queryNR(format, arguments...); });
}

// Runs steps that read the store and then change what depends on it: no other program can change
// the store in between. The steps return a StoreResult.
//
//   return whileLocked(session, [&] {
//     const int result = refuseConflicts(session, payloadID);
//     return result == StoreResult::OK ? queryNR(session, "UPDATE ...") : result;
//   });
template <typename Steps>
int whileLocked(StoreSession* session, Steps steps) {
  if (session == nullptr) return StoreResult::INVALID_ARGUMENT;
  return withoutExceptions(
      [&] { return session->store.whileLocked([&] { return withoutExceptions(steps); }); });
}

}  // namespace velto::ProductsPanel
