#pragma once

#include <string>

#include "platform/Descriptor.h"

namespace platform {

// Named pipes connect two processes that may run as different users: one has root's rights, and
// works for the user of the other (`servedUserId`). A pipe belongs to that user, and only he and
// root can open it.

// Makes a named pipe for the user for whom this process works (`servedUserId`), and returns true.
// Also returns true when there is a pipe of that user or of root already, which stays. Returns
// false when the pipe can't be made, and when anything else is at the path: in "/tmp" anybody may
// have put it there.
bool makeFifo(const std::string& path);

// Removes a named pipe of root or of the user for whom this process works (`servedUserId`). Leaves
// anything else at the path alone.
void removeFifo(const std::string& path);

// Opens a named pipe without waiting for the other end; `mode` is O_RDONLY or O_WRONLY. On failure
// the result is below 0, and errno has the reason. O_WRONLY fails with ENXIO until somebody has
// opened the pipe to read. Reading and writing don't wait either.
//
// Only a pipe of root or of the user for whom this process works (`servedUserId`) is opened.
// Anything else at the path is refused.
Descriptor openFifo(const std::string& path, int mode);

}  // namespace platform
