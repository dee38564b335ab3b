#pragma once

#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "catalog/BaseProduct.h"
#include "catalog/ModelLock.h"

namespace velto::ProductsPanel {

class GlobalSessionProxy;
class ProductSessionData;
class SingleProductSession;

// All rows. The catalogue fills it, and so do the updates that belong to no product. The global
// session proxy owns the one container. What it hands out lives until the next reset.
//
// A look-up that finds nothing answers null; lists are appended to.
class ProductsContainer {
 public:
  ProductsContainer();
  ~ProductsContainer();
  ProductsContainer(const ProductsContainer&) = delete;
  ProductsContainer& operator=(const ProductsContainer&) = delete;

  // Filling

  void resetProductData();
  // Makes the row of one `product` element, unless the product isn't for this machine.
  void initProductInformation(YELMUtils::XmlNode product, const GlobalDataProxy* globalData,
                              const std::shared_ptr<const channelSpecificInfo>& channel);
  void addProdInfo(const std::string& channelName, const ProductKey& key,
                   std::unique_ptr<ProductSessionData> row);
  // Both come after the last product, in this order.
  void FillDependentVersionsforAppUpdate();
  void FillDependentVersionsforNewVersion();
  // Comes after the updates were read: the earlier stand-alone rows no longer use their channels.
  void createAllStandAlondProducts(GlobalSessionProxy* sessionProxy);

  // Rows

  // Every row but the stand-alone ones, by product code and version as text.
  std::vector<ProductSessionData*> getAllRows() const;
  // By product code; the highest version comes first.
  const std::map<std::string, std::vector<ProductSessionData*>>& getAllProdsSapAndSessInfo() const;
  // The versions of the row's product, highest first; the row is one of them.
  const std::vector<ProductSessionData*>& versionsOf(const ProductSessionData* row) const;
  // An empty version is the latest.
  ProductSessionData* getProdSessForSapCodeAndVersion(const std::string& sapCode,
                                                      const std::string& version) const;
  ProductSessionData* findRow(const ProductKey& key) const {
    return getProdSessForSapCodeAndVersion(key.first, key.second);
  }
  // Those whose builds the older installer knows by one of the codes.
  std::vector<ProductSessionData*> rowsWithCodes(const std::vector<std::string>& codes) const;
  // Knows the rows that the list was last made from.
  ProductSessionData* getProdSessionForContext(const std::string& viewContext) const;
  void addProdSessionInViewList(ProductSessionData* row);
  std::vector<ProductSessionData*> getAllStandAloneProductsList() const;
  std::vector<ProductSessionData*> getApplicableStandAloneProductsList() const;
  // The `installedCodes` of all rows.
  std::set<std::string> getVeltoCodesOfInstalledProducts() const;

  // Sections of the list

  // The rows to show, by section: "current-version", "newapp" and "previous-version".
  void getAllApplicableProductsToShowOnUI(
      std::map<std::string, std::vector<ProductSessionData*>>& sections);
  void getUpdateModeProdSessions(std::vector<ProductSessionData*>& rows,
                                 bool withInternalComponents) const;
  void getNewVersionModeProdSessions(std::vector<ProductSessionData*>& rows) const;
  void getCurrentVersionUpdateSessions(std::vector<ProductSessionData*>& rows) const;
  void getPreviousVersionPatchUpdateSessions(std::vector<ProductSessionData*>& rows) const;
  void getPreviousVersionNewAndAppUpdateSessions(std::vector<ProductSessionData*>& rows) const;
  // The row of each version that is on the machine, whatever is on offer for it.
  void getInstalledProdSessions(std::vector<ProductSessionData*>& rows) const;

  // Whether the newer version is an application update that removes this one.
  bool isReplacedBy(const ProductSessionData* row, const ProductSessionData* newer) const;

  // Latest versions, and the patches of "zvPackage" products

  bool isLatestVersionProd(const ProductKey& key) const;
  // Counts the applicable versions only.
  void updateLatestVersionMapForProduct(const std::string& sapCode);
  void ignoreProductForLatestVersion(const std::string& sapCode, const ProductSessionData* row);
  // The catalogue has a newer patch.
  bool updateAvailableForZVProduct(const ProductSessionData* row) const;
  // A newer patch is installed: `patch` is its row, and unchanged otherwise.
  bool patchInstalledForZVProduct(const ProductSessionData* row, ProductSessionData** patch) const;
  // The session that installs another patch of the same base version.
  SingleProductSession* getZVProductPatchUpdateSession(const ProductSessionData* row) const;
  // Which version the row stands for; empty when none is installed.
  std::string getInstalledVersionForZVProduct(const ProductSessionData* row) const;
  // The row, and those of all patches of the same base version.
  std::vector<ProductSessionData*> buildsOf(const ProductSessionData* row) const;
  // Takes these versions out of the rows, with all their patches.
  void leaveOut(const std::vector<ProductSessionData*>& versions,
                std::vector<ProductSessionData*>& rows) const;
  // The installed version that the row is a patch for. Null when it has left the catalogue, and for
  // any other row.
  ProductSessionData* updatedVersionOf(const ProductSessionData* row) const;
  // In the row of whichever patch.
  bool isBeingRemoved(const ProductSessionData* row) const;
  // No version of the product stays that this one could update.
  bool isProductBeingRemoved(const ProductSessionData* row) const;
  // The row itself when there is no higher patch.
  ProductSessionData* getHighestAvailablePatchVersion(ProductSessionData* row) const;

  // For any thread

  bool isEmpty() const;
  bool isAnySessionActive() const;
  std::optional<RowSnapshot> getRowSnapshot(const std::string& viewContext) const;
  // One record or more for each version of the product; answers how many.
  int getInstalledProductInfo(const std::string& sapCode,
                              std::vector<BaseProduct::InstalledProdInfo>& records) const;

 private:
  using Rows = std::vector<ProductSessionData*>;

  void addStandAloneRow(RecommendingProductsInfo* channel);
  void supersedeVersions(ProductSessionData* row, const std::string& lowest,
                         const std::string& highest, bool excludeHighest);
  void setHighestNewerVersion(const ProductSessionData* row);
  bool isLatest(const ProductSessionData* row) const;
  // The highest version that supersedes the row, or null.
  ProductSessionData* newerVersionOf(const ProductSessionData* row) const;
  // Whether the row stands for a version on the machine: its own, or the one that it updates and
  // that has no row itself.
  bool isOfInstalledVersion(const ProductSessionData* row) const;
  bool isPatchedBy(const ProductSessionData* row, const ProductSessionData* other) const;
  // Whether what can be done with this version is done in the row of the newer one.
  bool isUsedThrough(const ProductSessionData* newer, const ProductSessionData* row) const;
  // Whether one of the listed rows stands for this one.
  bool isStoodFor(const ProductSessionData* row,
                  const std::set<const ProductSessionData*>& listed) const;
  void addInstalledRows(const Rows& candidates, std::map<std::string, Rows>& sections) const;
  // The rows that may be acted on together: applicable and shown.
  Rows visibleRows(bool withInternalComponents) const;
  void findLatestVersion(const std::string& sapCode,
                         const std::function<bool(const ProductSessionData*)>& counts);

  std::map<ProductKey, std::unique_ptr<ProductSessionData>> rowsByProduct;
  std::map<std::string, Rows> rowsBySapCode;
  std::map<std::string, std::string> latestVersions;
  std::vector<std::unique_ptr<ProductSessionData>> standAloneRows;
  std::map<std::string, ProductSessionData*> viewList;
};

// The one container. The global session proxy must be registered.
ProductsContainer& productsContainer();

}  // namespace velto::ProductsPanel
