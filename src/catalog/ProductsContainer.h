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

// Owns all rows: those of the catalogue's products and those of stand-alone updates.
// `GlobalSessionProxy` has the only object of this class, which `productsContainer` returns. Rows
// live until the next reset of all data.
//
// A function that looks for one row returns null when there is none. One that fills a list appends
// to it.
class ProductsContainer {
 public:
  ProductsContainer();
  ~ProductsContainer();
  ProductsContainer(const ProductsContainer&) = delete;
  ProductsContainer& operator=(const ProductsContainer&) = delete;

  // Filling

  // Deletes all rows with their builds. That includes the rows for stand-alone updates.
  void resetProductData();
  // Makes the row for a `product` element of the catalogue. Does nothing when the product isn't for
  // this machine, or when its version has a row already. `channel` is the catalogue channel with
  // the product.
  void initProductInformation(YELMUtils::XmlNode product, const GlobalDataProxy* globalData,
                              const std::shared_ptr<const channelSpecificInfo>& channel);
  // Adds the row of a product version, and owns it from now on. The version mustn't have a row yet.
  // `channelName` is the catalogue channel with the product. A row from the channel "sti" is marked
  // as a shared component.
  void addProdInfo(const std::string& channelName, const ProductKey& key,
                   std::unique_ptr<ProductSessionData> row);
  // Fills the `uninstallSet` of each row with the older versions that the row's version replaces.
  // Call it when all products have been read.
  void FillDependentVersionsforAppUpdate();
  // Works out which versions are offered to users who have an older one installed, be it to replace
  // that one or beside it. Call it when all products have been read.
  void FillDependentVersionsforNewVersion();
  // Makes a new row for each channel of stand-alone updates. Call it when the updates have been
  // read. The rows of an earlier call aren't deleted, but lose their updates, and so leave the list
  // when they are resolved. Only a row that somebody works on stays in use: it gets its channel's
  // new updates, and no second row is made.
  void createAllStandAlondProducts(GlobalSessionProxy* sessionProxy);

  // Rows

  // Returns all rows but those for stand-alone updates, sorted by product code and then by version
  // as text.
  std::vector<ProductSessionData*> getAllRows() const;
  // Returns the rows of each product by its product code. The highest version comes first.
  const std::map<std::string, std::vector<ProductSessionData*>>& getAllProdsSapAndSessInfo() const;
  // Returns the rows of all versions of this row's product, highest first. This row is one of them.
  // Empty for a row for stand-alone updates.
  const std::vector<ProductSessionData*>& versionsOf(const ProductSessionData* row) const;
  // Finds the row of a product version. An empty version stands for the latest that can be used on
  // this machine. Null when there is none.
  ProductSessionData* getProdSessForSapCodeAndVersion(const std::string& sapCode,
                                                      const std::string& version) const;
  // Finds the row of a product version. An empty version stands for the latest that can be used on
  // this machine. Null when there is none.
  ProductSessionData* findRow(const ProductKey& key) const {
    return getProdSessForSapCodeAndVersion(key.first, key.second);
  }
  // Returns the rows whose build in use has one of these installer codes. The row's other builds
  // don't count.
  std::vector<ProductSessionData*> rowsWithCodes(const std::vector<std::string>& codes) const;
  // Finds the row with this name, such as "BBBB_1.0". A row that the list doesn't show can be
  // found, too. Null when there is no such row, or when the list hasn't been made since the last
  // reset of all data.
  ProductSessionData* getProdSessionForContext(const std::string& viewContext) const;
  // Has `getProdSessionForContext` find this row from now on.
  void addProdSessionInViewList(ProductSessionData* row);
  // Returns all rows for stand-alone updates, also old ones that have no update any more.
  std::vector<ProductSessionData*> getAllStandAloneProductsList() const;
  // Returns the rows for stand-alone updates that have an update on offer.
  std::vector<ProductSessionData*> getApplicableStandAloneProductsList() const;
  // Returns the installer codes of the installed ZORB products, as far as the rows know them. Other
  // products have none.
  std::set<std::string> getVeltoCodesOfInstalledProducts() const;

  // Sections of the list

