/*
 * Turns the fields of the notification types into XML texts with a `product` root, and puts such a
 * text into a notification of the panel. Each writer begins a new document from `kRoot`, lets
 * `addProduct` put in the name and icon first, adds its own elements, and assigns the caller's
 * string at the end. The reader takes back just the name and the context.
 */
#include "clients/NotificationPayloads.h"

#include "clients/NECommunicator.h"
#include "yelmutils/XmlBuilder.h"

namespace velto::ProductsPanel {

using YELMUtils::XmlBuilder;

namespace {

constexpr char kRoot[] = "<product/>";

// Adds the elements with which each document begins.
void addProduct(XmlBuilder& document, const auto& product) {
  // Needs only fields with these names, not a common base: `InstallationCompleteVo` isn't derived
  // from `NotifiedProduct`.
  document.add("productName", product.productName);
  document.root().add("iconInfo", "", {{"iconId", product.iconId}, {"iconPath", product.iconPath}});
}

}  // namespace

void NotifiedProduct::deserializeFromXmlStr(const std::string& xml) {
  YELMUtils::XMLParser document;
  if (!document.initWithXMLString(xml)) return;
  // Both paths start at the `product` root that `kRoot` gives, so a text with another root has no
  // match.
  document.stringValueForXQuery("/product/productName", productName);
  document.stringValueForXQuery("/product/updateContext", updateContext);
}

void ProdUpdateAvailableVo::createXmlForCurrentProdVo(std::string& xml) const {
  XmlBuilder document(kRoot);
  addProduct(document, *this);
  document.add("updateContext", updateContext);
  // "WhatsNew" is also what `NewAppAvailableVo` writes, so `updateType` alone doesn't tell the two
  // documents apart.
  document.add("updateType", isAppUpdate ? "AppUpdate" : "WhatsNew");
  if (!prodInfoURL.empty()) document.add("ProdInfoURL", prodInfoURL);
  document.add("rebootRequired", rebootRequired ? "true" : "false");
  // The group and its list are made even if `updatesInfo` is empty. With "a" and "b", one
  // `infoList` gets two `info` elements, in the order of the vector.
  const YELMUtils::XmlElement list = document.addGroup("updatesInfo").add("infoList");
  for (const std::string& info : updatesInfo) list.add("info", info);
  xml = document.text();
}

void NewAppAvailableVo::createXmlForCurrentProdVo(std::string& xml) const {
  XmlBuilder document(kRoot);
  addProduct(document, *this);
  // No field is tested for being empty here, unlike `prodInfoURL` in the document about updates.
  document.add("updateContext", updateContext)
      .add("updateType", "WhatsNew")
      .add("version", version)
      .add("ProdInfoURL", prodInfoURL)
      .add("mode", mode);
  xml = document.text();
}

void InstallationCompleteVo::createXmlForCurrentVo(std::string& xml) const {
  XmlBuilder document(kRoot);
  addProduct(document, *this);
  if (!version.empty()) document.add("version", version);
  if (!launchPath.empty()) document.add("launchPath", launchPath);
  document.add("ProdInfoURL", prodInfoURL)
      .add("ProdTutorialURL", prodTutorialURL)
      .add("productLanguage", productLanguage)
      .add("willLaunch", willLaunch);
  xml = document.text();
}

NotificationEngineObjectVo makeNotification(const std::string& subType, const std::string& state,
                                            const std::string& payload) {
  NotificationEngineObjectVo notification;
  // The type and the source are the same for each notification made here; callers vary only the
  // other three fields.
  notification.type = "APPS_NOTIFICATIONS";
  notification.subType = subType;
  notification.state = state;
  notification.sourceContext = "APPS_PANEL";
  notification.payload = payload;
  return notification;
}

}  // namespace velto::ProductsPanel
