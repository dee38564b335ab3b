#pragma once

#include <sys/types.h>

#include <optional>
#include <string>
#include <vector>

#include "platform/Replaceable.h"

namespace platform {

struct User {
  uid_t id = 0;
  gid_t group = 0;
  std::string name;  // empty when the user database doesn't know the id
  std::string systemHome = {};  // outside the platform root
};

extern Replaceable<uid_t()> effectiveUserId;

// For whom this process works: with root's rights, the user who started it, by himself or through
// sudo or pkexec; else its own.
uid_t servedUserId();

// The user who sits at the machine, which need not be the one this process runs as. None when
// nobody is logged in.
extern Replaceable<std::optional<User>()> consoleUser;

// The entry of the user database. Without one there is only the id, and the group of nobody.
User userOf(uid_t id);

// All that the user is in.
std::vector<gid_t> groupsOf(const User& user);

// The user's home below the platform root.
std::string homeOf(const User& user);

// Makes the folder and those above it. In another user's home root makes them as that user.
bool createFolderFor(const User& user, const std::string& path);

}  // namespace platform
