#pragma once

#include <optional>
#include <string>

#include "pimdb/PIMDBCommunicator.h"

namespace PIMWrapper {

// Reads and stores where a product version is installed, and which path launches it.
//
// The database has both paths twice: as an alias record, which finds the folder or application
// again after a move, and as a plain text for when that finds nothing. What an alias record finds
// in a Trash folder counts as missing.
class InstallLocation {
 public:
  InstallLocation(PIMDBCommunicator& store, const char* sapCode, const char* productVersion,
                  ZVProcessorFamily processorFamily);

  // Reads the path of the install folder. When the folder isn't there, returns PIMDB_NOT_FOUND and
  // still sets `path` to the stored text. If the folder or the application is in the Trash, `path`
  // stays as it is.
  PIMDBWrapperStatus getInstallDir(std::optional<std::string>& path);
  // Reads the path that launches the product. It may hold tokens such as "[InstallDir]", and need
  // not exist.
  PIMDBWrapperStatus getLaunchPath(std::optional<std::string>& path);

  // Stores the path of the install folder and, unless it is null, the launch path. Of the latter
  // only the alias record is stored, so nothing is kept when there is no such file yet.
  PIMDBWrapperStatus set(const char* installDir, const char* launchPath);

 private:
  // Reads the alias record that is stored under this key, and finds where its file or folder is
  // now. Returns PIMDB_NOT_FOUND when there is no record, or when it finds nothing.
  PIMDBWrapperStatus resolveAliasData(const char* key, std::string& path);
  // Stores an alias record of the path under this key, or an empty text when nothing is at the
  // path.
  PIMDBWrapperStatus makeAliasData(const char* key, const char* path);

  PIMDBCommunicator& store;
  const char* const sapCode;
  const char* const productVersion;
  const ZVProcessorFamily processorFamily;
};

}  // namespace PIMWrapper
