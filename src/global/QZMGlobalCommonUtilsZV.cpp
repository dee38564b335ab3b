/*
 * Handles ZV products: their feature switches, update descriptions, the way back to an older
 * build, and the older versions that an uninstallation includes. The switches live in the
 * container of GlobalDataProxy, under a name made from the product's code. Descriptions are
 * downloaded to a file whose path leads to the parsed text, which is then kept in the row. The
 * functions for older versions find their rows in productsContainer() by product code and version,
 * and hand over the result by changing the caller's pointer or session.
 */
#include "catalog/ProductSessionData.h"
#include "catalog/ProductsContainer.h"
#include "clients/ProductsAppIL.h"
#include "core/base/Notify.h"
#include "global/GlobalDataProxy.h"
#include "global/GlobalSessionProxy.h"
#include "global/ProductsAppConfiguration.h"
#include "global/QZMGlobalCommonUtils.h"
#include "operations/ProductSessionUninstallManagerDocuments.h"
#include "sessions/SessionRegistries.h"
#include "sessions/SingleProductSession.h"
#include "yelmutils/FileUtils.h"
#include "yelmutils/LocalizationUtils.h"
#include "yelmutils/Log.h"
#include "yelmutils/NativeLibrary.h"
#include "yelmutils/XMLParser.h"

