#pragma once

#include <string>

#include "platform/FileRights.h"
#include "platform/Replaceable.h"

namespace platform {

// The folders that all users of the machine share.
enum class LocalFolder {
  Applications,
  Utilities,
  Library,
  ApplicationSupport,
  Preferences,
  SharedData,
  Users,
  Documents,
};

// The folder that stands for the whole machine: every well-known folder lies below it.
// PANEL_PLATFORM_ROOT names it, else it lies in the user's data home.
extern Replaceable<std::string()> root;

// The folder's path, made first when `create` is set. Empty when the system has no such folder
// (there is none for documents) or when it can't be made.
extern Replaceable<std::string(LocalFolder folder, bool create)> localFolder;

// The one that every program on the machine knows, whatever the environment says.
extern Replaceable<std::string()> temporaryFolder;

// Whether a folder is at the path, or a link to one.
bool isFolder(const std::string& path);

// Makes the folder, unless it is there, and the missing ones above it. Returns 0 or the system's
// error number.
int createFolder(const std::string& path);

// Makes one new folder. Returns 0 or the system's error number.
int makeFolder(const std::string& path, const Access& access);

}  // namespace platform
