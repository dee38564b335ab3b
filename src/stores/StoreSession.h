#pragma once

#include <new>
#include <string>
#include <type_traits>

#include "stores/CapsiDataStore.h"

// A database session: the open connection to a store. Other programs only have pointers to it, and
// don't know its members.
struct StoreSession {
  velto::ProductsPanel::CapsiDataStore store;
};

// What the functions for other programs have in common (MdbFunctions.h, PdbFunctions.h,
// PcdFunctions.h). No exception leaves such a function. It returns INVALID_ARGUMENT when the
// session, or the place for its result, is null.

namespace velto::ProductsPanel {

// The installer's stores.
enum class Store {
  Media,        // Media_db.db: what install media say about products
  Payloads,     // pdb.db: which payloads are installed
  DomainData,   // pcd.db: data of the installer's components
  DomainCache,  // cache.db: data of the installer's components that everybody may write
  Caps,         // caps.db: records of payloads, for other programs only
};

// Returns the `dbcore::OpenFlags` for opening a store: either only to read it, or to also write it
// and to make what is missing.
constexpr int openFlagsFor(bool isReadOnly) {
  return isReadOnly ? dbcore::kOpenReadOnly : dbcore::kOpenOrCreate;
}

// Opens a store. Returns a `StoreResult`; after a failure `*session` is null. `openFlags` are
// `dbcore::OpenFlags`. `closeSession` closes the session.
int openSession(Store store, StoreSession** session, int openFlags);
// Opens a store, but only if its file exists. Returns a `StoreResult`: NOT_FOUND when there is no
// such file, and then `*session` stays as it is. `openFlags` are `dbcore::OpenFlags`.
// `closeSession` closes the session.
int openSessionNoCreate(Store store, StoreSession** session, int openFlags);
// Opens a store that lies in another folder than usual, such as the media database of an install
// medium, to read and write it. The folder has to exist; a missing file is made. With
// `isVersioned`, brings the file's tables up to date. Returns a `StoreResult`. `closeSession`
// closes the session.
int openSessionWithPath(Store store, const char* folder, bool isVersioned, StoreSession** session);
// Commits the changes, and closes the session even when that fails. Returns a `StoreResult`.
int closeSession(StoreSession* session);
// Commits the changes since the last commit. The session stays open. Returns a `StoreResult`.
int commitSession(StoreSession* session);
// Undoes the changes since the last commit. The session stays open. Returns a `StoreResult`.
int rollbackSession(StoreSession* session);

// Tells when the store's file was last changed, in seconds since 1970, without opening the store.
// Returns a `StoreResult`, such as NOT_FOUND when there is no such file.
int getLastModTime(Store store, unsigned* seconds);
// Copies what is committed in the store into the folder "backup". The copy replaces the previous
// one only when it is complete. Returns a `StoreResult`.
int backupStore(Store store);

// Tells the path of the store's file, which need not exist. Returns false when the machine has no
// folder for it.
bool getStorePath(Store store, std::string& path);
// Tells the path of the store's backup, which need not exist. Returns false when the machine has no
// folder for it.
bool getBackupPath(Store store, std::string& path);

// Calls `work`, and returns the `StoreResult` that it returns. An exception becomes OUT_OF_MEMORY
// or FAILED, as no function for other programs may let one out.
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

// Runs a query, and hands out the texts of all rows, one row after the other, as a list that ends
// with a null. A column that is NULL would look like that end, so use SQL's `ifnull` for it. The
// session owns the list. `format` is the SQL statement, filled in as by printf, with '%q' for
// texts. Returns a `StoreResult`, such as NOT_FOUND when there are no rows: then the list is empty,
// not null.
//
// No exception gets out, so a function for other programs can consist of this call alone:
//
//   return queryList(session, list, "SELECT PayloadID FROM Payloads WHERE type = '%q'", type);
template <typename... Arguments>
int queryList(StoreSession* session, const char*** list, const char* format,
              Arguments... arguments) {
  if (isAnyMissing(session, list, arguments...)) return StoreResult::INVALID_ARGUMENT;
  return withoutExceptions([&] { return session->store.queryList(list, format, arguments...); });
}

// Runs a query, and hands out the first column of the first row, which is an empty text for NULL.
// Use the text only if the result is OK. The session owns it. `format` is the SQL statement, filled
// in as by printf, with '%q' for texts. Returns a `StoreResult`, such as NOT_FOUND when there is no
// row, or INVALID_ARGUMENT when one of the arguments is null.
//
// No exception gets out, so a function for other programs can consist of this call alone.
template <typename... Arguments>
int querySingle(StoreSession* session, const char** text, const char* format,
                Arguments... arguments) {
  if (isAnyMissing(session, text, arguments...)) return StoreResult::INVALID_ARGUMENT;
  return withoutExceptions([&] { return session->store.querySingle(text, format, arguments...); });
}

// Changes the store with one SQL statement, which has no result. `format` is the SQL statement,
// filled in as by printf, with '%q' for texts. Returns a `StoreResult`, such as INVALID_ARGUMENT
// when one of the arguments is null.
//
// No exception gets out, so a function for other programs can consist of this call alone.
template <typename... Arguments>
int queryNR(StoreSession* session, const char* format, Arguments... arguments) {
  if (isAnyMissing(session, arguments...)) return StoreResult::INVALID_ARGUMENT;
  return withoutExceptions([&] { return session->store.queryNR(format, arguments...); });
}

// Runs steps that read the store and then change it. No other program can change the store in
// between. The steps return a `StoreResult`, and this returns the same. When the store can't be
// locked, they don't run, and the result says why, such as BUSY.
//
// When the steps succeed, their changes still have to be committed, by `commitSession` or
// `closeSession`. Until then no other program can change the store.
//
// When the steps fail, their changes are undone, unless the session had uncommitted changes when
// `whileLocked` was called. In that case nothing is undone until you call `rollbackSession`, which
// undoes the earlier changes, too.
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
