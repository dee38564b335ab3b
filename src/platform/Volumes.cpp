#include "platform/Volumes.h"

#include <mntent.h>

#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <iterator>
#include <memory>
#include <string_view>

namespace platform {
namespace {

namespace fs = std::filesystem;

// Judges by the type: in a Linux container, the source of a local file system looks like a server's
// name.
bool isNetworkType(std::string_view type) {
  constexpr std::string_view kTypes[] = {"nfs",   "nfs4",  "cifs",      "smb3",
                                         "smbfs", "afpfs", "fuse.sshfs"};
  return std::find(std::begin(kTypes), std::end(kTypes), type) != std::end(kTypes);
}

// The path without links, as far as it exists. Empty when the system refuses to look.
std::string existingPart(fs::path path) {
  std::error_code error;
  fs::path resolved = fs::canonical(path, error);
  const auto isMissing = [&error] {
    return error == std::errc::no_such_file_or_directory || error == std::errc::filename_too_long;
  };
  while (isMissing() && path.has_relative_path()) {
    path = path.parent_path();
    resolved = fs::canonical(path, error);
  }
  return error ? std::string() : resolved.string();
}

bool isAtOrBelow(const std::string& path, const std::string& folder) {
  return folder == "/" || path == folder || path.starts_with(folder + "/");
}

std::optional<Volume> mountedVolume(const std::string& path) {
  const std::string existing = existingPart(path);
  const std::unique_ptr<FILE, int (*)(FILE*)> mounts(::setmntent("/proc/self/mounts", "re"),
                                                     ::endmntent);
  if (existing.empty() || !mounts) return std::nullopt;

  // Where the root is no mount point itself, as in a chroot, the list does not name its volume.
  Volume volume{"/", "/", false};
  mntent entry;
  char buffer[16384];
  while (::getmntent_r(mounts.get(), &entry, buffer, sizeof buffer)) {
    const std::string mountPoint = entry.mnt_dir;
    // Of two at the same place, the later one hides the other.
    const bool isNearer = mountPoint.size() >= volume.mountPoint.size();
    if (!isNearer || !isAtOrBelow(existing, mountPoint)) continue;
    const std::string name = mountPoint.substr(mountPoint.rfind('/') + 1);
    volume = Volume{name.empty() ? "/" : name, mountPoint, isNetworkType(entry.mnt_type)};
  }
  return volume;
}

}  // namespace

constinit Replaceable<std::optional<Volume>(const std::string&)> volumeOf(mountedVolume);

}  // namespace platform
