#pragma once

#include <sys/stat.h>
#include <unistd.h>

#include <filesystem>
#include <string>

namespace test {

// The id of another user of the machine. Only root can act for him.
constexpr uid_t kStranger = 4321;

inline void giveToStranger(const std::string& path) {
  if (::lchown(path.c_str(), kStranger, kStranger) != 0) ::perror(path.c_str());
}

// Puts a link of the other user's there, instead of what is there.
inline void linkByStranger(const std::string& target, const std::string& path) {
  std::filesystem::remove_all(path);
  std::filesystem::create_symlink(target, path);
  giveToStranger(path);
}

inline struct stat attributesOf(const std::string& path) {
  struct stat attributes = {};
  if (::lstat(path.c_str(), &attributes) != 0) ::perror(path.c_str());
  return attributes;
}

}  // namespace test
