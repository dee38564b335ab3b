#pragma once

#include <cstdint>
#include <set>
#include <string>

#include "yelmutils/XmlNode.h"

namespace velto::ProductsPanel {

class GlobalSessionProxy;

// One update that the updater offers. The updates container owns it.
class UpdateInfo {
 public:
  // Reads one `UpdateRef` element. False when it isn't to be offered.
  bool initUpdateInfoFromTrackerXmlNode(YELMUtils::XmlNode updateRef,
                                        const GlobalSessionProxy* sessionProxy);

  // The ids of the channels that recommend it.
  const std::set<std::string>& getRecommendingProductsMap() const { return recommendingChannelIDs; }

  std::string refID;
  std::string displayName;
  std::string description;
  std::int64_t totalInstallSize = 0;
  bool needsReboot = false;
  std::set<std::string> recommendingChannelIDs;
  // The updater tells of none.
  bool isFeatureUpdate = false;
};

}  // namespace velto::ProductsPanel
