#pragma once

#include <string>

namespace host {

// Why something couldn't be written at the path: the name of its disk when that is full, else
// empty. Little room counts as none, since a failed write gives back what it took.
std::string fullDisk(const std::string& path);

}  // namespace host
