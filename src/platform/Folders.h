#pragma once

#include <string>

#include "platform/FileRights.h"
#include "platform/Replaceable.h"

namespace platform {

// The well-known folders that all users of the machine share. `localFolder` tells their paths.
enum class LocalFolder {
  Applications,
  Utilities,
  Library,
  ApplicationSupport,
  Preferences,
  SharedData,
  Users,
  Documents,  // has no path: each user has documents of his own
};

// Returns the platform root: the folder below which "/Applications", "/Library" and the users'
// homes lie. The variable PANEL_PLATFORM_ROOT names it; otherwise it is "ProductsAppsBL" in the
// user's data home. It has no slash at the end, so the root "/" is an empty text.
extern Replaceable<std::string()> root;

// Returns the folder's path below the platform root, and makes the folder first when `create` is
// set. Empty when that fails, and always for `Documents`: the users share no such folder.
extern Replaceable<std::string(LocalFolder folder, bool create)> localFolder;

// Returns the folder for temporary files that every program on the machine knows: "/tmp", whatever
// the environment says.
extern Replaceable<std::string()> temporaryFolder;

// Whether there is a folder at the path, or a link to one.
bool isFolder(const std::string& path);

// Makes the folder and the missing ones above it. Returns 0 or the system's error number; 0 also
// when the folder exists already.
int createFolder(const std::string& path);

// Makes one new folder with these rights. Returns 0 or the system's error number, which is EEXIST
// when something is at the path already.
int makeFolder(const std::string& path, const Access& access);

}  // namespace platform
