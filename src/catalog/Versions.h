#pragma once

#include <string>

#include "global/QZMGlobalCommonUtils.h"

namespace velto::ProductsPanel {

// -1, 0 or 1, as `a` is lower, equal or higher. An empty version is lower than every other.
inline int compareVersions(const std::string& a, const std::string& b) {
  return QZMGlobalCommonUtils::CompareUpdateNumericalVersion(a, b);
}

}  // namespace velto::ProductsPanel
