#include "core/workflow/InputDownloadRequests.h"

#include <algorithm>
#include <iterator>
#include <string>
#include <utility>
#include <vector>

#include "catalog/FFCRelatedCommand.h"
#include "catalog/InstalledProducts.h"
#include "catalog/ProductSessionData.h"
#include "catalog/ProductsContainer.h"
#include "catalog/Versions.h"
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

// Has the request wait for a new list, since the current one lacks its product. The host's copy of
// the catalogue may be as old as that.
void waitForNewList(QZMInputParams request) {
  outdateHostCatalogue();
  request.isUnlisted = true;
  waitingRequests().push_back(std::move(request));
}

// Loads everything again for a product that the list lacks. Only done when the client was launched
// again, since its catalogue may be old then, and only once for each request.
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

bool isOlder(const ProductSessionData* row, const ProductSessionData* other) {
  return compareVersions(row->baseProduct->version, other->baseProduct->version) < 0;
}

using FindInstalled = std::string(const BaseProduct& product, const std::string& language);

// Returns the row of the version that the request names. If the list lacks that, but it is
// installed, returns the row that stands for it. With `packageOnMachine`, that can also be the row
// of a patch for the version. Null when there is neither.
ProductSessionData* findNamedRow(
    const QZMInputParams& request,
    FindInstalled* findInstalled = QZMGlobalCommonUtils::installedPackage) {
  const std::string& version = request.productVersion;
  ProductSessionData* named = productsContainer().findRow({request.sapCode, version});
  const auto& products = productsContainer().getAllProdsSapAndSessInfo();
  const auto versions = products.find(request.sapCode);
  if (named != nullptr || versions == products.end() || version.empty()) return named;
  const auto row = std::ranges::find_if(versions->second, [&](const ProductSessionData* other) {
    return other->isZVProduct() && findInstalled(*other->baseProduct, "") == version;
  });
  return row == versions->second.end() ? nullptr : *row;
}

// Returns the row of the version that the request names, or null when the list lacks it. If that
// version is neither installed nor being worked on, but a patch of it is, returns the row of the
// patch. The version may be a patch itself, and on offer for an earlier one that is installed.
ProductSessionData* findRow(const QZMInputParams& request) {
  ProductSessionData* row = findNamedRow(request);
  if (row == nullptr || row->isVersionThere() || row->isShownAs(ProductViewMode::PROGRESS)) {
    return row;
  }
  ProductSessionData* patch = productsContainer().patchInstalledForZVProduct(row);
  if (patch != nullptr) return patch;
  const std::vector<ProductSessionData*> builds = productsContainer().buildsOf(row);
  const auto onItsWay = std::ranges::find_if(builds, [row](const ProductSessionData* build) {
    return isOlder(row, build) && isOnItsWay(build);
  });
  return onItsWay == builds.end() ? row : *onItsWay;
}

bool isToBeOpened(const QZMInputParams& request) {
  return !request.actionList.empty() && std::ranges::any_of(fetchActions(request.actionList, true),
                                                            isLaunch, &Actions::value_type::second);
}

// Returns the row of the version that the request names, if a newer patch of it is installed and
// the user can be asked whether to undo that patch. Otherwise returns null, also when the request
// only wants to open the product: the patch can be opened as well.
ProductSessionData* findPatchedRow(const QZMInputParams& request) {
  // A row that only stands for the version would undo what the program wants.
  ProductSessionData* row = productsContainer().findRow({request.sapCode, request.productVersion});
  if (row == nullptr || request.productVersion.empty() || row->isEOLProduct()) return nullptr;
  // A client that was launched to install one product has no list that could offer the version.
  const bool isOffered = row->isOfferedAsPreviousVersion ||
                         (isProductInstallMode() && row->isZVProduct() && !row->isInstalled);
  const bool isPatched = isOffered && QZMGlobalCommonUtils::isNewerPatchInstalled(row);
  return isPatched && !isToBeOpened(request) ? row : nullptr;
}

// Whether the work on this version or on a patch of it is done, but the row wasn't given back yet.
bool isAnyBeingFreed(const ProductSessionData* row) {
  return std::ranges::any_of(productsContainer().buildsOf(row), isBeingFreed);
}

// Whether this is a patch that isn't installed yet, and the version that it will change is still on
// its way.
bool isBaseOnItsWay(const ProductSessionData* row) {
  const auto isBase = [row](const ProductSessionData* build) {
    return isOlder(build, row) && isOnItsWay(build);
  };
  return std::ranges::any_of(productsContainer().buildsOf(row), isBase) &&
         QZMGlobalCommonUtils::versionOnMachine(row) != row->baseProduct->version;
}

// Whether the user is going back from the row's version to one that is older than what the request
// wants. A request that names no version wants the latest.
bool isBeingUndone(const ProductSessionData* row, const QZMInputParams& request) {
  const ProductSessionData* wanted = findNamedRow(request);
  return wanted != nullptr &&
         std::ranges::any_of(row->replacements, [wanted](const ProductSessionData* other) {
           return isOlder(other, wanted) && isOnItsWay(other);
         });
}

// Whether the row's version is still there, since its removal has failed. The error is shown in the
// row of the version or in that of a patch of it.
bool hasSurvivedRemoval(const ProductSessionData* row) {
  const auto isFailedRemoval = [](const ProductSessionData* build) {
    return build->isUninstallStarted() && build->isErrorShown();
  };
  return std::ranges::any_of(productsContainer().buildsOf(row), isFailedRemoval) &&
         row->isVersionThere() && !QZMGlobalCommonUtils::isVersionGone(row);
}

