#pragma once

#include <stdint.h>

// What the callers of the installed-products database see, some of which are written in plain C.
// All enumerations are passed as 32-bit numbers, so a caller may hand in any other value too.

#ifdef __cplusplus
#define PIMDB_SCOPED(name) class name
#define PIMDB_INT32 : int32_t
#else
#define PIMDB_SCOPED(name) name
#define PIMDB_INT32
#endif

typedef enum PIMDBWrapperStatus PIMDB_INT32 {
  PIMDB_SUCCESS = 0,
  PIMDB_INVALID_ARGUMENT = 1,
  PIMDB_CLOSE_FAILED = 3,
  PIMDB_OUT_OF_MEMORY = 5,
  PIMDB_IO_ERROR = 6,  // also a full disk, and a file that is no database
  PIMDB_DATABASE_CORRUPT = 7,
  PIMDB_CONSTRAINT_FAILED = 8,
  PIMDB_NOT_FOUND = 10,
  PIMDB_ACCESS_DENIED = 11,  // also a missing file
  PIMDB_GENERAL_ERROR = 12,
  PIMDB_BUSY = 14,
  PIMDB_REPORT_FAILED = 19,
  PIMDB_NO_SUCH_SESSION = 20,
} PIMDBWrapperStatus;

typedef enum DBOpenMode PIMDB_INT32 {
  DB_READ_ONLY = 0,
  DB_READ_WRITE = 1,  // also any other value; makes a missing file
} DBOpenMode;

typedef enum ZVProcessorFamily PIMDB_INT32 {
  ZV_PROCESSOR_32BIT = 0,
  ZV_PROCESSOR_64BIT = 1,
  ZV_PROCESSOR_NONE = 2,  // never stored
} ZVProcessorFamily;

// Installers also store 0 and 2; only they know what these mean.
typedef enum ZVInstallStatus PIMDB_INT32 {
  ZV_STATUS_INSTALLED = 1,
  ZV_STATUS_NOT_INSTALLED = 3,
} ZVInstallStatus;

// What is known about a product or a package besides its identity. The names are the stored keys.
typedef enum PIMDB_SCOPED(ProductMetaInfoKey) PIMDB_INT32 {
  AppLaunch,
  InstallLang,
  LatestInstalledVersion,
  BaseVersion,
  Platform,
  ConflictingProcesses,
  ConflictingProcessesXML,
  Name,
  BuildVersion,
} ProductMetaInfoKey;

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

typedef struct ZVProdRefStruct {
  const char* sapCode;
  const char* productVersion;
  ZVProcessorFamily processorFamily;
  const char* typeOrStatus;  // of the reference, or of the product in a list of products
} ZVProdRefStruct;

typedef struct ZVPackageStruct {
  const char* packageName;
  const char* packageVersion;
} ZVPackageStruct;

typedef struct ZVProdStruct {
  const char* sapCode;
  const char* productVersion;
  ZVProcessorFamily processorFamily;
  ZVPackageStruct** packages;
  int32_t packageCount;
} ZVProdStruct;
