#pragma once

#include <atomic>
#include <map>
#include <set>
#include <string>
#include <vector>

namespace velto::ProductsPanel {

class ProductSessionData;
class RecommendingProductsInfo;
class UpdatesContainer;

// The updates that the updater offers for a row's product. A "zvPackage" has none here: for that,
// `ProductSessionData::isProdInUpdateMode` tells whether there is an update. In spite of the name
// this belongs to no session: each row has one of these as a member.
class ProductUpdateSessionData {
 public:
  // Forgets the updates and the channels that they come from.
  void resetupdatesData();
  // Collects the updates for the products with these installer codes. Leaves out stand-alone ones.
  void initProductUpdateSession(UpdatesContainer* updates,
                                const std::vector<std::string>& productCodes);
  // Adds the channel whose stand-alone updates the row is to offer. Call `addApplicableUpdates`
  // afterwards to collect them.
  void initProductUpdateSessionForStandAloneProd(RecommendingProductsInfo* channel);
  // Collects the updates on offer from `includedChannels`, in place of those collected before. A
  // channel counts only if it is for a product with one of these installer codes.
  void addApplicableUpdates(const std::set<std::string>& productCodes);
  // Has the row go on naming this update, which its session has installed, while the next one is at
  // work. Call it while the update is still on offer. It counts until the updates are collected
  // again.
  void keepNaming(const std::string& refID);
  // Has the row name only what is still on offer.
  void nameOnlyOffered() { installedUpdates.clear(); }

  // Writes the ids of the updates to the log, beside the product code.
  void logIncludedUpdates(const std::string& productCode) const;
  // Returns the id of the row's first channel, which is the name of a row for stand-alone updates.
  // Empty when the row has no channel.
  std::string getProdViewContextForStandAloneProducts() const;
  // Replaces `texts` by one text for each update: its name and its description. Leaves out those
  // that another row's session has installed.
  void getIncludedUpdatesInfo(std::vector<std::string>& texts) const;

  // The ids of the updates that the updater offers for the row's product, such as "DRAW/15.0.1".
  std::set<std::string> applicableRefIDs;
  // How many updates the updater offers for the row's product. Always 0 for a "zvPackage", even if
  // there is an update for it. The host's thread reads this, too.
  std::atomic<int> applicableUpdateCount = 0;
  bool needsReboot = false;
  // The channels that the updates come from. They belong to `UpdatesContainer`, whose reset deletes
  // them.
  std::vector<RecommendingProductsInfo*> includedChannels;

 private:
  void addUpdatesOf(const RecommendingProductsInfo& channel);

  // The texts of the updates that the row's session has installed, by their ids.
  std::map<std::string, std::string> installedUpdates;
};

namespace QZMGlobalCommonUtils {

// Collects in the row the updates for its product, since a session is about to install them. First
// finds out what is installed if the row doesn't know. If there are updates, the row's mode becomes
// UPDATE.
void resolveUpdatesForActiveSession(ProductSessionData* row);

}  // namespace QZMGlobalCommonUtils

}  // namespace velto::ProductsPanel
