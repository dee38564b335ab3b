#pragma once

#include <sys/types.h>

#include <optional>
#include <string>
#include <vector>

#include "platform/Replaceable.h"

namespace platform {

// A user of the machine.
struct User {
  uid_t id = 0;
  gid_t group = 0;
  std::string name;  // empty when the user database doesn't know the id
  // The home folder that the user database names, such as "/home/anna". `homeOf` returns the one
  // below the platform root.
  std::string systemHome = {};
};

// Returns the id of the user whose rights this process has; 0 is root.
extern Replaceable<uid_t()> effectiveUserId;

// Returns the id of the user for whom this process works. With root's rights, that is the user who
// has started it, directly or through sudo or pkexec. Without them it is the process's own user.
uid_t servedUserId();

// Returns the user who sits at the machine. That is taken to be the process's real user (getuid),
// even when it has another user's rights; with sudo that is root. No user means that nobody is
// signed in; only tests return that, but callers have to handle it.
extern Replaceable<std::optional<User>()> consoleUser;

// Looks up the user with this id in the user database. For an unknown id only `id` is set, and
// `group` is that of "nobody".
User userOf(uid_t id);

// Returns the ids of all groups that the user belongs to. `user.group` is always one of them.
std::vector<gid_t> groupsOf(const User& user);

// Returns the path of the user's home folder. It is in the folder "Users" below the platform root,
// unlike the home folder that the user database names.
std::string homeOf(const User& user);

// Makes the folder and the missing ones above it. When root makes them in another user's home, they
// belong to that user. Returns false when that fails.
bool createFolderFor(const User& user, const std::string& path);

}  // namespace platform
