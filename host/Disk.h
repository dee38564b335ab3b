#pragma once

#include <string>

namespace host {

// Tells whether a full disk is why something couldn't be written at the path. Returns the disk's
// name if so, otherwise an empty text. A disk with little space left counts as full, since a failed
// write gives back the space that it took.
std::string fullDisk(const std::string& path);

}  // namespace host
