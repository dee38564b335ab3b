#pragma once

#include <string>

namespace YELMUtils {

class AppUtils {
 public:
  // Returns the version of the installed application with this bundle identifier, such as "13.0.1".
  // Empty when there is no such application, or when its version doesn't begin with the prefix. The
  // first argument has no effect.
  static std::string getVersionofInstalledApp(const std::string&,
                                              const std::string& bundleIdentifier,
                                              const std::string& versionPrefix);
};

}  // namespace YELMUtils
