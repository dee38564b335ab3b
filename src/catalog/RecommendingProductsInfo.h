#pragma once

#include <set>
#include <string>

namespace velto::ProductsPanel {

class GlobalSessionProxy;

// A channel that recommends updates, and the products that they are for. The updates container owns
// it.
class RecommendingProductsInfo {
 public:
  enum RecommendingType {
    REGULAR = 1,
    STAND_ALONE = 2,  // its updates have a row of their own
  };

  // Asks the interface layer what the channel is for. False when it isn't to be used.
  bool initRecommendingProd(const std::string& id, GlobalSessionProxy* sessionProxy);
  void addUpdateForThisProduct(const std::string& refID) { updateRefIDs.insert(refID); }
  bool isStandAloneRecommendingProduct() const { return recommendingType == STAND_ALONE; }
  // Whether the channel is for one of the codes.
  bool isChannelIncludedInInputProduct(const std::set<std::string>& productCodes) const;

  RecommendingType recommendingType = REGULAR;
  std::set<std::string> parentProductCodes;
  std::string channelDisplayName;
  std::string productIconPath;
  std::string channelID;
  std::set<std::string> updateRefIDs;

 private:
  bool initProdInfoWithNativeXml(const std::string& reply);
};

}  // namespace velto::ProductsPanel
