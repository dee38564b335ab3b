#include <algorithm>

#include "catalog/InstalledProducts.h"
#include "catalog/LocalizedProduct.h"
#include "catalog/ProductSessionData.h"
#include "catalog/ProductsContainer.h"
#include "catalog/UpdatesContainer.h"
#include "core/base/Notify.h"
#include "global/FeatureSwitches.h"
#include "global/GlobalDataProxy.h"
#include "global/GlobalSessionProxy.h"
#include "ui/BaseProdViewMode.h"
#include "yelmutils/Log.h"

// What can be done with a row's product: install it, use it, update it, or nothing.
namespace velto::ProductsPanel {

namespace {

constexpr char kComponent[] = "ProductSessionData";

bool areZVUpdatesSuppressed() {
  return findProxy<GlobalDataProxy>()->areZVUpdatesSuppressed();
}

}  // namespace

void ProductSessionData::initProductMode(UpdatesContainer* updates) {
  if (localizedProduct == nullptr) {
    PANEL_LOG(
        Detail, kComponent,
        "This product is not eligible to be used in the current selected language - (%s)",
        findProxy<GlobalSessionProxy>()->productSessionPreferences.installLanguage.get().c_str());
    productMode = ProductMode::NOT_APPLICABLE;
    setCurrentProdViewMode(ProductViewMode::NO_ROW);
    return;
  }
  viewContext = baseProduct->sapCode + "_" + baseProduct->version;
  initNonZorbProxyFilePath();
  if (isInstalled) {
    initInstalledMode(updates);
  } else {
    initMissingMode(updates);
  }
  if (isOnMachine()) offerOtherVersions();
}

// Updates what the product's other versions offer. Those that were resolved before this one
// couldn't know that it is installed. A version whose install has failed goes on showing the error.
void ProductSessionData::offerOtherVersions() const {
  for (ProductSessionData* other : productsContainer().versionsOf(this)) {
    if (other->isNewProduct() && !other->isWorkflowActive() && !other->isErrorShown()) {
      other->setAppropriateInstallViewMode();
    }
  }
}

void ProductSessionData::initMissingMode(UpdatesContainer* updates) {
  if (isZVProduct() && isZVProductAnUpdate()) {
    initPatchMode();
    return;
  }
  const bool isRefused = isZVProduct() && !isPatchOrVersionInstalled() &&
                         (QZMGlobalCommonUtils::isZVFeatureDisabled(baseProduct->sapCode) ||
                          isBaseVersionNonZVBuildInstalled());
  if (isRefused) {
    productMode = ProductMode::NOT_APPLICABLE;
    setCurrentProdViewMode(ProductViewMode::NO_ROW);
    // The row falls back to a build that isn't a "zvPackage", so this happens only once.
    if (fallbackToNextPlatform()) initProductMode(updates);
    return;
  }
  productMode = ProductMode::INSTALL;
  setAppropriateInstallViewMode();
}

// Sets the mode of a patch for an installed earlier version.
void ProductSessionData::initPatchMode() {
  updateData.resetupdatesData();
  if (areZVUpdatesSuppressed()) {
    productMode = ProductMode::NOT_APPLICABLE;
    setCurrentProdViewMode(ProductViewMode::NO_ROW);
  } else {
    productMode = ProductMode::UPDATE;
    isNewVersion = isAppUpdate = false;  // an older version's row may have set them
    if (!isWorkflowActive()) showUpdateView();
  }
  populateLaunchAppInfo();
  if (isExternalSharedComponent()) canBeUninstalled = false;
}

bool ProductSessionData::isPatchOrVersionInstalled() const {
  return !QZMGlobalCommonUtils::installedPackage(*baseProduct, "").empty() ||
         productsContainer().patchInstalledForZVProduct(this) != nullptr;
}

void ProductSessionData::initInstalledMode(UpdatesContainer* updates) {
  isNewVersion = false;
  isAppUpdate = false;
  offerNewerVersion();
  updateData.initProductUpdateSession(updates, installedCodes);
  populateUninstallInfo();
  populateLaunchAppInfo();

  const bool hasUpdates = updateData.applicableUpdateCount > 0;
  if (hasUpdates) {
    updateData.logIncludedUpdates(baseProduct->sapCode);
    isUpdateCompleted = false;
  }
  // "Setup" would put this version in the place of a later one.
  const bool canBeUpdated = unlistedVersion.empty() && !areZVUpdatesSuppressed();
  if (hasUpdates || (canBeUpdated && (updateAvailableForInvisibleDependency() ||
                                      buildVersionUpdateApplicableForZVProduct()))) {
    productMode = ProductMode::UPDATE;
    if (!isWorkflowActive()) showUpdateView();
  } else {
    productMode = ProductMode::INSTALLED;
    setCurrentProdViewMode(ProductViewMode::INSTALLED);
  }
}

// If the newer version is resolved later, checkForNewVersionMode() decides the same: a change here
// may need one there.
void ProductSessionData::offerNewerVersion() const {
  const ProductsContainer& products = productsContainer();
  ProductSessionData* newer = products.findRow({highestNewerSapCode, highestNewerVersion});
  // The catalogue may count a version among those that it is offered for.
  if (newer == nullptr || newer == this || newer->isOnMachine() || !isDistinctBuild(newer)) return;
  if (products.isLeaving(this)) return;  // an offer that stands stays, but none is made any more
  const bool isReplaced = products.isReplacedBy(this, newer);
  if (isReplaced) {
    newer->isAppUpdate = true;
    newer->isNewVersion = false;
  }
  if (newer->isWorkflowActive()) return;
  const bool isNew = !newer->isAppUpdate;
  if (isNew) newer->isNewVersion = true;
  if (isReplaced || isNew) newer->setCurrentProdViewMode(ProductViewMode::NEW_VERSION);
}

void ProductSessionData::initProdModeForStandAlonePatch(
    const std::set<std::string>& installedProductCodes) {
  updateData.addApplicableUpdates(installedProductCodes);
  viewContext = updateData.getProdViewContextForStandAloneProducts();
  if (updateData.applicableUpdateCount < 1) {
    productMode = ProductMode::NOT_APPLICABLE;
    setCurrentProdViewMode(ProductViewMode::NO_ROW);
  } else {
    productMode = ProductMode::UPDATE;
    showUpdateView();
    isUpdateCompleted = false;
  }
}

void ProductSessionData::populateUpdateSessionData(UpdatesContainer* updates) {
  // The updates of a stand-alone row come from its own channel.
  if (!standAloneProduct) updateData.initProductUpdateSession(updates, installedCodes);
}

BaseProduct* ProductSessionData::olderBuild() const {
  const std::string language =
      findProxy<GlobalSessionProxy>()->productSessionPreferences.installLanguage.get();
  const auto older = std::ranges::find_if(candidateProducts, [&](const auto& candidate) {
    return candidate->deploymentType != DeploymentType::ZV_PACKAGE &&
           candidate->getLanguageSet(candidate->getBestLanguage(language)) != nullptr;
  });
  return older == candidateProducts.end() ? nullptr : older->get();
}

bool ProductSessionData::fallbackToNextPlatform() {
  BaseProduct* older = olderBuild();
  if (older == nullptr) return false;
  const auto& preferences = findProxy<GlobalSessionProxy>()->productSessionPreferences;
  const std::string requested = preferences.installLanguage.get();
  const std::string best = older->getBestLanguage(requested);
  setBaseProduct(older);
  addLocalizedProductInfoInSession(older->getLanguageSet(best), &preferences, true,
                                   best != requested, best);
  return true;
}

void ProductSessionData::setAppropriateInstallViewMode() {
  checkForAppUpdateMode();
  checkForNewVersionMode();
  if (isWorkflowActive()) return;
  setCurrentProdViewMode(isAppUpdate || isNewVersion ? ProductViewMode::NEW_VERSION
                                                     : ProductViewMode::INSTALL);
}

void ProductSessionData::resetViewVo(bool send) {
  switch (productMode) {
    case ProductMode::UPDATE:
      // A running update, or its error, stays in sight.
      if (!isWorkflowActive()) showUpdateView();
      break;
    case ProductMode::INSTALLED:
      setCurrentProdViewMode(ProductViewMode::INSTALLED);
      break;
    case ProductMode::INSTALL:
      setAppropriateInstallViewMode();
      break;
    case ProductMode::NOT_APPLICABLE:
      setCurrentProdViewMode(ProductViewMode::NO_ROW);
  }
  if (isNewVersion || isAppUpdate || send) setProdViewAsPerCurrentMode(false);
}

void ProductSessionData::showUpdateView() {
  setCurrentProdViewMode(ProductViewMode::UPDATE);
  auto& view = static_cast<ProdUpdateMode&>(*currentView);
  updateData.getIncludedUpdatesInfo(view.updateDescriptions);
  view.needsReboot = updateData.needsReboot;
}

}  // namespace velto::ProductsPanel
