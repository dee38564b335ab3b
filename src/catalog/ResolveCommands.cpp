#include "catalog/ResolveCommands.h"

#include <algorithm>
#include <string>

#include "catalog/InstalledProducts.h"
#include "catalog/LocalizedProduct.h"
#include "catalog/ProductSessionData.h"
#include "catalog/ProductsContainer.h"
#include "core/base/NotificationBodies.h"
#include "global/GlobalSessionProxy.h"
#include "pimdb/PIMDBInterface.h"
#include "yelmutils/Log.h"

namespace velto::ProductsPanel {

namespace {

constexpr char kAllComponent[] = "ResolveAllProductsInTheListCommand";
constexpr char kStandAloneComponent[] = "ResolveAllStandAlonePatchesCommand";
constexpr char kSingleComponent[] = "LOGGER_RESOLVE_SINGLE_PROD_ID";

// A version that the panel has installed since the last full run isn't resolved again, unless
// `forceResolve`.
bool canBeResolved(const ProductSessionData* row, bool forceResolve) {
  return !row->isWorkflowActive() && (forceResolve || !row->isInstalledInSession);
}

// Whether "Setup" has installed a version for this build's platform that the build updates, or that
// it takes the user back from.
bool replacesInstalledVersion(const ProductSessionData* row, const BaseProduct& build) {
  if (build.deploymentType != DeploymentType::ZV_PACKAGE) return false;
  if (!QZMGlobalCommonUtils::packageOnMachine(build, "").empty()) return true;
  const std::vector<ProductSessionData*> others = productsContainer().buildsOf(row);
  return std::ranges::any_of(
      PIMDBInterface(DB_READ_ONLY).versionsInstalledInLanguage(build.sapCode, "", build.platformId),
      [&](const std::string& version) {
        const auto* installed = productsContainer().rowOfInstalled(row, version);
        return std::ranges::find(others, installed) != others.end();
      });
}

// Returns the build that the row uses when none is installed: the first one, unless another one
// replaces an installed version, for which it has to be of the same platform. An internal component
// keeps the first one, since the product that needs it may be for another platform than the
// component's installed version.
const BaseProduct* preferredBuild(const ProductSessionData* row, const std::string& language) {
  const auto& builds = row->candidateProducts;
  if (builds.size() == 1) return builds.front().get();
  const auto preferred = std::ranges::find_if(builds, [&](const auto& build) {
    return !row->isInternalSharedComponent() &&
           build->getLanguageSet(build->getBestLanguage(language)) != nullptr &&
           replacesInstalledVersion(row, *build);
  });
  if (preferred != builds.end()) return preferred->get();
  return builds.empty() ? nullptr : builds.front().get();
}

// Has the row use its preferred build, unless another one is installed. Returns the language that
// goes with the build.
std::string chooseBuild(ProductSessionData* row, const std::string& language, bool forceResolve) {
  const auto& preferences = findProxy<GlobalSessionProxy>()->productSessionPreferences;
  const bool wasInstalledInSession = row->isInstalledInSession;
  const BaseProduct* const preferred = preferredBuild(row, language);
  std::string chosen;
  for (const auto& candidate : row->candidateProducts) {
    const bool isPreferred = candidate.get() == preferred;
    // For the first build, take the language that suits the build which the row has used so far, if
    // the first one has it, too.
    const bool isFirst = candidate == row->candidateProducts.front();
    std::string best = (isFirst ? row->baseProduct : candidate.get())->getBestLanguage(language);
    if (!candidate->getLanguageSet(best)) best = candidate->getBestLanguage(language);
    LocalizedProduct* const languageSet = candidate->getLanguageSet(best);
    if (!isPreferred && (languageSet == nullptr || !languageSet->isAnyPartOnMachine())) continue;

    row->setBaseProduct(candidate.get());
    row->addLocalizedProductInfoInSession(languageSet, &preferences, forceResolve, language != best,
                                          best);
    chosen = best;
    if (!isPreferred || row->isInstalled) break;
  }
  // A build that isn't installed clears the flag, even if a later one is installed.
  row->isInstalledInSession = wasInstalledInSession && row->isInstalled;
  return chosen;
}

}  // namespace

ResolveAllProductsInTheListCommand::ResolveAllProductsInTheListCommand() {
  on(notifications::ResolveAllProductsInTheListCommand::RESOLVE_ALL_PRODUCTS_IN_LIST_COMMAND,
     &ResolveAllProductsInTheListCommand::run);
}

void ResolveAllProductsInTheListCommand::run(const ResolveAllProductsOptions* options) {
  const bool forceResolve = options != nullptr && options->forceResolve;
  PANEL_LOG(Info, kAllComponent,
            "****Going to resolve the install language for all products ********");
  const PIMDBPass pass;
  for (ProductSessionData* row : productsContainer().getAllRows()) {
    if (canBeResolved(row, forceResolve)) {
      row->resetLocalizedProductInformation();
    } else {
      PANEL_LOG(Warning, kAllComponent,
                "Product is still active. Will not be able to resolve the install lang for it");
    }
  }
  for (ProductSessionData* row : productsContainer().getAllRows()) {
    const ResolveLanguageRequest request{.productSession = row, .forceResolve = forceResolve};
    notify(notifications::ResolveInstallLanguageForProductSession::
               RESOLVE_INSTALL_LANGUAGE_FOR_SINGLE_PRODUCT_COMMAND,
           &request);
  }
  const auto rowsBySapCode = productsContainer().getAllProdsSapAndSessInfo();
  for (const auto& [sapCode, rows] : rowsBySapCode) {
    productsContainer().updateLatestVersionMapForProduct(sapCode);
    for (ProductSessionData* row : rows) {
      notify(notifications::ResolveInstallLanguageForProductSession::
                 RESOLVE_DEPENDENCIES_FOR_SINGLE_PRODUCT_COMMAND,
             row);
    }
  }
  notify(notifications::ResolveAllStandAlonePatchesCommand::RESOLVE_ALL_STANDALONE_PATCHES_COMMAND);
}

ResolveAllStandAlonePatchesCommand::ResolveAllStandAlonePatchesCommand() {
  on(notifications::ResolveAllStandAlonePatchesCommand::RESOLVE_ALL_STANDALONE_PATCHES_COMMAND,
     &ResolveAllStandAlonePatchesCommand::run);
}

void ResolveAllStandAlonePatchesCommand::run() {
  const std::set<std::string> codes = productsContainer().getVeltoCodesOfInstalledProducts();
  for (ProductSessionData* row : productsContainer().getAllStandAloneProductsList()) {
    if (!canBeResolved(row, false)) {
      PANEL_LOG(Warning, kStandAloneComponent,
                "Product is still active. Will not be able to resolve the install lang for it.");
      continue;
    }
    row->resetLocalizedProductInformation();
    row->initProdModeForStandAlonePatch(codes);
  }
}

ResolveAndRefreshAllProductsCommand::ResolveAndRefreshAllProductsCommand() {
  on(notifications::ResolveAndRefreshAllProductsCommand::RESOLVE_AND_REFRESH_ALL_PRODUCTS_COMMAND,
     &ResolveAndRefreshAllProductsCommand::run);
}

void ResolveAndRefreshAllProductsCommand::run() {
  notify(notifications::ResolveAllProductsInTheListCommand::RESOLVE_ALL_PRODUCTS_IN_LIST_COMMAND);
  notify(notifications::RefreshProductsArrayListCommand::REFRESH_PRODUCTS_ARRAY_LIST_COMMAND);
}

ResolveInstallLanguageForProductSession::ResolveInstallLanguageForProductSession() {
  using namespace notifications::ResolveInstallLanguageForProductSession;
  on(RESOLVE_INSTALL_LANGUAGE_FOR_SINGLE_PRODUCT_COMMAND,
     &ResolveInstallLanguageForProductSession::resolveLanguage);
  on(RESOLVE_DEPENDENCIES_FOR_SINGLE_PRODUCT_COMMAND,
     &ResolveInstallLanguageForProductSession::resolveDependencies);
}

void ResolveInstallLanguageForProductSession::resolveLanguage(
    const ResolveLanguageRequest* request) {
  if (request == nullptr) {
    PANEL_LOG(Warning, kSingleComponent, "Invalid input in resolving single prod session");
    return;
  }
  ProductSessionData* const row = request->productSession;
  if (row == nullptr) {
    PANEL_LOG(Warning, kSingleComponent, "Invalid prod session in the input. Some error");
    return;
  }
  auto* session = findProxy<GlobalSessionProxy>();
  if (!canBeResolved(row, request->forceResolve)) {
    PANEL_LOG(Warning, kSingleComponent,
              "Product is still active. Will not be able to resolve the install lang for it");
    // The row of a newer version may have been reset. This one has it offer its version again.
    if (!row->isInstalled) return;
    if (row->isWorkflowActive()) {
      row->offerNewerVersion();
    } else {
      row->initProductMode(session->updatesContainer.get());
    }
    return;
  }
  const std::string language = chooseBuild(
      row,
      request->language.empty() ? session->productSessionPreferences.installLanguage.get()
                                : request->language,
      request->forceResolve);
  PANEL_LOG(Info, kSingleComponent, "* The best language for product (%s) is (%s)***",
            row->baseProduct->displayName.c_str(), language.c_str());
  row->initProductMode(session->updatesContainer.get());
}

// Runs when all rows have their builds, since it looks at those of other products.
void ResolveInstallLanguageForProductSession::resolveDependencies(ProductSessionData* row) {
  if (row == nullptr) {
    PANEL_LOG(Warning, kSingleComponent, "Invalid input in resolving single product dependencies.");
    return;
  }
  row->resolveDependencies();
  if (!row->dependencies.empty() && row->isInstalled && !row->isWorkflowActive()) {
    row->initProductMode(findProxy<GlobalSessionProxy>()->updatesContainer.get());
  }
}

}  // namespace velto::ProductsPanel
