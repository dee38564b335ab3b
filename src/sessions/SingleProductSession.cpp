#include "sessions/SingleProductSession.h"

#include <utility>

#include "catalog/ProductSessionData.h"
#include "clients/ContainerClientWrapper.h"
#include "clients/JobDocument.h"
#include "clients/ProductsAppIL.h"
#include "core/base/ManagerServices.h"
#include "core/base/NotificationNames.h"
#include "sessions/DownloadAssets.h"
#include "yelmutils/Log.h"

namespace velto::ProductsPanel {

namespace {

constexpr char kComponent[] = "SingleProductSession";

// What the user may choose for an update: its name in the catalogue, its key in a request, and
// where the session keeps it.
constexpr struct {
  const char* name;
  DialogOption key;
  bool SingleProductSession::*value;
  bool SingleProductSession::*isShown;
  bool SingleProductSession::*isEditable;
} kUpdateOptions[] = {
    {"importPreferences", DialogOption::IMPORT_PREFERENCES,
     &SingleProductSession::importPreferences, &SingleProductSession::importPreferencesShown,
     &SingleProductSession::importPreferencesEditable},
    {"removeOld", DialogOption::REMOVE_OLD, &SingleProductSession::removeOldVersions,
     &SingleProductSession::removeOldVersionsShown,
     &SingleProductSession::removeOldVersionsEditable},
};

void readUpdateOptions(SingleProductSession& session) {
  for (const auto& choice : session.row()->baseProduct->currentVersionDialogData.options) {
    for (const auto& option : kUpdateOptions) {
      if (choice.name != option.name) continue;
      session.*option.value = choice.defaultValue;
      session.*option.isShown = choice.show;
      session.*option.isEditable = choice.isEditable;
    }
  }
}

// Some products never remove older versions that were bought for good.
void overrideAdvcOptionsIfNeeded(SingleProductSession& session) {
  PANEL_LOG(Trace, kComponent, "Method Entry: overrideAdvcOptionsIfNeeded");
  if (session.row()->ifAnyOldPerpetualBuildInstalled()) {
    PANEL_LOG(Trace, kComponent,
              "overrideAdvcOptionsIfNeeded:Older perpetual build detected. Over Riding options to "
              "uncheck RPV since Perpetual old detected & not showing 2015 dialog");
    session.removeOldVersions = false;
    session.removeOldVersionsEditable = false;
    session.isConfirmationWanted = false;
  }
  PANEL_LOG(Trace, kComponent, "Method Exit: overrideAdvcOptionsIfNeeded");
}

void applyPresetOptions(SingleProductSession& session) {
  const auto& presets = session.request.presetOptions;
  for (const auto& option : kUpdateOptions) {
    const auto preset = presets.find(option.key);
    if (preset == presets.end() || preset->second.empty()) continue;
    if (!(session.*option.isShown && session.*option.isEditable)) continue;
    session.*option.value = preset->second != "0";
  }
}

}  // namespace

SingleProductSession::SingleProductSession(ProductSessionData* row, ZVProductWorkflow workflow,
                                           const InstallRequest& request)
    : rowClaim(row->workers,
               workflow == ZV_UNINSTALL_WORKFLOW ? RowWork::REMOVAL : RowWork::INSTALL),
      zvWorkflow(workflow),
      request(request),
      isConfirmationWanted(row->baseProduct->currentVersionDialogData.showDialog) {
  dlmSessionData.setProductSessionDataForSession(row);
  setDLMState(MANIFEST_HANDLING_WORKFLOW, INIT_DOWNLOAD_STATE, ProductSessionErrorState::NONE);
  manifestFile = std::make_unique<ManifestFile>(&dlmSessionData);
  downloadJob.notification = {
      notifications::ProductSessionStateManager::EXEUCTE_PRODUCT_DOWNLOAD_WORKFLOW_COMMAND, this};
  headerBarJob.notification = {notifications::HeaderBarManager::SELECTED_FOR_HEADER_BAR, row};

  if (isUpdateExperienceMode()) {
    readUpdateOptions(*this);
  } else {
    importPreferences = false;
  }
  if (row->baseProduct->doNotAutoRemoveOlderPerpetualVersion() == "true" &&
      !request.isPartOfUpdateAll) {
    overrideAdvcOptionsIfNeeded(*this);
  }
  if (request.isPartOfUpdateAll || request.isReferencedInstall) applyPresetOptions(*this);
}

SingleProductSession::~SingleProductSession() = default;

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

void SingleProductSession::resetSessionData() {
  setDLMState(MANIFEST_HANDLING_WORKFLOW, SHOW_PII_STATE, ProductSessionErrorState::NONE);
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
  hasForbiddenQuit = true;
  managerServices().getContainerBL()->disableQuit(true);
}

void SingleProductSession::allowQuit() {
  if (std::exchange(hasForbiddenQuit, false)) managerServices().getContainerBL()->enableQuit();
}

}  // namespace velto::ProductsPanel
