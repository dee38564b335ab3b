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

// The check boxes of the dialog before an update, by their names in the catalogue.
constexpr struct DialogOptionName {
  DialogOption option;
  const char* name;
} kDialogOptions[] = {{DialogOption::IMPORT_PREFERENCES, "importPreferences"},
                      {DialogOption::REMOVE_OLD, "removeOld"}};

bool isUsersChoice(const CurrentVersionDialogOption& option) {
  return option.show && option.isEditable;
}

SessionMachine machineFor(const ProductSessionData& row, ZVProductWorkflow workflow) {
  if (row.isZVProduct()) return SessionMachine::ZV;
  return workflow == ZV_UNINSTALL_WORKFLOW ? SessionMachine::REMOVAL
                                           : SessionMachine::DOWNLOAD_MANAGER;
}

// What a machine is told, by names of its own.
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
      request(request),
      isConfirmationWanted(row->baseProduct->currentVersionDialogData.showDialog),
      canImportPreferences(row->isProductaNewVersion() || row->isProdanAppUpdate()) {
  dlmSessionData.setProductSessionDataForSession(row);
  setDLMState(MANIFEST_HANDLING_WORKFLOW, INIT_DOWNLOAD_STATE, ProductSessionErrorState::NONE);
  manifestFile = std::make_unique<ManifestFile>(&dlmSessionData);
  downloadJob.notification = {callsOf(machine).run, this};
  headerBarJob.notification = {notifications::HeaderBarManager::SELECTED_FOR_HEADER_BAR, row};

  if (isUpdateExperienceMode()) readCatalogueOptions();
  if (row->baseProduct->doNotAutoRemoveOlderPerpetualVersion() == "true" &&
      !request.isPartOfUpdateAll) {
    overrideAdvcOptionsIfNeeded();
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
  if (error) errorState = *error;
}

void SingleProductSession::setZVProductState(ZVProductSessionState state) {
  PANEL_LOG(Info, kComponent, "%s: state transition from %s to %s", nameOf(zvWorkflow),
            nameOf(zvState), nameOf(state));
  zvState = state;
}

// An older version stays until somebody says otherwise. What the dialog proposes is no word yet.
void SingleProductSession::readCatalogueOptions() {
  for (const auto& [key, name] : kDialogOptions) {
    const CurrentVersionDialogOption option = getDialogOption(key);
    if (!isUsersChoice(option)) request.presetOptions.erase(key);
    const bool isDecided = key != DialogOption::REMOVE_OLD || !isUsersChoice(option) ||
                           (!isConfirmationWanted && option.name == name);
    if (isDecided && option.defaultValue) catalogueOptions.insert(key);
  }
}

// Some products never remove older versions that were bought for good.
void SingleProductSession::overrideAdvcOptionsIfNeeded() {
  PANEL_LOG(Trace, kComponent, "Method Entry: overrideAdvcOptionsIfNeeded");
  if (row()->ifAnyOldPerpetualBuildInstalled()) {
    PANEL_LOG(Trace, kComponent,
              "overrideAdvcOptionsIfNeeded:Older perpetual build detected. Over Riding options to "
              "uncheck RPV since Perpetual old detected & not showing 2015 dialog");
    request.presetOptions.erase(DialogOption::REMOVE_OLD);
    catalogueOptions.erase(DialogOption::REMOVE_OLD);
    isConfirmationWanted = false;
  }
  PANEL_LOG(Trace, kComponent, "Method Exit: overrideAdvcOptionsIfNeeded");
}

CurrentVersionDialogOption SingleProductSession::getDialogOption(DialogOption option) const {
  CurrentVersionDialogOption found;
  const auto* known = std::ranges::find(kDialogOptions, option, &DialogOptionName::option);
  for (const auto& entry : row()->baseProduct->currentVersionDialogData.options) {
    if (entry.name == known->name) found = entry;
  }
  return found;
}

void SingleProductSession::proposeOptions() {
  for (const auto& [key, name] : kDialogOptions) {
    const CurrentVersionDialogOption option = getDialogOption(key);
    if (!isUsersChoice(option)) continue;
    request.presetOptions.try_emplace(key, option.defaultValue ? "1" : "0");
  }
  noteOlderVersions();
}

bool SingleProductSession::isChosen(DialogOption option) const {
  const auto answer = request.presetOptions.find(option);
  if (answer == request.presetOptions.end() || answer->second.empty()) {
    return catalogueOptions.contains(option);
  }
  return answer->second != "0";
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

void SingleProductSession::forbidQuit() {
  managerServices().getContainerBL()->mustDisableQuit(this);
}

void SingleProductSession::allowQuit() {
  managerServices().getContainerBL()->enableQuit(this);
}

}  // namespace velto::ProductsPanel
