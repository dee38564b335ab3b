#pragma once

// The results of the functions that use the installer's stores: StoreResult::OK and so on, or
// STORE_OK in plain C. Other programs know the numbers.

#ifdef __cplusplus
#define STORE_RESULT(name, number) inline constexpr int name = number
namespace velto::ProductsPanel::StoreResult {
#else
#define STORE_RESULT(name, number) enum { STORE_##name = number }
#endif

STORE_RESULT(OK, 0);
// The store isn't open, or couldn't be opened for a reason that has no result of its own. A missing
// file gives NOT_FOUND or ACCESS_DENIED, a damaged one IO_ERROR, and a null session
// INVALID_ARGUMENT.
STORE_RESULT(OPEN_FAILED, 1);
STORE_RESULT(OUT_OF_MEMORY, 3);
STORE_RESULT(IO_ERROR, 4);  // reading or writing failed, or the file is damaged
// `CapsiDataStore::loadSchema` was asked for a version of the tables that doesn't exist. The panel
// never asks for such a version. A store that is too new gives NEWER_SCHEMA instead.
STORE_RESULT(NO_SCHEMA, 5);
STORE_RESULT(CONSTRAINT_FAILED, 6);  // the change breaks a rule of the tables, such as a unique key
STORE_RESULT(NOT_FOUND, 8);
STORE_RESULT(INVALID_ARGUMENT, 10);
// The user may not do that. For example, only root may make the folder of a store. Also the result
// when a missing store is opened only to read it.
STORE_RESULT(ACCESS_DENIED, 11);
STORE_RESULT(FAILED, 12);        // any other failure, such as a missing table
STORE_RESULT(NEWER_SCHEMA, 13);  // only a newer version of this program can use the store
STORE_RESULT(BUSY, 14);          // another session has locked the store for too long
// A payload can't become installed while the store lists another one that conflicts with it, even
// if that one isn't installed.
STORE_RESULT(CONFLICTING_PAYLOAD, 16);
STORE_RESULT(CANCELLED, 18);  // the caller's own progress function has ended the work
STORE_RESULT(COPY_FAILED, -16);

#undef STORE_RESULT
#ifdef __cplusplus
}  // namespace velto::ProductsPanel::StoreResult
#endif
