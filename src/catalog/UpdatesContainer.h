#pragma once

#include <map>
#include <memory>
#include <set>
#include <string>
#include <vector>

#include "yelmutils/XmlNode.h"

namespace velto::ProductsPanel {

class GlobalSessionProxy;
class RecommendingProductsInfo;
class UpdateInfo;

// All updates that the updater offers, and the channels that recommend them. The global session
// proxy owns the one container. What it hands out lives until the next reset.
class UpdatesContainer {
 public:
  UpdatesContainer();
  ~UpdatesContainer();
  UpdatesContainer(const UpdatesContainer&) = delete;
  UpdatesContainer& operator=(const UpdatesContainer&) = delete;

  // Takes one `UpdateRef` element, and asks the interface layer about channels that are new.
  void addUpdateInfo(YELMUtils::XmlNode updateRef, GlobalSessionProxy* sessionProxy);
  // It has been installed: nobody is offered it any more, though the updater may still tell of it.
  void removeUpdate(const std::string& refID);
  // The updater has looked anew, and knows what is installed.
  void forgetInstalledUpdates() { installedUpdates.clear(); }
  // Null when there is none.
  UpdateInfo* getUpdateforRefID(const std::string& refID) const;
  // By channel id.
  const std::map<std::string, std::unique_ptr<RecommendingProductsInfo>>&
  getRecommendingProductsMap() const {
    return recommendingChannels;
  }
  // The regular ones that are for one of the products, by channel id.
  std::vector<RecommendingProductsInfo*> getRegularChannelsFor(
      const std::vector<std::string>& productCodes) const;
  // The updater's document, to be read and written in place. A reset leaves it.
  std::string& getXJUTracker() { return xjuTrackerXml; }
  void resetUpdatesData();

 private:
  void addRecommendingChannelsForUpdate(const UpdateInfo& update, GlobalSessionProxy* sessionProxy);

  std::map<std::string, std::unique_ptr<UpdateInfo>> updatesByRefID;
  std::map<std::string, std::unique_ptr<RecommendingProductsInfo>> recommendingChannels;
  std::map<std::string, std::vector<RecommendingProductsInfo*>> regularChannelsByProduct;
  std::string xjuTrackerXml;
  std::set<std::string> installedUpdates;  // which a reset leaves, too
};

}  // namespace velto::ProductsPanel
