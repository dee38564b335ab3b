#pragma once

#include <string>

namespace platform {

// An alias record finds a file or folder again after it was moved or renamed. Its bytes mean
// something only to these functions, on the machine that made them.

// Empty when nothing is at the path.
std::string makeAliasRecord(const std::string& path);

// Where the item is now. When it can't be found, whatever has taken its old place; else empty.
std::string resolveAliasRecord(const std::string& record);

// Whether the path leads into a Trash folder, a user's or a volume's.
bool isInTrash(const std::string& path);

}  // namespace platform
