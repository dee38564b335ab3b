#include "platform/Users.h"

#include <grp.h>
#include <pwd.h>
#include <unistd.h>

#include <cerrno>
#include <cstdlib>

#include "platform/Environment.h"
#include "platform/FileRights.h"
#include "platform/Folders.h"

namespace platform {
namespace {

constexpr gid_t kNobodysGroup = 65534;

// Returns the user who has started this program, by its real ids: it works for him even when it has
// the rights of another one. The group isn't read from his entry, since he may have none.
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
  // sudo and pkexec set these variables themselves, so the user can't change them.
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
  return found ? User{id, found->pw_gid, found->pw_name, found->pw_dir}
               : User{id, kNobodysGroup, ""};
}

std::vector<gid_t> groupsOf(const User& user) {
  int count = 16;
  std::vector<gid_t> groups;
  do {
    groups.resize(static_cast<std::size_t>(count));
  } while (::getgrouplist(user.name.c_str(), user.group, groups.data(), &count) < 0);
  groups.resize(static_cast<std::size_t>(count));
  return groups;
}

std::string homeOf(const User& user) {
  return root() + "/Users/" + (user.name.empty() ? std::to_string(user.id) : user.name);
}

bool createFolderFor(const User& user, const std::string& path) {
  const std::string home = homeOf(user);
  const bool isForOther = effectiveUserId() == 0 && user.id != 0 && path.starts_with(home);
  if (!isForOther) return createFolder(path) == 0;
  if (!isFolder(home)) {
    const FileRights rights(home);
    if (createFolder(home) != 0 || ::lchown(home.c_str(), user.id, user.group) != 0) return false;
  }
  const FileRights rights(user);
  return createFolder(path) == 0;
}

}  // namespace platform
