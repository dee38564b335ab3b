#pragma once

#include <string>

namespace YELMUtils {

class AppUtils {
 public:
  // Returns the version of the installed application with this bundle identifier. Empty when there
  // is none, or when its version doesn't begin with the prefix. The first argument has no effect.
  static std::string getVersionofInstalledApp(const std::string&,
                                              const std::string& bundleIdentifier,
                                              const std::string& versionPrefix);
};

}  // namespace YELMUtils
