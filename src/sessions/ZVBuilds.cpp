#include "sessions/ZVBuilds.h"

#include "catalog/ProductSessionData.h"
#include "catalog/ProductsContainer.h"
#include "core/base/Notify.h"
#include "global/FeatureSwitches.h"
#include "global/TextUtilities.h"
#include "operations/PanelRefresh.h"
#include "sessions/SessionRegistries.h"
#include "yelmutils/Log.h"
#include "yelmutils/NativeLibrary.h"

namespace velto::ProductsPanel {

bool QZMGlobalCommonUtils::checkForOSComponents(const ProductSessionData* row) {
  constexpr char kComponent[] = "checkForOSComponents";
  const char* name = row->baseProduct->displayName.c_str();
  for (const std::string& path :
       splitString(row->baseProduct->getCustomData("CheckForOSComponents"), ",")) {
    if (path.empty()) continue;
    PANEL_LOG(Trace, kComponent,
              "Checking that required component '%s' for installing %s is available.", path.c_str(),
              name);
    if (YELMUtils::NativeLibrary().loadLibraryWithPath(path)) continue;
    PANEL_LOG(Error, kComponent, "Required component '%s' for installing %s is unavailable!",
              path.c_str(), name);
    return false;
  }
  return true;
}

bool QZMGlobalCommonUtils::fallbacktoNonZVGMBuild(ProductSessionData** row,
                                                  const std::set<std::string>& actionLists) {
  constexpr char kComponent[] = "fallbacktoNonZVGMBuild";
  const BaseProduct& product = *(*row)->baseProduct;
  ProductSessionData* older =
      productsContainer().getProdSessForSapCodeAndVersion(product.sapCode, product.baseVersion);
  if (older == nullptr || !older->isProductApplicable() || older->isZVProduct()) {
    PANEL_LOG(Warning, kComponent, "invalid product session for downloading");
    return false;
  }
  if (older->isWorkflowActive() || older->isVersionThere()) {
    PANEL_LOG(Warning, kComponent,
              "Product is either already installed or product workflow is already going on %s ",
              older->baseProduct->displayName.c_str());
    for (const std::string& actionList : actionLists) {
      if (!older->isVersionThere()) break;
      PANEL_LOG(Info, kComponent,
                "Product is already installed. Executing Post Install actionList id = %s",
                actionList.c_str());
      performActions(notifications::ProductUtilitiesCommand::PERFORM_POST_INSTALL_ACTIONS_COMMAND,
                     older, {actionList});
    }
    return false;
  }
  if (older->localizedProduct == nullptr || older->sessionPreferences == nullptr) {
    PANEL_LOG(Warning, kComponent,
              "Localized Product or preferences is null. May be no best language is available for "
              "this product");
    return false;
  }
  if (findProxy<ProductsSessionProxy>()->isQuittingAll) {
    PANEL_LOG(Info, kComponent, "Workflow is getting closed. So, no need to init the workflow");
    return false;
  }
  *row = older;
  return true;
}

bool QZMGlobalCommonUtils::takeOlderBuild(ProductSessionData** row,
                                          const std::set<std::string>& actionLists) {
  if ((*row)->fallbackToNextPlatform()) return true;
  const BaseProduct& product = *(*row)->baseProduct;
  const ProductSessionData* base =
      productsContainer().findRow({product.sapCode, product.baseVersion});
  if (base == nullptr || base->isOnMachine() || base->isWorkflowActive() ||
      base->olderBuild() == nullptr) {
    return false;
  }
  // When the product's "zvPackages" are switched off, the list offers the older build.
  disableZVFeature(product.sapCode);
  resolveAndRefreshProducts();
  return fallbacktoNonZVGMBuild(row, actionLists);
}

}  // namespace velto::ProductsPanel
