#pragma once

#include <string>
#include <vector>

namespace velto::ProductsPanel {

// In this header: functions that compare versions such as "13.0.1". Any thread may call them.
namespace QZMGlobalCommonUtils {

// Returns the numbers between the dots: 13, 0 and 1 for "13.0.1". Letters after a number are
// ignored, and a part without a number counts as 0. An empty version gives a single 0.
std::vector<int> GetUpdateVersionAsArray(const std::string& version);
// Returns -1 when `a` is the lower version, 1 when it is the higher one, and 0 when both are equal.
// "1.0" is lower than "1.0.0", and an empty version counts as "0".
int CompareUpdateNumericalVersion(const std::string& a, const std::string& b);

// Returns the installed version for which the list's row of `version` stands: its own or, since the
// list has no row for that, a later one with the same first number. "Setup" has only one of those
// there at a time. `next` is the next later version with a row, or empty. Returns an empty text if
// the row stands for none of the `installed` versions.
std::string versionStoodFor(const std::vector<std::string>& installed, const std::string& version,
                            const std::string& next);

}  // namespace QZMGlobalCommonUtils

// Returns -1 when `a` is the lower version, 1 when it is the higher one, and 0 when both are equal.
// "1.0" is lower than "1.0.0", and an empty version counts as "0". Any thread may call it. This is
// a shorter name for `CompareUpdateNumericalVersion`.
inline int compareVersions(const std::string& a, const std::string& b) {
  return QZMGlobalCommonUtils::CompareUpdateNumericalVersion(a, b);
}

}  // namespace velto::ProductsPanel
