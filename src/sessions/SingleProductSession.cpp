#include "sessions/SingleProductSession.h"

#include <algorithm>

#include "catalog/ProductSessionData.h"
#include "clients/ContainerClientWrapper.h"
#include "clients/JobDocument.h"
#include "clients/ProductsAppIL.h"
#include "core/base/ManagerServices.h"
#include "core/base/Notify.h"
#include "sessions/DownloadAssets.h"
#include "yelmutils/Log.h"

namespace velto::ProductsPanel {

namespace {

constexpr char kComponent[] = "SingleProductSession";

std::set<ProductKey> keysOf(const std::vector<ProductSessionData*>& rows) {
  std::set<ProductKey> keys;
  for (const ProductSessionData* row : rows) keys.insert(row->key());
  return keys;
}

SessionMachine machineFor(const ProductSessionData& row, ZVProductWorkflow workflow) {
  if (row.isZVProduct()) return SessionMachine::ZV;
  return workflow == ZV_UNINSTALL_WORKFLOW ? SessionMachine::REMOVAL
                                           : SessionMachine::DOWNLOAD_MANAGER;
}

// The notifications with which a state machine is told to go on, and to cancel.
struct Calls {
  Signal<SingleProductSession> run;
  Signal<SingleProductSession> cancel;
};

Calls callsOf(SessionMachine machine) {
  using namespace notifications;
  switch (machine) {
    case SessionMachine::ZV:
      return {ZVProductSessionStateManager::EXECUTE_ZV_PRODUCT_STATE_MACHINE_COMMAND,
              ZVProductSessionStateManager::CANCEL_ZV_PRODUCT_OPERATION_COMMAND};
    case SessionMachine::DOWNLOAD_MANAGER:
      return {ProductSessionStateManager::EXEUCTE_PRODUCT_DOWNLOAD_WORKFLOW_COMMAND,
              ProductSessionStateManager::PRODUCT_CANCEL_CLICKED_COMMAND};
    case SessionMachine::REMOVAL:
      return {ProductSessionUninstallManager::EXEUCTE_PRODUCT_UNINSTALL_WORKFLOW_COMMAND,
              ProductSessionUninstallManager::END_UNINSTALL_WORKFLOW_COMMAND};
  }
  return {};
}

}  // namespace

SingleProductSession::SingleProductSession(ProductSessionData* row, ZVProductWorkflow workflow,
                                           const InstallRequest& request)
    : rowClaim(row->workers,
               workflow == ZV_UNINSTALL_WORKFLOW ? RowWork::REMOVAL : RowWork::INSTALL),
      machine(machineFor(*row, workflow)),
      zvWorkflow(workflow),
      conflictingProcessData(request.conflictingProcesses),
      request(request),
      isConfirmationWanted(row->baseProduct->currentVersionDialogData.showDialog),
      canImportPreferences(row->hasPredecessor()),
      isOfferedAsNewer(row->isProdanAppUpdate() || row->isProductaNewVersion()) {
  dlmSessionData.setProductSessionDataForSession(row);
  setDLMState(MANIFEST_HANDLING_WORKFLOW, INIT_DOWNLOAD_STATE, ProductSessionErrorState::NONE);
  manifestFile = std::make_unique<ManifestFile>(&dlmSessionData);
  downloadJob.notification = {callsOf(machine).run, this};
  headerBarJob.notification = {notifications::HeaderBarManager::SELECTED_FOR_HEADER_BAR, row};

  if (isUpdateExperienceMode()) propose(DialogOption::IMPORT_PREFERENCES);
  if (row->baseProduct->doNotAutoRemoveOlderPerpetualVersion() == "true" &&
      !request.answeredQuestions.contains(InstallQuestion::UPDATE_OPTIONS)) {
    overrideAdvcOptionsIfNeeded();
  }
  if (!request.olderVersions) {
    const bool isUninstall = workflow == ZV_UNINSTALL_WORKFLOW;
    this->request.olderVersions =
        keysOf(isUninstall ? std::vector<ProductSessionData*>() : row->versionsToRemove(request));
  }
}

SingleProductSession::~SingleProductSession() = default;

void SingleProductSession::run() {
  notify(callsOf(machine).run, this);
}

void SingleProductSession::cancel() {
  notify(callsOf(machine).cancel, this);
}

DeploymentType SingleProductSession::getInstallerType() const {
  return row() == nullptr ? DeploymentType::UNKNOWN : row()->packageType();
}

bool SingleProductSession::isOtherPackage() const {
  return getInstallerType() != DeploymentType::ZORB ||
         row()->isZORBWrappedProductInstalledWithoutZORBWrapper();
}

bool SingleProductSession::isUpdateExperienceMode() const {
  return row()->isUpdateExperienceMode();
}

void SingleProductSession::setDLMState(ProductSessionWorkflow workflow, ProductSessionState state,
                                       std::optional<ProductSessionErrorState> error) {
  PANEL_LOG(Info, kComponent, "%s: state transition from %s to %s", nameOf(dlmWorkflow),
            nameOf(dlmState), nameOf(state));
  if (workflow != WORKFLOW_DEFAULT) dlmWorkflow = workflow;
  if (state != STATE_DEFAULT) dlmState = state;
  if (error) setErrorState(*error);
}

void SingleProductSession::setZVProductState(ZVProductSessionState state) {
  PANEL_LOG(Info, kComponent, "%s: state transition from %s to %s", nameOf(zvWorkflow),
            nameOf(zvState), nameOf(state));
  zvState = state;
}

ProductSessionErrorState SingleProductSession::setErrorState(ProductSessionErrorState state) {
  const ProductSessionErrorState previous = errorState.exchange(state);
  if (state != previous) {
    PANEL_LOG(Info, kComponent, "error state transition from %s to %s", nameOf(previous),
              nameOf(state));
  }
  return previous;
}

// Leaves out the dialog about the update if the product never removes older versions that were
// bought for good.
void SingleProductSession::overrideAdvcOptionsIfNeeded() {
  PANEL_LOG(Trace, kComponent, "Method Entry: overrideAdvcOptionsIfNeeded");
  if (row()->keepsPerpetualVersions()) {
    PANEL_LOG(Trace, kComponent,
              "overrideAdvcOptionsIfNeeded:Older perpetual build detected. Over Riding options to "
              "uncheck RPV since Perpetual old detected & not showing 2015 dialog");
    isConfirmationWanted = false;
  }
  PANEL_LOG(Trace, kComponent, "Method Exit: overrideAdvcOptionsIfNeeded");
}

// If the user has no choice, what the catalogue says replaces an earlier answer. For older versions
// nothing is noted then: `versionsToRemove` knows what the catalogue says.
void SingleProductSession::propose(DialogOption option) {
  const CurrentVersionDialogOption box = row()->dialogOption(option);
  if (!box.isUsersChoice()) request.presetOptions.erase(option);
  if (box.isUsersChoice() || option != DialogOption::REMOVE_OLD) {
    request.presetOptions.try_emplace(option, box.defaultValue);
  }
}

void SingleProductSession::proposeOptions() {
  for (const auto& known : kDialogOptions) propose(known.option);
  InstallRequest consent = request;
  consent.presetOptions[DialogOption::REMOVE_OLD] = true;
  request.olderVersions = keysOf(row()->versionsToRemove(consent));
}

void SingleProductSession::takeAnswers(const DialogAnswers& answers) {
  // The user may have chosen another language since he was asked, and the rows may follow it.
  calculateOlderVersionsToUninstall();
  for (const auto& [option, isChecked] : answers) {
    if (row()->dialogOption(option).isUsersChoice()) request.presetOptions[option] = isChecked;
  }
  // If the user couldn't change the check box for older versions, it doesn't count as his wish.
  InstallRequest answered = request;
  answered.presetOptions.try_emplace(DialogOption::REMOVE_OLD, false);
  std::vector<ProductSessionData*> wanted = row()->versionsToRemove(answered);
  std::erase_if(wanted, [this](const ProductSessionData* older) { return !isToRemove(older); });
  request.olderVersions = keysOf(wanted);
}

bool SingleProductSession::importPreferences() const {
  const auto answer = request.presetOptions.find(DialogOption::IMPORT_PREFERENCES);
  return answer != request.presetOptions.end() && answer->second;
}

void SingleProductSession::resetSessionData() {
  setDLMState(machine == SessionMachine::REMOVAL ? WORKFLOW_UNINSTALL : MANIFEST_HANDLING_WORKFLOW,
              SHOW_PII_STATE, ProductSessionErrorState::NONE);
  zvState = ZV_DEFAULT_STATE;
  userAction = SessionUserAction::RUN;
  manifestFile = std::make_unique<ManifestFile>(&dlmSessionData);
  currentAssetIndex = 0;
  progressData = {};
  assetContainers.clear();
  reloadInstallLocation = false;
  launchablePayload = {};
  launchPath.clear();
  resolvedLaunchPath.clear();
  lastErrorMessageXml.clear();
  lastConflictingProcesses = "NA";
  lastDownloadPercent = 0;
  installPercent = 0;
  autoNetworkRetryCount = 0;
  hasFatalError = false;
  uninstallData.resetUninstallData();
}

void SingleProductSession::resetDLMSession() {
  resetSessionData();
  if (sessionId().empty()) return;
  interfaceLayer().performSessionJobSync(JobDocument(sessionId(), "resetNativeSession").text());
}

void SingleProductSession::endError() {
  setErrorState(ProductSessionErrorState::NONE);
  lastProgressType = ZVProgressType::NONE;
  isErrorShown = false;
  autoNetworkRetryCount = 0;
  managerServices().getContainerBL()->disableSignOut();
  if (zvWorkflow == ZV_UNINSTALL_WORKFLOW) forbidQuit();
  enqueueInHeaderBar();
  row()->revertBackToPrevView();
}

void SingleProductSession::forbidQuit() {
  managerServices().getContainerBL()->mustDisableQuit(this);
}

void SingleProductSession::allowQuit() {
  managerServices().getContainerBL()->enableQuit(this);
}

}  // namespace velto::ProductsPanel
