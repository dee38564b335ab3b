#pragma once

#include <map>
#include <string>

namespace velto::ProductsPanel {

// Which channels the user has switched on or off in the updater. `GlobalSessionProxy` owns the only
// object of this class.
class UpdatesPreference {
 public:
  // Reads from the updater's document which channels the user has switched on or off. Channels that
  // the document doesn't name stay as they were. Returns false, and changes nothing, when the
  // document isn't XML.
  bool setPreference(const std::string& preferencesXml);
  // Whether the user has switched this channel off. False for one that the updater hasn't
  // mentioned.
  bool isChannelSuppressed(const std::string& channelID) const;
  void resetPrefData() { channelEnabled.clear(); }

  // Whether each channel is switched on, by its id.
  std::map<std::string, bool> channelEnabled;
};

}  // namespace velto::ProductsPanel
