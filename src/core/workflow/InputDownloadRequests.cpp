#include "core/workflow/InputDownloadRequests.h"

#include <algorithm>
#include <iterator>
#include <string>
#include <utility>
#include <vector>

#include "catalog/InstalledProducts.h"
#include "catalog/ProductSessionData.h"
#include "catalog/ProductsContainer.h"
#include "core/base/ManagerServices.h"
#include "global/GlobalDataProxy.h"
#include "global/GlobalSessionProxy.h"
#include "operations/ActionLists.h"
#include "operations/PanelRefresh.h"
#include "sessions/SessionRegistries.h"
#include "ui/ErrorUtilsClass.h"
#include "ui/PanelView.h"
#include "ui/RowActions.h"
#include "yelmutils/FileUtils.h"
#include "yelmutils/Log.h"
#include "yelmutils/XMLParser.h"
#include "yelmutils/XmlNode.h"

namespace velto::ProductsPanel {

using YELMUtils::XmlNode;

namespace {

constexpr char kParser[] = "ParseInputDownloadRequestCommand";
constexpr char kProcessor[] = "ProcessInputDownloadRequestsCommand";

// Some elements have a newer name, which counts unless it is empty.
std::string textOf(XmlNode root, const char* name, const char* newerName) {
  const std::string text = root.child(newerName).text();
  return text.empty() ? root.child(name).text() : text;
}

QZMInputParams readRequest(XmlNode root) {
  QZMInputParams request;
  request.sapCode = root.child("SAPCode").text();
  request.locale = root.child("locale").text();
  request.source = textOf(root, "Source", "source");
  request.productVersion = textOf(root, "productVersion", "version");
  request.platform = root.child("platform").text();
  request.actionList = root.child("actionList").text();
  return request;
}

std::vector<QZMInputParams>& waitingRequests() {
  return findProxy<GlobalSessionProxy>()->globalSessionData.inputDownloadRequests;
}

// The list lacks its product.
void waitForNewList(QZMInputParams request) {
  request.isUnlisted = true;
  waitingRequests().push_back(std::move(request));
}

// A relaunched panel may have an old catalogue. It is fetched again, once for each request.
void retryAfterRefresh(const QZMInputParams& request) {
  if (request.sapCode.empty() || request.productVersion.empty() || request.isUnlisted ||
      managerServices().getCommandLineValForKey("relaunch") != "true") {
    return;
  }
  waitForNewList(request);
  QZMGlobalCommonUtils::doFullRefresh(true);
}

bool isOnItsWay(const ProductSessionData* row) {
  return row->isInstallStarted() && !row->isErrorShown();
}

// Null when the product isn't in the list. A patch that is there, or else on its way, will do as
// well as the version, unless the user has chosen to go back to that.
ProductSessionData* findRow(const QZMInputParams& request) {
  ProductSessionData* row = productsContainer().findRow({request.sapCode, request.productVersion});
  if (row == nullptr || row->isOnMachine() || row->isShownAs(ProductViewMode::PROGRESS)) return row;
  ProductSessionData* patch = nullptr;
  if (productsContainer().patchInstalledForZVProduct(row, &patch)) return patch;
  const std::vector<ProductSessionData*> builds = productsContainer().buildsOf(row);
  const auto onItsWay = std::ranges::find_if(builds, isOnItsWay);
  return onItsWay == builds.end() ? row : *onItsWay;
}

bool isToBeOpened(const QZMInputParams& request) {
  return !request.actionList.empty() && std::ranges::any_of(fetchActions(request.actionList, true),
                                                            isLaunch, &Actions::value_type::second);
}

// The version that the request names, if its patch is there and the user can be asked whether to go
// back. Where it is only to be opened, the patch will do.
ProductSessionData* findPatchedRow(const QZMInputParams& request) {
  ProductSessionData* row = productsContainer().findRow({request.sapCode, request.productVersion});
  if (row == nullptr || request.productVersion.empty() || row->isEOLProduct()) return nullptr;
  // An installer has no list yet, which would offer it.
  const bool isOffered =
      row->isOfferedAsPreviousVersion || (isProductInstallMode() && row->isZVProduct());
  const bool isPatched = isOffered && QZMGlobalCommonUtils::isNewerPatchInstalled(row);
  return isPatched && !isToBeOpened(request) ? row : nullptr;
}

// The version, or a patch of it.
bool isAnyBeingFreed(const ProductSessionData* row) {
  return std::ranges::any_of(productsContainer().buildsOf(row), isBeingFreed);
}

// What is to be removed is there, but can't go before the update has ended.
bool isBeingUpdated(const ProductSessionData* row) {
  return std::ranges::any_of(productsContainer().buildsOf(row), isOnItsWay) &&
         !QZMGlobalCommonUtils::versionOnMachine(row).empty();
}

// These start what is asked for, and tell which row that was. False when a product to install isn't
// in the list. A request that has to wait is started again by the end of the session in its way.

bool install(const QZMInputParams& request, std::string& startedContext) {
  ProductSessionData* patched = findPatchedRow(request);
  ProductSessionData* row = patched != nullptr ? patched : findRow(request);
  if (row != nullptr && (productsContainer().isBeingRemoved(row) ||
                         (!row->isVersionThere() && isAnyBeingFreed(row)))) {
    waitingRequests().push_back(request);
    waitingRequests().back().isUnlisted = false;
    return true;
  }
  if (!YELMUtils::FileUtils::DeleteFileAtPath(request.inputXmlPath)) {
    PANEL_LOG(Trace, kProcessor, "Failed to delete input xml file at path.");
  }
  if (row == nullptr) {
    PANEL_LOG(Error, kProcessor,
              "Unknown Product SAP Code:%s and version:%s for download request. Refreshing apps "
              "panel.",
              request.sapCode.c_str(), request.productVersion.c_str());
    return false;
  }
  InstallRequest wanted{.origins = {request}, .mayUndoPatch = patched != nullptr};
  if (!request.actionList.empty()) wanted.actionLists.insert(request.actionList);
  performActions(notifications::ProductUtilitiesCommand::PERFORM_PRE_INSTALL_ACTIONS_COMMAND, row,
                 wanted.actionLists);
  startedContext = row->viewContext;
  requestInstall(row, std::move(wanted));
  return true;
}

void uninstall(const QZMInputParams& request, std::string& startedContext) {
  ProductSessionData* row = findRow(request);
  if (row == nullptr) {
    PANEL_LOG(Error, kProcessor,
              "Invalid Product SAP Code:%s and version:%s for uninstall request. Ignoring it.",
              request.sapCode.c_str(), request.productVersion.c_str());
    return;
  }
  if (isAnyBeingFreed(row) || isBeingUpdated(row)) {
    waitingRequests().push_back(request);
    return;
  }
  ProductSessionData* newer =
      productsContainer().findRow({row->highestNewerSapCode, row->highestNewerVersion});
  if (newer != nullptr && newer->isProdanAppUpdate()) {
    newer->resetAppUpdateState();
    newer->resetNewVersionState();
    listSeparately(row, newer);
  }
  if (row->isProdanAppUpdate()) {
    ProductSessionData* installed = row->getLatestPrevVersionforAppUpdate();
    if (installed == nullptr) {
      PANEL_LOG(Warning, kProcessor,
                "Ignoring uninstall request as we could not get ProductSessionData from App "
                "Update");
      return;
    }
    row->resetAppUpdateState();
    listSeparately(installed, row);
    row = installed;
  }
  startedContext = row->viewContext;
  startUninstall(row);
}

// The user's own, for which the row wasn't free.
void repeatClick(const QZMInputParams& request) {
  ProductSessionData* row = productsContainer().findRow({request.sapCode, request.productVersion});
  if (request.action == "Install") {
    handleInstallClickAction(row);
  } else {
    handleUpdateClickAction(row);
  }
}

bool start(const QZMInputParams& request, std::string& startedContext) {
  if (request.isClick && request.action != "Uninstall") {
    repeatClick(request);
    return true;
  }
  if (!request.inputXmlPath.empty() || request.action == "Install") {
    return install(request, startedContext);
  }
  if (request.action == "Uninstall") uninstall(request, startedContext);
  return true;
}

// A full run has just made it, and no other one is due.
bool isListNew() {
  const auto* session = findProxy<GlobalSessionProxy>();
  return session->currentGlobalState == GlobalSessionProxy::PROCESS_DOWNLOAD_REQUESTS_STATE &&
         !session->isUpdatesRun() &&
         !findProxy<GlobalDataProxy>()->refreshes.isWaiting(RefreshScope::ALL);
}

bool isOfAnother(const QZMInputParams& request) {
  return findProxy<GlobalDataProxy>()->isSomebodyElse(request.owner);
}

// Another one has signed in since they came. His profile may come a moment after him.
void forgetRequestsOfOthers() {
  if (std::ranges::none_of(waitingRequests(), isOfAnother)) return;
  if (!findProxy<GlobalDataProxy>()->currentUser.awaitProfile()) return;
  findProxy<GlobalSessionProxy>()->globalSessionData.forgetRequests(isOfAnother);
}

// The new list may have come while the panel was frozen.
bool isStillUnlisted(const QZMInputParams& request) {
  return request.isUnlisted &&
         productsContainer().findRow({request.sapCode, request.productVersion}) == nullptr;
}

// All but those that wait: for a new list, since this one lacks their product, or for a profile
// that tells whether the user has come back.
std::vector<QZMInputParams> takeRequests() {
  const bool hasNewList = isListNew();
  std::vector<QZMInputParams>& waiting = waitingRequests();
  std::vector<QZMInputParams> requests = std::exchange(waiting, {});
  const auto mustWait = [&](const QZMInputParams& request) {
    return (!hasNewList && isStillUnlisted(request)) || isOfAnother(request);
  };
  std::ranges::copy_if(requests, std::back_inserter(waiting), mustWait);
  std::erase_if(requests, mustWait);
  return requests;
}

// Until then the requests wait. Those of a closing panel are never started.
bool canStartRequests() {
  if (findProxy<GlobalDataProxy>()->IsPanelInFreezeState()) {
    PANEL_LOG(Info, kProcessor, "Panel is in freeze state so input will be processed later");
    return false;
  }
  const GlobalSessionProxy::GlobalState state = findProxy<GlobalSessionProxy>()->currentGlobalState;
  return !areAllEnding() && (state == GlobalSessionProxy::PROCESS_DOWNLOAD_REQUESTS_STATE ||
                             state == GlobalSessionProxy::DOWNLOADING_STATE);
}

}  // namespace

ParseInputDownloadRequestCommand::ParseInputDownloadRequestCommand() {
  on(notifications::ParseInputDownloadRequestCommand::PARSE_INPUT_DOWNLOAD_REQUEST_COMMAND,
     &ParseInputDownloadRequestCommand::run);
}

void ParseInputDownloadRequestCommand::run(const char* body) {
  const std::string path = body != nullptr ? body : "";
  if (path.empty()) return;

  YELMUtils::XMLParser document;
  document.initWithXMLPath(path);
  const XmlNode root(document);
  // The file is deleted once its request runs, so it must be one.
  if (!root.is("product_info") && !root.is("productInfo")) {
    PANEL_LOG(Error, kParser, "Invalid input xml at path %s. Failed to process", path.c_str());
    return;
  }
  QZMInputParams request = readRequest(root);
  request.inputXmlPath = path;
  document.getXMLString(request.document);
  PANEL_LOG(Detail, kParser, "The launch time input xml is %s", request.document.c_str());
  waitingRequests().push_back(request);
}

ProcessInputDownloadRequestsCommand::ProcessInputDownloadRequestsCommand() {
  on(notifications::ProcessInputDownloadRequestsCommand::PROCESS_INPUT_DOWNLOAD_REQUEST_COMMAND,
     &ProcessInputDownloadRequestsCommand::run);
}

void ProcessInputDownloadRequestsCommand::run() {
  if (!canStartRequests()) return;
  forgetRequestsOfOthers();
  // What is started here may send this notification again.
  const std::vector<QZMInputParams> requests = takeRequests();
  std::string startedContext;
  bool isEachListed = true;
  for (auto request = requests.begin(); request != requests.end(); ++request) {
    if (start(*request, startedContext)) continue;
    isEachListed = false;
    if (isProductInstallMode()) {
      waitForNewList(*request);  // which the user asks for
    } else {
      retryAfterRefresh(*request);
    }
    if (canStartRequests()) continue;
    // The list is being fetched again, and the others wait for it too.
    waitingRequests().insert(waitingRequests().end(), request + 1, requests.end());
    return;
  }
  if (!startedContext.empty()) {
    notify(notifications::RefreshProductsArrayListCommand::REFRESH_PRODUCTS_ARRAY_LIST_COMMAND);
    QZMGlobalCommonUtils::autoScrollProduct(startedContext);
  }
  // Last, as a new list takes the place of an error.
  if (!isEachListed && isProductInstallMode()) ErrorUtilsClass::showGlobalError("205");
}

}  // namespace velto::ProductsPanel
