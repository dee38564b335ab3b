/*
 * Decides how a row relates to the other versions of its product: whether it is offered as an app
 * update or a new version, what is installed beneath it, and which older versions an install
 * removes. Relatives are looked up by key in the shared products container, and a key without a
 * row is skipped. The two mode checks set flags on the row that most of the later decisions read,
 * so they have to run before those. For removal, the catalogue's dialog option, the user's answers
 * and the installer's own upgrade codes come together in versionsToRemove().
 */
#include <algorithm>
#include <functional>
#include <set>

#include "catalog/InstalledProducts.h"
#include "catalog/LocalizedProduct.h"
#include "catalog/ProductSessionData.h"
#include "catalog/ProductsContainer.h"
#include "catalog/Versions.h"
#include "core/base/Notify.h"
#include "global/FeatureSwitches.h"
#include "global/GlobalSessionProxy.h"
#include "yelmutils/Log.h"

// What a row's version means for the other versions of its product.
namespace velto::ProductsPanel {

// Whether the other version can be offered beside this one or instead of it. Patches with the same
// base version can't: each only updates the earlier ones.
bool ProductSessionData::isDistinctBuild(const ProductSessionData* other) const {
  // Two patches with base version 15.0 aren't distinct, whatever their own versions are. Products
  // that aren't a "zvPackage" always are.
  return !isZVProduct() || baseProduct->baseVersion != other->baseProduct->baseVersion;
}

void ProductSessionData::checkForAppUpdateMode() {
  // An older version that is being removed doesn't count as installed, because there would soon be
  // nothing left to replace.
  const bool replacesInstalled = std::ranges::any_of(uninstallSet, [&](const auto& entry) {
    const ProductSessionData* older = productsContainer().findRow(entry.first);
    return older != nullptr && older->isOnMachine() && !productsContainer().isLeaving(older) &&
           isDistinctBuild(older);
  });
  if (!replacesInstalled) return;
  // Only the highest newer version becomes the app update. isNewVersion is cleared in either case,
  // so checkForNewVersionMode() has to run after this to have its result kept.
  if (highestNewerVersion == baseProduct->version) isAppUpdate = true;
  isNewVersion = false;
}

// offerNewerVersion() decides the same from the row of the installed older version.
void ProductSessionData::checkForNewVersionMode() {
  if (isAppUpdate || isNewVersion) return;
  // The flag is assigned, not just raised, so it ends up false when no older version qualifies.
  isNewVersion = std::ranges::any_of(previousVersionsSet, [&](const ProductKey& key) {
    const ProductSessionData* older = productsContainer().findRow(key);
    return older != nullptr && older->isOnMachine() && !productsContainer().isLeaving(older) &&
           isDistinctBuild(older);
  });
}

bool ProductSessionData::isNewProduct() const {
  return productMode == ProductMode::INSTALL && !isInstalledInSession;
}

bool ProductSessionData::isMissing() const {
  if (!isNewProduct()) return false;
  // Another program may have installed the version after the row was resolved.
  std::vector<std::string> codes, packageCodes;
  // The codes found are thrown away, since only the answer matters here and the row's own lists
  // stay as they are.
  const bool isThereByNow =
      localizedProduct != nullptr &&
      localizedProduct->isProductInstalledOnMachine(installLanguage(), codes, packageCodes);
  // The product also counts as present when a patch of it is installed, a build of it is on the
  // machine or another build has started to install. The row's own started install is left out of
  // this; otherwise the row would stop being missing as soon as its install began.
  return !isThereByNow && productsContainer().patchInstalledForZVProduct(this) == nullptr &&
         std::ranges::none_of(productsContainer().buildsOf(this), [this](const auto* build) {
           return build->isOnMachine() || (build != this && build->isInstallStarted());
         });
}

bool ProductSessionData::isHiddenPreviousVersion() const {
  // The older version is hidden while a replacement installs, and it reappears if that install
  // shows an error.
  return std::ranges::any_of(replacements, [](const ProductSessionData* other) {
    return other->isInstallStarted() && !other->isErrorShown();
  });
}

bool ProductSessionData::isEOLProduct() const {
  // The latest version is the one that counts here: an older version isn't reported, even if the
  // catalogue keeps it out of the new apps.
  return isLatestVersion() && !baseProduct->isShownInNewApps;
}

bool ProductSessionData::isLatestVersion() const {
  return productsContainer().isLatestVersionProd(key());
}

bool ProductSessionData::isCurrVerUpdateSec_InstallModeProd() const {
  return baseProduct->isInCurrentVersionGroup && isUpdateExperienceMode();
}

bool ProductSessionData::isPrevVerUpdateSec_InstallModeProd() const {
  return !baseProduct->isInCurrentVersionGroup && isUpdateExperienceMode();
}

bool ProductSessionData::isUpdateExperienceMode() const {
  return (isAppUpdate || isNewVersion) && isLatestVersion();
}

ProductSessionData* ProductSessionData::getLatestPrevVersionforAppUpdate() const {
  if (uninstallSet.empty()) return nullptr;
  ProductSessionData* latest = nullptr;
  // Finds the highest version by comparing, without relying on the order of the set: with 14.0 and
  // 15.2 on the machine the result is 15.2. Unlike in checkForAppUpdateMode(), a version that is
  // being removed still counts.
  for (const auto& [key, staysListed] : uninstallSet) {
    ProductSessionData* older = productsContainer().findRow(key);
    if (older != nullptr && older->isOnMachine() &&
        (latest == nullptr ||
         compareVersions(latest->baseProduct->version, older->baseProduct->version) < 0)) {
      latest = older;
    }
  }
  if (latest == nullptr) {
    PANEL_LOG(Info, "ProductSessionData",
              "ProductSessionData::getLatestPrevVersionforAppUpdate() No Installed previous "
              "version available for SAP: %s and Version: %s",
              baseProduct->sapCode.c_str(), baseProduct->version.c_str());
  }
  return latest;
}

bool ProductSessionData::isZVProductAnUpdate() {
  const std::vector<std::string>& installed = localizedProduct->installedVersions;
  // The range includes the base version and excludes the patch itself. For a patch 15.3 with base
  // 15.0, an installed 15.0 or 15.2 can be updated, but 14.9 and 15.3 can't. localizedProduct must
  // be set.
  const auto updated = std::ranges::find_if(installed, [&](const std::string& version) {
    return compareVersions(version, baseProduct->baseVersion) >= 0 &&
           compareVersions(version, baseProduct->version) < 0;
  });
  if (updated == installed.end()) return false;
  // Remembers the first match in the order of the list, which needn't be the highest. Without a
  // match the member keeps its former value.
  zvUpdatedVersion = *updated;
  return true;
}

std::string ProductSessionData::installedVersion() const {
  // In update mode a row that isn't installed itself stands for an update to an earlier version,
  // so the container is asked which one that is. Otherwise unlistedVersion, if set, takes
  // precedence over the catalogue's version for an installed row.
  if (isProdInUpdateMode() && !isInstalled) {
    return productsContainer().getInstalledVersionForZVProduct(this);
  }
  return isInstalled && !unlistedVersion.empty() ? unlistedVersion : baseProduct->version;
}

bool ProductSessionData::buildVersionUpdateApplicableForZVProduct() const {
  // Both build versions must be known. An empty one means that there is nothing to compare, and
  // then no update is reported.
  return isZVProduct() && !localizedProduct->installedBuildVersion.empty() &&
         !baseProduct->productVersion.empty() &&
         compareVersions(baseProduct->productVersion, localizedProduct->installedBuildVersion) > 0;
}

// Whether the version that this patch changes is installed by a build that isn't a "zvPackage".
bool ProductSessionData::isBaseVersionNonZVBuildInstalled() const {
  // A version that is its own base changes no other version, so there is no base to look for.
  if (baseProduct->version == baseProduct->baseVersion) return false;
  const ProductSessionData* base =
      productsContainer().findRow({baseProduct->sapCode, baseProduct->baseVersion});
  if (base == nullptr) return false;
  const std::string language =
      findProxy<GlobalSessionProxy>()->productSessionPreferences.installLanguage.get();
  return std::ranges::any_of(base->candidateProducts, [&](const auto& candidate) {
    // Each candidate may come in different languages, so the best match for the preferred language
    // is chosen for each one separately.
    LocalizedProduct* languageSet = candidate->getLanguageSet(candidate->getBestLanguage(language));
    // A partly installed build is enough.
    return languageSet != nullptr && languageSet->packageType != DeploymentType::ZV_PACKAGE &&
           languageSet->isAnyPartOnMachine();
  });
}

bool ProductSessionData::updateAvailableForInvisibleDependency() const {
  return std::ranges::any_of(dependencies, [](const ProductKey& key) {
    const ProductSessionData* dependency = productsContainer().findRow(key);
    // Such a dependency is internal, so its update has to be noticed through the row that needs
    // it.
    return dependency != nullptr && dependency->isInternalSharedComponent() &&
           dependency->isProdInUpdateMode();
  });
}

bool ProductSessionData::areMultipleBuildTypesAvailable() const {
  std::set<DeploymentType> types;
  // The set drops repeated types: three candidates of two types give 2, while two candidates of
  // the same type give 1 and don't count as a choice.
  for (const auto& candidate : candidateProducts) types.insert(candidate->deploymentType);
  return types.size() > 1;
}

bool ProductSessionData::isXJ6Product() const {
  return std::ranges::find(baseProduct->groups, "XJ6") != baseProduct->groups.end();
}

bool ProductSessionData::isZORBWrappedProductInstalledWithoutZORBWrapper() const {
  // The packages are on the machine but no product code is, which means that they didn't arrive
  // through the wrapper.
  return packageType() == DeploymentType::ZORB && installedCodes.empty() &&
         !installedPackageCodes.empty();
}

bool ProductSessionData::keepsPerpetualVersions() const {
  // The catalogue's value is a text, and only exactly "true" turns this on. It has no effect until
  // an older XJ6 version is installed.
  return baseProduct->doNotAutoRemoveOlderPerpetualVersion() == "true" &&
         ifAnyOldPerpetualBuildInstalled();
}

bool ProductSessionData::ifAnyOldPerpetualBuildInstalled() const {
  return std::ranges::any_of(
      productsContainer().versionsOf(this), [&](const ProductSessionData* other) {
        return other->isInstalled && other->isXJ6Product() &&
               compareVersions(other->baseProduct->version, baseProduct->version) < 0;
      });
}

std::vector<ProductSessionData*> ProductSessionData::removableOlderVersions() const {
  std::vector<ProductSessionData*> rows;
  productsContainer().getInstalledProdSessions(rows);
  // What remains are installed rows of the same product that have another base version, a lower
  // version, can be uninstalled and aren't XJ6 products. Patches of the same base are left out
  // because they change the same installation.
  std::erase_if(rows, [&](const ProductSessionData* row) {
    const BaseProduct& other = *row->baseProduct;
    return other.sapCode != baseProduct->sapCode || other.baseVersion == baseProduct->baseVersion ||
           compareVersions(other.version, baseProduct->version) >= 0 || !row->canBeUninstalled ||
           row->isXJ6Product();
  });
  return rows;
}

CurrentVersionDialogOption ProductSessionData::catalogueOption(DialogOption option) const {
  // kDialogOptions must have an entry for each option passed in, because the result is used
  // without a check.
  const auto* known = std::ranges::find(kDialogOptions, option, &KnownDialogOption::option);
  CurrentVersionDialogOption found;
  for (const auto& entry : baseProduct->currentVersionDialogData.options) {
    // If the catalogue lists the name more than once, the last entry wins. If it doesn't list it,
    // a default-constructed option is returned.
    if (entry.name == known->name) found = entry;
  }
  return found;
}

CurrentVersionDialogOption ProductSessionData::dialogOption(DialogOption option) const {
  // Works on a copy, so adjusting the check box for the dialog leaves the catalogue's data alone,
  // which isRemovalWanted() reads separately.
  CurrentVersionDialogOption box = catalogueOption(option);
  if (option != DialogOption::REMOVE_OLD) return box;
  const std::vector<ProductSessionData*> removable = removableOlderVersions();
  const std::vector<ProductSessionData*> upgraded = upgradedVersions();
  if (upgraded.empty()) {
    // This can only hide the box, when there is nothing to remove. It never shows one that the
    // catalogue hides.
    box.show &= !removable.empty();
    return box;
  }
  // versionsToRemove() includes the upgraded versions whatever the user answers, so the box is
  // ticked and can't be changed.
  box.defaultValue = true;
  box.isEditable = false;
  // The check box would be wrong about removable versions that the medium keeps. Then it isn't
  // shown.
  box.show &= std::ranges::all_of(removable, [&](const ProductSessionData* older) {
    return std::ranges::find(upgraded, older) != upgraded.end();
  });
  return box;
}

std::vector<ProductSessionData*> ProductSessionData::upgradedVersions() const {
  // Only a ZORB package that the catalogue marks as upgrading has such versions. For one,
  // localizedProduct must be set.
  if (!baseProduct->upgradesOlderVersion || packageType() != DeploymentType::ZORB) return {};
  // An older version is removed in any language, while the rows know only about the user's.
  std::vector<std::string> codes = localizedProduct->upgradeProductCodes;
  // Keeps the codes that are installed now, so versions that are merely known don't count.
  std::erase_if(codes, std::not_fn(QZMGlobalCommonUtils::isProdInstalled));
  std::vector<ProductSessionData*> rows = productsContainer().rowsWithCodes(codes);
  // The row itself may be found by one of the codes, and it must not be listed for its own
  // removal.
  std::erase(rows, this);
  return rows;
}

bool ProductSessionData::hasPredecessor() const {
  return isAppUpdate || isNewVersion || !upgradedVersions().empty();
}

bool ProductSessionData::isRemovalUndecided(const InstallRequest& request) const {
  const bool isAnswered = request.presetOptions.contains(DialogOption::REMOVE_OLD) ||
                          request.answeredQuestions.contains(InstallQuestion::UPDATE_OPTIONS);
  const bool isSilent = !baseProduct->currentVersionDialogData.showDialog ||
                        (isAppUpdate && baseProduct->fullAppUpdateDialogData.doNotShow == "true");
  // The removal is open only if the catalogue leaves the choice to the user, he hasn't answered
  // yet and the dialog will be shown. In silent cases the catalogue's default is enough.
  return catalogueOption(DialogOption::REMOVE_OLD).isUsersChoice() && !isAnswered && !isSilent;
}

// Whether the install removes the older versions that can be removed. The user's answer decides, or
// else the catalogue's default. If he wasn't asked, they are kept when this version leaves those
// that were bought for good, or when it is installed only because another product refers to it.
bool ProductSessionData::isRemovalWanted(const InstallRequest& request) const {
  // This comes before the preset options are read, so a preset alone doesn't override it. Only an
  // answered update question does.
  if (!request.answeredQuestions.contains(InstallQuestion::UPDATE_OPTIONS) &&
      keepsPerpetualVersions()) {
    return false;
  }
  const CurrentVersionDialogOption option = catalogueOption(DialogOption::REMOVE_OLD);
  const auto answer = request.presetOptions.find(DialogOption::REMOVE_OLD);
  // If the choice isn't the user's, the catalogue's default is final and a preset is ignored.
  if (!option.isUsersChoice()) return option.defaultValue;
  if (answer != request.presetOptions.end()) return answer->second;
  // While the question is still open the answer is no, so nothing is removed before the user has
  // decided.
  return option.defaultValue && !request.isReferencedInstall && !isRemovalUndecided(request);
}

std::vector<ProductSessionData*> ProductSessionData::versionsToRemove(
    const InstallRequest& request) const {
  if (isProdInUpdateMode()) return {};  // this version is installed already
  const bool isAskedAbout =
      baseProduct->fullAppUpdateDialogData.useCurrentVersionUpdateDialogData == "true";
  // The catalogue's default counts only for the latest version. For others the user must have
  // answered.
  const bool isCurrentVersionUpdate =
      isCurrentVersionproduct() && (isAppUpdate || isNewVersion) &&
      (isLatestVersion() || request.presetOptions.contains(DialogOption::REMOVE_OLD)) &&
      QZMGlobalCommonUtils::isCurrVersionUpdateWorkflowEnabled();
  std::vector<ProductSessionData*> versions;
  // The first branch takes all removable older versions. The second is for an app update without a
  // question of its own, and takes just the latest version that it replaces, if that can be
  // uninstalled.
  if ((isCurrentVersionUpdate || (isAppUpdate && isAskedAbout)) && isRemovalWanted(request)) {
    versions = removableOlderVersions();
  } else if (isAppUpdate && !isAskedAbout) {
    ProductSessionData* replaced = getLatestPrevVersionforAppUpdate();
    if (replaced != nullptr && replaced->canBeUninstalled) versions.push_back(replaced);
  }
  // These are added regardless of the user's answer, because the package removes them itself. The
  // search keeps a version from being listed twice.
  for (ProductSessionData* older : upgradedVersions()) {
    if (std::ranges::find(versions, older) == versions.end()) versions.push_back(older);
  }
  return versions;
}

}  // namespace velto::ProductsPanel
