#pragma once

#include <string>
#include <vector>

namespace velto::ProductsPanel {

// For any thread.
namespace QZMGlobalCommonUtils {

std::vector<int> GetUpdateVersionAsArray(const std::string& version);
// -1, 0 or 1, as `a` is lower, equal or higher. 1.0 is lower than 1.0.0; an empty version is 0.
int CompareUpdateNumericalVersion(const std::string& a, const std::string& b);

}  // namespace QZMGlobalCommonUtils

// The same, by the short name that callers use.
inline int compareVersions(const std::string& a, const std::string& b) {
  return QZMGlobalCommonUtils::CompareUpdateNumericalVersion(a, b);
}

}  // namespace velto::ProductsPanel
