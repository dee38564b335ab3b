#pragma once

#include <gtest/gtest.h>

#include <string>

#include "catalog/ConflictingProcessVO.h"
#include "clients/Analytics.h"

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

// The request of an install that is to go on, or to be cancelled, by these notifications.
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
