#include "catalog/ProductSessionData.h"

#include <algorithm>
#include <filesystem>
#include <mutex>
#include <ranges>
#include <utility>

#include "catalog/InstalledProducts.h"
#include "catalog/LocalizedProduct.h"
#include "catalog/ModelLock.h"
#include "catalog/ProductsContainer.h"
#include "core/base/Notify.h"
#include "global/GlobalSessionProxy.h"
#include "ui/BaseProdViewMode.h"
#include "yelmutils/FileUtils.h"

namespace velto::ProductsPanel {

namespace {

std::unique_ptr<BaseProdViewMode> makeView(ProductViewMode view) {
  switch (view) {
    case ProductViewMode::INSTALL:
      return std::make_unique<ProdInstallMode>();
    case ProductViewMode::INSTALLED:
      return std::make_unique<ProdInstalledMode>();
    case ProductViewMode::UPDATE:
    case ProductViewMode::NEW_VERSION:
      return std::make_unique<ProdUpdateMode>();
    case ProductViewMode::ERROR:
      return std::make_unique<ProdErrorMode>();
    case ProductViewMode::PROGRESS:
      return std::make_unique<ProdProgressMode>();
    case ProductViewMode::INSTALL_COMPLETE:
      return std::make_unique<ProdInstallCompleteMode>();
    case ProductViewMode::NO_ROW:
      return nullptr;
  }
  return nullptr;
}

// Whether one of the versions is being removed. A removal that has failed counts, too, since the
// user may try again.
template <typename Keys>
bool isAnyBeingRemoved(const Keys& versions) {
  return std::ranges::any_of(versions, [](const ProductKey& key) {
    const ProductSessionData* older = productsContainer().findRow(key);
    return older != nullptr && productsContainer().isBeingRemoved(older);
  });
}

}  // namespace

ProductSessionData::ProductSessionData(BaseProduct* product) : baseProduct(product) {}

ProductSessionData::~ProductSessionData() {
  setNonZorbProxyFilePath("");
}

void ProductSessionData::setBaseProduct(BaseProduct* product) {
  const std::lock_guard lock(modelLock());
  baseProduct = product;
}

void ProductSessionData::addLocalizedProductInfoInSession(
    LocalizedProduct* languageSet, const AppsProductSessionPreferences* preferences,
    bool forceResolve, bool languageDiffers, const std::string& language) {
  if (!forceResolve && isInstalledInSession) return;
  {
    const std::lock_guard lock(modelLock());
    localizedProduct = languageSet;
  }
  resolveDependencies();
  if (!sessionPreferences) sessionPreferences = std::make_unique<AppsProductSessionPreferences>();
  sessionPreferences->initPref(*preferences);
  isLanguageSubstituted = !language.empty() && languageDiffers;
  if (!language.empty()) sessionPreferences->installLanguage.set(language);
  if (languageSet == nullptr) return;

  // isProductInstalledOnMachine() appends to the lists, counts any code in them as installed, and
  // never sets the flag to true. So all three are reset first.
  installedCodes.clear();
  installedPackageCodes.clear();
  canBeUninstalled = true;
  sessionPreferences->installLanguage.set(languageSet->languageOnMachine(installLanguage()));
  isInstalled = languageSet->isProductInstalledOnMachine(installLanguage(), installedCodes,
                                                         installedPackageCodes, &canBeUninstalled);
  isPatchApplied = isInstalled && QZMGlobalCommonUtils::isPatchApplied(languageSet);
  unlistedVersion.clear();
  const std::vector<std::string>& versions = languageSet->installedVersions;
  if (isInstalled && isZVProduct() &&
      std::ranges::find(versions, baseProduct->version) == versions.end()) {
    unlistedVersion = QZMGlobalCommonUtils::installedPackage(
        *baseProduct, baseProduct->installedLanguage(installLanguage()));
  }
  if (!isInstalled) isInstalledInSession = false;

  baseProduct->tutorialPage.clear();
  for (const std::string& locale : {installLanguage(), std::string("en_US")}) {
    const auto page = baseProduct->tutorialPages.find(locale);
    if (page == baseProduct->tutorialPages.end() || page->second.empty()) continue;
    baseProduct->tutorialPage = page->second;
    break;
  }
}

void ProductSessionData::resetLocalizedProductInformation() {
  if (!isWorkflowActive() && !isInstalledInSession) {
    const std::lock_guard lock(modelLock());
    sessionPreferences.reset();
    localizedProduct = nullptr;
  }
  // An offer that stands lasts until the older version is gone.
  const bool isOffered = isNewVersion || isAppUpdate;
  isAppUpdate = isAppUpdate && isAnyBeingRemoved(std::views::keys(uninstallSet));
  isNewVersion = isOffered && !isAppUpdate && isAnyBeingRemoved(previousVersionsSet);
  isInstalled = false;
  isPatchApplied = false;
  requestingClient = "VORQ";
  installedCodes.clear();
  installedPackageCodes.clear();
  productMode = ProductMode::NOT_APPLICABLE;
}

void ProductSessionData::resolveDependencies() {
  dependencies.clear();
  if (localizedProduct == nullptr || localizedProduct->dependencies.empty()) return;
  const auto& needed = localizedProduct->dependencies;
  const auto& rowsBySapCode = productsContainer().getAllProdsSapAndSessInfo();
  for (const auto& [sapCode, baseVersion] : std::set<ProductKey>(needed.begin(), needed.end())) {
    const auto versions = rowsBySapCode.find(sapCode);
    if (versions == rowsBySapCode.end()) continue;
    const auto highest =
        std::ranges::find_if(versions->second, [&](const ProductSessionData* other) {
          return other->baseProduct->baseVersion == baseVersion;
        });
    if (highest != versions->second.end()) {
      dependencies.emplace_back(sapCode, (*highest)->baseProduct->version);
    }
  }
}

DeploymentType ProductSessionData::packageType() const {
  return localizedProduct ? localizedProduct->packageType : DeploymentType::UNKNOWN;
}

std::string ProductSessionData::installLanguage() const {
  return sessionPreferences ? sessionPreferences->installLanguage.get() : "";
}

std::string ProductSessionData::chosenLanguage() const {
  return baseProduct->getBestLanguage(
      findProxy<GlobalSessionProxy>()->productSessionPreferences.installLanguage.get());
}

bool ProductSessionData::takeInstallLocation() {
  const std::string chosen =
      findProxy<GlobalSessionProxy>()->productSessionPreferences.installLocation.get();
  const bool isNew = chosen != sessionPreferences->installLocation.get();
  sessionPreferences->installLocation.set(chosen);
  return isNew;
}

bool ProductSessionData::isZVProduct() const {
  return packageType() == DeploymentType::ZV_PACKAGE;
}

bool ProductSessionData::setProdModeInstalled() {
  productMode = ProductMode::INSTALLED;
  isInstalled = true;
  unlistedVersion.clear();
  return true;
}

void ProductSessionData::setCurrentProdViewMode(ProductViewMode view) {
  if (isShownAs(view)) return;
  std::unique_ptr<BaseProdViewMode> next = makeView(view);
  const std::lock_guard lock(modelLock());
  currentView = std::move(next);
}

void ProductSessionData::setProdModeMissing() {
  productMode = ProductMode::INSTALL;
  isInstalled = isInstalledInSession = false;
}

bool ProductSessionData::isShownAs(ProductViewMode view) const {
  return currentView && currentView->getCurrentProdViewMode() == view;
}

bool ProductSessionData::shouldShowInCurrentSection() const {
  return baseProduct->isInCurrentVersionGroup && baseProduct->isShownInNewApps;
}

bool ProductSessionData::isProductIncludedInCategory(const std::string& category) const {
  return category == "UpdateOnlyFiler" ? isProdInUpdateMode()
                                       : baseProduct->isProdIncludedInCategory(category);
}

void ProductSessionData::setNonZorbProxyFilePath(const std::string& path) {
  if (std::exchange(isProxyFileCreated, false)) {
    // The file is alone in a folder that the row has created for it.
    YELMUtils::FileUtils::DeleteDirectoryAtPath(std::filesystem::path(proxyFilePath).parent_path());
  }
  proxyFilePath = path;
}

}  // namespace velto::ProductsPanel
