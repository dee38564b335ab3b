#pragma once

#include <atomic>
#include <set>
#include <string>
#include <vector>

namespace velto::ProductsPanel {

class ProductSessionData;
class RecommendingProductsInfo;
class UpdatesContainer;

// The updates that apply to a row, which embeds this.
class ProductUpdateSessionData {
 public:
  void resetupdatesData();
  // Takes the updates of all regular channels that are for one of the codes.
  void initProductUpdateSession(UpdatesContainer* updates,
                                const std::vector<std::string>& productCodes);
  // Takes the channel, and no update until addApplicableUpdates().
  void initProductUpdateSessionForStandAloneProd(RecommendingProductsInfo* channel);
  // Counts the updates of the channels that are there already.
  void addApplicableUpdates(const std::set<std::string>& productCodes);

  void logIncludedUpdates(const std::string& productCode) const;
  // The id of the channel that a stand-alone row is made from, empty without one.
  std::string getProdViewContextForStandAloneProducts() const;
  // Replaces the texts by one for each update: "name: description".
  void getIncludedUpdatesInfo(std::vector<std::string>& texts) const;

  std::set<std::string> applicableRefIDs;
  // The host's thread reads it too.
  std::atomic<int> applicableUpdateCount = 0;
  bool needsReboot = false;
  // They belong to the updates container, whose reset deletes them.
  std::vector<RecommendingProductsInfo*> includedChannels;

 private:
  void addUpdatesOf(const RecommendingProductsInfo& channel);
};

namespace QZMGlobalCommonUtils {

// Reads the row's updates anew, and first what is installed when the row doesn't know.
void resolveUpdatesForActiveSession(ProductSessionData* row);

}  // namespace QZMGlobalCommonUtils

}  // namespace velto::ProductsPanel
