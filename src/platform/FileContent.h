#pragma once

#include <sys/types.h>

#include <cstddef>
#include <cstdint>
#include <functional>
#include <string>

#include "platform/Descriptor.h"
#include "platform/FileRights.h"

namespace platform {

// To be read from its beginning. Below 0 when that fails, with the reason in errno. Pipes and
// devices fail at once: others may have put them there.
Descriptor openFile(const std::string& path);

// Likewise, for a copy that others may read. Root opens no link, and nothing that the folder's
// owner couldn't read: he may have given that name to what root keeps to itself.
Descriptor openToCopy(const std::string& path);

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

// Fills a new file, given by its descriptor and its name for now. Returns 0 or an error number.
using Writer = std::function<int(int file, const std::string& name)>;

// Likewise for whatever `write` puts into the file. What is kept gives EEXIST, even when it
// appeared meanwhile; where nothing stands, the file outlasts a power cut from the moment that it
// is there.
[[nodiscard]] int replaceFileWith(const std::string& path, const Access& access,
                                  const Writer& write, Existing existing = Existing::Replace);

// Makes an empty file, unless something is there. Returns 0 or the system's error number.
int createFile(const std::string& path, const Access& access);

// Copies a file whole or not at all, with its access mode.
[[nodiscard]] int copyFile(const std::string& source, const std::string& destination);

// Copies all that follows in one file into the other. `goesOn` learns now and then how many bytes
// are copied; when it answers false the copy ends with ECANCELED.
[[nodiscard]] int copyContent(const Descriptor& from, int to,
                              const std::function<bool(std::size_t)>& goesOn = {});

}  // namespace platform
