#pragma once

#include <optional>
#include <string>

#include "pimdb/PIMDBCommunicator.h"

namespace PIMWrapper {

// Where one product version lies and how it is launched.
//
// Both are stored twice: as an alias record, which finds the item again after a move, and as a
// plain text for when there is none. What an alias finds in a Trash folder counts as missing.
class InstallLocation {
 public:
  InstallLocation(PIMDBCommunicator& store, const char* sapCode, const char* productVersion,
                  ZVProcessorFamily processorFamily);

  // A folder that isn't there gives PIMDB_NOT_FOUND, and still the stored text. Only what lies in
  // the Trash leaves `path` without a value.
  PIMDBWrapperStatus getInstallDir(std::optional<std::string>& path);
  // The stored text may hold tokens such as "[InstallDir]", and nothing tells whether it exists.
  PIMDBWrapperStatus getLaunchPath(std::optional<std::string>& path);

  // Of the launch path, which may be null, only the alias is stored.
  PIMDBWrapperStatus set(const char* installDir, const char* launchPath);

 private:
  // PIMDB_NOT_FOUND when there is no alias record, and when it finds nothing.
  PIMDBWrapperStatus resolveAliasData(const char* key, std::string& path);
  // Stores an empty text when nothing is at the path.
  PIMDBWrapperStatus makeAliasData(const char* key, const char* path);

  PIMDBCommunicator& store;
  const char* const sapCode;
  const char* const productVersion;
  const ZVProcessorFamily processorFamily;
};

}  // namespace PIMWrapper
