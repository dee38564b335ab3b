#pragma once

#include <string>

#include "platform/Descriptor.h"

namespace platform {

// Named pipes connect two processes that may run as different users: one has root's rights, and
// works for the user of the other (`servedUserId`). A pipe belongs to that user, and only he and
// root can open it.

// Makes a named pipe, unless there is one already. Returns false when that fails, or when the path
// is taken by anything else than a pipe of the served user or of root: in "/tmp" anybody may have
// put it there.
bool makeFifo(const std::string& path);

// Removes a named pipe. Does nothing if the path is taken by anything else than a pipe of the served
// user or of root.
void removeFifo(const std::string& path);

// Opens a named pipe; `mode` is O_RDONLY or O_WRONLY. Neither this call nor reading and writing
// afterwards waits for the other end. On failure the result is below 0, and errno has the reason.
// That is EPERM for anything else than a pipe of the served user or of root.
Descriptor openFifo(const std::string& path, int mode);

}  // namespace platform
