#include <algorithm>
#include <iterator>
#include <mutex>
#include <set>
#include <utility>

#include "catalog/LocalizedProduct.h"
#include "catalog/ProductSessionData.h"
#include "catalog/ProductsContainer.h"
#include "catalog/Versions.h"
#include "core/base/Notify.h"
#include "global/GlobalDataProxy.h"
#include "pimdb/PIMDBInterface.h"
#include "ui/BaseProdViewMode.h"
#include "yelmutils/StringUtils.h"

// Which rows are shown, and where.
namespace velto::ProductsPanel {

namespace {

const char* sectionOf(const ProductSessionData* row) {
  return row->shouldShowInCurrentSection() ? "current-version" : "previous-version";
}

// Whether the list leaves out the row, since a newer version is being installed to replace it.
bool isLeftOut(const ProductSessionData& row) {
  return row.isHiddenPreviousVersion() && !row.isWorkflowShown();
}

// Whether the row offers its version beside an installed one or instead of it.
bool isAppUpdateOrNewVersion(const ProductSessionData* row) {
  return row->isProdanAppUpdate() || row->isProductaNewVersion();
}

// Whether "update all" may install the version that the row offers beside an installed one or
// instead of it. Since the rows were resolved, the user may have decided to remove the product.
bool isForUpdateAll(const ProductSessionData* row) {
  return isAppUpdateOrNewVersion(row) && !productsContainer().isProductBeingRemoved(row);
}

// Whether the row is for a patch of a version that is being removed. Such a patch isn't listed.
bool isWithdrawn(const ProductSessionData* row) {
  const ProductSessionData* updated = productsContainer().updatedVersionOf(row);
  return updated != nullptr && updated->isUninstallStarted();
}

// Whether the row only offers a patch, and a newer one is on offer for the same installed version.
bool isOutdatedPatch(const ProductSessionData* row) {
  if (row->isInstalled || !row->isProdInUpdateMode()) return false;
  const auto& versions = productsContainer().versionsOf(row);  // the highest first
  return row != *std::ranges::find_if(versions, [row](const ProductSessionData* other) {
           return other->isProdInUpdateMode() && other->zvUpdatedVersion == row->zvUpdatedVersion;
         });
}

// Whether the newer version is offered instead of older ones. False when it can't be installed, or
// when there is a patch for it.
bool takesTheirPlace(const ProductSessionData* newer) {
  return newer != nullptr && newer->isProductApplicable() && newer->isProdanAppUpdate() &&
         !productsContainer().updateAvailableForZVProduct(newer);
}

// Returns the code that installed versions of the same application may share. A row without one has
// the product code instead.
std::string identifierOf(const ProductSessionData* row) {
  const std::string code =
      row->localizedProduct ? row->localizedProduct->getProdCodeIdentifier() : "";
  return code.empty() ? row->baseProduct->sapCode : code;
}

ZVProcessorFamily familyOf(const ProductSessionData* row) {
  return PIMDBInterface::platformToProcessorFamilyEnum(row->baseProduct->platformId);
}

int sortIndexOf(const ProductSessionData* row) {
  return StringUtils::NativeStringToInt(row->baseProduct->sortIndex);
}

}  // namespace

void ProductsContainer::getAllApplicableProductsToShowOnUI(
    std::map<std::string, std::vector<ProductSessionData*>>& sections) {
  std::map<std::string, ProductSessionData*> shownRows;
  Rows installed;
  for (const auto& [key, owned] : rowsByProduct) {
    ProductSessionData* const row = owned.get();
    shownRows[row->viewContext] = row;
    if (!row->isProductApplicable() || isLeftOut(*row) || row->isInternalSharedComponent()) {
      continue;
    }
    const bool canBeOffered = row->isLatestVersion() && !row->isExternalSharedComponent();
    if (row->isWorkflowShown() ||
        (isAppUpdateOrNewVersion(row) && canBeOffered && !row->isInstalledInSession)) {
      sections[sectionOf(row)].push_back(row);
    } else if (!row->isNewProduct() || row->isProdanAppUpdate()) {
      installed.push_back(row);
    } else if (canBeOffered && row->baseProduct->isShownInNewApps) {
      sections["newapp"].push_back(row);
    }
  }
  {
    const std::lock_guard lock(modelLock());
    viewList.swap(shownRows);
  }
  addInstalledRows(installed, sections);
  for (ProductSessionData* row : getApplicableStandAloneProductsList()) {
    sections[sectionOf(row)].push_back(row);
    addProdSessionInViewList(row);
  }
}

// Lists the highest of the installed versions that share a code. A version needs no row of its own
// when a listed row shows what can be done with it.
void ProductsContainer::addInstalledRows(const Rows& candidates,
                                         std::map<std::string, Rows>& sections) const {
  std::set<const ProductSessionData*> listed;
  for (const auto& [section, rows] : sections) listed.insert(rows.begin(), rows.end());
  Rows newestFirst = candidates;
  std::ranges::stable_sort(newestFirst, [](const auto* a, const auto* b) {
    return compareVersions(a->baseProduct->version, b->baseProduct->version) > 0;
  });
  std::map<std::string, std::string> highestVersions;
  std::set<std::pair<std::string, std::string>> shownApplications;  // their codes and paths
  for (const ProductSessionData* row : newestFirst) {
    if (isOutdatedPatch(row)) continue;  // even if the newer patch has no row
    const std::string code = identifierOf(row);
    if (isStoodFor(row, listed)) {
      const bool hasApplication = row->isInstalled && !row->launchPath.empty();
      if (hasApplication) shownApplications.emplace(code, row->launchPath);
      continue;
    }
    // The same application may be found as an older version, too.
    if (shownApplications.contains({code, row->launchPath})) continue;
    const std::string& version = row->baseProduct->version;
    const auto highest = highestVersions.try_emplace(code, version).first;
    if (highest->second == version) listed.insert(row);
  }
  for (ProductSessionData* row : candidates) {
    if (listed.contains(row) && !isWithdrawn(row)) sections[sectionOf(row)].push_back(row);
  }
}

bool ProductsContainer::isStoodFor(const ProductSessionData* row,
                                   const std::set<const ProductSessionData*>& listed) const {
  const bool canBePatched =
      row->isZVProduct() && !findProxy<GlobalDataProxy>()->areZVUpdatesSuppressed();
  return std::ranges::any_of(versionsOf(row), [&](const ProductSessionData* other) {
    if (!listed.contains(other)) return false;
    // A row that only offers to install its version doesn't show that another one is installed.
    const bool isOnlyOffered =
        other->isNewProduct() && (!other->isWorkflowShown() || other->isErrorShown());
    // Both can be installed only for different platforms. While a patch is being completed, the row
    // of the version that it has replaced isn't up to date.
    const bool areBothThere =
        row->isInstalled && other->isInstalled && familyOf(row) != familyOf(other);
    if (canBePatched && isPatchedBy(row, other) && !areBothThere &&
        !(isOnlyOffered && row->isOnMachine())) {
      return true;
    }
    return other == newerVersionOf(row) && isUsedThrough(other, row);
  });
}

// The newer version's row shows only the highest of the versions that it replaces.
bool ProductsContainer::isUsedThrough(const ProductSessionData* newer,
                                      const ProductSessionData* row) const {
  if (newer->isOnMachine() || !isReplacedBy(row, newer)) return false;
  // Only the row of an application update can launch and remove the installed version.
  if (!newer->isProdanAppUpdate() && isOfInstalledVersion(row)) return false;
  const Rows builds = buildsOf(row);
  return std::ranges::find(builds, newer->getLatestPrevVersionforAppUpdate()) != builds.end();
}

bool ProductsContainer::isLeaving(const ProductSessionData* row) const {
  Rows builds = buildsOf(row);
  if (ProductSessionData* updated = updatedVersionOf(row)) builds.push_back(updated);
  return std::ranges::any_of(builds, [](const ProductSessionData* version) {
    return version->isUninstallStarted() && !version->isErrorShown();
  });
}

ProductSessionData* ProductsContainer::newerVersionOf(const ProductSessionData* row) const {
  return getProdSessForSapCodeAndVersion(row->highestNewerSapCode, row->highestNewerVersion);
}

bool ProductsContainer::isReplacedBy(const ProductSessionData* row,
                                     const ProductSessionData* newer) const {
  return std::ranges::any_of(newer->uninstallSet, [&](const auto& entry) {
    const auto& [sapCode, version] = entry.first;
    return getProdSessForSapCodeAndVersion(sapCode, version) == row;
  });
}

ProductsContainer::Rows ProductsContainer::visibleRows(bool withInternalComponents) const {
  Rows rows;
  for (const auto& [key, row] : rowsByProduct) {
    if (row->isProductApplicable() && row->currentView != nullptr && !isLeftOut(*row) &&
        (withInternalComponents || !row->isInternalSharedComponent())) {
      rows.push_back(row.get());
    }
  }
  return rows;
}

void ProductsContainer::getUpdateModeProdSessions(std::vector<ProductSessionData*>& rows,
                                                  bool withInternalComponents) const {
  for (ProductSessionData* row : visibleRows(withInternalComponents)) {
    const ProductSessionData* newer = newerVersionOf(row);
    const bool isReplaced = takesTheirPlace(newer) && isUsedThrough(newer, row);
    if (row->isProdanAppUpdate() || (row->isProdInUpdateMode() && !isReplaced)) {
      rows.push_back(row);
    }
  }
  std::ranges::copy(getApplicableStandAloneProductsList(), std::back_inserter(rows));
}

void ProductsContainer::getNewVersionModeProdSessions(
    std::vector<ProductSessionData*>& rows) const {
  for (ProductSessionData* row : visibleRows(false)) {
    const ProductSessionData* newer = newerVersionOf(row);
    const bool isOutdated =
        takesTheirPlace(newer) || (newer != nullptr && row->isInstalledInSession);
    if (row->isProductaNewVersion() && row->isLatestVersion() && !isOutdated) rows.push_back(row);
  }
}

void ProductsContainer::getCurrentVersionUpdateSessions(
    std::vector<ProductSessionData*>& rows) const {
  for (ProductSessionData* row : visibleRows(false)) {
    if (!row->shouldShowInCurrentSection()) continue;
    const bool isOffered =
        row->isLatestVersion() && isForUpdateAll(row) && !row->isInstalledInSession;
    const bool hasUpdate =
        row->isProdInUpdateMode() && !updateAvailableForZVProduct(row) && !row->isUpdateCompleted;
    if (isOffered || hasUpdate) rows.push_back(row);
  }
  std::ranges::stable_sort(rows, {}, sortIndexOf);
}

void ProductsContainer::getPreviousVersionPatchUpdateSessions(
    std::vector<ProductSessionData*>& rows) const {
  for (ProductSessionData* row : visibleRows(false)) {
    if (row->isProdInUpdateMode() && !row->shouldShowInCurrentSection() &&
        !row->isUpdateCompleted) {
      rows.push_back(row);
    }
  }
}

void ProductsContainer::getPreviousVersionNewAndAppUpdateSessions(
    std::vector<ProductSessionData*>& rows) const {
  for (ProductSessionData* row : visibleRows(false)) {
    if (isForUpdateAll(row) && !row->shouldShowInCurrentSection() && row->isLatestVersion() &&
        !row->isInstalledInSession) {
      rows.push_back(row);
    }
  }
}

void ProductsContainer::getInstalledProdSessions(std::vector<ProductSessionData*>& rows) const {
  for (const auto& [key, row] : rowsByProduct) {
    if (isOfInstalledVersion(row.get())) rows.push_back(row.get());
  }
  std::ranges::copy(getApplicableStandAloneProductsList(), std::back_inserter(rows));
}

bool ProductsContainer::isOfInstalledVersion(const ProductSessionData* row) const {
  if (row->isInstalled || !row->isProdInUpdateMode()) return row->isOnMachine();
  const ProductSessionData* updated = updatedVersionOf(row);
  if (updated != nullptr && updated->isInstalled) return false;
  // The catalogue has only patches of the installed version. The newest one's row represents it.
  return !isOutdatedPatch(row);
}

}  // namespace velto::ProductsPanel
