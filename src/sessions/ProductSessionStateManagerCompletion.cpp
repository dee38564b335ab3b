#include <string_view>
#include <utility>

#include "catalog/InstalledProducts.h"
#include "catalog/LocalizedProduct.h"
#include "catalog/ProductSessionData.h"
#include "clients/Analytics.h"
#include "core/base/NotificationBodies.h"
#include "global/GlobalDataProxy.h"
#include "operations/DeploymentEvents.h"
#include "operations/PanelRefresh.h"
#include "sessions/ProductSessionStateManager.h"
#include "sessions/SessionRegistries.h"
#include "sessions/SingleProductSession.h"
#include "yelmutils/FileUtils.h"
#include "yelmutils/Log.h"

// What follows when the installer is done: older versions are removed, updates are looked for and
// installed, and the session closes.
namespace velto::ProductsPanel {

namespace {

constexpr char kComponent[] = "ProductSessionStateManager";

std::string installFolder(const SingleProductSession& session) {
  const LocalizedProduct& languageSet = *session.row()->localizedProduct;
  if (languageSet.packageType != DeploymentType::ZORB) {
    return QZMGlobalCommonUtils::getNonZorbProductInstalledDirectory(
        languageSet.packageCode, languageSet.bundleId, languageSet.bundleVersion,
        languageSet.fileType);
  }
  const std::string& payload = session.launchablePayload.payloadId;
  return payload.empty() ? "" : QZMGlobalCommonUtils::getProductInstalledDirectory(payload);
}

// Gives the row the path of the installed application. Returns false when the path isn't known.
bool resolveTokenForAppLaunch(SingleProductSession* session) {
  constexpr std::string_view kInstallFolder = "[INSTALLDIR]";
  ProductSessionData* row = session->row();
  row->launchPath.clear();
  const std::string& path = session->launchPath;
  const std::string folder = installFolder(*session);
  PANEL_LOG(Detail, kComponent,
            "resolveTokenForAppLaunch : prodInstallDir : %s , appLaunchPath :%s ", folder.c_str(),
            path.c_str());
  if (folder.empty() || path.empty()) return false;
  std::string resolved;
  if (path.starts_with(kInstallFolder)) {
    resolved = folder + path.substr(kInstallFolder.size());
  } else {
    YELMUtils::FileUtils::ResolveToken(path, resolved);
  }
  if (resolved.empty()) return false;
  session->resolvedLaunchPath = resolved;
  row->launchPath = resolved;
  return true;
}

// Finds out again what is installed. While all sessions have to end, does so only for a row whose
// installer has begun its work.
void resolveAfterSession(const SingleProductSession& session) {
  ProductSessionData* row = session.row();
  if (row->isInstalledInSession) {
    if (session.afterInstallUpdatesDone) QZMGlobalCommonUtils::resolveAndRefreshProducts();
  } else if (findProxy<ProductsSessionProxy>()->isQuittingAll) {
    if (session.versionBefore) QZMGlobalCommonUtils::resolveAndRefreshProduct(row);
  } else {
    row->resetViewVo(false);
    QZMGlobalCommonUtils::resolveAndRefreshProducts();
  }
}

void announceInstall(const SingleProductSession& session) {
  const InstallCompleteNotificationBody body{.productSessionData = session.row(),
                                             .willLaunch = willLaunch(session.request.actionLists)};
  notify(notifications::InstallationCompleteNotificationCommand::INSTALLATION_COMPLETE_COMMAND,
         &body);
}

}  // namespace

void ProductSessionStateManager::executeInstallCompleteWork(SingleProductSession* session,
                                                            const char* result) {
  session->setDLMState(PRODUCT_INSTALL_COMPLETE_STATE);
  runDriver(session, result);

  ProductSessionData* row = session->row();
  row->updateInstallingVo(session->isUpdateExperienceMode() ? 70 : 85, {.isCancelEnabled = false});
  row->setProdModeInstalled();
  row->isInstalledByDownloadManager = true;
  row->isInstalledInSession = true;
  session->isInstallComplete = true;
  // A failure is ignored: the install is complete even if the new version doesn't learn whether to
  // take over older preferences.
  static_cast<void>(session->createPreferenceMarkerFile());
  if (session->errorState == ProductSessionErrorState::NONE) {
    sendAnalyticsEvent("VORQ_INSTALL_END", session);
    session->setDLMState(UNINSTALL_OLD_VERSIONS_STATE);
    runDriver(session);
  } else {
    closeCurrentSession(session);
  }
}

void ProductSessionStateManager::handleOlderVersionUninstalled(SingleProductSession* session) {
  const int next = session->olderVersionIndex + 1;
  if (next > 0 && next < static_cast<int>(session->olderVersions.size())) {
    session->uninstallNextOlderVersion();
    return;
  }
  session->showHiddenPreviousVersionProducts();
  notify(notifications::ProductSessionStateManager::INSTALL_REPAIR_COMPLETE_NOTIFICATION_COMMAND,
         session);
}

void ProductSessionStateManager::handleRepairComplete(SingleProductSession* session) {
  session->row()->updateInstallingVo(85, {.isCancelEnabled = false});
  if (session->errorState == ProductSessionErrorState::NONE) {
    sendAnalyticsEvent("VORQ_APPS_INSTALL_COMPLETE", session);
  }
  session->setDLMState(PRODUCT_CHECK_UPDATES_AFTER_INSTALL_STATE);
  runDriver(session);
}

void ProductSessionStateManager::handleUpdatesChecked(SingleProductSession* session) {
  session->row()->updateInstallingVo(90, {.isCancelEnabled = false});
  session->setDLMState(PRODUCT_APPLY_UPDATES_AFTER_INSTALL_STATE);
  runDriver(session);
}

void ProductSessionStateManager::handleUpdatesApplied(SingleProductSession* session,
                                                      const UpdateAfterInstallCompleteVo* updates) {
  ProductSessionData* row = session->row();
  row->isInstalledByDownloadManager = false;
  session->afterInstallUpdatesDone = updates->isDone;
  session->afterInstallUpdatesIncomplete = updates->isIncomplete;
  if (session->errorState != ProductSessionErrorState::NONE) return;

  // The desktop is told where the application is, even if its updates have failed.
  const bool isPathKnown = resolveTokenForAppLaunch(session);
  if (session->afterInstallUpdatesDone && !session->afterInstallUpdatesIncomplete) {
    row->updateInstallationCompleteVo(isPathKnown, !session->isPreviousVersionInstall);
  }
  if (session->isPreviousVersionInstall) {
    row->isUpdateCompleted = false;
  } else {
    announceInstall(*session);
  }
  // The row no longer offers its version as an update or beside an older one. So the user can open
  // it before the session has closed.
  row->resetAppUpdateState();
  row->resetNewVersionState();
  closeCurrentSession(session);
}

// `ProductSessionWorkflowManager` stops the current work, and closes the native session. Then
// doWorkForSessionCloseNotification() is called.
void ProductSessionStateManager::closeCurrentSession(SingleProductSession* session) {
  session->userAction = SessionUserAction::CANCEL;
  runDriver(session);
}

void ProductSessionStateManager::doWorkForSessionCloseNotification(SingleProductSession* session) {
  if (session->machine == SessionMachine::REMOVAL &&
      session->uninstallStep == UninstallStep::FINISHED) {
    notify(notifications::ProductSessionUninstallManager::UNINSTALL_DLM_SESSION_CLOSED_COMMAND,
           session);
    return;
  }
  if (session->machine == SessionMachine::ZV) {
    notify(notifications::ZVProductSessionStateManager::ZV_NATIVE_SESSION_CLOSED_COMMAND, session);
    return;
  }
  ProductSessionData* row = session->row();
  // A removal that is cancelled gives back its row at once, and somebody else may work on the row
  // by now.
  if (!session->rowClaim.isHeld() && row->isWorkflowActive()) {
    retireSession(session);
    notify(notifications::SessionRelatedEventCommand::SESSION_CLOSE_NOTIFICATION_CMD);
    return;
  }
  // If the version was installed although the user had cancelled, the row doesn't know that yet.
  // The user doesn't want it to be opened then.
  const bool isWanted = row->isVersionThere();
  session->showHiddenPreviousVersionProducts();
  session->rowClaim.giveBack();
  const bool wasStopped =
      std::exchange(row->isInstalledByDownloadManager, false) || !row->isInstalledInSession;
  resolveAfterSession(*session);
  if (row->isInstalledInSession) {
    row->resetAppUpdateState();
    row->resetNewVersionState();
  }
  const std::string event = QZMGlobalCommonUtils::reportDeployment(*session);
  // The version was installed although the session was stopped, and nobody has looked for its
  // updates.
  if (event == "Install" && wasStopped) {
    findProxy<GlobalDataProxy>()->refreshes.add({RefreshScope::UPDATES});
  }
  if (isWanted && row->isInstalled) {
    performActions(notifications::ProductUtilitiesCommand::PERFORM_POST_INSTALL_ACTIONS_COMMAND,
                   row, session->request.actionLists);
  }
  if (row->isInstalledInSession && session->isPreviousVersionInstall) announceInstall(*session);
  PANEL_LOG(Detail, kComponent, "close notification has come for product ");
  if (!row->isInstalledInSession) {
    PANEL_LOG(Detail, kComponent, "session is removed for product - %s",
              row->baseProduct->displayName.c_str());
  }
  retireSession(session);
  notify(notifications::SessionRelatedEventCommand::SESSION_CLOSE_NOTIFICATION_CMD);
}

}  // namespace velto::ProductsPanel
