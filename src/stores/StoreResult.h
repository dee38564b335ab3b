#pragma once

// The results of all functions that use the installer's stores: StoreResult::OK and so on, or
// STORE_OK in plain C. Other programs know the numbers.

#ifdef __cplusplus
#define STORE_RESULT(name, number) inline constexpr int name = number
namespace velto::ProductsPanel::StoreResult {
#else
#define STORE_RESULT(name, number) enum { STORE_##name = number }
#endif

STORE_RESULT(OK, 0);
STORE_RESULT(OPEN_FAILED, 1);
STORE_RESULT(OUT_OF_MEMORY, 3);
STORE_RESULT(IO_ERROR, 4);  // also for a damaged file
STORE_RESULT(NO_SCHEMA, 5);
STORE_RESULT(CONSTRAINT_FAILED, 6);
STORE_RESULT(NOT_FOUND, 8);
STORE_RESULT(INVALID_ARGUMENT, 10);
// The user may not do that. Only root may make the folder of a store.
STORE_RESULT(ACCESS_DENIED, 11);
STORE_RESULT(FAILED, 12);
STORE_RESULT(NEWER_SCHEMA, 13);
STORE_RESULT(BUSY, 14);
STORE_RESULT(CONFLICTING_PAYLOAD, 16);
STORE_RESULT(CANCELLED, 18);
STORE_RESULT(COPY_FAILED, -16);

#undef STORE_RESULT
#ifdef __cplusplus
}  // namespace velto::ProductsPanel::StoreResult
#endif
