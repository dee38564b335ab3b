#pragma once

#include <string>

#include "catalog/ConflictingProcessVO.h"

namespace test {

// A process that the service names. It has a window, and belongs to somebody else.
inline velto::ProductsPanel::ConflictingProcessVO::_conflictingProcessData conflict(
    const std::string& pattern, const std::string& displayName = "",
    const std::string& relativePath = "") {
  velto::ProductsPanel::ConflictingProcessVO::_conflictingProcessData process;
  process.regularExpression = pattern;
  process.processDisplayName = displayName;
  process.relativePath = relativePath;
  return process;
}

// One that runs in the background.
inline velto::ProductsPanel::ConflictingProcessVO::_conflictingProcessData headlessConflict(
    const std::string& pattern, const std::string& displayName, const std::string& parentPattern,
    const std::string& parentDisplayName, const std::string& relativePath = "") {
  auto process = conflict(pattern, displayName, relativePath);
  process.headless = true;
  process.parentRegularExpression = parentPattern;
  process.parentDisplayName = parentDisplayName;
  return process;
}

}  // namespace test
