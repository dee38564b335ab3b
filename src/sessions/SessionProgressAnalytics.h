#pragma once

#include <string>

namespace YELMUtils {
class XmlNode;
}

namespace velto::ProductsPanel {

class SingleProductSession;

// Usage events about the progress of a session. At each milestone, such as 50 percent, one event is
// sent.

// Sends a usage event for each milestone (25, 50 and 75 percent) that the download has reached
// since `lastDownloadPercent`. Storing the new percentage there is up to the caller.
void sendDownloadProgressAnalytics(SingleProductSession* session, int percent);
// Sends a usage event for each milestone (25, 50 and 75 percent) that the install has reached since
// `installAnalyticsPercent`. Storing the new percentage there is up to the caller.
void sendInstallProgressAnalytics(SingleProductSession* session, int percent);

// Returns the size of a package in megabytes, as usage events have it. `package` is the package's
// element in a message of "Setup".
std::string megabytesOf(YELMUtils::XmlNode package);
// Sends the usage events that follow from a progress message of "Setup", an XML text. Stores the
// new percentages in the session.
void sendProgressAnalytics(SingleProductSession* session, const std::string& message);

}  // namespace velto::ProductsPanel
