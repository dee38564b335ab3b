#pragma once

#include <stdbool.h>

#include "pimdb/PimDbTypes.h"
#include "platform/Export.h"

// The database of installed products for other programs, also those in plain C. They load the
// plug-in and look these functions up by name.
//
// Every function answers a PIMDBWrapperStatus, and all but the first begin with the id of an open
// session. A session is one connection, for one thread at a time. The id is a pointer: a copy of
// its text names nothing, which gives PIMDB_NO_SUCH_SESSION.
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

PANEL_EXPORT int pimDbCreateSession(const char** sessionId, DBOpenMode mode);
// Takes a YELMLogger (yelmutils/Log.h), which hears what the database does until the session is
// closed.
PANEL_EXPORT int pimDbSetYELMLogger(const char* sessionId, void* logger);
PANEL_EXPORT int pimDbCloseSession(const char* sessionId);

// --- Single values ---

// A product whose folder is gone, or that lies in the Trash, counts as not installed. Whether its
// application is there doesn't matter. `status` may be null.
PANEL_EXPORT int pimDbGetProductInstallStatus(const char* sessionId, const char* sapCode,
                                              const char* productVersion, ZVProcessorFamily family,
                                              ZVInstallStatus* status);
// A package that isn't stored gives PIMDB_SUCCESS and the status 0.
PANEL_EXPORT int pimDbGetPackageInstallStatus(const char* sessionId, const char* sapCode,
                                              const char* productVersion, ZVProcessorFamily family,
                                              const char* packageName, const char* packageVersion,
                                              ZVInstallStatus* status);

// These four always hand out a text, if need be an empty one.
PANEL_EXPORT int pimDbGetProductMetaInfo(const char* sessionId, const char* sapCode,
                                         const char* productVersion, ZVProcessorFamily family,
                                         ProductMetaInfoKey key, char** value);
PANEL_EXPORT int pimDbGetProductMetaInfoC(const char* sessionId, const char* sapCode,
                                          const char* productVersion, ZVProcessorFamily family,
                                          const char* key, char** value);
PANEL_EXPORT int pimDbGetPackageMetaInfo(const char* sessionId, const char* sapCode,
                                         const char* productVersion, ZVProcessorFamily family,
                                         const char* packageName, const char* packageVersion,
                                         PackageMetaInfoKey key, char** value);
PANEL_EXPORT int pimDbGetPackageMetaInfoC(const char* sessionId, const char* sapCode,
                                          const char* productVersion, ZVProcessorFamily family,
                                          const char* packageName, const char* packageVersion,
                                          const char* key, char** value);

// The versions that count as installed, joined by commas. With a language, only those whose
// list of languages contains its text.
PANEL_EXPORT int pimDbGetProductInstalledVersions(const char* sessionId, const char* sapCode,
                                                  ZVProcessorFamily family, const char* language,
                                                  char** versions);
// Follows the folder when it is moved.
PANEL_EXPORT int pimDbGetProductInstallDir(const char* sessionId, const char* sapCode,
                                           const char* productVersion, ZVProcessorFamily family,
                                           char** installDir);
// May hold tokens such as "[InstallDir]".
PANEL_EXPORT int pimDbGetProductLaunchPath(const char* sessionId, const char* sapCode,
                                           const char* productVersion, ZVProcessorFamily family,
                                           char** launchPath);

// --- Lists ---

PANEL_EXPORT int pimDbGetInstalledPackagesForProduct(const char* sessionId, const char* sapCode,
                                                     const char* productVersion,
                                                     ZVProcessorFamily family,
                                                     ZVProdStruct** product);
// The products that refer to the package, side by side in one block. All other lists are arrays of
// pointers.
PANEL_EXPORT int pimDbGetPackageDependentProductList(const char* sessionId, const char* packageName,
                                                     const char* packageVersion,
                                                     ZVProdRefStruct** list, int** count);
PANEL_EXPORT int pimDbGetAllProducts(const char* sessionId, ZVProdRefStruct*** list, int** count);
// Those that no other product refers to.
PANEL_EXPORT int pimDbGetAllTopLevelProducts(const char* sessionId, ZVProdRefStruct*** list,
                                             int** count);
