#pragma once

#include <optional>
#include <string>

#include "pimdb/PIMDBCommunicator.h"

namespace PIMWrapper {

// Reads and stores where a product version is installed, and which path launches it.
//
// The database may have each path twice: as an alias record, which finds the folder or application
// again after a move, and as a plain text for when that finds nothing. What an alias record finds
// in a Trash folder counts as missing.
class InstallLocation {
 public:
  InstallLocation(PIMDBCommunicator& store, const char* sapCode, const char* productVersion,
                  ZVProcessorFamily processorFamily);

  // Reads the path of the install folder, even if the folder was moved since.
  //
  // Returns PIMDB_NOT_FOUND when the folder is missing. Then `path` becomes the stored path, or an
  // empty text when none is stored.
  //
  // Returns PIMDB_NOT_FOUND, too, when the folder or the application is in the Trash. Then `path`
  // stays as it is.
  PIMDBWrapperStatus getInstallDir(std::optional<std::string>& path);
  // Reads the path that launches the product. The path may hold tokens such as "[InstallDir]", and
  // the application may no longer exist.
  //
  // Returns PIMDB_NOT_FOUND when no path is found. Then `path` becomes an empty text.
  //
  // Returns PIMDB_NOT_FOUND, too, when the application is in the Trash. Then `path` stays as it is.
  PIMDBWrapperStatus getLaunchPath(std::optional<std::string>& path);

  // Stores the path of the install folder, which need not exist yet, and the path that launches the
  // product. The launch path from an earlier call stays if `launchPath` is null, and is removed if
  // nothing exists at `launchPath`.
  //
  // The path that installers store under the key `AppLaunch` isn't touched. `getLaunchPath` prefers
  // the launch path that is stored here.
  PIMDBWrapperStatus set(const char* installDir, const char* launchPath);

 private:
  // Reads the alias record that is stored under this key, and finds where its file or folder is
  // now, which may be in the Trash. Returns PIMDB_NOT_FOUND when there is no record, or when it
  // finds nothing. `path` counts only with PIMDB_SUCCESS.
  PIMDBWrapperStatus resolveAliasData(const char* key, std::string& path);
  // Makes an alias record of the path, which finds the file or folder again after a move, and
  // stores it under this key. When nothing is at the path, stores an empty text.
  PIMDBWrapperStatus makeAliasData(const char* key, const char* path);

  PIMDBCommunicator& store;
  const char* const sapCode;
  const char* const productVersion;
  const ZVProcessorFamily processorFamily;
};

}  // namespace PIMWrapper
