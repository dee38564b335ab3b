/*
 * Finds application bundles and reads their "Contents/Info.plist". The functions that take a
 * bundle parse that file anew on each call, so nothing is cached and changes on disk show at once.
 * `findBundles` first collects candidate paths and then drops those whose file doesn't fit, while
 * `ownBundle` works from the process table alone.
 */
#include "platform/Bundles.h"

#include <unistd.h>

#include <algorithm>
#include <filesystem>

#include "platform/FileContent.h"
#include "platform/Folders.h"
#include "platform/Processes.h"
#include "platform/PropertyList.h"

namespace platform {
namespace {

namespace fs = std::filesystem;
using Kind = PropertyListValue::Kind;

// Reads what the bundle says about itself. That is no dictionary when the path doesn't lead to a
// bundle.
PropertyListValue informationOf(const fs::path& bundle) {
  std::string bytes;
  PropertyListValue information;
  if (readFile(bundle / "Contents/Info.plist", bytes) == 0) parsePropertyList(bytes, information);
  return information;
}

bool opensDocuments(const PropertyListValue& information, const std::string& extension) {
  const PropertyListValue* types = information.find("CFBundleDocumentTypes");
  if (types == nullptr) return false;
  for (const PropertyListValue& type : types->items) {
    const PropertyListValue* extensions = type.find("CFBundleTypeExtensions");
    if (extensions == nullptr) continue;
    for (const PropertyListValue& item : extensions->items) {
      // The comparison is exact, so "TXT" in the bundle doesn't match "txt". A bundle that lists
      // "*" accepts every extension.
      if (item.text == extension || item.text == "*") return true;
    }
  }
  return false;
}

std::vector<std::string> entriesOf(const std::string& folder) {
  std::vector<std::string> paths;
  std::error_code error;
  // A folder that can't be opened, or a path that is an ordinary file, gives the end iterator and
  // so an empty list. `findBundles` relies on this when it looks below each entry.
  fs::directory_iterator entry(folder, error);
  for (; entry != fs::directory_iterator(); entry.increment(error)) paths.push_back(entry->path());
  return paths;
}

}  // namespace

std::map<std::string, std::string> bundleInfo(const std::string& bundlePath) {
  std::map<std::string, std::string> texts;
  const PropertyListValue information = informationOf(bundlePath);
  if (information.kind != Kind::Dictionary) return texts;
  for (const auto& [key, value] : information.entries) {
    // Numbers, lists and other values that aren't texts are left out.
    if (value.kind == Kind::Text) texts.emplace(key, value.text);
  }
  texts.emplace("ApplicationBundlePath", bundlePath);
  return texts;
}

std::string bundleExecutable(const std::string& bundlePath) {
  const PropertyListValue information = informationOf(bundlePath);
  const std::string* name = information.findText("CFBundleExecutable");
  if (name == nullptr) return {};
  // Joined as text, since the `/` operator of paths would drop the bundle's folder if the name
  // began with a slash.
  const std::string path = (fs::path(bundlePath) / "Contents/MacOS/").string() + *name;
  std::error_code ignored;
  return fs::is_regular_file(path, ignored) ? path : std::string();
}

std::vector<std::string> findBundles(const std::string& identifier,
                                     const std::string& documentExtension) {
  std::vector<std::string> paths;
  for (const std::string& path : entriesOf(localFolder(LocalFolder::Applications, false))) {
    const std::vector<std::string> below = entriesOf(path);
    // The entry itself is a candidate as well as what lies in it, because it may be a bundle or a
    // plain subfolder.
    paths.push_back(path);
    paths.insert(paths.end(), below.begin(), below.end());
  }
  std::sort(paths.begin(), paths.end());

  std::erase_if(paths, [&](const std::string& path) {
    const PropertyListValue information = informationOf(path);
    const std::string* found = information.findText("CFBundleIdentifier");
    const bool isWanted = identifier.empty() || (found && *found == identifier);
    const bool opens = documentExtension.empty() || opensDocuments(information, documentExtension);
    // This test drops whatever isn't a bundle, even when both arguments are empty and the other
    // two tests accept everything.
    return information.kind != Kind::Dictionary || !isWanted || !opens;
  });
  return paths;
}

std::string ownBundle() {
  for (const Process& process : processTable()) {
    if (process.id != ::getpid()) continue;
    // "/Applications/A.app/Contents/MacOS/a" becomes "/Applications/A.app". Without that middle
    // part `rfind` gives `npos`, and `substr` keeps the whole path. The last match counts, so a
    // bundle nested in another one yields the inner one.
    const std::string bundle = process.path.substr(0, process.path.rfind("/Contents/MacOS/"));
    return bundle.ends_with(".app") ? bundle : process.path;
  }
  return {};
}

}  // namespace platform
