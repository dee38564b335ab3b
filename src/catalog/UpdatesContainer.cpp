#include "catalog/UpdatesContainer.h"

#include <algorithm>
#include <iterator>
#include <utility>

#include "catalog/RecommendingProductsInfo.h"
#include "catalog/UpdateInfo.h"

namespace velto::ProductsPanel {

UpdatesContainer::UpdatesContainer() = default;
UpdatesContainer::~UpdatesContainer() = default;

void UpdatesContainer::addUpdateInfo(YELMUtils::XmlNode updateRef,
                                     GlobalSessionProxy* sessionProxy) {
  auto update = std::make_unique<UpdateInfo>();
  if (!update->initUpdateInfoFromTrackerXmlNode(updateRef, sessionProxy) ||
      installedUpdates.contains(update->refID)) {
    return;
  }
  addRecommendingChannelsForUpdate(*update, sessionProxy);
  updatesByRefID[update->refID] = std::move(update);
}

void UpdatesContainer::addRecommendingChannelsForUpdate(const UpdateInfo& update,
                                                        GlobalSessionProxy* sessionProxy) {
  for (const std::string& id : update.recommendingChannelIDs) {
    auto known = recommendingChannels.find(id);
    if (known == recommendingChannels.end()) {
      auto channel = std::make_unique<RecommendingProductsInfo>();
      if (!channel->initRecommendingProd(id, sessionProxy)) continue;
      known = recommendingChannels.emplace(id, std::move(channel)).first;
      if (!known->second->isStandAloneRecommendingProduct()) {
        for (const std::string& code : known->second->parentProductCodes) {
          regularChannelsByProduct[code].push_back(known->second.get());
        }
      }
    }
    known->second->addUpdateForThisProduct(update.refID);
  }
}

void UpdatesContainer::removeUpdate(const std::string& refID) {
  for (const auto& [id, channel] : recommendingChannels) channel->updateRefIDs.erase(refID);
  updatesByRefID.erase(refID);
  installedUpdates.insert(refID);
}

UpdateInfo* UpdatesContainer::getUpdateforRefID(const std::string& refID) const {
  const auto update = updatesByRefID.find(refID);
  return update == updatesByRefID.end() ? nullptr : update->second.get();
}

std::vector<RecommendingProductsInfo*> UpdatesContainer::getRegularChannelsFor(
    const std::vector<std::string>& productCodes) const {
  std::vector<RecommendingProductsInfo*> found;
  for (const std::string& code : productCodes) {
    const auto channels = regularChannelsByProduct.find(code);
    if (channels != regularChannelsByProduct.end()) {
      std::ranges::copy(channels->second, std::back_inserter(found));
    }
  }
  std::ranges::sort(found, {}, &RecommendingProductsInfo::channelID);
  found.erase(std::ranges::unique(found).begin(), found.end());
  return found;
}

void UpdatesContainer::resetUpdatesData() {
  updatesByRefID.clear();
  regularChannelsByProduct.clear();
  recommendingChannels.clear();
}

}  // namespace velto::ProductsPanel
