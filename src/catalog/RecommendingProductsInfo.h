#pragma once

#include <set>
#include <string>

namespace velto::ProductsPanel {

class GlobalSessionProxy;

// A channel: a group of updates, and the installed products that they are for. `UpdatesContainer`
// owns it.
class RecommendingProductsInfo {
 public:
  enum RecommendingType {
    REGULAR = 1,
    STAND_ALONE = 2,  // a channel whose updates have a row of their own
  };

  // Fills this object for the channel with this id, and asks the interface layer which products it
  // is for. Returns false when the channel can't be used, for instance because the user has
  // switched it off.
  bool initRecommendingProd(const std::string& id, GlobalSessionProxy* sessionProxy);
  // Adds the update with this id to the channel.
  void addUpdateForThisProduct(const std::string& refID) { updateRefIDs.insert(refID); }
  // Whether the channel's updates are stand-alone, and so have a row of their own.
  bool isStandAloneRecommendingProduct() const { return recommendingType == STAND_ALONE; }

  // Whether the channel is for a product with one of these installer codes. Always true for the
  // channel "ALL", but the panel never has that: `initRecommendingProd` refuses it.
  bool isChannelIncludedInInputProduct(const std::set<std::string>& productCodes) const;

  RecommendingType recommendingType = REGULAR;
  // The installer codes of the products that the channel is for. Without any, its updates aren't
  // offered.
  std::set<std::string> parentProductCodes;
  std::string channelDisplayName;
  // The icon for the row of stand-alone updates. Nothing sets it, so they have none.
  std::string productIconPath;
  std::string channelID;
  // The ids of the channel's updates, such as "DRAW/15.0.1". An update that has been installed is
  // no longer among them.
  std::set<std::string> updateRefIDs;

 private:
  bool initProdInfoWithNativeXml(const std::string& reply);
};

}  // namespace velto::ProductsPanel