// Whether the request has to wait for the end of a removal. While the error of a failed one is
// shown, that can take hours, but the product can be opened.
bool mustAwaitRemoval(const ProductSessionData* row, const QZMInputParams& request) {
  return productsContainer().isBeingRemoved(row) &&
         !(hasSurvivedRemoval(row) && isToBeOpened(request));
}

// Whether the installed version is being updated. It can't be removed before that has ended.
bool isBeingUpdated(const ProductSessionData* row) {
  return std::ranges::any_of(productsContainer().buildsOf(row), isOnItsWay) &&
         !QZMGlobalCommonUtils::versionOnMachine(row).empty();
}

// Starts the install that the request asks for, and sets `startedContext` to its row's context.
// Returns false when the list lacks the product. If a session is in the way, the request waits
// until that has ended.
bool install(const QZMInputParams& request, std::string& startedContext) {
  ProductSessionData* patched = findPatchedRow(request);
  ProductSessionData* row = patched != nullptr ? patched : findRow(request);
  if (row != nullptr &&
      (mustAwaitRemoval(row, request) || isBeingUndone(row, request) ||
       (!row->isVersionThere() && (isAnyBeingFreed(row) || isBaseOnItsWay(row))))) {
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

// Returns the row of the version that the request wants removed, or null when the list lacks it. A
// row that offers a patch stands for the earlier version that is installed. But if that is there in
// another language than the user's, no row offers to patch it, and it is found by its own row.
ProductSessionData* findRowToRemove(const QZMInputParams& request) {
  ProductSessionData* row = findRow(request);
  // The list may have only patches for the version.
  if (row == nullptr) return findNamedRow(request, QZMGlobalCommonUtils::packageOnMachine);
  if (row->isOnMachine()) return row;
  const std::string version = QZMGlobalCommonUtils::versionOnMachine(row);
  return version.empty() ? row : productsContainer().rowOfInstalled(row, version);
}

// Starts the removal that the request asks for, and sets `startedContext` to its row's context. If
// a session is in the way, the request waits until that has ended.
void uninstall(const QZMInputParams& request, std::string& startedContext) {
  ProductSessionData* row = findRowToRemove(request);
  if (row == nullptr) {
    PANEL_LOG(Error, kProcessor,
              "Invalid Product SAP Code:%s and version:%s for uninstall request. Ignoring it.",
              request.sapCode.c_str(), request.productVersion.c_str());
    return;
  }
  if (isAnyBeingFreed(row) || isBeingUpdated(row)) {
    waitingRequests().push_back(request);
    // The update may replace a version that only this row stands for.
    if (findNamedRow(request) == nullptr) {
      waitingRequests().back().productVersion = row->baseProduct->version;
    }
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

// Repeats a click of the user for which the row wasn't free before.
void repeatClick(const QZMInputParams& request) {
  ProductSessionData* row = productsContainer().findRow({request.sapCode, request.productVersion});
  if (request.action == "Install") {
    handleInstallClickAction(row);
  } else {
    handleUpdateClickAction(row);
  }
}

// Returns false when the list lacks the product to be installed.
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

// Whether a full run has just made the list, and no other full run is due.
bool isListNew() {
  const auto* session = findProxy<GlobalSessionProxy>();
  return session->currentGlobalState == GlobalSessionProxy::PROCESS_DOWNLOAD_REQUESTS_STATE &&
         !session->isUpdatesRun() &&
         !findProxy<GlobalDataProxy>()->refreshes.isWaiting(RefreshScope::ALL);
}

bool isOfAnother(const QZMInputParams& request) {
  return findProxy<GlobalDataProxy>()->isSomebodyElse(request.owner);
}

// Drops the requests of users who have signed out, if another user has signed in since. That can
// only be known once his profile has come, which may be a moment after the sign-in.
void forgetRequestsOfOthers() {
  if (std::ranges::none_of(waitingRequests(), isOfAnother)) return;
  if (!findProxy<GlobalDataProxy>()->currentUser.awaitProfile()) return;
  findProxy<GlobalSessionProxy>()->globalSessionData.forgetRequests(isOfAnother);
}

// Whether the list lacks the request's product. `isUnlisted` may be out of date: a new list may
// have come while the panel was frozen.
bool isStillUnlisted(const QZMInputParams& request) {
  return request.isUnlisted && findNamedRow(request) == nullptr;
}

// Removes the requests that can be started from those that wait, and returns them. The others go on
// waiting: for a new list, since this one lacks their product, or for a profile that tells whether
// their user has signed in again.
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

// Whether requests can be started now. They wait while the panel is frozen or a run goes on. Once
// the panel is closing, they are never started.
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
  // The file is deleted when its request is started, so anything else must be refused here.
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
      waitForNewList(*request);  // which comes when the user retries
    } else {
      retryAfterRefresh(*request);
    }
    if (canStartRequests()) continue;
    // The products are being loaded again, and the remaining requests wait for that, too.
    waitingRequests().insert(waitingRequests().end(), request + 1, requests.end());
    return;
  }
  if (!startedContext.empty()) {
    notify(notifications::RefreshProductsArrayListCommand::REFRESH_PRODUCTS_ARRAY_LIST_COMMAND);
    QZMGlobalCommonUtils::autoScrollProduct(startedContext);
  }
  // The error comes last, since a new list would replace it.
  if (!isEachListed && isProductInstallMode()) ErrorUtilsClass::showGlobalError("205");
}

}  // namespace velto::ProductsPanel
