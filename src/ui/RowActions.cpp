#include "ui/RowActions.h"

#include <string>
#include <vector>

#include "catalog/InstalledProducts.h"
#include "catalog/ProductSessionData.h"
#include "catalog/ProductsContainer.h"
#include "catalog/RowClaim.h"
#include "clients/ElevationManagerClient.h"
#include "core/base/ManagerServices.h"
#include "core/base/Notify.h"
#include "global/GlobalSessionProxy.h"
#include "operations/PanelRefresh.h"
#include "sessions/SessionRegistries.h"
#include "sessions/SingleProductSession.h"
#include "updates/SingleUpdateSession.h"
#include "yelmutils/Log.h"

namespace velto::ProductsPanel {

namespace {

constexpr char kComponent[] = "ProductSessionUIEventsHandler";

template <typename Registry>
auto* findSession(const ProductSessionData* row, const char* noRegistry, const char* noSession) {
  const auto* registry = findProxy<Registry>();
  auto* session =
      registry ? registry->getAppropriateSessionProxyForViewVo(row->viewContext) : nullptr;
  if (session == nullptr) {
    PANEL_LOG(Warning, kComponent, "%s", registry ? noSession : noRegistry);
  }
  return session;
}

// Returns the product session that the row's buttons are for. Null when they are for an update
// session, such as that of the updates which follow an install.
SingleProductSession* productSessionAtWork(ProductSessionData* row) {
  SingleProductSession* session = getSingleProductSession(row);
  const bool isUpdating = session != nullptr &&
                          session->machine == SessionMachine::DOWNLOAD_MANAGER &&
                          !row->isProdInInstallOrInstalledMode();
  return isUpdating ? nullptr : session;
}

void retry(SingleProductSession* session) {
  switch (session->machine) {
    case SessionMachine::ZV:
      notify(notifications::ZVProductSessionStateManager::HANDLE_ERROR_RETRY_COMMAND, session);
      break;
    case SessionMachine::DOWNLOAD_MANAGER:
      // The notification gets a copy of the name, since the retry may end with new rows.
      notify(notifications::HandleProductErrorCommand::PRODUCT_RETRY_BUTTON_CLICKED_COMMAND,
             std::string(session->row()->viewContext).c_str());
      break;
    case SessionMachine::REMOVAL:
      notify(notifications::ProductSessionUninstallManager::HANDLE_RETRY_CLICKED_COMMAND, session);
      break;
  }
}

void startInstall(ProductSessionData* row, const InstallRequest& request = {}) {
  if (!row->isLocalizedProdInfoAvailableForThisProdSess()) return;
  row->requestingClient = "VORQ";
  requestInstall(row, request);
}

// Whether the user has clicked the version in the menu of previous versions. The menu may have
// changed since the click, but no other button installs a version whose patch is installed.
bool isFromMenu(const ProductSessionData* row) {
  return row->isOfferedAsPreviousVersion ||
         (!row->isEOLProduct() && QZMGlobalCommonUtils::isNewerPatchInstalled(row));
}

// Forgets the clicks that wait until the row is free.
void forgetClicks(const ProductSessionData* row) {
  const BaseProduct& product = *row->baseProduct;
  findProxy<GlobalSessionProxy>()->globalSessionData.forgetRequests(
      [&](const QZMInputParams& request) {
        return request.isClick && request.sapCode == product.sapCode &&
               request.productVersion == product.version;
      });
}

void startUpdates(ProductSessionData* row) {
  if (!row->isProdInUpdateMode()) return;
  UpdateStateMachineVo request;
  request.productSessionData = row;
  notify(notifications::InitUpdateSessionCommand::INIT_UPDATE_SESSION, &request);
}

}  // namespace

void handleInstallClickAction(ProductSessionData* row) {
  if (row == nullptr) {
    PANEL_LOG(Warning, kComponent, "Ignoring install event as we could not get ProductSessionData");
    return;
  }
  PANEL_LOG(Info, kComponent,
            "ProductSessionUIEventsHandler::handleInstallClickAction() Got Install click for %s",
            row->baseProduct->displayName.c_str());
  if (isBeingFreed(row) || productsContainer().isBeingRemoved(row)) {
    clickLater(row, "Install");
  } else if (row->isProdInInstallOrInstalledMode() || row->isOfferedAsPreviousVersion) {
    startInstall(row, {.mayUndoPatch = isFromMenu(row)});
  }
}

void handleUpdateClickAction(ProductSessionData* row) {
  if (row == nullptr) {
    PANEL_LOG(Warning, kComponent, "Ignoring update event as we could not get ProductSessionData");
    return;
  }
  const bool isAnotherVersion = row->isProdanAppUpdate() || row->isProductaNewVersion();
  if (isBeingFreed(row)) {
    clickLater(row, "Update");
  } else if (isAnotherVersion && !row->isProdInUpdateMode() && !row->isInstalledInSession) {
    startInstall(row);
  } else {
    startUpdates(row);
  }
}

void handleCancelClickAction(ProductSessionData* row) {
  if (row == nullptr) {
    PANEL_LOG(Warning, kComponent, "Ignoring cancel event as we could not get ProductSessionData");
    return;
  }
  if (SingleProductSession* session = productSessionAtWork(row)) {
    session->cancel();
  } else if (SingleUpdateSession* updates = getSingleUpdateSession(row)) {
    notify(notifications::UpdateSessionStateManager::UPDATE_SESSION_CANCEL_CLICKED_NOTIFICATION,
           updates->addNotificationBody());
  }
}

void handleRetryClickAction(ProductSessionData* row) {
  if (row == nullptr) {
    PANEL_LOG(Warning, kComponent, "Ignoring retry event as we could not get ProductSessionData");
    return;
  }
  if (!row->isUninstallStarted() && !row->isProductApplicable()) {
    PANEL_LOG(Warning, kComponent, "Ignoring retry event !");
  } else if (SingleProductSession* session = productSessionAtWork(row)) {
    // While a dialog asks the user, only its own buttons count. This click is for an alert about an
    // earlier error.
    if (!session->isUserAsked) retry(session);
  } else if (SingleUpdateSession* updates = getSingleUpdateSession(row)) {
    notify(notifications::UpdateErrorHandlingCommands::HANDLE_UPDATE_ERROR_RETRY_NOTIFICATION,
           updates);
  }
}

void handleLaunchAppClickAction(ProductSessionData* row) {
  PANEL_LOG(Trace, kComponent, "Received Launch App event.");
  if (row == nullptr) {
    PANEL_LOG(Warning, kComponent,
              "Ignoring Launch App event as we could not get ProductSessionData");
    return;
  }
  notify(notifications::ProductUtilitiesCommand::LAUNCH_APP_COMMAND, row);
}

void handleUninstallClickAction(ProductSessionData* row) {
  if (row == nullptr) {
    PANEL_LOG(Warning, kComponent,
              "Ignoring uninstall event as we could not get ProductSessionData");
    return;
  }
  PANEL_LOG(Info, kComponent,
            "ProductSessionUIEventsHandler::handleUninstallClickAction() Got Uninstall click for "
            "%s",
            row->baseProduct->displayName.c_str());
  forgetClicks(row);
  ProductSessionData* installed = row;
  if (row->isProdanAppUpdate()) {
    installed = row->getLatestPrevVersionforAppUpdate();
    if (installed == nullptr) {
      PANEL_LOG(Warning, kComponent,
                "Ignoring uninstall event as we could not get ProductSessionData from App Update");
      return;
    }
    listSeparately(installed, row);
  }
  // The list may be late, and still offer the removal that has begun. What the user or another
  // program has asked for since then is done after it.
  if (installed->isUninstallStarted() && !isBeingFreed(installed)) {
    if (installed->isErrorShown()) handleRetryClickAction(installed);
    return;
  }
  startUninstall(installed);
}

void listSeparately(ProductSessionData* older, ProductSessionData* newer) {
  // The list has a row for the older version only while somebody works on that version.
  const RowClaim listed(older->workers, RowWork::REMOVAL);
  // Its install, or the error of that, stays in sight.
  if (!newer->isWorkflowActive()) newer->resetViewVo(true);
  notify(notifications::RefreshProductsArrayListCommand::REFRESH_PRODUCTS_ARRAY_LIST_COMMAND);
}

void startUninstall(ProductSessionData* row) {
  notify(notifications::InitializeProductSessionCommand::INIT_UNINSTALL_WORKFLOW_COMMAND, row);
  if (!row->isWorkflowActive()) QZMGlobalCommonUtils::resolveAndRefreshProducts();
}

void clickLater(const ProductSessionData* row, const char* action) {
  QZMInputParams click;
  click.sapCode = row->baseProduct->sapCode;
  click.productVersion = row->baseProduct->version;
  click.action = action;
  click.isClick = true;
  forgetClicks(row);
  findProxy<GlobalSessionProxy>()->globalSessionData.inputDownloadRequests.push_back(click);
}

void handleUpdateAllClickAction() {
  notify(notifications::UpdateSessionMiscCommands::UPDATE_ALL_NOTIFICATION);
}

void handlecancelUpdateAllClickAction() {
  notify(notifications::UpdateSessionMiscCommands::CANCEL_UPDATE_ALL_NOTIFICATION);
}

void handleInstallAllClickAction() {
  PANEL_LOG(Info, kComponent,
            "ProductSessionUIEventsHandler::handleInstallAllClickAction() InstallAll Click command "
            "received for All the New Versions ");
  if (areAllEnding()) return;  // the sign-out would wait for the password
  std::vector<ProductSessionData*> rows;
  productsContainer().getNewVersionModeProdSessions(rows);
  std::erase_if(rows, [](const ProductSessionData* row) { return row->isWorkflowActive(); });
  if (rows.empty()) {
    PANEL_LOG(Info, kComponent, "No product has available pending New Versions Install.");
    return;
  }
  const std::string reply = managerServices().getElevationClient()->launchLumoraHelper();
  if (readElevationReply(reply) != Elevation::GRANTED) {
    PANEL_LOG(Warning, kComponent, "Failed to launch RUV helper for Install all!");
    return;
  }
  for (ProductSessionData* row : rows) {
    // One install may have begun another.
    if (row->isWorkflowActive()) continue;
    requestInstall(row);
  }
}

SingleProductSession* getSingleProductSession(ProductSessionData* row) {
  return findSession<ProductsSessionProxy>(
      row, "Ignoring cancel event as we couldn't get ProductsSessionProxy instance!",
      "Ignoring cancel event as we couldn't get SingleProductSession!");
}

SingleUpdateSession* getSingleUpdateSession(ProductSessionData* row) {
  return findSession<AllUpdateSessionsProxy>(
      row, "Ignoring UI event as we couldn't get AllUpdateSessionsProxy instance!",
      "Ignoring UI event as we couldn't get SingleUpdateSession!");
}

}  // namespace velto::ProductsPanel
