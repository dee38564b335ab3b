#include "host/Applications.h"

#include <filesystem>

#include "platform/FileContent.h"
#include "platform/FileRights.h"
#include "platform/Folders.h"
#include "yelmutils/FileUtils.h"
#include "yelmutils/StringUtils.h"
#include "yelmutils/XmlBuilder.h"

namespace host {

namespace fs = std::filesystem;

using YELMUtils::FileUtils;

namespace {

std::string allApplications() {
  return platform::localFolder(platform::LocalFolder::Applications, false);
}

// Makes a name from a document the name of a single file. It must not lead into another folder.
std::string fileName(const std::string& text) {
  return StringUtils::StringFindAndReplace(text, "/", "_");
}

std::string propertyList(const std::string& name) {
  YELMUtils::XmlBuilder list("<plist version=\"1.0\"/>");
  list.addGroup("dict", {{"key", "CFBundleExecutable"},
                         {"string", name},
                         {"key", "CFBundleIdentifier"},
                         {"string", "test." + name},
                         {"key", "CFBundleVersion"},
                         {"string", "1.0"}});
  return list.text();
}

// Removes all that the owner of the place can remove. Some of his own folders may be read-only, and
// have to be made writable before their content can be removed.
bool removeAll(const std::string& path) {
  const platform::FileEntry entry(path);
  std::error_code error;
  if (fs::symlink_status(path, error).type() == fs::file_type::directory) {
    FileUtils::SetMode(path, 0700);
    for (fs::directory_iterator item(path, error), end; item != end; item.increment(error)) {
      removeAll(item->path());
    }
  }
  return FileUtils::DeleteFileAtPath(path);
}

}  // namespace

std::string productFolder(const std::string& chosenFolder, const std::string& product) {
  return (chosenFolder.empty() ? allApplications() : chosenFolder) + "/" + fileName(product);
}

std::string applicationIn(const std::string& folder, const std::string& name) {
  return folder + "/" + fileName(name) + ".app";
}

std::string executableOf(const std::string& application) {
  return application + "/Contents/MacOS/" + fs::path(application).stem().string();
}

bool writeApplication(const std::string& application) {
  const std::string executable = executableOf(application);
  const bool isNew = !FileUtils::PathExists(application);
  if (platform::createFolder(fs::path(executable).parent_path()) == 0 &&
      platform::replaceFile(executable, "#!/bin/sh\n", 0755) == 0 &&
      platform::replaceFile(application + "/Contents/Info.plist",
                            propertyList(fs::path(application).stem())) == 0) {
    return true;
  }
  if (isNew) removeApplication(application);
  return false;
}

bool removeApplication(const std::string& application) {
  if (!FileUtils::PathExists(application)) return true;
  // Removing the files one by one takes longer. So that is done only when the application can't be
  // removed as a whole.
  if (!FileUtils::DeleteDirectoryAtPath(application) && !removeAll(application)) return false;
  const fs::path folder = fs::path(application).parent_path();
  std::error_code ignored;
  // Another installer may have put the application directly into the folder of all applications,
  // which has to stay. The product's own folder can be deleted only when it is empty.
  if (!fs::equivalent(folder, allApplications(), ignored)) FileUtils::DeleteFileAtPath(folder);
  return true;
}

}  // namespace host
