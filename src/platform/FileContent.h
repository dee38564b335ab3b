#pragma once

#include <cstddef>
#include <cstdint>
#include <string>

namespace platform {

// Reads the file, or its first `limit` bytes. Returns 0 or the system's error number.
int readFile(const std::string& path, std::string& content, std::size_t limit = SIZE_MAX);

// Writes the file whole or not at all: readers see the old content or the new one. The file gets
// the usual access mode. Returns 0 or the system's error number.
int replaceFile(const std::string& path, const std::string& content);

// Copies a file likewise, with its access mode.
int copyFile(const std::string& source, const std::string& destination);

}  // namespace platform
