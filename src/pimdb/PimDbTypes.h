#pragma once

#include <stdint.h>

// Types for the functions in PimDbFunctions.h, some of whose callers are written in plain C. All
// enumerations are passed as 32-bit numbers, so a caller may hand in any other value too.

#ifdef __cplusplus
#define PIMDB_SCOPED(name) class name
#define PIMDB_INT32 : int32_t
#else
#define PIMDB_SCOPED(name) name
#define PIMDB_INT32
#endif

// What a function of the database of installed products returns.
typedef enum PIMDBWrapperStatus PIMDB_INT32 {
  PIMDB_SUCCESS = 0,
  PIMDB_INVALID_ARGUMENT = 1,
  PIMDB_CLOSE_FAILED = 3,
  PIMDB_OUT_OF_MEMORY = 5,
  // Reading or writing failed, the disk is full, or the file isn't a database at all. A damaged
  // database gives PIMDB_DATABASE_CORRUPT.
  PIMDB_IO_ERROR = 6,
  PIMDB_DATABASE_CORRUPT = 7,
  PIMDB_CONSTRAINT_FAILED = 8,  // the change breaks a rule of the tables, such as a unique key
  PIMDB_NOT_FOUND = 10,
  PIMDB_ACCESS_DENIED = 11,  // the database may not be read or written, or its file is missing
  PIMDB_GENERAL_ERROR = 12,  // any other failure
  // Another session has locked the database for too long. Part of the work may be done already.
  PIMDB_BUSY = 14,
  PIMDB_REPORT_FAILED = 19,    // the XML document about the products couldn't be made
  PIMDB_NO_SUCH_SESSION = 20,  // the session's id isn't valid, or the session is closed
} PIMDBWrapperStatus;

// How a program opens the database of installed products. Any number but 0 means DB_READ_WRITE.
typedef enum DBOpenMode PIMDB_INT32 {
  DB_READ_ONLY = 0,
  DB_READ_WRITE = 1,  // to read and change it; makes the file when it is missing
} DBOpenMode;

// Whether a product version is made for 32-bit or for 64-bit processors.
typedef enum ZVProcessorFamily PIMDB_INT32 {
  ZV_PROCESSOR_32BIT = 0,
  ZV_PROCESSOR_64BIT = 1,
  ZV_PROCESSOR_NONE = 2,  // none, or an unknown one: never stored, and refused by most functions
} ZVProcessorFamily;

// Whether a product version is installed: 1 when it is, and 3 when it isn't. Installers may also
// have stored 0 or 2. `PIMDBInterface` counts only 1 as installed, `ProductInstallationInfo`
// (stores/QZAppsLib.h) also 2. `pimDbGetProductInstalledVersions` doesn't look at the status.
//
// Packages have no stored status. For one that the database doesn't have,
// `pimDbGetPackageInstallStatus` tells 0, not 3.
typedef enum ZVInstallStatus PIMDB_INT32 {
  ZV_STATUS_INSTALLED = 1,
  ZV_STATUS_NOT_INSTALLED = 3,
} ZVInstallStatus;

// Keys for what the database knows about a product besides its code, version and processor family.
// In the database, a key is the text of its name here, such as "InstallLang".
typedef enum PIMDB_SCOPED(ProductMetaInfoKey) PIMDB_INT32 {
  AppLaunch,
  InstallLang,
  LatestInstalledVersion,  // the patch that is installed in this version's place, or this version
  BaseVersion,             // of a patch: the version that it patches
  Platform,
  ConflictingProcesses,
  ConflictingProcessesXML,
  Name,
  BuildVersion,
} ProductMetaInfoKey;

// Keys for what the database knows about a package besides its name and version. In the database, a
// key is the text of its name here, such as "InstallSize".
typedef enum PIMDB_SCOPED(PackageMetaInfoKey) PIMDB_INT32 {
  Type,
  SequenceNumber,
  UninstallPIMX,
  UninstallPIMXHash,
  RepairPIMX,
  RepairPIMXHash,
  InstallSize,
  ProcessorFamily,
  TargetFolderList,
} PackageMetaInfoKey;

// Records and their texts belong to the session that handed them out.

// A product version in a list; `sapCode` is its product code.
typedef struct ZVProdRefStruct {
  const char* sapCode;
  const char* productVersion;
  ZVProcessorFamily processorFamily;
  // In the lists of `pimDbGetAllProducts` and `pimDbGetAllTopLevelProducts`, this is the product's
  // install status: a number as a text, such as "1" for installed. In all other lists it has no
  // fixed meaning, and is usually empty.
  const char* typeOrStatus;
} ZVProdRefStruct;

// A package of a product version, as `pimDbGetInstalledPackagesForProduct` hands it out.
typedef struct ZVPackageStruct {
  const char* packageName;
  const char* packageVersion;
} ZVPackageStruct;

// A product version with its packages; `sapCode` is its product code.
typedef struct ZVProdStruct {
  const char* sapCode;
  const char* productVersion;
  ZVProcessorFamily processorFamily;
  ZVPackageStruct** packages;
  int32_t packageCount;
} ZVProdStruct;
