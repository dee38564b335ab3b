#pragma once

#include <cstdint>
#include <set>
#include <string>

#include "yelmutils/XmlNode.h"

namespace velto::ProductsPanel {

class GlobalSessionProxy;

// One update that the updater offers. `UpdatesContainer` owns it; sessions have copies.
class UpdateInfo {
 public:
  // Fills this object from an `UpdateRef` element of the updater's document. Returns false when the
  // updater hides the update or holds it back, or when its id, name or description is missing.
  // Doesn't ask whether the user has switched off the update's channels.
  bool initUpdateInfoFromTrackerXmlNode(YELMUtils::XmlNode updateRef,
                                        const GlobalSessionProxy* sessionProxy);

  // Returns the ids of the channels that the update belongs to. This is a set and no map, in spite
  // of the name, and may be empty. The panel doesn't call this.
  const std::set<std::string>& getRecommendingProductsMap() const { return recommendingChannelIDs; }

  // The updater's id for the update, such as "DRAW/15.0.1". The text before the slash is the id of
  // a channel, and not a product code.
  std::string refID;
  std::string displayName;
  std::string description;
  std::int64_t totalInstallSize = 0;
  bool needsReboot = false;
  std::set<std::string> recommendingChannelIDs;
  // Whether the update brings new features. Never set, since the updater doesn't tell it.
  bool isFeatureUpdate = false;
};

}  // namespace velto::ProductsPanel
