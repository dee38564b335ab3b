/*
 * Decides which version of a product is the latest, and how the versions of a "zvPackage" relate:
 * which share a base version, which patch another, and which row stands for an installed version.
 * Most functions start from `versionsOf`, whose list is sorted from highest to lowest, so that a
 * search's first hit is the highest one. `findLatestVersion` writes `latestVersions`, which
 * `isLatestVersionProd` and look-ups with an empty version read. `rowOfInstalled` leads from an
 * installed version to a row, and `updatedVersionOf` and `isBeingRemoved` build on it.
 * `nextPackageVersion` takes the model lock itself.
 */
#include <algorithm>
#include <mutex>

#include "catalog/InstalledProducts.h"
#include "catalog/LocalizedProduct.h"
#include "catalog/ModelLock.h"
#include "catalog/ProductSessionData.h"
#include "catalog/ProductsContainer.h"
#include "catalog/Versions.h"
#include "core/base/Notify.h"
#include "pimdb/PIMDBInterface.h"
#include "sessions/SessionRegistries.h"

// The latest version of a product, and the patches of "zvPackage" products.
namespace velto::ProductsPanel {

namespace {

// Judges by the build in use alone. The row's other candidates may still contain a package, which
// is what `hasPackageFor` looks for.
bool isZVPackage(const ProductSessionData* row) {
  return row->baseProduct->deploymentType == DeploymentType::ZV_PACKAGE;
}

// Whether "Setup" can install the row's version for this platform.
bool hasPackageFor(const ProductSessionData* row, const std::string& platform) {
  const auto familyOf = PIMDBInterface::platformToProcessorFamilyEnum;
  // Compares processor families instead of ids, so a build with another platform id of the same
  // family counts.
  return std::ranges::any_of(row->candidateProducts, [&](const auto& build) {
    return build->deploymentType == DeploymentType::ZV_PACKAGE &&
           familyOf(build->platformId) == familyOf(platform);
  });
}

// Doesn't compare the products, so both rows have to belong to the same one.
bool haveSameBase(const ProductSessionData* a, const ProductSessionData* b) {
  return compareVersions(a->baseProduct->baseVersion, b->baseProduct->baseVersion) == 0;
}

}  // namespace

bool ProductsContainer::isLatestVersionProd(const ProductKey& key) const {
  const auto latest = latestVersions.find(key.first);
  // Compares the text, so another spelling of the same version isn't the latest. A product without
  // an entry has no latest version.
  return latest != latestVersions.end() && latest->second == key.second;
}

void ProductsContainer::updateLatestVersionMapForProduct(const std::string& sapCode) {
  findLatestVersion(sapCode,
                    [](const ProductSessionData* row) { return row->isProductApplicable(); });
}

void ProductsContainer::ignoreProductForLatestVersion(const std::string& sapCode,
                                                      const ProductSessionData* ignored) {
  findLatestVersion(sapCode, [&](const ProductSessionData* row) { return row != ignored; });
}

void ProductsContainer::findLatestVersion(
    const std::string& sapCode, const std::function<bool(const ProductSessionData*)>& counts) {
  // Erased first, so that no outdated entry is left when no version counts. `findRow` with an
  // empty version then returns null.
  latestVersions.erase(sapCode);
  const auto versions = rowsBySapCode.find(sapCode);
  if (versions == rowsBySapCode.end()) return;
  // The first hit is the highest. If 3.0 doesn't count among 3.0, 2.0 and 1.0, the entry becomes
  // 2.0.
  const auto latest = std::ranges::find_if(versions->second, counts);
  if (latest != versions->second.end()) latestVersions[sapCode] = (*latest)->baseProduct->version;
}

const ProductsContainer::Rows& ProductsContainer::versionsOf(const ProductSessionData* row) const {
  // Static, so that the returned reference stays valid for a product without rows.
  static const Rows kNone;
  const auto versions = rowsBySapCode.find(row->baseProduct->sapCode);
  return versions == rowsBySapCode.end() ? kNone : versions->second;
}

ProductsContainer::Rows ProductsContainer::buildsOf(const ProductSessionData* row) const {
  // A copy, since erasing from the list that `versionsOf` returns would change the index.
  Rows builds = versionsOf(row);
  std::erase_if(builds, [row](const ProductSessionData* other) {
    // The row itself stays, whatever its type. If 2.0, 2.1 and 2.2 are packages with base 2.0, and
    // 3.0 has its own base, the result for 2.1 is 2.2, 2.1 and 2.0.
    return other != row && !(isZVPackage(row) && isZVPackage(other) && haveSameBase(row, other));
  });
  return builds;
}

void ProductsContainer::leaveOut(const Rows& versions, Rows& rows) const {
  // `versions` and `rows` must be different lists, because erasing from the one being walked would
  // invalidate the loop.
  for (const ProductSessionData* version : versions) {
    for (const ProductSessionData* build : buildsOf(version)) std::erase(rows, build);
  }
}

ProductSessionData* ProductsContainer::updatedVersionOf(const ProductSessionData* row) const {
  // A row whose own version is installed is no patch in this sense, even in update mode.
  const bool isPatch = row->isZVProduct() && row->isProdInUpdateMode() && !row->isInstalled;
  return isPatch ? rowOfInstalled(row, row->zvUpdatedVersion) : nullptr;
}

std::string ProductsContainer::nextPackageVersion(const BaseProduct& product) const {
  const std::lock_guard lock(modelLock());
  std::string next;
  const auto versions = rowsBySapCode.find(product.sapCode);
  if (versions == rowsBySapCode.end()) return next;
  // Doesn't stop at the first hit, since each further one is lower and so nearer to the product's
  // version. For 2.0, with packages 4.0 and 3.0, `next` is first 4.0 and then 3.0.
  for (const ProductSessionData* row : versions->second) {  // the highest first
    const std::string& version = row->baseProduct->version;
    if (compareVersions(product.version, version) < 0 && hasPackageFor(row, product.platformId)) {
      next = version;
    }
  }
  return next;
}

ProductSessionData* ProductsContainer::rowOfInstalled(const ProductSessionData* row,
                                                      const std::string& version) const {
  // Has to come before `findRow`, which would take an empty version for the latest and return a
  // row that has nothing to do with the install.
  if (version.empty()) return nullptr;
  if (ProductSessionData* own = findRow({row->baseProduct->sapCode, version})) return own;
  const Rows& versions = versionsOf(row);
  // Reached only when the catalogue lacks the exact version. Each package row is then asked
  // together with the next package version after it, starting from the highest.
  const auto found = std::ranges::find_if(versions, [&](const ProductSessionData* other) {
    const BaseProduct& product = *other->baseProduct;
    return isZVPackage(other) && !QZMGlobalCommonUtils::versionStoodFor({version}, product.version,
                                                                        nextPackageVersion(product))
                                      .empty();
  });
  return found == versions.end() ? nullptr : *found;
}

bool ProductsContainer::isBeingRemoved(const ProductSessionData* row) const {
  const ProductSessionData* updated = updatedVersionOf(row);
  // The row of the updated version is asked separately, since it needn't share this row's base
  // version and may be missing from `buildsOf`.
  return (updated != nullptr && updated->isUninstallStarted()) ||
         std::ranges::any_of(buildsOf(row), &ProductSessionData::isUninstallStarted);
}

bool ProductsContainer::isProductBeingRemoved(const ProductSessionData* row) const {
  const Rows& versions = versionsOf(row);
  const auto isGoing = [this](const ProductSessionData* version) { return isLeaving(version); };
  // The first condition keeps a product with nothing installed from counting as being removed.
  // With 1.0 and 2.0 installed and only 1.0 leaving, the second condition makes the result false.
  return std::ranges::any_of(versions, isGoing) &&
         std::ranges::none_of(versions, [&](const ProductSessionData* version) {
           return version->isOnMachine() && !isGoing(version);
         });
}

bool ProductsContainer::isPatchedBy(const ProductSessionData* row,
                                    const ProductSessionData* other) const {
  const std::string& version = row->baseProduct->version;
  // The base version is included and the patch's own version is not. A patch 2.3 with base 2.0 is
  // for 2.0 and 2.1, but not for 1.9 or 2.3. The products aren't compared, so `other` should come
  // from `versionsOf(row)`.
  return other->isZVProduct() && compareVersions(version, other->baseProduct->baseVersion) >= 0 &&
         compareVersions(version, other->baseProduct->version) < 0;
}

bool ProductsContainer::updateAvailableForZVProduct(const ProductSessionData* row) const {
  return row->isZVProduct() &&
         std::ranges::any_of(versionsOf(row), [&](const ProductSessionData* other) {
           return isPatchedBy(row, other);
         });
}

ProductSessionData* ProductsContainer::patchInstalledForZVProduct(
    const ProductSessionData* row) const {
  for (ProductSessionData* other : versionsOf(row)) {
    const BaseProduct& product = *other->baseProduct;
    // The look-up of the install comes last, so it is made only for higher packages with the same
    // base. The first one found is the highest installed patch.
    if (isZVPackage(other) && haveSameBase(row, other) &&
        compareVersions(row->baseProduct->version, product.version) < 0 &&
        !QZMGlobalCommonUtils::installedPackage(product, "").empty()) {
      return other;
    }
  }
  return nullptr;
}

SingleProductSession* ProductsContainer::getZVProductPatchUpdateSession(
    const ProductSessionData* row) const {
  const auto* sessions = findProxy<ProductsSessionProxy>();
  for (const ProductSessionData* other : versionsOf(row)) {
    // Skips this row's own version, since only work on another version with the same base is
    // wanted.
    if (!other->isZVProduct() || !other->isWorkflowActive() || !haveSameBase(row, other) ||
        compareVersions(row->baseProduct->version, other->baseProduct->version) == 0) {
      continue;
    }
    auto* session = sessions->getAppropriateSessionProxyForViewVo(other->viewContext);
    // An active row without a session doesn't end the search.
    if (session != nullptr) return session;
  }
  return nullptr;
}

std::string ProductsContainer::getInstalledVersionForZVProduct(
    const ProductSessionData* row) const {
  const BaseProduct& product = *row->baseProduct;
  // The row was resolved for the same language.
  return QZMGlobalCommonUtils::packageOnMachine(product,
                                                product.installedLanguage(row->installLanguage()));
}

ProductSessionData* ProductsContainer::getHighestAvailablePatchVersion(
    ProductSessionData* row) const {
  ProductSessionData* highest = row;
  for (ProductSessionData* other : versionsOf(row)) {
    // Compares with the highest found so far and not with `row`, so the result doesn't depend on
    // the order of the list. The base versions have to be the same text here.
    if (isZVPackage(other) && other->baseProduct->baseVersion == row->baseProduct->baseVersion &&
        compareVersions(highest->baseProduct->version, other->baseProduct->version) < 0) {
      highest = other;
    }
  }
  return highest;
}

}  // namespace velto::ProductsPanel
