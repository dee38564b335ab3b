#pragma once

#include <map>
#include <string>

namespace velto::ProductsPanel {

// The update channels that the user switched on or off in the updater. The global session proxy
// owns the one object.
class UpdatesPreference {
 public:
  // Adds what the updater's document says. False, and no change, when it isn't XML.
  bool setPreference(const std::string& preferencesXml);
  // Only a channel that was switched off is suppressed, not one that is unknown.
  bool isChannelSuppressed(const std::string& channelID) const;
  void resetPrefData() { channelEnabled.clear(); }

  std::map<std::string, bool> channelEnabled;
};

}  // namespace velto::ProductsPanel
