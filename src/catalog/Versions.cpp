#include "catalog/Versions.h"

#include <algorithm>

#include "global/TextUtilities.h"
#include "yelmutils/StringUtils.h"

namespace velto::ProductsPanel {

std::vector<int> QZMGlobalCommonUtils::GetUpdateVersionAsArray(const std::string& version) {
  std::vector<int> numbers;
  for (const std::string& piece : splitString(version, ".")) {
    numbers.push_back(StringUtils::NativeStringToInt(piece));
  }
  return numbers;
}

int QZMGlobalCommonUtils::CompareUpdateNumericalVersion(const std::string& a,
                                                        const std::string& b) {
  const auto order = GetUpdateVersionAsArray(a) <=> GetUpdateVersionAsArray(b);
  return order < 0 ? -1 : order > 0;
}

std::string QZMGlobalCommonUtils::versionStoodFor(const std::vector<std::string>& installed,
                                                  const std::string& version,
                                                  const std::string& next) {
  if (std::ranges::find(installed, version) != installed.end()) return version;
  const auto later = std::ranges::find_if(installed, [&](const std::string& other) {
    return compareVersions(version, other) < 0 &&
           (next.empty() || compareVersions(other, next) < 0) &&
           GetUpdateVersionAsArray(version).front() == GetUpdateVersionAsArray(other).front();
  });
  return later == installed.end() ? "" : *later;
}

}  // namespace velto::ProductsPanel
