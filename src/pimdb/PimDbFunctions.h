#pragma once

#include <stdbool.h>

#include "pimdb/PimDbTypes.h"
#include "platform/Export.h"

// Functions for other programs, also those in plain C, to read and write the database of installed
// products. They load the plug-in and look these functions up by name.
//
// Every function returns a PIMDBWrapperStatus, and all but the first take the id of an open
// database session. A session is one connection to the database, for one thread at a time. Its id
// is a pointer: with a copy of the text there, a function returns PIMDB_NO_SUCH_SESSION.
//
// The first session for writing makes the database, which then stays. Removing its file while other
// programs use it would lose what they record.
//
// A program that is killed may leave the file half-written. The next question of any program whose
// user may write the file and its folder repairs it. Until then, users who may only read it get
// PIMDB_ACCESS_DENIED.
//
// Texts are UTF-8. Texts and records that are handed out belong to the session and are valid until
// it is closed.

#ifdef __cplusplus
extern "C" {
#endif

// --- Sessions ---

// Opens the database, and hands out the id of the new session.
PANEL_EXPORT int pimDbCreateSession(const char** sessionId, DBOpenMode mode);
// Sets the logger for the session's log lines, which is a YELMLogger (yelmutils/Log.h). It has to
// live until the session is closed.
PANEL_EXPORT int pimDbSetYELMLogger(const char* sessionId, void* logger);
// Closes the session, and frees all texts and records that it has handed out.
PANEL_EXPORT int pimDbCloseSession(const char* sessionId);

// --- Single values ---

// Tells whether a product version is installed; `status` may be null. It counts as not installed,
// with the result PIMDB_NOT_FOUND, when its folder is missing, or when the folder or the
// application is in the Trash. A missing application doesn't matter.
PANEL_EXPORT int pimDbGetProductInstallStatus(const char* sessionId, const char* sapCode,
                                              const char* productVersion, ZVProcessorFamily family,
                                              ZVInstallStatus* status);
// Tells whether a package of the product is stored: `status` becomes ZV_STATUS_INSTALLED if it is,
// and 0 if it isn't. Both are a success.
PANEL_EXPORT int pimDbGetPackageInstallStatus(const char* sessionId, const char* sapCode,
                                              const char* productVersion, ZVProcessorFamily family,
                                              const char* packageName, const char* packageVersion,
                                              ZVInstallStatus* status);

// Hands out the text that is stored about the product under this key. When there is none, returns
// PIMDB_NOT_FOUND and hands out an empty text.
PANEL_EXPORT int pimDbGetProductMetaInfo(const char* sessionId, const char* sapCode,
                                         const char* productVersion, ZVProcessorFamily family,
                                         ProductMetaInfoKey key, char** value);
// Hands out the text that is stored about the product under this key. When there is none, returns
// PIMDB_NOT_FOUND and hands out an empty text.
PANEL_EXPORT int pimDbGetProductMetaInfoC(const char* sessionId, const char* sapCode,
                                          const char* productVersion, ZVProcessorFamily family,
                                          const char* key, char** value);
// Hands out the text that is stored about the package under this key. When there is none, returns
// PIMDB_NOT_FOUND and hands out an empty text.
PANEL_EXPORT int pimDbGetPackageMetaInfo(const char* sessionId, const char* sapCode,
                                         const char* productVersion, ZVProcessorFamily family,
                                         const char* packageName, const char* packageVersion,
                                         PackageMetaInfoKey key, char** value);
// Hands out the text that is stored about the package under this key. When there is none, returns
// PIMDB_NOT_FOUND and hands out an empty text.
PANEL_EXPORT int pimDbGetPackageMetaInfoC(const char* sessionId, const char* sapCode,
                                          const char* productVersion, ZVProcessorFamily family,
                                          const char* packageName, const char* packageVersion,
                                          const char* key, char** value);

// Hands out the installed versions of the product, joined by commas. If `language` isn't null, only
// those whose list of languages contains this text.
PANEL_EXPORT int pimDbGetProductInstalledVersions(const char* sessionId, const char* sapCode,
                                                  ZVProcessorFamily family, const char* language,
                                                  char** versions);
// Hands out the folder in which the product version is installed, even if it was moved since. When
// the folder is missing, returns PIMDB_NOT_FOUND and hands out its stored path.
PANEL_EXPORT int pimDbGetProductInstallDir(const char* sessionId, const char* sapCode,
                                           const char* productVersion, ZVProcessorFamily family,
                                           char** installDir);
// Hands out the path that launches the product version. It may hold tokens such as "[InstallDir]".
PANEL_EXPORT int pimDbGetProductLaunchPath(const char* sessionId, const char* sapCode,
                                           const char* productVersion, ZVProcessorFamily family,
                                           char** launchPath);

// --- Lists ---

PANEL_EXPORT int pimDbGetInstalledPackagesForProduct(const char* sessionId, const char* sapCode,
                                                     const char* productVersion,
                                                     ZVProcessorFamily family,
                                                     ZVProdStruct** product);
// Lists the products that refer to the package. Here `list` becomes an array of records, not of
// pointers as in the other lists.
PANEL_EXPORT int pimDbGetPackageDependentProductList(const char* sessionId, const char* packageName,
                                                     const char* packageVersion,
                                                     ZVProdRefStruct** list, int** count);
PANEL_EXPORT int pimDbGetAllProducts(const char* sessionId, ZVProdRefStruct*** list, int** count);
// Lists the products to which no other product refers.
PANEL_EXPORT int pimDbGetAllTopLevelProducts(const char* sessionId, ZVProdRefStruct*** list,
                                             int** count);
// Lists the products to which the given one refers.
PANEL_EXPORT int pimDbGetProductDependentProductList(const char* sessionId, const char* sapCode,
                                                     const char* productVersion,
                                                     ZVProcessorFamily family,
                                                     ZVProdRefStruct*** list, int** count);
// Lists the products that refer to the given one.
PANEL_EXPORT int pimDbGetProductReferenceProductList(const char* sessionId, const char* sapCode,
                                                     const char* productVersion,
                                                     ZVProcessorFamily family,
                                                     ZVProdRefStruct*** list, int** count);

// --- Writing ---

// Begins a transaction. There can be only one at a time, and closing the session undoes it. A full
// disk may undo it earlier: then nothing more is written until pimDbEndTransaction(), which fails.
PANEL_EXPORT int pimDbBeginTransaction(const char* sessionId, const char* name);
// Ends the transaction, and keeps what was written since it began.
PANEL_EXPORT int pimDbEndTransaction(const char* sessionId, const char* name);

// Stores a product version with its status. Replaces the status of one that is stored already.
PANEL_EXPORT int pimDbAddProduct(const char* sessionId, const char* sapCode,
                                 const char* productVersion, ZVProcessorFamily family,
                                 ZVInstallStatus status);
// Stores a value about the product under this key, and replaces the stored one. With `join`, puts
// the new value before the stored one instead, with a comma between them, unless the stored one
// contains it already.
PANEL_EXPORT int pimDbAddProductMetaInfo(const char* sessionId, const char* sapCode,
                                         const char* productVersion, ZVProcessorFamily family,
                                         ProductMetaInfoKey key, const char* value, bool join);
// Stores a value about the product under this key, and replaces the stored one. With `join`, puts
// the new value before the stored one instead, with a comma between them, unless the stored one
// contains it already.
PANEL_EXPORT int pimDbAddProductMetaInfoC(const char* sessionId, const char* sapCode,
                                          const char* productVersion, ZVProcessorFamily family,
                                          const char* key, const char* value, bool join);
// Stores a package of the product. With `addReference`, also records that the product refers to the
// package.
PANEL_EXPORT int pimDbAddPackage(const char* sessionId, const char* sapCode,
                                 const char* productVersion, ZVProcessorFamily family,
                                 const char* packageName, const char* packageVersion,
                                 bool addReference);
// Stores a value about the package under this key, and replaces the stored one. With `join`, puts
// the new value before the stored one instead, with a comma between them, unless the stored one
// contains it already.
PANEL_EXPORT int pimDbAddPackageMetaInfo(const char* sessionId, const char* sapCode,
                                         const char* productVersion, ZVProcessorFamily family,
                                         const char* packageName, const char* packageVersion,
                                         PackageMetaInfoKey key, const char* value, bool join);
// Stores a value about the package under this key, and replaces the stored one. With `join`, puts
// the new value before the stored one instead, with a comma between them, unless the stored one
// contains it already.
PANEL_EXPORT int pimDbAddPackageMetaInfoC(const char* sessionId, const char* sapCode,
                                          const char* productVersion, ZVProcessorFamily family,
                                          const char* packageName, const char* packageVersion,
                                          const char* key, const char* value, bool join);
// Records that the first product refers to the second, because it needs it.
PANEL_EXPORT int pimDbAddDependentProduct(const char* sessionId, const char* sapCode,
                                          const char* productVersion, ZVProcessorFamily family,
                                          const char* referencedSapCode,
                                          const char* referencedProductVersion,
                                          ZVProcessorFamily referencedFamily);
// Stores where the product version is installed. The folder doesn't have to exist yet. A
// `launchPath` that doesn't exist clears the stored one, and null leaves it. One with tokens has to
// be stored with pimDbAddProductMetaInfo(), under the key `AppLaunch`.
PANEL_EXPORT int pimDbSetProductInstallDir(const char* sessionId, const char* sapCode,
                                           const char* productVersion, ZVProcessorFamily family,
                                           const char* installDir, const char* launchPath);

// --- Removing ---

// Removes a product version, what is known about it, and its references to other products. Its
// packages stay.
PANEL_EXPORT int pimDbDeleteProduct(const char* sessionId, const char* sapCode,
                                    const char* productVersion, ZVProcessorFamily family);
PANEL_EXPORT int pimDbDeletePackage(const char* sessionId, const char* sapCode,
                                    const char* productVersion, ZVProcessorFamily family,
                                    const char* packageName, const char* packageVersion);
// Removes the record that the first product refers to the second.
PANEL_EXPORT int pimDbDeleteDependentProduct(const char* sessionId, const char* sapCode,
                                             const char* productVersion, ZVProcessorFamily family,
                                             const char* referencedSapCode,
                                             const char* referencedProductVersion,
                                             ZVProcessorFamily referencedFamily);
// Removes a product version with its packages, its base version, and the products to which only it
// refers. Fails only when the product version itself can't be removed.
PANEL_EXPORT int pimDbDeleteTopLevelProduct(const char* sessionId, const char* sapCode,
                                            const char* productVersion, ZVProcessorFamily family);

#ifdef __cplusplus
}
#endif
