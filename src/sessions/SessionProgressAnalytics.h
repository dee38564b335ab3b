#pragma once

#include <string>

namespace velto::ProductsPanel {

class SingleProductSession;

// Usage events at the milestones of a session's progress: each is sent when the new percentage has
// passed it and the session's last one had not.

// The caller stores the percentage afterwards, in `lastDownloadPercent` or
// `installAnalyticsPercent`.
void sendDownloadProgressAnalytics(SingleProductSession* session, int percent);
void sendInstallProgressAnalytics(SingleProductSession* session, int percent);

// For a progress message of "Setup". Stores the percentages itself.
void sendProgressAnalytics(SingleProductSession* session, const std::string& message);

}  // namespace velto::ProductsPanel