namespace velto::ProductsPanel {

using YELMUtils::FileUtils;

namespace {

// The switch of one product.
std::string featureName(const std::string& sapCode) {
  // Reading and overriding a switch both go through this name, so they can't drift apart.
  return "com.velto.yelm.dxv.v1.zvApps." + sapCode;
}

FeatureContainer& features() {
  return findProxy<GlobalDataProxy>()->featureContainer;
}

// The language is that of the operating system, not the one the product is installed in. The
// values are put into the query as they are, without escaping.
std::string descriptionAddress(const BaseProduct& product) {
  std::string locale;
  YELMUtils::LocalizationUtils::GetOSLocale(locale);
  return findProxy<GlobalDataProxy>()->getRedirectionUrl(
      ProductsAppConfiguration::UPDATE_DESCRIPTION_SERVICE_URL + "?name=" + product.sapCode +
      "&version=" + product.version + "&platform=" + product.platformId + "&language=" + locale);
}

// The file's path. Whether it is there, the disk tells.
std::string download(const std::string& address) {
  GlobalSessionData& sessions = findProxy<GlobalSessionProxy>()->globalSessionData;
  auto file =
      std::make_unique<DownloadableFile>(sessions.getGlobalNativeSession().tempPath, address, "");
  // Headers must be added before the download starts.
  file->AddFFCHeaders();
  // The path is copied now, since `file` is null once it has been moved into the session data.
  const std::string path = file->localPath();
  // The session data owns the file from here on, so the download works on the object that is
  // fetched back from there.
  sessions.setFFCDownloadableFile(std::move(file));
  // No result is looked at here. The caller finds out by checking whether the path exists.
  downloadWholeFile(*sessions.getFFCDownloadableFile(), true, false);
  return path;
}

}  // namespace

bool QZMGlobalCommonUtils::isZVFeatureDisabled(const std::string& sapCode) {
  return features().GetFeatureState(featureName(sapCode)) == FeatureContainer::DISABLED;
}

void QZMGlobalCommonUtils::disableZVFeature(const std::string& sapCode) {
  features().OverrideFeatureState(featureName(sapCode), FeatureContainer::DISABLED);
}

bool QZMGlobalCommonUtils::doesZVMarkerFileExist() {
  std::string path;
  // The steps run from left to right, and each needs the path from the one before. If the
  // temporary folder can't be found, the answer is the same as for a missing marker: false.
  return FileUtils::GetDirectoryPath(FileUtils::Temporary, path) &&
         FileUtils::AppendPath(path, "disableZVApps") && FileUtils::PathExists(path);
}

bool QZMGlobalCommonUtils::isCurrVersionUpdateWorkflowEnabled() {
  // Any state other than ENABLED counts as off.
  return features().GetFeatureState(FeatureContainer::QZ2015_UPDATE_WORKFLOW) ==
         FeatureContainer::ENABLED;
}

bool QZMGlobalCommonUtils::isUpdateAllBannerFeatureEnabled() {
  return features().GetFeatureState(FeatureContainer::SHOW_UPDATE_ALL_BANNER) ==
         FeatureContainer::ENABLED;
}

// Returns whether a description was asked for, not whether one arrived. A failed request leaves
// the text empty, so the row is asked for again on the next call.
bool QZMGlobalCommonUtils::downloadZVUpdateDescriptions() {
  std::vector<ProductSessionData*> rows;
  productsContainer().getUpdateModeProdSessions(rows, true);
  bool hasAsked = false;
  for (ProductSessionData* row : rows) {
    // Skips rows of other kinds, rows that already have their text, and those for which the
    // container reports an available ZV update.
    if (!row->isZVProduct() || !row->zvUpdateDescription.empty() ||
        productsContainer().updateAvailableForZVProduct(row)) {
      continue;
    }
    row->zvUpdateDescription = getUpdateDescriptionForProduct(row);
    hasAsked = true;
  }
  return hasAsked;
}

// Returns an empty text if the file is missing after the download or can't be parsed. Each of
// these cases is logged.
std::string QZMGlobalCommonUtils::getUpdateDescriptionForProduct(const ProductSessionData* row) {
  const std::string path = download(descriptionAddress(*row->baseProduct));
  if (!FileUtils::PathExists(path)) {
    PANEL_LOG(Error, "WorkflowManager", "Error in downloading Update descriptions!");
    return {};
  }
  YELMUtils::XMLParser response;
  if (!response.initWithXMLPath(path)) {
    PANEL_LOG(Warning, "WorkflowManager", "Invalid XML from Update Description service!");
    return {};
  }
  std::string description;
  response.stringValueForXQuery("//UpdateDescriptionResponse/UpdateDescription", description);
  return description;
}

// Puts the row of the product's base version in place of `*row`. This happens only when true is
// returned; on false the caller's pointer is unchanged.
bool QZMGlobalCommonUtils::fallbacktoNonZVGMBuild(ProductSessionData** row) {
  constexpr char kComponent[] = "fallbacktoNonZVGMBuild";
  const BaseProduct& product = *(*row)->baseProduct;
  ProductSessionData* older =
      productsContainer().getProdSessForSapCodeAndVersion(product.sapCode, product.baseVersion);
  if (older == nullptr || !older->isProductApplicable()) {
    PANEL_LOG(Warning, kComponent, "invalid product session for downloading");
    return false;
  }
  // An installed row is still accepted if it is offered as a previous version. A row with an
  // active workflow never is, so that no second one starts on it.
  if (older->isWorkflowActive ||
      (!older->isOfferedAsPreviousVersion && older->isInstalledInSession)) {
    PANEL_LOG(Warning, kComponent,
              "Product is either already installed or product workflow is already going on %s ",
              older->baseProduct->displayName.c_str());
    // The request can still be served when the product is already there: the actions that were to
    // follow the installation run now. The result stays false, since there is nothing to install.
    if (!older->requestSource.empty() && older->isInstalledInSession) {
      PANEL_LOG(Info, kComponent,
                "Product is already installed. Executing Post Install actionList id = %s",
                older->requestSource.c_str());
      notify(notifications::ProductUtilitiesCommand::PERFORM_POST_INSTALL_ACTIONS_COMMAND, older);
    }
    return false;
  }
  if (older->localizedProduct == nullptr || older->sessionPreferences == nullptr) {
    PANEL_LOG(Warning, kComponent,
              "Localized Product or preferences is null. May be no best language is available for "
              "this product");
    return false;
  }
  // Checked last, so a quit that is under way stops the switch even for a row that passed all the
  // other checks.
  if (findProxy<ProductsSessionProxy>()->isQuittingAll) {
    PANEL_LOG(Info, kComponent, "Workflow is getting closed. So, no need to init the workflow");
    return false;
  }
  // The reason for the request moves along with the switch. An empty one doesn't erase what the
  // older row has. This has to come before `*row` is replaced, since it reads the row that is
  // being left.
  if (!(*row)->requestSource.empty()) older->requestSource = (*row)->requestSource;
  *row = older;
  return true;
}

// Adds the installed older versions in the row's uninstall set to the session's uninstall data.
// `found` tells whether at least one of them is installed and in update mode.
void QZMGlobalCommonUtils::addPrevVersionForUninstallation(SingleProductSession* session,
                                                           bool& found) {
  found = false;
  for (const auto& [key, isKept] : session->row()->uninstallSet) {
    const auto& [sapCode, version] = key;
    ProductSessionData* older =
        productsContainer().getProdSessForSapCodeAndVersion(sapCode, version);
    if (older == nullptr) {
      PANEL_LOG(Warning, "", "No prod session available for SAP: %s and Version: %s",
                sapCode.c_str(), version.c_str());
      // One unknown version doesn't stop the others from being added.
      continue;
    }
    std::vector<std::string> codes;
    older->getInstalledVeltoCodesForLocale(codes, "");
    if (!codes.empty() && older->isProdInUpdateMode()) {
      found = true;
      // A row that shows an error is no longer working on anything, so its workflow mark is taken
      // away.
      if (older->isErrorShown()) older->isWorkflowActive = false;
    }
    // The codes are added whether or not the row is in update mode; that only matters for `found`.
    for (const std::string& code : codes) {
      addProductPayload(session->uninstallData, code,
                        interfaceLayer().getMediaSignatureOfInstalledProduct(code));
    }
  }
}

// Tries to load each library that the product names, and stops at the first that fails. Without
// such names splitString() gives one empty piece, which is skipped, so the result is true.
bool QZMGlobalCommonUtils::checkForOSComponents(const ProductSessionData* row) {
  constexpr char kComponent[] = "checkForOSComponents";
  const char* name = row->baseProduct->displayName.c_str();
  for (const std::string& path :
       splitString(row->baseProduct->getCustomData("CheckForOSComponents"), ",")) {
    if (path.empty()) continue;
    PANEL_LOG(Trace, kComponent,
              "Checking that required component '%s' for installing %s is available.", path.c_str(),
              name);
    // The library object is a temporary that ends with this condition. Only whether the load
    // succeeds is of interest.
    if (YELMUtils::NativeLibrary().loadLibraryWithPath(path)) continue;
    PANEL_LOG(Error, kComponent, "Required component '%s' for installing %s is unavailable!",
              path.c_str(), name);
    return false;
  }
  return true;
}

}  // namespace velto::ProductsPanel
