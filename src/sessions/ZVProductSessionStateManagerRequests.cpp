#include "catalog/InstalledProducts.h"
#include "catalog/LocalizedProduct.h"
#include "catalog/ProductSessionData.h"
#include "catalog/ProductsContainer.h"
#include "clients/Analytics.h"
#include "global/GlobalDataProxy.h"
#include "global/GlobalSessionProxy.h"
#include "global/ProductsAppConfiguration.h"
#include "sessions/SingleProductSession.h"
#include "sessions/ZVProductSessionStateManager.h"
#include "yelmutils/Log.h"
#include "yelmutils/XmlBuilder.h"

// The requests to "Setup", which finds their elements by name. Keep the order of "MsgName" and
// "MsgData" nevertheless: in a request to install or remove a product it differs from the others.
namespace velto::ProductsPanel {

using YELMUtils::XmlBuilder;
using YELMUtils::XmlElement;

namespace {

using Result = ZVSetupExecInterface::Result;

constexpr char kComponent[] = "ZVProductSessionStateManager";

// Begins a request about the open session of "Setup". Returns its data, to which more can be added.
XmlElement addData(XmlBuilder& message, const char* name, const SingleProductSession& session) {
  message.add("MsgName", name);
  const XmlElement data = message.addGroup("MsgData");
  data.add("sessionID", session.pimSessionId);
  return data;
}

// Returns false when the request couldn't be sent. Then logs the reason, which is also in `error`.
bool send(SingleProductSession* session, XmlBuilder& message, const char* operation,
          Result& error) {
  error = session->setupExecInterface.sendMessageToSetup(message.text());
  if (error == ZVSetupExecInterface::SUCCESS) return true;
  PANEL_LOG(Warning, kComponent, "%s: sendMessageToSetup returned error = %d!", operation, error);
  return false;
}

void addProxyCredentials(const XmlElement& request) {
  const GlobalPreference& preference = findProxy<GlobalSessionProxy>()->globalPreference;
  request.add("ProxyUserName", preference.proxyUserName.get());
  request.add("ProxyPassword", preference.proxyPassword.get());
}

void addUnlessEmpty(const XmlElement& parent, const char* name, const std::string& text) {
  if (!text.empty()) parent.add(name, text);
}

// Returns false when the catalogue lacks a product that this one needs.
bool addDependencies(const XmlElement& product, const ProductSessionData& row) {
  if (row.localizedProduct->dependencies.size() != row.dependencies.size()) {
    PANEL_LOG(Error, kComponent,
              "startZVProductOperation: Looks like some dependency information is missing, "
              "erroring out!");
    return false;
  }
  if (row.dependencies.empty()) return true;
  const XmlElement dependencies = product.add("Dependencies");
  for (const ProductKey& key : row.dependencies) {
    const ProductSessionData* needed = productsContainer().findRow(key);
    if (needed == nullptr) {
      PANEL_LOG(Error, kComponent,
                "startZVProductOperation: Dependency %s_%s ProductSessionData is not available, "
                "erroring out!",
                key.first.c_str(), key.second.c_str());
      return false;
    }
    // A later version that the catalogue lacks stays, and its build number isn't known.
    const bool isUnlisted = QZMGlobalCommonUtils::isUnlistedPatchInstalled(needed);
    const XmlElement dependency = dependencies.add("Dependency");
    dependency.add("SAPCode", key.first);
    dependency.add("CodexVersion",
                   isUnlisted ? QZMGlobalCommonUtils::versionOnMachine(needed) : key.second);
    dependency.add("Platform", needed->baseProduct->platformId);
    addUnlessEmpty(dependency, "BuildVersion",
                   isUnlisted ? "" : needed->baseProduct->productVersion);
  }
  return true;
}

bool addInstall(SingleProductSession* session, const XmlElement& product,
                const XmlElement& request) {
  const std::string clientId = fetchClientId();
  sendAnalyticsEvent("VORQ_APPS_COUNT_QZM_INSTALLS", session);
  const ProductSessionData& row = *session->row();
  product.add("CodexVersion", row.baseProduct->version);
  product.add("Platform", row.baseProduct->platformId);
  addUnlessEmpty(product, "BuildVersion", row.baseProduct->productVersion);
  request.add("InstallLanguage", row.installLanguage());
  request.add("InstallDir", row.sessionPreferences->installLocation.get());
  request.add("PackageServiceURL", session->packageServiceUrl);
  request.add("x-api-key", clientId);
  addProxyCredentials(request);
  request.add("prefMigration", session->importPreferences() ? "TRUE" : "FALSE");
  request.add("PreserveInstallData", "true");
  addUnlessEmpty(request, "ConflictXML", session->getConflicingProcessInstallParamValue());
  if (session->zvWorkflow == ZV_UPDATE_WORKFLOW) request.add("DeleteUserPreferences", "false");
  return addDependencies(product, row);
}

// Returns the installed version that the row is about. The database may no longer have it, such as
// after a removal that has failed halfway. Then it is the version that was found last.
std::string versionToRemove(const ProductSessionData& row) {
  const std::string version = QZMGlobalCommonUtils::versionOnMachine(&row);
  if (!version.empty()) return version;
  return row.isProdInUpdateMode() && !row.isInstalled ? row.zvUpdatedVersion
                                                      : row.installedVersion();
}

void addUninstall(SingleProductSession* session, const XmlElement& product,
                  const XmlElement& request) {
  const ProductSessionData& row = *session->row();
  request.add("DeleteUserPreferences", session->keepUserPreferences ? "false" : "true");
  addUnlessEmpty(request, "ConflictXML", session->getConflicingProcessInstallParamValue());
  product.add("CodexVersion", versionToRemove(row));
  product.add("Platform", row.baseProduct->platformId);
}

}  // namespace

// Nothing is downloaded here: "Setup" fetches the manifest from the maker's service itself.
void ZVProductSessionStateManager::startAppManifestDownload(SingleProductSession* session) {
  session->packageServiceUrl = findProxy<GlobalDataProxy>()->getRedirectionUrl(
      ProductsAppConfiguration::PACKAGE_SERVICE_URL);
  runFrom(session, ZV_CREATE_PIM_SESSION_STATE);
}

void ZVProductSessionStateManager::createZVPIMSession(SingleProductSession* session) {
  XmlBuilder message("<ZVSetupMsg/>");
  message.add("MsgName", "zvpimCreateSession");
  Result error;
  if (send(session, message, "createZVPIMSession", error)) return;
  if (session->zvState == ZV_CREATING_PIM_SESSION_STATE_FOR_REPAIR) {
    runFrom(session, ZV_CLOSE_PRODUCT_SESSION_STATE);
  } else {
    handleRetryableError(session, "", ZVErrortype::SETUP_FAILED, error);
  }
}

void ZVProductSessionStateManager::startZVProductOperation(SingleProductSession* session) {
  const bool isUninstall = session->zvWorkflow == ZV_UNINSTALL_WORKFLOW;
  XmlBuilder message("<ZVSetupMsg/>");
  const XmlElement data = message.addGroup("MsgData");
  data.add("sessionID", session->pimSessionId);
  const XmlElement driver = data.add("DeployInfo").add("DriverInfo");
  const XmlElement product = driver.add("ProductInfo");
  const XmlElement request = driver.add("RequestInfo");
  product.add("SAPCode", session->row()->baseProduct->sapCode);
  request.add("ClientWorkingDirectory", session->getCurrSessionData()->getTempLocation());
  if (isUninstall) {
    addUninstall(session, product, request);
  } else if (!addInstall(session, product, request)) {
    handleFatalError(session, "", ZVErrortype::OS_COMPONENT_MISSING, DEPENDENCY_MISSING);
    return;
  }
  message.add("MsgName", isUninstall ? "zvpimUnInstallProduct" : "zvpimInstallProduct");
  Result error;
  if (!send(session, message, "startZVProductOperation", error)) {
    handleRetryableError(session, "", ZVErrortype::SETUP_FAILED, error);
  }
}

void ZVProductSessionStateManager::controlProductOperation(SingleProductSession* session,
                                                           const std::string& action) {
  const bool isRetry = action == "ZVPIM_DO_RETRY";
  XmlBuilder message("<ZVSetupMsg/>");
  const XmlElement data = addData(message, "zvpimControlProgress", *session);
  data.add("progressAction", action);
  if (isRetry) {
    const XmlElement request = data.add("DeployInfo").add("DriverInfo").add("RequestInfo");
    if (session->zvWorkflow != ZV_UNINSTALL_WORKFLOW) addProxyCredentials(request);
  }
  Result error = ZVSetupExecInterface::SUCCESS;
  const bool isSent = (isRetry || session->setupExecInterface.isOperating()) &&
                      send(session, message, "controlProductOperation", error);
  if (isSent) return;
  if (isRetry) {
    handleRetryableError(session, "", ZVErrortype::SETUP_FAILED, error);
  } else {
    // There is no "Setup" that could be stopped.
    runFrom(session, ZV_TERMINATING_PIM_SESSION_STATE);
  }
}

void ZVProductSessionStateManager::terminateZVPIMSession(SingleProductSession* session) {
  XmlBuilder message("<ZVSetupMsg/>");
  addData(message, "zvpimTerminateSession", *session);
  Result error;
  if (session->setupExecInterface.isOperating() &&
      send(session, message, "terminateZVPIMSession", error)) {
    return;
  }
  session->pimSessionId.clear();
  session->run();
}

void ZVProductSessionStateManager::startZVProductRepairOperation(SingleProductSession* session) {
  const ProductSessionData& row = *session->row();
  XmlBuilder message("<ZVSetupMsg/>");
  const XmlElement driver =
      addData(message, "zvpimRepairProduct", *session).add("DeployInfo").add("DriverInfo");
  const XmlElement product = driver.add("ProductInfo");
  product.add("SAPCode", row.baseProduct->sapCode);
  product.add("CodexVersion", row.baseProduct->version);
  product.add("Platform", row.baseProduct->platformId);
  driver.add("RequestInfo").add("InstallLanguage", row.installLanguage());
  Result error;
  if (!send(session, message, "startZVProductRepairOperation", error)) {
    runFrom(session, ZV_TERMINATE_PIM_SESSION_STATE_FOR_REPAIR);
  }
}

}  // namespace velto::ProductsPanel