  // Appends all rows that the list shows to `sections`, under "current-version", "newapp" or
  // "previous-version". Also renews the index in which `getProdSessionForContext` looks for a row
  // by its name.
  void getAllApplicableProductsToShowOnUI(
      std::map<std::string, std::vector<ProductSessionData*>>& sections);
  // Appends the rows that offer an update, even if somebody works on them already. Stand-alone
  // updates count, and so do newer versions that replace an installed one. `withInternalComponents`
  // adds components that the list never shows.
  void getUpdateModeProdSessions(std::vector<ProductSessionData*>& rows,
                                 bool withInternalComponents) const;
  // Appends the rows that offer a product's latest version beside an installed older one.
  void getNewVersionModeProdSessions(std::vector<ProductSessionData*>& rows) const;
  // Appends the rows that an "update all" of the current versions is for, in the order of the list:
  // those with an update, and those that offer a newer version of an installed product, in place of
  // the installed version or beside it. Rows on which somebody works are among them, but no
  // stand-alone updates.
  void getCurrentVersionUpdateSessions(std::vector<ProductSessionData*>& rows) const;
  // Appends the rows of previous versions that have an update on offer. That is the row of the
  // installed version or, for a patch of a "zvPackage", the row of the patch.
  void getPreviousVersionPatchUpdateSessions(std::vector<ProductSessionData*>& rows) const;
  // Appends the rows in the section "previous-version" that offer to install their version because
  // an older one is installed, be it to replace that one or beside it. Only a product's highest
  // version is offered like this. For some products that is a previous version, since they have no
  // current one.
  void getPreviousVersionNewAndAppUpdateSessions(std::vector<ProductSessionData*>& rows) const;
  // Appends the rows of all installed versions, and those for stand-alone updates on offer. A
  // version may be missing if it is installed in another language than the row's install language.
  void getInstalledProdSessions(std::vector<ProductSessionData*>& rows) const;

  // Whether the catalogue says that the newer version replaces this row's version.
  bool isReplacedBy(const ProductSessionData* row, const ProductSessionData* newer) const;

  // Latest versions, and the patches of "zvPackage" products

  // Whether this is the latest version of its product that can be used on this machine.
  bool isLatestVersionProd(const ProductKey& key) const;
  // Finds out again which version of a product is the latest, and remembers it. Only versions that
  // can be installed or used count.
  void updateLatestVersionMapForProduct(const std::string& sapCode);
  // Makes another version than this row's the latest one of the product: the highest of all others.
  // The panel doesn't call this.
  void ignoreProductForLatestVersion(const std::string& sapCode, const ProductSessionData* row);
  // Whether "Setup" could bring a newer patch for the row's version. False for a version that
  // another installer installs, even if the catalogue has such a patch.
  bool updateAvailableForZVProduct(const ProductSessionData* row) const;
  // Returns the row of the newer patch of this row's version that is installed, in any language.
  // Null when none is. Asks the database, but only about patches that the catalogue has.
  ProductSessionData* patchInstalledForZVProduct(const ProductSessionData* row) const;
  // Finds the session that installs, updates or removes another version with the same base version
  // as this row's, such as another patch. The session may have failed, and wait for the user to try
  // again. Null when there is none.
  SingleProductSession* getZVProductPatchUpdateSession(const ProductSessionData* row) const;
  // Returns the installed version that a "zvPackage" row is about: its own, a later one that the
  // catalogue lacks, or the earlier one that it patches. Empty when none is installed in the row's
  // install language. Asks the database.
  // To find an install in any language, call `versionOnMachine`.
  std::string getInstalledVersionForZVProduct(const ProductSessionData* row) const;
  // Returns rows, in spite of the name: this one and, for a "zvPackage", those of all other
  // versions with the same base version. Empty for a row for stand-alone updates.
  std::vector<ProductSessionData*> buildsOf(const ProductSessionData* row) const;
  // Removes the rows of these versions from `rows`. For a "zvPackage", also removes the rows of all
  // other versions with the same base version: the base version itself and its patches.
  void leaveOut(const std::vector<ProductSessionData*>& versions,
                std::vector<ProductSessionData*>& rows) const;
  // Returns the row that stands for the installed version of this row's product: the version's own
  // or, if the catalogue lacks it, that of the next lower version for "Setup" with the same first
  // number. Null when there is neither.
  ProductSessionData* rowOfInstalled(const ProductSessionData* row,
                                     const std::string& version) const;
  // Returns the next later version of the product that the catalogue has for "Setup" and for this
  // build's platform. Empty when there is none. Any thread may ask.
  std::string nextPackageVersion(const BaseProduct& product) const;
  // Returns the row that stands for the installed version which the patch in this row would change.
  // Null when the row offers no patch, or when no row stands for that version.
  ProductSessionData* updatedVersionOf(const ProductSessionData* row) const;
  // Whether the version that the row is about is being removed. The removal may be shown in another
  // row: that of a version with the same base version.
  bool isBeingRemoved(const ProductSessionData* row) const;
  // Whether the version that the row is about will soon be gone: it is being removed, and that
  // hasn't failed. Until then, no newer version is offered anew to its user.
  bool isLeaving(const ProductSessionData* row) const;
  // Whether the row's product is being removed altogether. False if one of its versions stays
  // installed, also because its removal has failed.
  bool isProductBeingRemoved(const ProductSessionData* row) const;
  // Returns the row of the highest patch with the same base version. Returns the row itself when
  // there is no higher one. The panel doesn't call this.
  ProductSessionData* getHighestAvailablePatchVersion(ProductSessionData* row) const;

