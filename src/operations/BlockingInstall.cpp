#include "operations/BlockingInstall.h"

#include <string>
#include <vector>

#include "catalog/InstalledProducts.h"
#include "catalog/LocalizedProduct.h"
#include "catalog/ProductSessionData.h"
#include "catalog/ProductsContainer.h"
#include "catalog/Versions.h"
#include "core/base/Notify.h"
#include "global/TextUtilities.h"
#include "operations/BlockingInstallVO.h"
#include "platform/Bundles.h"
#include "yelmutils/AppUtils.h"
#include "yelmutils/Log.h"

namespace velto::ProductsPanel {

namespace {

std::string buildAtLaunchPath(const ProductSessionData& row) {
  const std::string bundle = GlobalCommonUtils::getDotAppPathFromPath(row.launchPath);
  return bundle.empty() ? "" : platform::bundleInfo(bundle)["CFBundleVersion"];
}

// Returns the build number of the installed application. Looks at its launch path first: by its
// name, only an application in the usual folder is found.
std::string buildOnMachine(ProductSessionData& row) {
  std::string build = buildAtLaunchPath(row);
  if (build.empty()) {  // the user may have moved it
    row.populateLaunchAppInfo();
    build = buildAtLaunchPath(row);
  }
  const LocalizedProduct* package = row.localizedProduct;
  if (!build.empty() || package == nullptr) return build;
  return YELMUtils::AppUtils::getVersionofInstalledApp("", package->bundleId,
                                                       package->bundleVersion);
}

}  // namespace

bool blockInstallationIfRequired(BlockingInstallVO* request) {
  constexpr char kComponent[] = "ProductUtilitiesCommand";
  PANEL_LOG(Trace, kComponent, "Inside blockInstallationIfRequired");
  const BaseProduct& product = *request->productSessionData->baseProduct;
  std::vector<ProductSessionData*> installedRows;
  productsContainer().getInstalledProdSessions(installedRows);
  for (ProductSessionData* row : installedRows) {
    if (row->baseProduct->sapCode != product.sapCode || QZMGlobalCommonUtils::isVersionGone(row)) {
      continue;
    }
    const std::string build = buildOnMachine(*row);
    PANEL_LOG(Trace, kComponent, "blockInstallationIfRequired: Version installed on machine is %s",
              build.c_str());
    const auto lowestBuild = product.baseCompatibleVersions.find(row->baseProduct->version);
    if (lowestBuild == product.baseCompatibleVersions.end() ||
        compareVersions(build, lowestBuild->second) >= 0) {
      continue;
    }
    PANEL_LOG(Warning, kComponent,
              "blockInstallationIfRequired: Incompatible old version %s found.So Blocking the "
              "installation",
              build.c_str());
    notify(notifications::ProductUtilitiesCommand::SHOW_BLOCK_INSTALL_DIALOG_COMMAND, request);
    return true;
  }
  return false;
}

}  // namespace velto::ProductsPanel
