/*
 * Finds an installed application's build number by way of its bundle.
 */
#include "yelmutils/AppUtils.h"

#include "platform/Bundles.h"

namespace YELMUtils {

std::string AppUtils::getVersionofInstalledApp(const std::string&,
                                               const std::string& bundleIdentifier,
                                               const std::string& versionPrefix) {
  if (bundleIdentifier.empty()) return {};
  const std::vector<std::string> bundles = platform::findBundles(bundleIdentifier, "");
  if (bundles.empty()) return {};
  const std::string version = platform::bundleInfo(bundles.front())["CFBundleVersion"];
  // Compares plain text, not version parts: "13" accepts "13.0.1" and also "130.2". An empty
  // prefix accepts every version.
  return version.starts_with(versionPrefix) ? version : std::string();
}

}  // namespace YELMUtils
