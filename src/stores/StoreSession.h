#pragma once

#include <new>
#include <string>
#include <type_traits>

#include "stores/CapsiDataStore.h"

// The handle of an open store. Other programs only know its name.
struct StoreSession {
  velto::ProductsPanel::CapsiDataStore store;
};

// What the plain functions of the five stores have in common. No exception leaves these functions,
// and a null session or place for the result gives INVALID_ARGUMENT.
namespace velto::ProductsPanel {

enum class Store {
  Media,        // Media_db.db
  Payloads,     // pdb.db
  DomainData,   // pcd.db
  DomainCache,  // cache.db
  Caps,         // caps.db
};

constexpr int openFlagsFor(bool isReadOnly) {
  return isReadOnly ? dbcore::kOpenReadOnly : dbcore::kOpenOrCreate;
}

// After a failure the session is null.
int openSession(Store store, StoreSession** session, int openFlags);
// Without the file: NOT_FOUND, and the session stays as it is.
int openSessionNoCreate(Store store, StoreSession** session, int openFlags);
// Opens a medium's file like the store's in a folder that exists, to read and write, and leaves the
// access rights alone. Its tables are brought up to date only when `isVersioned`.
int openSessionWithPath(Store store, const char* folder, bool isVersioned, StoreSession** session);
// Commits, and closes in any case.
int closeSession(StoreSession* session);
int commitSession(StoreSession* session);
int rollbackSession(StoreSession* session);

// In seconds since 1970; opens nothing.
int getLastModTime(Store store, unsigned* seconds);
// Copies what is committed to the folder "backup". The copy replaces the former one when it is
// whole.
int backupStore(Store store);

// Where the store's file and its backup are, or would be. False when the machine has no place for
// them.
bool getStorePath(Store store, std::string& path);
bool getBackupPath(Store store, std::string& path);

// Runs the body of a plain function.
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

// Whether one of a plain function's arguments is a null pointer.
template <typename... Arguments>
bool isAnyMissing(Arguments... arguments) {
  const auto isMissing = [](auto argument) {
    if constexpr (std::is_pointer_v<decltype(argument)>) return argument == nullptr;
    return false;
  };
  return (isMissing(arguments) || ...);
}

// Plain functions that are one query. All texts are required.
//
//   return queryList(session, list, "SELECT PayloadID FROM Payloads WHERE type = '%q'", type);
template <typename... Arguments>
int queryList(StoreSession* session, const char*** list, const char* format,
              Arguments... arguments) {
  if (isAnyMissing(session, list, arguments...)) return StoreResult::INVALID_ARGUMENT;
  return withoutExceptions([&] { return session->store.queryList(list, format, arguments...); });
}

template <typename... Arguments>
int querySingle(StoreSession* session, const char** text, const char* format,
                Arguments... arguments) {
  if (isAnyMissing(session, text, arguments...)) return StoreResult::INVALID_ARGUMENT;
  return withoutExceptions([&] { return session->store.querySingle(text, format, arguments...); });
}

template <typename... Arguments>
int queryNR(StoreSession* session, const char* format, Arguments... arguments) {
  if (isAnyMissing(session, arguments...)) return StoreResult::INVALID_ARGUMENT;
  return withoutExceptions([&] { return session->store.queryNR(format, arguments...); });
}

// Plain functions that look first and then change what depends on it. The steps answer a result.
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
