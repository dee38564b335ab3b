#include "catalog/Versions.h"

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

}  // namespace velto::ProductsPanel
