#include "platform/Users.h"

#include <pwd.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <cstdlib>
#include <filesystem>

#include "platform/Environment.h"
#include "platform/Folders.h"

namespace platform {
namespace {

// The real ids: a program with raised rights still serves the user who started it, who may have no
// entry that tells the group.
std::optional<User> startingUser() {
  User user = userOf(::getuid());
  user.group = ::getgid();
  return user;
}

}  // namespace

constinit Replaceable<uid_t()> effectiveUserId(::geteuid);
constinit Replaceable<std::optional<User>()> consoleUser(startingUser);

uid_t servedUserId() {
  if (const uid_t own = effectiveUserId(); own != 0) return own;
  if (const uid_t starter = ::getuid(); starter != 0) return starter;
  // Whatever the user says, these two set their variable themselves.
  const std::string id = environment({"SUDO_UID", "PKEXEC_UID"});
  return static_cast<uid_t>(std::strtoul(id.c_str(), nullptr, 10));
}

User userOf(uid_t id) {
  passwd entry;
  passwd* found = nullptr;
  std::string buffer(1024, '\0');
  while (::getpwuid_r(id, &entry, buffer.data(), buffer.size(), &found) == ERANGE) {
    buffer.resize(buffer.size() * 2);
  }
  return found ? User{id, found->pw_gid, found->pw_name} : User{id, 0, ""};
}

std::string homeOf(const User& user) {
  return root() + "/Users/" + (user.name.empty() ? std::to_string(user.id) : user.name);
}

bool createFolderFor(const User& user, const std::string& path) {
  if (isFolder(path)) return true;
  const std::string parent = std::filesystem::path(path).parent_path();
  if (parent == path || !createFolderFor(user, parent)) return false;
  if (::mkdir(path.c_str(), 0777) != 0) return errno == EEXIST && isFolder(path);
  const bool isForOther = effectiveUserId() == 0 && user.id != 0 && path.starts_with(homeOf(user));
  return !isForOther || ::lchown(path.c_str(), user.id, user.group) == 0;
}

}  // namespace platform
