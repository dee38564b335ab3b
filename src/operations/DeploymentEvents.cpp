#include "operations/DeploymentEvents.h"

#include <algorithm>
#include <utility>

#include "catalog/CatalogueXml.h"
#include "catalog/InstalledProducts.h"
#include "catalog/LocalizedProduct.h"
#include "catalog/ProductSessionData.h"
#include "catalog/ProductsContainer.h"
#include "clients/CmdCntrClient.h"
#include "core/base/ManagerServices.h"
#include "core/base/Notify.h"
#include "core/host/ProcessMessageManager.h"
#include "global/GlobalDataProxy.h"
#include "operations/PanelRefresh.h"
#include "sessions/SessionRegistries.h"
#include "sessions/SingleProductSession.h"
#include "ui/RowActions.h"
#include "updates/SingleUpdateSession.h"
#include "yelmutils/Log.h"
#include "yelmutils/XmlBuilder.h"

namespace velto::ProductsPanel {

namespace {

std::string askContainer(const char* message, const std::string& data) {
  return GetMessageManager()->sendSyncMessageToApplet("K7Container_BL", "1.0", message, data);
}

bool isOfSetup(const BaseProduct& build) {
  return build.deploymentType == DeploymentType::ZV_PACKAGE;
}

// Returns the version that is installed in this language, or an empty text. By now the row may have
// another language, which the product may even lack.
std::string versionThere(const ProductSessionData* row, const std::string& language) {
  const BaseProduct& build = *row->baseProduct;
  LocalizedProduct* languageSet = build.getLanguageSet(language);
  if (isOfSetup(build) || languageSet == nullptr || language == row->installLanguage()) {
    return QZMGlobalCommonUtils::versionOnMachine(row);
  }
  std::vector<std::string> codes, packageCodes;
  return languageSet->isProductInstalledOnMachine(language, codes, packageCodes, nullptr)
             ? build.version
             : "";
}

// Returns what the session has done: "Install", "Update", "Uninstall", or an empty text for
// nothing. Compares the versions that were installed before and are installed now; empty stands for
// none.
std::string eventBetween(const std::string& before, const std::string& now,
                         const SingleProductSession& session) {
  if (now.empty()) {
    // A patch through "Setup" only takes the place of what "Setup" has installed.
    const bool isReplaced =
        session.machine == SessionMachine::ZV &&
        productsContainer().patchInstalledForZVProduct(session.row()) != nullptr;
    return before.empty() || isReplaced ? "" : "Uninstall";
  }
  switch (session.zvWorkflow) {
    case ZV_INSTALL_WORKFLOW:
      // The same version may have been installed again.
      return now != before || session.isInstallComplete ? "Install" : "";
    case ZV_UPDATE_WORKFLOW:
      // The same version may have a higher build number now.
      return now != before || session.row()->isProdInInstalledMode() ? "Update" : "";
    case ZV_UNINSTALL_WORKFLOW:
      break;
  }
  return "";
}

// Whether the version is installed, in whatever language. Parts that its removal has left don't
// count.
bool isThereInAnyLanguage(const ProductSessionData* row) {
  return std::ranges::any_of(row->baseProduct->languageSets, [](const auto& languageSet) {
    std::vector<std::string> codes;
    return languageSet->isProductInstalledOnMachine(codes);
  });
}

// Ends the work on a version that an installer has removed for another one, if the user has no use
// for that work any more.
void endWorkOnGone(ProductSessionData* row) {
  if (row->isUninstallStarted() && row->isErrorShown()) {
    // The removal has failed. It doesn't report what the installer has done.
    SingleProductSession* removal = getSingleProductSession(row);
    if (removal != nullptr) removal->versionBefore.reset();
    handleCancelClickAction(row);
  } else if (row->isInstallStarted()) {
    // Once the install is complete, only updates follow. Before that it goes on, since the user
    // wants the version in another language.
    const SingleProductSession* install = getSingleProductSession(row);
    if (install == nullptr || install->isInstallComplete) handleCancelClickAction(row);
  }
}

// Another session may have expected its installer to remove this version, too. It doesn't report
// the removal any more.
void forgetInTheWay(const BaseProduct& removed) {
  for (SingleProductSession* session : findProxy<ProductsSessionProxy>()->getAllSessions()) {
    session->versionsInTheWay.erase({removed.sapCode, removed.version});
  }
}

}  // namespace

std::string QZMGlobalCommonUtils::languageThere(const ProductSessionData* row) {
  // A ZORB product may have been installed without the ZORB installer. Then its package is found in
  // every language, but its installer code only in the right one.
  if (row->isOnMachine() && !row->isZORBWrappedProductInstalledWithoutZORBWrapper()) {
    return row->installLanguage();
  }
  for (const auto& [language, languageSet] : row->baseProduct->languageSetsByLocale) {
    std::vector<std::string> codes, packageCodes;
    bool canBeUninstalled = true;
    const bool isThere =
        languageSet->isProductInstalledOnMachine(language, codes, packageCodes, &canBeUninstalled);
    if (isThere && canBeUninstalled) return language;
  }
  return row->installLanguage();
}

void QZMGlobalCommonUtils::watchDeployment(SingleProductSession& session) {
  if (session.versionBefore) return;
  session.versionBefore = versionOnMachine(session.row());
  session.deploymentLanguage = session.row()->installLanguage();
}

void QZMGlobalCommonUtils::watchVersionsInTheWay(SingleProductSession& session,
                                                 const std::vector<std::string>& codes) {
  for (const ProductSessionData* row : productsContainer().rowsWithCodes(codes)) {
    if (row == session.row() || !isThereInAnyLanguage(row)) continue;
    const BaseProduct& product = *row->baseProduct;
    session.versionsInTheWay.try_emplace({product.sapCode, product.version}, languageThere(row));
  }
}

void QZMGlobalCommonUtils::settleVersionsInTheWay(SingleProductSession& session) {
  for (const auto& [version, language] : std::exchange(session.versionsInTheWay, {})) {
    ProductSessionData* row = productsContainer().findRow(version);
    // Asks again what is installed: the row only knows what was found before the install.
    if (isThereInAnyLanguage(row)) {
      session.versionsInTheWay.emplace(version, language);
      continue;
    }
    row->setProdModeMissing();
    endWorkOnGone(row);
    resolveAndRefreshProduct(row);
    sendExternalDeploymentEvents(row, "Uninstall", version.second, language);
  }
}

std::string QZMGlobalCommonUtils::reportDeployment(SingleProductSession& session) {
  const ProductSessionData* row = session.row();
  settleVersionsInTheWay(session);
  // A row without a language set may use another build by now, which has nothing to do with this
  // session.
  const bool isSameBuild = row->isLocalizedProdInfoAvailableForThisProdSess() ||
                           isOfSetup(*row->baseProduct) == (session.machine == SessionMachine::ZV);
  if (!session.versionBefore || !isSameBuild) return "";
  const std::string before = *std::exchange(session.versionBefore, std::nullopt);
  // In the language that the installer worked in.
  const std::string now = versionThere(row, session.deploymentLanguage);
  const std::string event = eventBetween(before, now, session);
  if (!event.empty()) {
    sendExternalDeploymentEvents(row, event, now.empty() ? before : now,
                                 session.deploymentLanguage);
  }
  return event;
}

void QZMGlobalCommonUtils::reportDeployment(SingleUpdateSession& session) {
  const ProductSessionData* row = session.productSessionData;
  const bool isUpdated = std::exchange(session.isProductUpdated, false);
  if (!isUpdated || session.isAfterInstall()) return;
  sendExternalDeploymentEvents(row, "Update", row->baseProduct->version, row->installLanguage());
}

void QZMGlobalCommonUtils::sendExternalDeploymentEvents(const ProductSessionData* row,
                                                        const std::string& eventType,
                                                        const std::string& version,
                                                        const std::string& language) {
  managerServices().getCmdCntrClient()->sendBroadcastMessage(
      "any.vorq.app.ProductDeploymentEvent",
      YELMUtils::buildXml(
          "message",
          {{"eventType", eventType},
           {"productCode", row->baseProduct->sapCode},
           {"productVersion", version},
           {"productLanguage", language},
           {"countryCode", findProxy<GlobalDataProxy>()->currentUser.getProfile().countryCode}}));
  if (eventType == "Install") sendAppInstalledNotificationToExchangePlugin(row, language);
  if (eventType == "Uninstall") forgetInTheWay(*row->baseProduct);
  sendAppStateChangedNotificationDataToKPS();
}

void QZMGlobalCommonUtils::sendAppInstalledNotificationToExchangePlugin(
    const ProductSessionData* row, const std::string& language) {
  managerServices().getCmdCntrClient()->sendMessageToDrovel(
      "drvl.exchangeplugin.appInstall",
      YELMUtils::buildXml("product", {{"productSAPCode", row->baseProduct->sapCode},
                                      {"productVersion", row->baseProduct->version},
                                      {"productLanguage", language},
                                      {"productStatus", "Installed"}}));
}

void QZMGlobalCommonUtils::sendAppStateChangedNotificationDataToKPS() {
  if (askContainer("isKPSServiceEnabled", "") != "true") return;
  std::vector<ProductSessionData*> rows;
  productsContainer().getInstalledProdSessions(rows);
  YELMUtils::XmlBuilder snapshot("<applications/>");
  for (const ProductSessionData* row : rows) {
    snapshot.addGroup("application", {{"sapcode", row->baseProduct->sapCode},
                                      {"version", row->installedVersion()},
                                      {"locale", row->installLanguage()},
                                      {"install-type", packageTypeName(row->packageType())}});
  }
  const std::string text = snapshot.text();
  PANEL_LOG(Trace, "sendAppStateChangedNotificationDataToKPS",
            "sendAppStateChangedNotificationDataToKPS sending data %s", text.c_str());
  askContainer("UploadDataToKPS", text);
}

}  // namespace velto::ProductsPanel
