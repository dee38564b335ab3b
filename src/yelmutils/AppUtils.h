#pragma once

#include <string>

namespace YELMUtils {

class AppUtils {
 public:
  // The version of the installed application with that bundle identifier, if it begins with the
  // prefix; else an empty text. The first argument has no effect.
  static std::string getVersionofInstalledApp(const std::string&,
                                              const std::string& bundleIdentifier,
                                              const std::string& versionPrefix);
};

}  // namespace YELMUtils
