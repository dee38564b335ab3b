#include "ui/WebLinks.h"

#include "catalog/ProductSessionData.h"
#include "catalog/ProductsContainer.h"
#include "clients/Analytics.h"
#include "clients/ContainerClientWrapper.h"
#include "core/base/ManagerServices.h"
#include "core/base/Notify.h"
#include "core/host/ProcessMessageManager.h"
#include "global/GlobalSessionProxy.h"
#include "localisation/AppsPanelUIStrings.h"
#include "yelmutils/Log.h"
#include "yelmutils/ProcessUtils.h"
#include "yelmutils/StringUtils.h"
#include "yelmutils/XmlBuilder.h"

namespace velto::ProductsPanel {

namespace {

constexpr char kComponent[] = "ProductSessionUIEventsHandler";

// What identifies the panel to the identity service.
constexpr char kClientId[] = "ItfvtnShriqgxiJnzlhxnkPuh2";
constexpr char kScope[] =
    "openid,lumora,read_organizations,additional_info.screen_name,additional_info.secondary_email";

void reportTutorial(const ProductSessionData& row) {
  ETSInfoVO event;
  event.eventName = "VORQ_LEARN_TUT";
  event.productId = row.baseProduct->sapCode;
  event.productVersion = row.baseProduct->version;
  event.productLanguage = row.installLanguage();
  sendAnalyticsEvent(event);
}

void openPageOf(const ProductSessionData& row) {
  const BaseProduct& product = *row.baseProduct;
  const bool isUpgrade = row.isProductaNewVersion() || row.isProdanAppUpdate();
  // While the updates that follow an install aren't done, only the product's general page is
  // opened.
  const bool isFresh = row.isInstalledByDownloadManager;
  if (row.productMode == ProductMode::INSTALL && isUpgrade && !product.prodWhatsNewLink().empty()) {
    openURL(product.prodWhatsNewLink());
  } else if (row.isProdInInstalledMode() && !isFresh && !product.tutorialPage.empty()) {
    reportTutorial(row);
    openURL(product.tutorialPage);
  } else if (row.isProdInInstallOrInstalledMode() || (row.isProdInUpdateMode() && isFresh)) {
    openURL(product.productInfoPage);
  } else {
    PANEL_LOG(Warning, kComponent, "Ignoring Open URL. Product not in Install or Installed mode");
  }
}

}  // namespace

bool isWebAddress(const std::string& url) {
  const std::string address = StringUtils::ToLower(url);
  return address.starts_with("https:") || address.starts_with("http:");
}

void openURL(const std::string& url) {
  if (!isWebAddress(url)) {
    PANEL_LOG(Warning, kComponent, "Url is empty so not opening anything");
    return;
  }
  const GlobalPreference& preferences = findProxy<GlobalSessionProxy>()->globalPreference;
  const int result = managerServices().getContainerBL()->openQWSJumpUrl(
      {.clientId = kClientId,
       .redirectURI = url,
       .scope = kScope,
       .responseType = "code",
       .proxyUserName = preferences.proxyUserName.get(),
       .proxyPassword = preferences.proxyPassword.get(),
       .errorHandlingEnabled = ""});
  if (result == 0) return;
  PANEL_LOG(Detail, kComponent, "Failed to open the QWS jump URL. The return code is %d", result);
  PANEL_LOG(Info, kComponent, "Going to open the URL through browser without single sign-in.");
  YELMUtils::ProcessUtils::OpenURL(url);
}

void invokeUrlFromSessionContext(const std::string& context) {
  const ProductsContainer& products = productsContainer();
  if (const ProductSessionData* row = products.getProdSessionForContext(context)) {
    openPageOf(*row);
    return;
  }
  const auto& versionsByCode = products.getAllProdsSapAndSessInfo();
  const auto found = versionsByCode.find(context);
  if (found == versionsByCode.end()) {
    PANEL_LOG(Warning, kComponent, "Ignoring Open URL as we could not get ProductSessionData");
  } else if (!found->second.empty()) {
    openURL(found->second.front()->baseProduct->productInfoPage);
  }
}

void handleFotaraSearchTriggered(const std::string& searchText) {
  const std::string page = managerServices().getLocalizedString(
      std::string(AppsPanelUIStrings::KEY_PREFIX) +
      "FotaraSearchURL=https://www.velto.invalid/media/search");
  GetMessageManager()->sendAsyncMessageToApplet(
      "FPanel_BL", "1.0", "HandleMessageFromUI",
      YELMUtils::buildXml("xmldata", {{"message", "openSearchURL"},
                                      {"queryData", searchText},
                                      {"shouldFotaraHandleAnalytics", "false"},
                                      {"targetURL", page}}));
  ETSInfoVO event;
  event.eventName = "VORQ_APPS_PANEL_FOTARABANNER";
  event.searchText = searchText;
  event.searchAction = "GO";
  sendAnalyticsEvent(event);
}

}  // namespace velto::ProductsPanel
