#pragma once

#include <string>

namespace platform {

// An alias record finds a file or folder again after it was moved or renamed. Its bytes mean
// something only to these functions, on the machine that made them.

// Returns an alias record for the file or folder at the path: data by which `resolveAliasRecord`
// finds it again after it was moved or renamed. Empty when nothing is there.
std::string makeAliasRecord(const std::string& path);

// Returns the present path of the file or folder for which `makeAliasRecord` has made this record,
// even if it was moved or renamed since. When it can't be found, returns its old path if something
// else is there now, and otherwise an empty text.
std::string resolveAliasRecord(const std::string& record);

// Whether the path leads into a Trash folder, of a user or of a volume.
bool isInTrash(const std::string& path);

}  // namespace platform
