/*
 * Turns product elements of the catalogue and stand-alone update channels into rows, and looks
 * rows up again. A product element passes the filters in `initProductInformation`, becomes a
 * sorted list of builds, and reaches `addProdInfo` as a finished row. `rowsByProduct` and
 * `standAloneRows` own the rows, while the indexes by product code and by name hold plain
 * pointers, so they have to be emptied together with the owners. These containers are changed
 * under the model lock here. The functions meant for any thread take it too, while the plain
 * look-ups read without it.
 */
#include "catalog/ProductsContainer.h"

#include <algorithm>
#include <mutex>
#include <set>
#include <utility>

#include "catalog/CatalogueXml.h"
#include "catalog/LocalizedProduct.h"
#include "catalog/ProductSessionData.h"
#include "catalog/RecommendingProductsInfo.h"
#include "catalog/UpdatesContainer.h"
#include "catalog/Versions.h"
#include "core/base/Notify.h"
#include "global/GlobalDataProxy.h"
#include "global/GlobalSessionProxy.h"
#include "global/ProductsAppConfiguration.h"
#include "global/SystemUtilities.h"
#include "global/TextUtilities.h"
#include "ui/BaseProdViewMode.h"
#include "yelmutils/Log.h"

namespace velto::ProductsPanel {

using YELMUtils::XmlNode;

namespace {

constexpr char kComponent[] = "ProductsContainer";

// Whether the operating system's version is in the range, such as "10.9-10.11", "10.9-" or "10.9".
bool isVersionInRange(const std::string& version, const std::string& range) {
  // Without a hyphen, the range is a single version, and only an equal one matches.
  if (range.find('-') == std::string::npos) return compareVersions(version, range) == 0;
  std::pair<std::string, std::string> bounds;
  splitVersionRange(range, bounds);
  // Both bounds belong to the range, so "10.9-10.11" accepts 10.9 and 10.11 themselves. An empty
  // upper bound sets no limit.
  return compareVersions(version, bounds.first) >= 0 &&
         (bounds.second.empty() || compareVersions(version, bounds.second) <= 0);
}

// Whether one of the platform's ranges contains this system's version. A platform without any range
// is supported everywhere. An empty range contains no version.
bool isPlatformSupported(XmlNode platform, const SystemUtilities& system) {
  bool isAnywhere = true;
  for (const XmlNode compatibility : platform.descendants("systemCompatibility")) {
    for (const XmlNode element : compatibility.items("operatingSystem", "range")) {
      // Set before the text is checked, so a platform whose only range is empty ends up
      // unsupported instead of supported everywhere.
      isAnywhere = false;
      const std::string range = element.text();
      if (!range.empty() && isVersionInRange(system.osVersionString, range)) return true;
    }
  }
  return isAnywhere;
}

// Whether the product is one for users. The two others belong to the client itself.
bool isUserProduct(const std::string& sapCode) {
  return sapCode != "TMVR" && sapCode != "TMVQ";
}

// Ranks a version's builds for `candidateProducts`. The lowest number is the best.
int platformRank(const std::unique_ptr<BaseProduct>& product) {
  // The platform outweighs the kind of package. A ZV_PACKAGE for "OSX10-64" gets 0 and another
  // package for it 1, while other platforms get 10 and 11.
  return (product->deploymentType == DeploymentType::ZV_PACKAGE ? 0 : 1) +
         (QZMGlobalCommonUtils::toUpperCase(product->platformId) == "OSX10-64" ? 0 : 10);
}

// Adds one build for each kind of package that the platform has.
void addCandidates(XmlNode product, XmlNode platform, const GlobalDataProxy* globalData,
                   const std::shared_ptr<const channelSpecificInfo>& channel,
                   std::vector<std::unique_ptr<BaseProduct>>& candidates) {
  std::set<DeploymentType> types;
  for (const XmlNode languageSet : platform.children("languageSet")) {
    const DeploymentType type = packageTypeOf(languageSet, *globalData);
    // `initWithXML` gets the whole platform and the type, not the language set, so a second set of
    // the same type would only repeat the build. The type counts as seen even if its build then
    // fails to initialise.
    if (!types.insert(type).second) continue;
    auto candidate = std::make_unique<BaseProduct>();
    if (candidate->initWithXML(product, platform, globalData, channel, type)) {
      candidates.push_back(std::move(candidate));
    }
  }
}

}  // namespace

ProductsContainer& productsContainer() {
  return *findProxy<GlobalSessionProxy>()->productsContainer;
}

// Both are defined here because the header only declares `ProductSessionData`, and deleting the
// rows through `std::unique_ptr` needs the complete type.
ProductsContainer::ProductsContainer() = default;
ProductsContainer::~ProductsContainer() = default;

void ProductsContainer::resetProductData() {
  // The old rows move into these locals, which are declared before the lock and so are destroyed
  // after it is released. The destructors of the rows therefore run without the lock, when no
  // container refers to the rows any more.
  decltype(rowsByProduct) oldRows;
  decltype(standAloneRows) oldStandAloneRows;
  const std::lock_guard lock(modelLock());
  viewList.clear();
  latestVersions.clear();
  rowsBySapCode.clear();
  oldStandAloneRows.swap(standAloneRows);
  oldRows.swap(rowsByProduct);
}

void ProductsContainer::initProductInformation(
    XmlNode product, const GlobalDataProxy* globalData,
    const std::shared_ptr<const channelSpecificInfo>& channel) {
  const ProductKey key{product.attribute("id"), product.attribute("version")};
  const auto& [sapCode, version] = key;
  if (sapCode == ProductsAppConfiguration::RUVSAPCode) {
    PANEL_LOG(Detail, kComponent, "Skipping %s sap code.", sapCode.c_str());
    return;
  }
  // The first element for a version wins. A second row must not reach `addProdInfo`, which relies
  // on the key being new.
  if (rowsByProduct.contains(key)) {
    PANEL_LOG(Detail, kComponent, "Product already parsed. so skipping it");
    return;
  }
  if (product.child("type").text() != "Desktop") {
    PANEL_LOG(Error, kComponent, "Product: %s, Version : %s is not a desktop product. Skipping it",
              sapCode.c_str(), version.c_str());
    return;
  }

  std::vector<std::unique_ptr<BaseProduct>> candidates;
  for (const XmlNode platform : product.items("platforms", "platform")) {
    if (QZMGlobalCommonUtils::isPlatformApplicable(platform.attribute("id"),
                                                   globalData->systemInfo) &&
        isPlatformSupported(platform, globalData->systemInfo) && isUserProduct(sapCode)) {
      addCandidates(product, platform, globalData, channel, candidates);
    }
  }
  // Also reached for the products that `isUserProduct` turns down, since they get no candidates
  // either.
  if (candidates.empty()) {
    PANEL_LOG(Info, kComponent, "The product is not supported on this system - %s",
              sapCode.c_str());
    return;
  }
  // The front element becomes the build in use. Builds of equal rank keep the order of the
  // catalogue. For example, a ZV_PACKAGE for another platform (10) goes behind a different package
  // for "OSX10-64" (1).
  std::ranges::stable_sort(candidates, {}, platformRank);
  PANEL_LOG(Info, kComponent, "Highest applicable platform for %s is %s",
            product.child("displayName").text().c_str(), candidates.front()->platformId.c_str());
  // The row gets a plain pointer to the best build, and then the list that owns it. Moving the
  // vector leaves the builds where they are, so the pointer stays valid.
  auto row = std::make_unique<ProductSessionData>(candidates.front().get());
  row->candidateProducts = std::move(candidates);
  addProdInfo(channel->channelName, key, std::move(row));
}

void ProductsContainer::addProdInfo(const std::string& channelName, const ProductKey& key,
                                    std::unique_ptr<ProductSessionData> row) {
  const auto& [sapCode, version] = key;
  // This catalogue channel has components that several products share.
  if (channelName == "sti") {
    row->sharedComponentKind = row->baseProduct->dependencyType == "visible"
                                   ? ProductSessionData::EXTERNAL_COMPONENT
                                   : ProductSessionData::INTERNAL_COMPONENT;
  }
  const std::lock_guard lock(modelLock());
  Rows& versions = rowsBySapCode[sapCode];
  // Inserts before the first version that isn't higher, which keeps the list sorted from highest
  // to lowest. With 3.0 and 1.0 present, 2.0 goes between them. `findLatestVersion` and
  // `nextPackageVersion` depend on this order.
  versions.insert(std::ranges::find_if(versions,
                                       [&](const ProductSessionData* other) {
                                         return compareVersions(other->baseProduct->version,
                                                                version) <= 0;
                                       }),
                  row.get());
  // The first version is entered as it is, and later ones replace it only if they are higher.
  // Whether the version can be used isn't asked here but in `updateLatestVersionMapForProduct`.
  const auto [latest, isFirst] = latestVersions.try_emplace(sapCode, version);
  if (!isFirst && compareVersions(latest->second, version) < 0) latest->second = version;
  // Ownership moves last, and the pointer entered above stays valid. If the key had a row already,
  // this would delete it while `rowsBySapCode` still pointed to it.
  rowsByProduct[key] = std::move(row);
}

void ProductsContainer::createAllStandAlondProducts(GlobalSessionProxy* sessionProxy) {
  // The rows still point to channels that have been deleted.
  for (const auto& row : standAloneRows) row->updateData.includedChannels.clear();
  // Runs after all channels have been cleared, because `addStandAloneRow` may give a busy row its
  // new channel, which a later clearing would take away again.
  for (const auto& [id, channel] : sessionProxy->updatesContainer->getRecommendingProductsMap()) {
    if (channel->isStandAloneRecommendingProduct()) addStandAloneRow(channel.get());
  }
}

void ProductsContainer::addStandAloneRow(RecommendingProductsInfo* channel) {
  // A row is reused only while its workflow is active. An idle row with the same name stays in
  // `standAloneRows`, and the channel gets a new row besides.
  const auto busyRow = std::ranges::find_if(standAloneRows, [&](const auto& row) {
    return row->isWorkflowActive() && row->viewContext == channel->channelID;
  });
  if (busyRow != standAloneRows.end()) {
    (*busyRow)->updateData.includedChannels.push_back(channel);
    return;
  }
  auto product = std::make_unique<BaseProduct>();
  product->initProductFromRecommendingProd(channel);
  // The row is given a plain pointer first, and `standAloneProduct` then keeps the product alive
  // for as long as the row.
  auto row = std::make_unique<ProductSessionData>(product.get());
  row->standAloneProduct = std::move(product);
  row->canBeUninstalled = false;  // it is only an update
  row->updateData.initProductUpdateSessionForStandAloneProd(channel);
  const std::lock_guard lock(modelLock());
  standAloneRows.push_back(std::move(row));
}

std::vector<ProductSessionData*> ProductsContainer::getAllRows() const {
  Rows rows;
  // The key sorts versions as text, so "10.0" comes before "9.0". Use `versionsOf` where the
  // highest has to come first.
  for (const auto& [key, row] : rowsByProduct) rows.push_back(row.get());
  return rows;
}

const std::map<std::string, std::vector<ProductSessionData*>>&
ProductsContainer::getAllProdsSapAndSessInfo() const {
  // This is the live index and not a copy, so adding or resetting products changes what the caller
  // holds.
  return rowsBySapCode;
}

ProductSessionData* ProductsContainer::getProdSessForSapCodeAndVersion(
    const std::string& sapCode, const std::string& version) const {
  const auto latest = latestVersions.find(sapCode);
  // Makes sure that `latest` can be dereferenced below, which happens only for an empty version.
  if (version.empty() && latest == latestVersions.end()) return nullptr;
  // With "2.0" as the latest version of "BBBB", an empty version looks up {"BBBB", "2.0"}. A given
  // version has to match the key's text exactly.
  const auto row = rowsByProduct.find({sapCode, version.empty() ? latest->second : version});
  return sapCode.empty() || row == rowsByProduct.end() ? nullptr : row->second.get();
}

std::vector<ProductSessionData*> ProductsContainer::rowsWithCodes(
    const std::vector<std::string>& codes) const {
  Rows rows = getAllRows();
  std::erase_if(rows, [&](const ProductSessionData* row) {
    // A row goes when no language set of its build in use has a code from the list, be it the main
    // one or an additional one. An empty list of codes therefore returns no rows.
    return std::ranges::none_of(row->baseProduct->languageSets, [&](const auto& set) {
      return std::ranges::find(codes, set->productCode) != codes.end() ||
             std::ranges::find_first_of(codes, set->additionalProductCodes) != codes.end();
    });
  });
  return rows;
}

ProductSessionData* ProductsContainer::getProdSessionForContext(
    const std::string& viewContext) const {
  // All rows without a name are in the list under the empty one.
  const auto row = viewContext.empty() ? viewList.end() : viewList.find(viewContext);
  return row == viewList.end() ? nullptr : row->second;
}

void ProductsContainer::addProdSessionInViewList(ProductSessionData* row) {
  const std::lock_guard lock(modelLock());
  // A later row with the same name takes over the entry.
  viewList[row->viewContext] = row;
}

std::vector<ProductSessionData*> ProductsContainer::getAllStandAloneProductsList() const {
  Rows rows;
  for (const auto& row : standAloneRows) rows.push_back(row.get());
  return rows;
}

std::vector<ProductSessionData*> ProductsContainer::getApplicableStandAloneProductsList() const {
  Rows rows = getAllStandAloneProductsList();
  std::erase_if(rows, [](const ProductSessionData* row) { return !row->isProductApplicable(); });
  return rows;
}

std::set<std::string> ProductsContainer::getVeltoCodesOfInstalledProducts() const {
  std::set<std::string> codes;
  for (const auto& [key, row] : rowsByProduct) {
    codes.insert(row->installedCodes.begin(), row->installedCodes.end());
  }
  return codes;
}

bool ProductsContainer::isEmpty() const {
  const std::lock_guard lock(modelLock());
  return rowsByProduct.empty();
}

bool ProductsContainer::isAnySessionActive() const {
  // The lock covers only the check itself, so the answer may be outdated when the caller gets it.
  const std::lock_guard lock(modelLock());
  return std::ranges::any_of(rowsByProduct,
                             [](const auto& entry) { return entry.second->isWorkflowActive(); });
}

std::optional<RowSnapshot> ProductsContainer::getRowSnapshot(const std::string& viewContext) const {
  const std::lock_guard lock(modelLock());
  const ProductSessionData* row = getProdSessionForContext(viewContext);
  if (row == nullptr) return {};
  // Filled while the lock is held, so that the row can't be deleted meanwhile. A row without a
  // current view gives an empty `rowXml`.
  return RowSnapshot{row->currentView ? row->currentView->rowXml : "",
                     row->baseProduct->displayName, row->isAppUpdate,
                     row->updateData.applicableUpdateCount > 0};
}

int ProductsContainer::getInstalledProductInfo(
    const std::string& sapCode, std::vector<BaseProduct::InstalledProdInfo>& records) const {
  // Everything needed from the rows is gathered here under the lock. The look-ups of installs then
  // run without it and don't touch the rows.
  std::vector<std::pair<BaseProduct::InstallQuery, bool>> queries;  // true if somebody works on it
  {
    const std::lock_guard lock(modelLock());
    // An empty version sorts before all others, so this starts at the product's first version. For
    // "BBBB" it visits "1.0" and "2.0", and stops at the first key with another code.
    for (auto row = rowsByProduct.lower_bound({sapCode, ""});
         row != rowsByProduct.end() && row->first.first == sapCode; ++row) {
      const BaseProduct& product = *row->second->baseProduct;
      queries.emplace_back(product.getInstallQuery(), row->second->isWorkflowActive());
      // `nextPackageVersion` takes the model lock again on this thread, so that lock has to allow
      // this.
      queries.back().first.nextVersion = nextPackageVersion(product);
    }
  }
  const std::size_t before = records.size();
  for (const auto& [query, isActive] : queries) {
    // Marks the start of this query's records. If the list has 3 and the query appends 2, only
    // those at 3 and 4 are set to active.
    const std::size_t first = records.size();
    BaseProduct::addInstalledProductInfo(query, records);
    if (!isActive) continue;
    for (std::size_t i = first; i < records.size(); ++i) records[i].isActive = "1";
  }
  // Records that the caller had in the list beforehand aren't counted.
  return static_cast<int>(records.size() - before);
}

}  // namespace velto::ProductsPanel
