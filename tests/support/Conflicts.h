#pragma once

#include <gtest/gtest.h>

#include <string>

#include "catalog/ConflictingProcessVO.h"
#include "clients/Analytics.h"

namespace test {

// Returns a process as the maker's service describes it. It has a window, and isn't one of the
// maker's own.
inline velto::ProductsPanel::ConflictingProcessVO::_conflictingProcessData conflict(
    const std::string& pattern, const std::string& displayName = "",
    const std::string& relativePath = "") {
  velto::ProductsPanel::ConflictingProcessVO::_conflictingProcessData process;
  process.regularExpression = pattern;
  process.processDisplayName = displayName;
  process.relativePath = relativePath;
  return process;
}

// Returns a process that runs in the background, as the maker's service describes it.
inline velto::ProductsPanel::ConflictingProcessVO::_conflictingProcessData headlessConflict(
    const std::string& pattern, const std::string& displayName, const std::string& parentPattern,
    const std::string& parentDisplayName, const std::string& relativePath = "") {
  auto process = conflict(pattern, displayName, relativePath);
  process.headless = true;
  process.parentRegularExpression = parentPattern;
  process.parentDisplayName = parentDisplayName;
  return process;
}

// Checks that an install has made this request. One notification has the install go on, the other
// one cancels it.
inline void expectInstallRequest(const velto::ProductsPanel::ConflictingProcessVO& check,
                                 const velto::ProductsPanel::SingleProductSession* session,
                                 const std::string& success, const std::string& cancel) {
  EXPECT_EQ(check.successNotification.name(), success);
  EXPECT_EQ(check.cancelNotification.name(), cancel);
  EXPECT_STREQ(check.linkClickNotification.name(), "CONFLICTING_PROCESS_LINK_NOTIFICATION_COMMAND");
  for (const auto& answer :
       {check.successNotification, check.cancelNotification, check.linkClickNotification}) {
    EXPECT_EQ(answer.body(), session);
  }
  EXPECT_EQ(check.dialogMessage, "$$$/VORQ/AppsPanel/ConflictInstalling");
  EXPECT_EQ(check.dialogAnalyticsEvent->eventSubCode, "Install");
  EXPECT_EQ(check.dialogAnalyticsEvent->errorType, "InstallationError");
  EXPECT_EQ(check.dialogAnalyticsEvent->productSession, session);
}

}  // namespace test
