#include "operations/DeploymentEvents.h"

#include "catalog/CatalogueXml.h"
#include "catalog/ProductSessionData.h"
#include "catalog/ProductsContainer.h"
#include "clients/CmdCntrClient.h"
#include "core/base/ManagerServices.h"
#include "core/base/Notify.h"
#include "core/host/ProcessMessageManager.h"
#include "global/GlobalDataProxy.h"
#include "yelmutils/Log.h"
#include "yelmutils/XmlBuilder.h"

namespace velto::ProductsPanel {

namespace {

std::string askContainer(const char* message, const std::string& data) {
  return GetMessageManager()->sendSyncMessageToApplet("K7Container_BL", "1.0", message, data);
}

}  // namespace

void QZMGlobalCommonUtils::sendExternalDeploymentEvents(const ProductSessionData* row,
                                                        const std::string& eventType) {
  managerServices().getCmdCntrClient()->sendBroadcastMessage(
      "any.vorq.app.ProductDeploymentEvent",
      YELMUtils::buildXml(
          "message",
          {{"eventType", eventType},
           {"productCode", row->baseProduct->sapCode},
           {"productVersion", row->baseProduct->version},
           {"productLanguage", row->installLanguage()},
           {"countryCode", findProxy<GlobalDataProxy>()->currentUser.getProfile().countryCode}}));
  if (eventType == "Install") sendAppInstalledNotificationToExchangePlugin(row);
  sendAppStateChangedNotificationDataToKPS();
}

void QZMGlobalCommonUtils::sendAppInstalledNotificationToExchangePlugin(
    const ProductSessionData* row) {
  managerServices().getCmdCntrClient()->sendMessageToDrovel(
      "drvl.exchangeplugin.appInstall",
      YELMUtils::buildXml("product", {{"productSAPCode", row->baseProduct->sapCode},
                                      {"productVersion", row->baseProduct->version},
                                      {"productLanguage", row->installLanguage()},
                                      {"productStatus", "Installed"}}));
}

void QZMGlobalCommonUtils::sendAppStateChangedNotificationDataToKPS() {
  if (askContainer("isKPSServiceEnabled", "") != "true") return;
  std::vector<ProductSessionData*> rows;
  productsContainer().getInstalledProdSessions(rows);
  YELMUtils::XmlBuilder snapshot("<applications/>");
  for (const ProductSessionData* row : rows) {
    snapshot.addGroup("application", {{"sapcode", row->baseProduct->sapCode},
                                      {"version", row->baseProduct->version},
                                      {"locale", row->installLanguage()},
                                      {"install-type", packageTypeName(row->packageType())}});
  }
  const std::string text = snapshot.text();
  PANEL_LOG(Trace, "sendAppStateChangedNotificationDataToKPS",
            "sendAppStateChangedNotificationDataToKPS sending data %s", text.c_str());
  askContainer("UploadDataToKPS", text);
}

}  // namespace velto::ProductsPanel
