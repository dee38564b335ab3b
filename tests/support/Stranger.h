#pragma once

#include <sys/stat.h>
#include <unistd.h>

#include <filesystem>
#include <string>

namespace test {

// Another user of the machine, whom only root can play.
constexpr uid_t kStranger = 4321;

inline void giveToStranger(const std::string& path) {
  if (::lchown(path.c_str(), kStranger, kStranger) != 0) ::perror(path.c_str());
}

// He puts a link there, in the place of whatever it is.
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
