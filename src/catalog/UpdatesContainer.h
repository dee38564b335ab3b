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

// Owns all updates that the updater offers, and their channels. `GlobalSessionProxy` has the only
// object of this class.
//
// Don't keep pointers to updates or channels: each run deletes all of them when it reads the
// updates anew, also a run that only looks for updates. `removeUpdate` deletes a single update.
class UpdatesContainer {
 public:
  UpdatesContainer();
  ~UpdatesContainer();
  UpdatesContainer(const UpdatesContainer&) = delete;
  UpdatesContainer& operator=(const UpdatesContainer&) = delete;

  // Adds the update that an `UpdateRef` element describes, in place of one with the same id. Asks
  // the interface layer about each of its channels that is new. Ignores updates that must not be
  // offered or have been installed.
  void addUpdateInfo(YELMUtils::XmlNode updateRef, GlobalSessionProxy* sessionProxy);
  // Removes an update that has been installed. The updater may go on offering it for a while, so
  // `addUpdateInfo` ignores it until `forgetInstalledUpdates` is called.
  void removeUpdate(const std::string& refID);
  // Forgets which updates have been installed. Call it when the updater has looked for updates
  // again, and so no longer offers those.
  void forgetInstalledUpdates() { installedUpdates.clear(); }

  // Finds the update with this id. Null when there is none. Don't keep the pointer: the next run
  // deletes all updates.
  UpdateInfo* getUpdateforRefID(const std::string& refID) const;
  // Returns the channels of the updates by their ids, without those that the user has switched off.
  // They are no products, in spite of the name.
  const std::map<std::string, std::unique_ptr<RecommendingProductsInfo>>&
  getRecommendingProductsMap() const {
    return recommendingChannels;
  }
  // Returns the channels for products with these installer codes, sorted by channel id. Don't keep
  // the pointers: the next run deletes all channels. Leaves out those with stand-alone updates, and
  // those that the user has switched off.
  std::vector<RecommendingProductsInfo*> getRegularChannelsFor(
      const std::vector<std::string>& productCodes) const;
  // Returns the updater's last document about the updates on offer. Callers may change it. A reset
  // leaves it as it is.
  std::string& getXJUTracker() { return xjuTrackerXml; }

  // Deletes all updates and channels. Remembers which updates have been installed.
  void resetUpdatesData();

 private:
  void addRecommendingChannelsForUpdate(const UpdateInfo& update, GlobalSessionProxy* sessionProxy);

  std::map<std::string, std::unique_ptr<UpdateInfo>> updatesByRefID;
  std::map<std::string, std::unique_ptr<RecommendingProductsInfo>> recommendingChannels;
  std::map<std::string, std::vector<RecommendingProductsInfo*>> regularChannelsByProduct;
  std::string xjuTrackerXml;
  // The ids of the updates that were installed since the updater last looked for new ones. A reset
  // keeps them.
  std::set<std::string> installedUpdates;
};

}  // namespace velto::ProductsPanel
