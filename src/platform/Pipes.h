#pragma once

#include <string>

#include "platform/Descriptor.h"

namespace platform {

// Pipes that have a name, for two processes that may run as different users: one of them has root's
// rights, and works for the user of the other. The pipe belongs to that user, and nobody else gets
// in.

// Makes the pipe unless it is there already. False when it can't, or when something else has the
// name: anybody may put what he likes into "/tmp".
bool makeFifo(const std::string& path);

// Never waits. Whatever isn't a pipe of the user or of root is refused with the error EPERM.
Descriptor openFifo(const std::string& path, int mode);

}  // namespace platform
