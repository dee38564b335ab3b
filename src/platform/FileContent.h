#pragma once

#include <sys/types.h>

#include <cstddef>
#include <cstdint>
#include <functional>
#include <string>

#include "platform/Descriptor.h"
#include "platform/FileRights.h"

namespace platform {

// Opens a file for reading. On failure the result is below 0, and errno has the reason. A folder
// can be opened, but not read. Pipes and devices are refused: others may have put them there, and
// opening one could wait for ever.
Descriptor openFile(const std::string& path);

// Opens a file for reading, to copy its content to where others may read it. On failure the result
// is below 0, and errno has the reason.
//
// For root this is stricter than `openFile`. It refuses links and, in another user's folder, files
// that this user may not read himself: he could have put a link to a private file there.
Descriptor openToCopy(const std::string& path);

// The most bytes that `readFile` reads from a path or from an open file. It fails when there are
// more, unless a lower `limit` makes it stop before. No document of the client comes near this
// size, and a larger one would only use up the memory.
inline constexpr std::size_t kLargestContent = 64 << 20;

// Reads the file, or its first `limit` bytes. Returns 0 for success. Otherwise returns the system's
// error number, and leaves `content` as it is.
int readFile(const std::string& path, std::string& content, std::size_t limit = SIZE_MAX);
// Reads the open file from its current position to its end, or at most `limit` bytes. Returns 0 for
// success. Otherwise returns the system's error number, and leaves `content` as it is.
int readFile(const Descriptor& file, std::string& content, std::size_t limit = SIZE_MAX);

// Writes a file whole or not at all: readers see the old content or the new one. The file gets the
// usual access mode, whatever the old one had. Returns 0 or the system's error number.
[[nodiscard]] int replaceFile(const std::string& path, const std::string& content);

// Writes a file whole or not at all: readers see the old content or the new one. The file has this
// access mode from the start, whatever the process's mask says. Returns 0 or the system's error
// number.
[[nodiscard]] int replaceFile(const std::string& path, const std::string& content, mode_t mode);

// What `replaceFileWith` does when there is a file at the path already: replaces it, or keeps it
// and fails.
enum class Existing { Replace, Keep };

// A function that writes the content of a new file. `file` is the open file's descriptor, and
// `name` the temporary path that the file has meanwhile. Returns 0 or the system's error number.
using Writer = std::function<int(int file, const std::string& name)>;

// Makes a file, and calls `write` to write its content. The file gets the path only when it is
// complete. Returns 0 or the system's error number.
//
// A file that is at the path already is replaced. With `Existing::Keep` it stays, and the result is
// EEXIST. `Existing::Keep` also waits until the new file is on the disk, so that it survives a
// power failure.
[[nodiscard]] int replaceFileWith(const std::string& path, const Access& access,
                                  const Writer& write, Existing existing = Existing::Replace);

// Makes an empty file with these rights, unless there is something at the path already. Returns 0
// in both cases, and otherwise the system's error number.
int createFile(const std::string& path, const Access& access);

// Copies a file whole or not at all, with its access mode as far as the process's mask allows.
// Returns 0 or the system's error number. The panel doesn't call this.
[[nodiscard]] int copyFile(const std::string& source, const std::string& destination);

// Copies the rest of the open file `from` into the open file `to`, a descriptor. Calls `goesOn` now
// and then with the number of bytes copied so far. When that returns false, the copy ends with
// ECANCELED. Returns 0 or the system's error number.
[[nodiscard]] int copyContent(const Descriptor& from, int to,
                              const std::function<bool(std::size_t)>& goesOn = {});

}  // namespace platform
