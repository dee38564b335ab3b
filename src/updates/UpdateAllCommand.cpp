#include "updates/UpdateAllCommand.h"

#include <algorithm>
#include <set>
#include <string>
#include <utility>

#include "catalog/ProductSessionData.h"
#include "catalog/ProductsContainer.h"
#include "clients/Analytics.h"
#include "clients/ContainerClientWrapper.h"
#include "clients/ElevationManagerClient.h"
#include "core/base/ManagerServices.h"
#include "global/FeatureSwitches.h"
#include "global/GlobalSessionProxy.h"
#include "sessions/ConflictRequest.h"
#include "sessions/SessionRegistries.h"
#include "sessions/SingleProductSession.h"
#include "ui/PopupManager.h"
#include "ui/WebLinks.h"
#include "updates/UpdateAllSessionData.h"
#include "updates/UpdateStateMachineVo.h"
#include "yelmutils/Log.h"

namespace velto::ProductsPanel {

namespace {

constexpr char kComponent[] = "UpdateAllCommand";

void refreshList() {
  notify(notifications::RefreshProductsArrayListCommand::REFRESH_PRODUCTS_ARRAY_LIST_COMMAND);
}

// Asks for administrator rights. False when they aren't granted, and when all sessions are ending:
// then signing out or quitting would have to wait for the answers to this and later questions.
bool acquireRights() {
  if (areAllEnding()) return false;
  const std::string reply = managerServices().getElevationClient()->launchLumoraHelper();
  const bool isGranted = readElevationReply(reply) == Elevation::GRANTED;
  if (!isGranted) PANEL_LOG(Warning, kComponent, "Failed to launch Lumora helper for update all!");
  return isGranted;
}

auto& openRuns() {
  return findProxy<AllSessionsDataProxy>()->updateAllRuns;
}

// Whether an "update all" of this kind has begun, and waits for the user's answer to a dialog.
bool isRunning(bool isCurrentVersion) {
  return std::ranges::any_of(openRuns(), [isCurrentVersion](const auto& open) {
    return open->isCurrentVersion == isCurrentVersion;
  });
}

void setActive(const UpdateAllSessionData& run, bool isActive) {
  auto& sessions = *findProxy<AllSessionsDataProxy>();
  if (run.isCurrentVersion) {
    sessions.setCurrentVersionUpdateAllSessionActive(isActive);
  } else {
    sessions.setPreviousVersionUpdateAllSessionActive(isActive);
  }
}

// --- The products of an "update all" ---

std::vector<ProductSessionData*> offeredRows(const UpdateAllSessionData& run) {
  std::vector<ProductSessionData*> rows;
  if (run.isCurrentVersion) {
    productsContainer().getCurrentVersionUpdateSessions(rows);
  } else {
    productsContainer().getPreviousVersionPatchUpdateSessions(rows);
    productsContainer().getPreviousVersionNewAndAppUpdateSessions(rows);
  }
  return rows;
}

// Leaves out products that are no longer offered. While the "update all" waited for an answer, they
// may have been updated or removed.
void leaveOutSettled(UpdateAllSessionData& run) {
  const std::vector<ProductSessionData*> offered = offeredRows(run);
  for (auto* rows : {&run.products, &run.patchProducts}) {
    std::erase_if(*rows, [&](const ProductSessionData* row) {
      return std::ranges::find(offered, row) == offered.end();
    });
  }
}

// Returns the questions that the sessions don't ask. For current versions, one dialog asks them
// about all products; without that dialog nobody does.
std::set<InstallQuestion> answeredQuestions(const UpdateAllSessionData& run) {
  if (!run.isCurrentVersion) return {};
  return {InstallQuestion::REPLACES_VERSION, InstallQuestion::UPDATE_OPTIONS};
}

InstallRequest requestOf(const UpdateAllSessionData& run) {
  return {.answeredQuestions = answeredQuestions(run),
          .presetOptions = run.dialogOptions,
          .conflictingProcesses = run.conflictingProcessVo,
          .areProcessesChecked = true,
          .isShownWaiting = true};
}

// Returns the older versions that the row's install may remove. For a previous version the user is
// asked about that only when its own session begins: here he counts as having agreed.
std::vector<ProductSessionData*> versionsToRemove(const UpdateAllSessionData& run,
                                                  const ProductSessionData* row) {
  // A session that works on the row has listed them already.
  const auto* session =
      findProxy<ProductsSessionProxy>()->getAppropriateSessionProxyForViewVo(row->viewContext);
  if (session != nullptr) {
    std::vector<ProductSessionData*> versions;
    for (const ProductKey& key : *session->request.olderVersions) {
      ProductSessionData* older = productsContainer().findRow(key);
      if (older != nullptr) versions.push_back(older);
    }
    return versions;
  }
  InstallRequest request = requestOf(run);
  if (row->isRemovalUndecided(request)) request.presetOptions[DialogOption::REMOVE_OLD] = true;
  return row->versionsToRemove(request);
}

// If the user keeps older versions, leaves out the products that can't be installed without
// removing one. He can still install such a product by itself, and is asked then.
void keepOlderVersions(UpdateAllSessionData& run) {
  const InstallRequest request = requestOf(run);
  const auto answer = request.presetOptions.find(DialogOption::REMOVE_OLD);
  if (!run.isConfirmed || answer == request.presetOptions.end() || answer->second) return;
  std::erase_if(run.products, [&](const ProductSessionData* row) {
    return !row->versionsToRemove(request).empty();
  });
}

// Whether the row's version will be installed, by this "update all" or by a session that works on
// it already. One that has failed waits for the user.
bool isToCome(const ProductSessionData* row) {
  return !row->isErrorShown() && !productsContainer().updateAvailableForZVProduct(row);
}

// Leaves out the older versions that are to be removed for a newer one, since they need no update
// before that.
void leaveOutRemoved(UpdateAllSessionData& run) {
  std::vector<ProductSessionData*> removed;
  for (const ProductSessionData* row : run.products) {
    if (!isToCome(row)) continue;
    std::ranges::copy(versionsToRemove(run, row), std::back_inserter(removed));
  }
  productsContainer().leaveOut(removed, run.products);
  productsContainer().leaveOut(removed, run.patchProducts);
}

// --- Processes in the way ---

// Adds the applications that have to be closed for the row's install or update, and for the
// removals that belong to it.
void collectApps(UpdateAllSessionData* run, const ProductSessionData* row) {
  auto& apps = run->conflictingProcessVo.appsToCheck;
  row->populateConflictingDataForProductSession(
      row->isProdInUpdateMode() ? ZV_UPDATE_WORKFLOW : ZV_INSTALL_WORKFLOW, apps);
  for (const ProductSessionData* older : versionsToRemove(*run, row)) {
    older->populateConflictingDataForProductSession(ZV_UNINSTALL_WORKFLOW, apps);
    if (run->isCurrentVersion) {
      older->populateConflictingDataForProductSession(ZV_UNINSTALL_WORKFLOW, run->olderVersionApps);
    }
  }
}

void checkForConflictingProcesses(UpdateAllSessionData* run) {
  using namespace notifications::UpdateAllCommand;
  refreshList();
  fillConflictRequestForAll(
      run->conflictingProcessVo,
      {HANDLE_CONFLICTING_PROCESSES_VERIFIED_COMMAND, HANDLE_CONFLICTING_PROCESSES_CANCELED_COMMAND,
       UPDATE_ALL_CONFLICTING_PROCESS_LINK_NOTIFICATION_COMMAND, run, run->number});
  notify(notifications::ConflictingProcessRelatedCommand::CHECK_FOR_CONFLICTING_PROCESS_COMMAND,
         &run->conflictingProcessVo);
}

// --- The sessions ---

// Keeps the rows busy until their sessions start. Leaves out rows on which somebody works already,
// and those for which there is a newer patch.
void takeRows(UpdateAllSessionData& run, std::vector<ProductSessionData*>& rows) {
  std::erase_if(rows, [](const ProductSessionData* row) {
    return row->isWorkflowActive() || productsContainer().updateAvailableForZVProduct(row);
  });
  for (ProductSessionData* row : rows) {
    run.claims.try_emplace(row, row->workers, RowWork::INSTALL);
    row->updateWaitingVo({.isCancelEnabled = false});
  }
}

void startSession(UpdateAllSessionData& run, ProductSessionData* row, const InstallRequest& request,
                  bool isUpdate) {
  run.claims.erase(row);  // the session claims the row itself
  if (isUpdate) {
    const UpdateStateMachineVo update{.productSessionData = row, .installRequest = request};
    notify(notifications::InitUpdateSessionCommand::INIT_UPDATE_SESSION, &update);
  } else {
    row->requestingClient = "VORQ";
    requestInstall(row, request);
  }
  if (!row->isWorkflowActive()) row->resetViewVo(false);  // the session was refused
}

}  // namespace

UpdateAllCommand::UpdateAllCommand() {
  using namespace notifications::UpdateAllCommand;
  on(HANDLE_UPDATE_ALL_CURRENT_VERSIONS_COMMAND,
     &UpdateAllCommand::handleUpdateCurrentVersionProducts);
  on(HANDLE_UPDATE_ALL_PREVIOUS_VERSIONS_COMMAND,
     &UpdateAllCommand::handleUpdatePreviousVersionProducts);
  on(HANDLE_UPDATE_ALL_CURRENT_VERSIONS_CONFIRMED_COMMAND,
     &UpdateAllCommand::handleUpdateAllCurrentVersionsConfirmed);
  on(HANDLE_CONFLICTING_PROCESSES_VERIFIED_COMMAND,
     &UpdateAllCommand::handleConflictingProcessVerified);
  on(HANDLE_UPDATE_ALL_CURRENT_VERSIONS_CANCELED_COMMAND,
     &UpdateAllCommand::handleUpdateAllCurrentVersionsCanceled);
  on(HANDLE_CONFLICTING_PROCESSES_CANCELED_COMMAND,
     &UpdateAllCommand::handleConflictingProcessCanceled);
  on(HANDLE_UPDATE_ALL_ADV_OPTIONS_COMMAND, &UpdateAllCommand::handleUpdateAllAdvOptionsClicked);
  on(UPDATE_ALL_CONFLICTING_PROCESS_LINK_NOTIFICATION_COMMAND,
     &UpdateAllCommand::handleConflictingProcessLinkClicked);
}

// --- Beginning and end ---

UpdateAllSessionData* UpdateAllCommand::beginRun(bool isCurrentVersion) {
  UpdateAllSessionData* run =
      openRuns().emplace_back(std::make_unique<UpdateAllSessionData>()).get();
  run->isCurrentVersion = isCurrentVersion;
  setActive(*run, true);
  return run;
}

bool UpdateAllCommand::isOpen(const UpdateAllSessionData* run) {
  return std::ranges::find(openRuns(), run, &std::unique_ptr<UpdateAllSessionData>::get) !=
         openRuns().end();
}

void UpdateAllCommand::endRun(UpdateAllSessionData* run) {
  setActive(*run, false);
  refreshList();
  forget(run);
  managerServices().getContainerBL()->enableSignOut();
  notify(notifications::SessionRelatedEventCommand::SESSION_CLOSE_NOTIFICATION_CMD);
}

void UpdateAllCommand::forget(const UpdateAllSessionData* run) {
  dropPopups(run->number);
  std::erase_if(openRuns(), [run](const auto& open) { return open.get() == run; });
}

// --- The steps ---

void UpdateAllCommand::handleUpdateCurrentVersionProducts(const BlockingInstallVO* blocked) {
  if (blocked != nullptr && !blocked->updateAllData->isConfirmed) {
    endRun(blocked->updateAllData);  // there is no dialog to go back to
    return;
  }
  if (blocked == nullptr && isRunning(true)) return;  // the user has clicked twice
  managerServices().getContainerBL()->disableSignOut();
  UpdateAllSessionData* run = beginRun(true);
  // The user has gone back from the dialog about a product that can't be updated. The next dialog
  // shows what he had chosen, and the old "update all" ends here.
  if (blocked != nullptr) {
    run->dialogOptions = blocked->updateAllData->dialogOptions;
    forget(blocked->updateAllData);
  }
  productsContainer().getCurrentVersionUpdateSessions(run->products);
  run->hasNonUpdateModeProduct = std::ranges::any_of(
      run->products, [](const ProductSessionData* row) { return !row->isProdInUpdateMode(); });
  std::erase_if(run->products,
                [](const ProductSessionData* row) { return row->isWorkflowActive(); });
  if (run->products.empty()) {
    PANEL_LOG(Info, kComponent, "No product available to update!");
    endRun(run);
    return;
  }
  if (!acquireRights()) {
    endRun(run);
    return;
  }
  if (run->hasNonUpdateModeProduct && QZMGlobalCommonUtils::isCurrVersionUpdateWorkflowEnabled() &&
      findProxy<GlobalSessionProxy>()->getCurrVersionUpdateDialogDataForUpdateAll().showDialog) {
    showUpdateAllConfirmationDialog(run);
    return;
  }
  takeCatalogueOptions(run);
  notify(notifications::UpdateAllCommand::HANDLE_UPDATE_ALL_CURRENT_VERSIONS_CONFIRMED_COMMAND,
         run);
}

void UpdateAllCommand::handleUpdateAllCurrentVersionsConfirmed(UpdateAllSessionData* run) {
  if (!isOpen(run)) return;
  readAnswer(run);
  leaveOutSettled(*run);
  keepOlderVersions(*run);
  if (checkIfBlockInstallation(run)) return;

  leaveOutRemoved(*run);
  for (const ProductSessionData* row : run->products) collectApps(run, row);
  if (run->hasNonUpdateModeProduct) sendUpdateAllDialogConfirmedAnalytics(*run);
  checkForConflictingProcesses(run);
}

void UpdateAllCommand::handleUpdatePreviousVersionProducts() {
  if (isRunning(false)) return;  // the user has clicked twice
  UpdateAllSessionData* run = beginRun(false);
  if (!acquireRights()) {
    endRun(run);
    return;
  }
  productsContainer().getPreviousVersionPatchUpdateSessions(run->patchProducts);
  productsContainer().getPreviousVersionNewAndAppUpdateSessions(run->products);
  leaveOutRemoved(*run);
  for (const ProductSessionData* row : run->patchProducts) collectApps(run, row);
  for (const ProductSessionData* row : run->products) collectApps(run, row);
  checkForConflictingProcesses(run);
}

void UpdateAllCommand::handleConflictingProcessVerified(UpdateAllSessionData* run) {
  if (!isOpen(run)) return;
  const InstallRequest request = requestOf(*run);
  leaveOutSettled(*run);
  takeRows(*run, run->products);
  takeRows(*run, run->patchProducts);
  refreshList();
  for (ProductSessionData* row : run->products) {
    startSession(*run, row, request, row->isProdInUpdateMode());
  }
  for (ProductSessionData* row : run->patchProducts) startSession(*run, row, request, true);
  refreshList();
  endRun(run);
}

void UpdateAllCommand::handleUpdateAllCurrentVersionsCanceled(UpdateAllSessionData* run) {
  if (!isOpen(run)) return;
  sendUpdateAllDialogCanceledAnalytics();
  endRun(run);
}

void UpdateAllCommand::handleConflictingProcessCanceled(UpdateAllSessionData* run) {
  if (!isOpen(run)) return;
  sendConflictCheckEvent(run->conflictingProcessVo, "Cancel");
  endRun(run);
}

void UpdateAllCommand::handleConflictingProcessLinkClicked() {
  ETSInfoVO event;
  event.eventName = "VORQ_APPS_PANEL_CONFLICTINGPROCESS_DIALOG";
  event.eventSubCode = "UpdateAll";
  event.conflictDialogAction = "LearnMore";
  sendAnalyticsEvent(event);
  openURL(managerServices().getLocalizedString("$$$/VORQ/AppsPanel/ConflictProcURL"));
}

}  // namespace velto::ProductsPanel