  // Functions for any thread

  // Whether there are no rows of the catalogue's products. Any thread may ask.
  bool isEmpty() const;
  // Whether somebody works on any product of the catalogue. Stand-alone updates don't count. Any
  // thread may ask.
  bool isAnySessionActive() const;
  // Returns a copy of what other threads may know about the row with this name, such as "BBBB_1.0".
  // Returns nothing when `getProdSessionForContext` finds no such row. A row that the list doesn't
  // show can be found, too. Any thread may call it.
  std::optional<RowSnapshot> getRowSnapshot(const std::string& viewContext) const;
  // Finds out where the versions of the product are installed. Appends at least one record for each
  // version, even if it isn't installed, and returns how many it has appended. Any thread may call
  // it.
  int getInstalledProductInfo(const std::string& sapCode,
                              std::vector<BaseProduct::InstalledProdInfo>& records) const;

 private:
  using Rows = std::vector<ProductSessionData*>;

  // Makes a row for the updates of this channel, which is a stand-alone one. If somebody works on
  // the channel's earlier row, that one gets the updates instead.
  void addStandAloneRow(RecommendingProductsInfo* channel);
  // Adds the versions from `lowest` to `highest` to the row's `previousVersionsSet`: where one of
  // them is installed, the panel offers the row's version, beside it or in its place. In spite of
  // its name, the function doesn't decide which versions are replaced. `excludeHighest` leaves out
  // `highest` itself, for when that is the row's own version.
  void supersedeVersions(ProductSessionData* row, const std::string& lowest,
                         const std::string& highest, bool excludeHighest);
  // Enters the row's version as `highestNewerVersion` in the rows of the older versions in its
  // `previousVersionsSet`, unless they have a higher one. Users of these versions are offered this
  // one, beside theirs or in place of it.
  void setHighestNewerVersion(const ProductSessionData* row);
  // Returns the row of the highest version that is offered to users who have this row's version
  // installed. Null when there is none.
  ProductSessionData* newerVersionOf(const ProductSessionData* row) const;
  // Whether this row stands for an installed version, which is usually the row's own. If the
  // catalogue has neither that nor an earlier one (`rowOfInstalled`), the row of its newest patch
  // stands for it.
  bool isOfInstalledVersion(const ProductSessionData* row) const;
  // Whether the other row is a newer patch of this row's version.
  bool isPatchedBy(const ProductSessionData* row, const ProductSessionData* other) const;
  // Whether the installed version of `row` is launched and removed with buttons in the row `newer`,
  // which offers to replace that version. If `newer` replaces several installed versions, its
  // buttons are only for the highest.
  bool isUsedThrough(const ProductSessionData* newer, const ProductSessionData* row) const;
  // Whether the list needs no row for this version, since another one in `listed` is enough. That
  // is the row of a newer patch for it, or of the newer version that replaces it (`isUsedThrough`).
  bool isStoodFor(const ProductSessionData* row,
                  const std::set<const ProductSessionData*>& listed) const;
  // Adds the rows of installed versions, `candidates`, to the sections of the list, such as
  // "previous-version". Leaves out a version that the row of a newer one updates or replaces, and
  // all but the newest patch for an installed version. Of several versions that share an id, such
  // as an installer code, only the highest is added.
  void addInstalledRows(const Rows& candidates, std::map<std::string, Rows>& sections) const;
  // Returns the rows among which this class looks for updates and newer versions: those whose
  // product can be installed, used or updated, and isn't being replaced at the moment. In spite of
  // the name, the list isn't made from them. `withInternalComponents` adds components that the list
  // never shows.
  Rows visibleRows(bool withInternalComponents) const;
  // Finds the product's highest version for which `counts` returns true, and enters it in
  // `latestVersions`. If there is none, removes the product's entry.
  void findLatestVersion(const std::string& sapCode,
                         const std::function<bool(const ProductSessionData*)>& counts);

  std::map<ProductKey, std::unique_ptr<ProductSessionData>> rowsByProduct;
  std::map<std::string, Rows> rowsBySapCode;
  std::map<std::string, std::string> latestVersions;
  std::vector<std::unique_ptr<ProductSessionData>> standAloneRows;
  // The rows by their names, such as "BBBB_1.0". In spite of the member's name, some of them aren't
  // shown in the list.
  std::map<std::string, ProductSessionData*> viewList;
};

// Returns the object that owns all rows. Crashes when `GlobalSessionProxy` isn't registered.
ProductsContainer& productsContainer();

}  // namespace velto::ProductsPanel
