#pragma once

#include <sys/types.h>

#include <cstddef>
#include <cstdint>
#include <functional>
#include <string>

#include "platform/Descriptor.h"

namespace platform {

// To be read from its beginning. Below 0 when that fails, with the reason in errno. Pipes and
// devices fail at once: others may have put them there.
Descriptor openFile(const std::string& path);

// No document of ours comes near it. Whoever writes a larger one only wants the memory.
inline constexpr std::size_t kLargestContent = 64 << 20;

// Reads the file, or its first `limit` bytes. Returns 0 or the system's error number.
int readFile(const std::string& path, std::string& content, std::size_t limit = SIZE_MAX);
int readFile(const Descriptor& file, std::string& content, std::size_t limit = SIZE_MAX);

// Writes the file whole or not at all: readers see the old content or the new one. The file gets
// the usual access mode. Returns 0 or the system's error number.
[[nodiscard]] int replaceFile(const std::string& path, const std::string& content);

// Likewise, with this access mode from the start, whatever the process's mask says.
[[nodiscard]] int replaceFile(const std::string& path, const std::string& content, mode_t mode);

enum class Existing { Replace, Keep };

// Likewise for content that `write` puts into the file of the given name, which is new and empty.
// `write` returns 0 or an error number too. What is kept gives EEXIST, even when it appeared
// meanwhile; where nothing stands, the file outlasts a power cut from the moment that it is there.
[[nodiscard]] int replaceFileWith(const std::string& path,
                                  const std::function<int(const std::string&)>& write,
                                  Existing existing = Existing::Replace);

// Copies a file likewise, with its access mode. `goesOn` learns now and then how many bytes are
// copied; when it answers false the copy ends with ECANCELED.
[[nodiscard]] int copyFile(const std::string& source, const std::string& destination,
                           const std::function<bool(std::size_t)>& goesOn = {});
[[nodiscard]] int copyFile(const Descriptor& source, const std::string& destination,
                           const std::function<bool(std::size_t)>& goesOn = {});

}  // namespace platform