// What the product refers to, and what refers to it.
PANEL_EXPORT int pimDbGetProductDependentProductList(const char* sessionId, const char* sapCode,
                                                     const char* productVersion,
                                                     ZVProcessorFamily family,
                                                     ZVProdRefStruct*** list, int** count);
PANEL_EXPORT int pimDbGetProductReferenceProductList(const char* sessionId, const char* sapCode,
                                                     const char* productVersion,
                                                     ZVProcessorFamily family,
                                                     ZVProdRefStruct*** list, int** count);

// --- Writing ---

// Transactions don't nest. Closing the session undoes one that wasn't ended. A full disk may undo
// one earlier: then nothing more is written until it is ended, and its end fails.
PANEL_EXPORT int pimDbBeginTransaction(const char* sessionId, const char* name);
PANEL_EXPORT int pimDbEndTransaction(const char* sessionId, const char* name);

// What is stored already is replaced. With `join`, a value is instead put before the stored ones,
// unless their text contains it.
PANEL_EXPORT int pimDbAddProduct(const char* sessionId, const char* sapCode,
                                 const char* productVersion, ZVProcessorFamily family,
                                 ZVInstallStatus status);
PANEL_EXPORT int pimDbAddProductMetaInfo(const char* sessionId, const char* sapCode,
                                         const char* productVersion, ZVProcessorFamily family,
                                         ProductMetaInfoKey key, const char* value, bool join);
PANEL_EXPORT int pimDbAddProductMetaInfoC(const char* sessionId, const char* sapCode,
                                          const char* productVersion, ZVProcessorFamily family,
                                          const char* key, const char* value, bool join);
PANEL_EXPORT int pimDbAddPackage(const char* sessionId, const char* sapCode,
                                 const char* productVersion, ZVProcessorFamily family,
                                 const char* packageName, const char* packageVersion,
                                 bool addReference);
PANEL_EXPORT int pimDbAddPackageMetaInfo(const char* sessionId, const char* sapCode,
                                         const char* productVersion, ZVProcessorFamily family,
                                         const char* packageName, const char* packageVersion,
                                         PackageMetaInfoKey key, const char* value, bool join);
PANEL_EXPORT int pimDbAddPackageMetaInfoC(const char* sessionId, const char* sapCode,
                                          const char* productVersion, ZVProcessorFamily family,
                                          const char* packageName, const char* packageVersion,
                                          const char* key, const char* value, bool join);
// The first product refers to the second.
PANEL_EXPORT int pimDbAddDependentProduct(const char* sessionId, const char* sapCode,
                                          const char* productVersion, ZVProcessorFamily family,
                                          const char* referencedSapCode,
                                          const char* referencedProductVersion,
                                          ZVProcessorFamily referencedFamily);
// The folder doesn't have to exist yet. `launchPath` may be null. One that doesn't exist is
// forgotten; one with tokens is stored as `AppLaunch`, with pimDbAddProductMetaInfo().
PANEL_EXPORT int pimDbSetProductInstallDir(const char* sessionId, const char* sapCode,
                                           const char* productVersion, ZVProcessorFamily family,
                                           const char* installDir, const char* launchPath);

// --- Removing ---

// Leaves the product's packages.
PANEL_EXPORT int pimDbDeleteProduct(const char* sessionId, const char* sapCode,
                                    const char* productVersion, ZVProcessorFamily family);
PANEL_EXPORT int pimDbDeletePackage(const char* sessionId, const char* sapCode,
                                    const char* productVersion, ZVProcessorFamily family,
                                    const char* packageName, const char* packageVersion);
PANEL_EXPORT int pimDbDeleteDependentProduct(const char* sessionId, const char* sapCode,
                                             const char* productVersion, ZVProcessorFamily family,
                                             const char* referencedSapCode,
                                             const char* referencedProductVersion,
                                             ZVProcessorFamily referencedFamily);
// With its packages, its base version, and the products that only it refers to. Fails only when the
// product itself stays.
PANEL_EXPORT int pimDbDeleteTopLevelProduct(const char* sessionId, const char* sapCode,
                                            const char* productVersion, ZVProcessorFamily family);

#ifdef __cplusplus
}
#endif
