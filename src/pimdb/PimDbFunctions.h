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
// A product version is named by its product code (`sapCode`), such as "AAAA", by its version, such
// as "1.0", and by its processor family. Texts are UTF-8. Texts and records that are handed out
// belong to the session and are valid until it is closed.

#ifdef __cplusplus
extern "C" {
#endif

// --- Sessions ---

// Opens the database of installed products, and hands out the id of the new database session, which
// `pimDbCloseSession` closes. Returns a `PIMDBWrapperStatus`. On a failure, `sessionId` stays as it
// is.
PANEL_EXPORT int pimDbCreateSession(const char** sessionId, DBOpenMode mode);
// Sets the logger for the log lines of the database session. `logger` points to a YELMLogger
// (yelmutils/Log.h), which has to live until the session is closed. Returns a `PIMDBWrapperStatus`.
PANEL_EXPORT int pimDbSetYELMLogger(const char* sessionId, void* logger);
// Closes the database session, and frees all texts and records that it has handed out. A
// transaction that is still open is undone. Returns a `PIMDBWrapperStatus`.
PANEL_EXPORT int pimDbCloseSession(const char* sessionId);

// --- Single values ---

// Tells whether a product version is installed. `status` becomes its stored status, such as
// ZV_STATUS_INSTALLED; the pointer may be null. Returns a `PIMDBWrapperStatus`. PIMDB_SUCCESS only
// means that the database has the product version and that its folder is there: the status may be
// ZV_STATUS_NOT_INSTALLED all the same.
//
// The result is PIMDB_NOT_FOUND, and `status` becomes ZV_STATUS_NOT_INSTALLED, when the database
// doesn't have the product version, when its folder is missing, or when the folder or the
// application is in the Trash. A missing application doesn't matter.
PANEL_EXPORT int pimDbGetProductInstallStatus(const char* sessionId, const char* sapCode,
                                              const char* productVersion, ZVProcessorFamily family,
                                              ZVInstallStatus* status);
// Tells whether the database has this package of the product version: `status` becomes
// ZV_STATUS_INSTALLED if it has, and 0 if it hasn't. Returns a `PIMDBWrapperStatus`, which is
// PIMDB_SUCCESS in both cases.
PANEL_EXPORT int pimDbGetPackageInstallStatus(const char* sessionId, const char* sapCode,
                                              const char* productVersion, ZVProcessorFamily family,
                                              const char* packageName, const char* packageVersion,
                                              ZVInstallStatus* status);

// Hands out the text that is stored about the product version under this key. The session owns the
// text. Returns a `PIMDBWrapperStatus`. When nothing is stored, that is PIMDB_NOT_FOUND, and the
// text is empty.
PANEL_EXPORT int pimDbGetProductMetaInfo(const char* sessionId, const char* sapCode,
                                         const char* productVersion, ZVProcessorFamily family,
                                         ProductMetaInfoKey key, char** value);
// Hands out the text that is stored about the product version under this key, such as
// "InstallLang". The session owns the text. Returns a `PIMDBWrapperStatus`. When nothing is stored,
// that is PIMDB_NOT_FOUND, and the text is empty.
PANEL_EXPORT int pimDbGetProductMetaInfoC(const char* sessionId, const char* sapCode,
                                          const char* productVersion, ZVProcessorFamily family,
                                          const char* key, char** value);
// Hands out the text that is stored about the package under this key. The session owns the text.
// Returns a `PIMDBWrapperStatus`. When nothing is stored, that is PIMDB_NOT_FOUND, and the text is
// empty.
PANEL_EXPORT int pimDbGetPackageMetaInfo(const char* sessionId, const char* sapCode,
                                         const char* productVersion, ZVProcessorFamily family,
                                         const char* packageName, const char* packageVersion,
                                         PackageMetaInfoKey key, char** value);
// Hands out the text that is stored about the package under this key, such as "InstallSize". The
// session owns the text. Returns a `PIMDBWrapperStatus`. When nothing is stored, that is
// PIMDB_NOT_FOUND, and the text is empty.
PANEL_EXPORT int pimDbGetPackageMetaInfoC(const char* sessionId, const char* sapCode,
                                          const char* productVersion, ZVProcessorFamily family,
                                          const char* packageName, const char* packageVersion,
                                          const char* key, char** value);

// Hands out the installed versions of the product, joined by commas, such as "1.0,2.0". If
// `language` isn't null, only those installed in a language whose code contains it: "en" also finds
// "en_US". The session owns the text. Returns a `PIMDBWrapperStatus`, such as PIMDB_NOT_FOUND when
// there are none, or none in this language.
//
// A version counts as installed when the database has it and its folder is there, unless that or
// the application is in the Trash. Its stored status doesn't matter, unlike for
// `pimDbGetProductInstallStatus`.
PANEL_EXPORT int pimDbGetProductInstalledVersions(const char* sessionId, const char* sapCode,
                                                  ZVProcessorFamily family, const char* language,
                                                  char** versions);
// Hands out the path of the folder in which the product version is installed, even if that was
// moved since. The session owns the text. Returns a `PIMDBWrapperStatus`, which is PIMDB_NOT_FOUND
// in three cases:
//
// - The folder is missing. `installDir` becomes the stored path.
// - No path is stored, as for an unknown product version. `installDir` becomes an empty text.
// - The folder or the application is in the Trash. `installDir` stays as it is, so set it to null
//   before the call.
PANEL_EXPORT int pimDbGetProductInstallDir(const char* sessionId, const char* sapCode,
                                           const char* productVersion, ZVProcessorFamily family,
                                           char** installDir);
// Hands out the path that launches the product version. It may hold tokens such as "[InstallDir]".
// The session owns the text. Returns a `PIMDBWrapperStatus`, such as PIMDB_NOT_FOUND when there is
// none or when the application is in the Trash. In the Trash, `launchPath` stays as it is.
PANEL_EXPORT int pimDbGetProductLaunchPath(const char* sessionId, const char* sapCode,
                                           const char* productVersion, ZVProcessorFamily family,
                                           char** launchPath);

// --- Lists ---

// Hands out a record with the packages of the product version, which the session owns. Returns a
// `PIMDBWrapperStatus`, such as PIMDB_NOT_FOUND when there are none.
PANEL_EXPORT int pimDbGetInstalledPackagesForProduct(const char* sessionId, const char* sapCode,
                                                     const char* productVersion,
                                                     ZVProcessorFamily family,
                                                     ZVProdStruct** product);
// Lists the products that refer to the package, as `pimDbAddPackage` can record. Sets `*list` to an
// array of records, and `*count` to a pointer to their number. The session owns the array and the
// number. Returns a `PIMDBWrapperStatus`, such as PIMDB_NOT_FOUND when there are none.
PANEL_EXPORT int pimDbGetPackageDependentProductList(const char* sessionId, const char* packageName,
                                                     const char* packageVersion,
                                                     ZVProdRefStruct** list, int** count);
// Lists all products in the database. `list` becomes an array of `**count` pointers to records. All
// of that is valid until the session is closed. Returns a `PIMDBWrapperStatus`, such as
// PIMDB_NOT_FOUND when there are none.
PANEL_EXPORT int pimDbGetAllProducts(const char* sessionId, ZVProdRefStruct*** list, int** count);
// Lists the products in the database to which no other one refers, whatever their install status.
// `list` becomes an array of `**count` pointers to records. All of that is valid until the session
// is closed. Returns a `PIMDBWrapperStatus`, such as PIMDB_NOT_FOUND when there are none.
PANEL_EXPORT int pimDbGetAllTopLevelProducts(const char* sessionId, ZVProdRefStruct*** list,
                                             int** count);
// Lists the products that the given one needs. Despite the function's name, these aren't the ones
// that need it. `list` becomes an array of `**count` pointers to records. All of that is valid
// until the session is closed. Returns a `PIMDBWrapperStatus`, such as PIMDB_NOT_FOUND when there
// are none.
PANEL_EXPORT int pimDbGetProductDependentProductList(const char* sessionId, const char* sapCode,
                                                     const char* productVersion,
                                                     ZVProcessorFamily family,
                                                     ZVProdRefStruct*** list, int** count);
// Lists the products that need the given one, and so refer to it. `list` becomes an array of
// `**count` pointers to records. All of that is valid until the session is closed. Returns a
// `PIMDBWrapperStatus`, such as PIMDB_NOT_FOUND when there are none.
PANEL_EXPORT int pimDbGetProductReferenceProductList(const char* sessionId, const char* sapCode,
                                                     const char* productVersion,
                                                     ZVProcessorFamily family,
                                                     ZVProdRefStruct*** list, int** count);

// --- Writing ---

// Begins a transaction, which `pimDbEndTransaction` has to end: closing the session undoes it.
// Without one, each change is stored at once. A session can have only one transaction at a time.
// Locks nothing yet: until the first read or change, other programs can still write. Returns a
// `PIMDBWrapperStatus`. The name has no effect, but must not be null.
//
// What the transaction changes stays in memory until its end, so that other programs can go on
// reading. A full disk usually shows only then. If it undoes the transaction earlier, every further
// change fails until `pimDbEndTransaction` is called, which fails, too.
PANEL_EXPORT int pimDbBeginTransaction(const char* sessionId, const char* name);
// Ends the transaction, and keeps what was written since it began. Returns a `PIMDBWrapperStatus`.
// After a failure the transaction may still be open; closing the session undoes it. The name has no
// effect, but must not be null.
PANEL_EXPORT int pimDbEndTransaction(const char* sessionId, const char* name);

// Stores a product version with its status. If it is stored already, only the status changes.
// Returns a `PIMDBWrapperStatus`.
PANEL_EXPORT int pimDbAddProduct(const char* sessionId, const char* sapCode,
                                 const char* productVersion, ZVProcessorFamily family,
                                 ZVInstallStatus status);
// Stores a text about the product version under this key, in place of the stored one. The database
// need not have the product version. With `join`, puts the new text before the stored one, as in
// "new,old". But nothing changes if the stored text contains the new one anywhere, even within a
// longer word. Returns a `PIMDBWrapperStatus`.
PANEL_EXPORT int pimDbAddProductMetaInfo(const char* sessionId, const char* sapCode,
                                         const char* productVersion, ZVProcessorFamily family,
                                         ProductMetaInfoKey key, const char* value, bool join);
// Stores a text about the product version under this key, such as "InstallLang", in place of the
// stored one. The database need not have the product version. With `join`, puts the new text before
// the stored one, as in "new,old". But nothing changes if the stored text contains the new one
// anywhere, even within a longer word. Returns a `PIMDBWrapperStatus`.
PANEL_EXPORT int pimDbAddProductMetaInfoC(const char* sessionId, const char* sapCode,
                                          const char* productVersion, ZVProcessorFamily family,
                                          const char* key, const char* value, bool join);
// Stores a package of the product version. The database need not have that version. With
// `addReference`, also records that the product refers to the package, so that
// `pimDbGetPackageDependentProductList` finds the product. Returns a `PIMDBWrapperStatus`.
PANEL_EXPORT int pimDbAddPackage(const char* sessionId, const char* sapCode,
                                 const char* productVersion, ZVProcessorFamily family,
                                 const char* packageName, const char* packageVersion,
                                 bool addReference);
// Stores a text about the package under this key, in place of the stored one. The database need not
// have the package. With `join`, puts the new text before the stored one, as in "new,old". But
// nothing changes if the stored text contains the new one anywhere, even within a longer word.
// Returns a `PIMDBWrapperStatus`.
PANEL_EXPORT int pimDbAddPackageMetaInfo(const char* sessionId, const char* sapCode,
                                         const char* productVersion, ZVProcessorFamily family,
                                         const char* packageName, const char* packageVersion,
                                         PackageMetaInfoKey key, const char* value, bool join);
// Stores a text about the package under this key, such as "InstallSize", in place of the stored
// one. The database need not have the package. With `join`, puts the new text before the stored
// one, as in "new,old". But nothing changes if the stored text contains the new one anywhere, even
// within a longer word. Returns a `PIMDBWrapperStatus`.
PANEL_EXPORT int pimDbAddPackageMetaInfoC(const char* sessionId, const char* sapCode,
                                          const char* productVersion, ZVProcessorFamily family,
                                          const char* packageName, const char* packageVersion,
                                          const char* key, const char* value, bool join);
// Records that the product `sapCode` needs the product `referencedSapCode`, and so refers to it.
// Returns a `PIMDBWrapperStatus`.
PANEL_EXPORT int pimDbAddDependentProduct(const char* sessionId, const char* sapCode,
                                          const char* productVersion, ZVProcessorFamily family,
                                          const char* referencedSapCode,
                                          const char* referencedProductVersion,
                                          ZVProcessorFamily referencedFamily);
// Stores the path of the folder in which the product version is installed, and the path that
// launches it. The folder need not exist yet, nor need the database have the product version.
// Returns a `PIMDBWrapperStatus`.
//
// The launch path from an earlier call stays if `launchPath` is null, and is removed if nothing
// exists at `launchPath`.
//
// A launch path with tokens, such as "[InstallDir]", can't be stored with this function. Store it
// with `pimDbAddProductMetaInfo` under the key `AppLaunch`.
PANEL_EXPORT int pimDbSetProductInstallDir(const char* sessionId, const char* sapCode,
                                           const char* productVersion, ZVProcessorFamily family,
                                           const char* installDir, const char* launchPath);

// --- Removing ---

// Removes a product version from the database, with what is known about it and its references to
// other products. Its packages stay. Returns a `PIMDBWrapperStatus`, which is PIMDB_SUCCESS also
// when the database doesn't have the product version.
PANEL_EXPORT int pimDbDeleteProduct(const char* sessionId, const char* sapCode,
                                    const char* productVersion, ZVProcessorFamily family);
// Removes a package of the product version from the database, with what is known about it and the
// product's reference to it. Returns a `PIMDBWrapperStatus`, which is PIMDB_SUCCESS also when the
// database doesn't have the package.
PANEL_EXPORT int pimDbDeletePackage(const char* sessionId, const char* sapCode,
                                    const char* productVersion, ZVProcessorFamily family,
                                    const char* packageName, const char* packageVersion);
// Removes the record that the product `sapCode` needs the product `referencedSapCode`. Both
// products stay in the database. Returns a `PIMDBWrapperStatus`, which is PIMDB_SUCCESS also when
// there is no such record.
PANEL_EXPORT int pimDbDeleteDependentProduct(const char* sessionId, const char* sapCode,
                                             const char* productVersion, ZVProcessorFamily family,
                                             const char* referencedSapCode,
                                             const char* referencedProductVersion,
                                             ZVProcessorFamily referencedFamily);
// Removes a product version and its base version from the database, even if other products refer to
// them. Also removes the packages of the product version, and those products that it needs and no
// other one refers to. Returns a `PIMDBWrapperStatus`, which is a failure only when the product
// version itself can't be removed; a missing one is no failure.
PANEL_EXPORT int pimDbDeleteTopLevelProduct(const char* sessionId, const char* sapCode,
                                            const char* productVersion, ZVProcessorFamily family);

#ifdef __cplusplus
}
#endif
