#pragma once

#include <string>

namespace YELMUtils {

class AppUtils {
 public:
  // Returns the build number, such as "13.0.1", of the application that has this bundle identifier.
  // Looks only in the applications folder and its direct subfolders. If several applications have
  // the identifier, only the first one counts, in the order of their paths. Empty when there is no
  // such application, or when its build number doesn't begin with the prefix. The first argument
  // has no effect.
  static std::string getVersionofInstalledApp(const std::string&,
                                              const std::string& bundleIdentifier,
                                              const std::string& versionPrefix);
};

}  // namespace YELMUtils
