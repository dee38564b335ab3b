#pragma once

#include <atomic>
#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "catalog/ConflictingProcessVO.h"
#include "catalog/RowClaim.h"
#include "clients/ZVSetupExecInterface.h"
#include "core/base/QueueNotificationVo.h"
#include "core/base/SessionNumber.h"
#include "core/base/StringToEnumContainer.h"
#include "operations/BlockingInstallVO.h"
#include "operations/ProductUninstallData.h"
#include "sessions/DownloadableFile.h"
#include "sessions/InstallRequest.h"
#include "sessions/SessionTypes.h"
#include "stores/LaunchablePayloadInfo.h"

namespace velto::ProductsPanel {

class DownloadAssetContainer;
class ManifestFile;
class PopupVo;
class ProductSessionData;

// The install, update or removal of one product. One machine drives it; the members of the others
// keep their values. `ProductsSessionProxy` owns it, and it ends with `retireSession`.
class SingleProductSession {
 public:
  // How far "Setup" is with one package, in percent; -1 until it says so.
  struct PackageInfo {
    float downloadPercent = -1;
    float extractionPercent = -1;
    float installPercent = -1;
  };

  // `openProductSession` makes it ready to run.
  SingleProductSession(ProductSessionData* row, ZVProductWorkflow workflow,
                       const InstallRequest& request = {});
  // Touches neither the row, which may be gone, nor the facade.
  virtual ~SingleProductSession();
  SingleProductSession(const SingleProductSession&) = delete;
  SingleProductSession& operator=(const SingleProductSession&) = delete;

  // --- Record and state ---

  const SessionNumber number = newSessionNumber();
  // Null when it has ended.
  static SingleProductSession* find(SessionNumber number);
  // The row is the session's until it ends. A removal gives it back already when it is cancelled,
  // and waits for the end of its native session without it.
  RowClaim rowClaim;
  // Up to the end: by then the row may offer another build.
  const SessionMachine machine;
  // Has the machine go on from the session's state, or wind it down. The session may end inside.
  void run();
  void cancel();
  // False once the session is on its way out: whatever it has asked for comes too late.
  bool isGoingOn() const { return userAction != SessionUserAction::CANCEL && rowClaim.isHeld(); }
  // Nothing more will come of it: the row shows already what it has left behind.
  bool isOver() const {
    return isInstallComplete || dlmState == CLOSING_QZM_SESSION_STATE ||
           zvState == ZV_CLOSING_PRODUCT_SESSION_STATE;
  }
  // It stopped with an error, and isn't waiting for the answer to a dialog about that.
  bool hasFailed() const { return errorState != ProductSessionErrorState::NONE && !isUserAsked; }
  ProductSessionData* row() const { return dlmSessionData.getProductSessionDataForSession(); }
  // The native session's key, by which the interface layer names this session.
  std::string sessionId() const { return dlmSessionData.getSessionId(); }
  DLMSessionData* getCurrSessionData() { return &dlmSessionData; }
  ProgressDataVo* getCurrProgData() { return &progressData; }
  // Another one after a reset, which an error notification may bring.
  ManifestFile* getManifest() const { return manifestFile.get(); }

  // UNKNOWN without a row or a language set.
  DeploymentType getInstallerType() const;
  // The product is removed by the installer it came with, not by the panel's own.
  bool isOtherPackage() const;
  // The row is an update that looks like an install.
  bool isUpdateExperienceMode() const;

  // WORKFLOW_DEFAULT, STATE_DEFAULT and no error state leave their member as it is.
  void setDLMState(ProductSessionWorkflow workflow, ProductSessionState state,
                   std::optional<ProductSessionErrorState> error);
  // In the same workflow.
  void setDLMState(ProductSessionState state, std::optional<ProductSessionErrorState> error = {}) {
    setDLMState(WORKFLOW_DEFAULT, state, error);
  }
  void setZVProductState(ZVProductSessionState state);

  // Back to the start, for another run.
  void resetSessionData();
  // Also resets the native session, if there is one.
  void resetDLMSession();

  // Its companion has got on without the user's answer.
  void endError();

  // Forbids the user to quit. The session allows it again when it shows an error and when it ends.
  void forbidQuit();
  // Whatever others forbid stays forbidden.
  void allowQuit();

  // --- Bookkeeping (SingleProductSessionBookkeeping.cpp) ---

  // Remembers time and bytes, from which the speed is told.
  void startDownloadIntercept();
  // Brings the progress record up to date and answers it. The download is the first half of 100.
  ProgressDataVo* getNormalizedProgressData(std::int64_t bytesDone);

  // Takes an `asset` element of the manifest; false for one that can't be downloaded.
  bool addDownloadAsset(const std::string& assetXml);
  // False at the end.
  bool moveToNextAssetContainer();
  // Null before the first asset.
  DownloadAssetContainer* getCurrentAsset() const;
  // Counts from 0, unlike `currentAssetIndex`; null outside the list.
  DownloadAssetContainer* getAssetContainerForInex(int index) const;
  void initializeManifestData();
  // Has the interface layer remove what was extracted of the assets so far.
  void cleanExtractedFolders() const;

  // Fills `olderVersions` with what is there of those that are to go.
  void calculateOlderVersionsToUninstall();
  // Does nothing after the last. The next run of this session's own machine, up to its end, may
  // happen inside: touch nothing afterwards.
  void uninstallNextOlderVersion();
  // Takes the versions that this install removes out of the list, and puts them back. A removal
  // that still runs then goes on as one that the user has asked for.
  void hidePreviousVersionProducts();
  void showHiddenPreviousVersionProducts();
  // Tells the new version whether to take over the older one's preferences.
  [[nodiscard]] bool createPreferenceMarkerFile() const;
  // Marks the higher patches of the same base version, which this install undoes.
  void setRollbackStateForPatchVersions();
  void resetRollbackStateForPatchVersions();
  void updateCancellingStatus();
  // The older versions go after the install, which fills the rest of the bar.
  void showOlderVersionsRemoval(int percent);
  // Part of an "update all", the row shows it all the time.
  void showWaitingInList();

  // Each does nothing when it was done before.
  void enqueueInDownloadQueue();
  void dequeueFromDownloadQueue();
  void enqueueInHeaderBar();
  // It is this session's turn among the installs.
  bool hasTurn() const;

  // --- Jobs (SingleProductSessionJobs.cpp) ---

  // These extend the request in the text, or begin one. The last two leave it alone when there is
  // nothing to do, and the very last takes the next document of `uninstallData`.
  void getSessionCloseNativeArgument(std::string& jobXml) const;
  void getStartInstallationQZMNativeArgumentXml(std::string& jobXml);
  void getStartUninstallationQZMNativeArgumentXml(std::string& jobXml);
  // Writes the file that tells the installer which processes are in the way: a new one with each
  // call. Its path, empty when none is known. May add the product to `affectedApps`.
  std::string getConflicingProcessInstallParamValue();

  // --- The download-manager machine ---

  std::vector<std::unique_ptr<DownloadAssetContainer>> assetContainers;
  std::int64_t downloadStartTime = 0;  // in seconds since 1970
  std::int64_t downloadStartBytes = 0;
  // Counts from 1; 0 before the first asset.
  int currentAssetIndex = 0;
  ProductSessionWorkflow dlmWorkflow = WORKFLOW_DEFAULT;
  ProductSessionState dlmState = STATE_DEFAULT;
  int autoNetworkRetryCount = 0;
  // The address of the file that is downloaded.
  std::string currentServerFilePath;
  // Where the installer writes its sub-codes.
  std::string analyticsFilePath;

  // --- The machine that drives "Setup" ---

  ZVProductSessionState zvState = ZV_DEFAULT_STATE;
  ZVProductWorkflow zvWorkflow;
  std::string appManifestPath;
  std::string packageServiceUrl;
  ZVSetupExecInterface setupExecInterface;
  // The session's id at "Setup"; empty when none is open there.
  std::string pimSessionId;
  // "Setup" ended before its work began. It is started again by itself only once.
  bool isSetupRestarted = false;
  // How "Setup" last told that its work stopped.
  ZVProgressType lastProgressType = ZVProgressType::NONE;
  // The close starts a new session, with the older build if the second is set too.
  bool retryAfterFatalError = false;
  bool fallbackOnRetry = false;
  // A fatal error is shown, and the run is wound down because of it.
  bool hasFatalError = false;
  // By package id.
  std::map<std::string, PackageInfo> packageProgress;

  // --- Both machines ---

  SessionUserAction userAction = SessionUserAction::RUN;
  // The host's thread reads it, through the registry.
  std::atomic<ProductSessionErrorState> errorState = ProductSessionErrorState::NONE;
  // A dialog tells of the error of "Setup", not the row.
  bool isUserAsked = false;
  // The row or a dialog tells of an error while the session keeps its place.
  bool isErrorShown = false;
  // The last percentages: of the download, of the install as reported, and as the row shows it.
  int lastDownloadPercent = 0;
  int installAnalyticsPercent = 0;
  int installPercent = 0;
  // The row's install location is read again.
  bool reloadInstallLocation = false;
  // The installer's sub-codes, or what "Setup" said.
  std::string errorSubCode;
  std::string lastErrorMessageXml;
  // The session's place among the installs, and its row's in the header bar.
  QueueNotificationVo downloadJob{QueueNotificationVo::PRODUCT_SESSIONS};
  QueueNotificationVo headerBarJob{QueueNotificationVo::HEADER_BAR};

  LaunchablePayloadInfo launchablePayload;
  // From the media or the proxy file, tokens such as "[INSTALLDIR]" still in it; and without them.
  std::string launchPath;
  std::string resolvedLaunchPath;

  // --- Conflicting processes ---

  ConflictingProcessVO conflictingProcessData;
  std::vector<ConflictingProcessVO::_singleAppData> affectedApps;
  // The names in the last error, for analytics; and in the last dialog, joined by commas.
  std::string lastConflictingProcesses = "NA";
  std::string conflictingProcessList;

  // --- What the user chose ---

  InstallRequest request;
  // By the user's answer; without one, as the catalogue wants it.
  bool importPreferences() const;
  // What the dialog proposes counts from now on, unless the user says otherwise.
  void proposeOptions();
  // What has come since he was asked isn't what he was asked about.
  void takeAnswers(const DialogAnswers& answers);
  // The link in the dialog was followed.
  bool appUpdateLearnMoreClicked = false;
  bool privacyNoticeLearnMoreClicked = false;
  bool keepUserPreferences = false;
  // While it is shown. The popup queue owns it.
  PopupVo* currentVersionDialog = nullptr;
  // The body of the dialog that blocks this update.
  BlockingInstallVO blockingInstall;

  // --- Other versions ---

  // The dialog before an update to the current version may be shown.
  bool isConfirmationWanted;
  // An installed older version has settings that this one can take over.
  const bool canImportPreferences;
  // Installed from the list of previous versions.
  bool isPreviousVersionInstall = false;
  // Of an install: it takes the place of an older version. Of a removal: an install has ordered it.
  bool isOlderVersionUninstall = false;
  std::vector<ProductSessionData*> olderVersions;
  // The one that is being removed, -1 before the first.
  int olderVersionIndex = -1;
  // Its removal, while that has to wait for the end of a failed update.
  std::optional<OlderVersionUninstallRequest> postponedRemoval;
  // Whom `tellParentSession` tells that this older version is gone.
  bool notifyParentSession = false;
  std::string parentSessionId;

  // --- Removal, and the end of an install ---

  // Which version of the product was there before the installer began its work; empty for none.
  std::optional<std::string> versionBefore;
  // Those that the medium removes, with their languages. No session of their own tells of it.
  std::map<ProductKey, std::string> versionsInTheWay;
  // The language that it works in. The row follows the user's choice meanwhile.
  std::string deploymentLanguage;
  // The installer has said that the product is there.
  bool isInstallComplete = false;
  ProductUninstallData uninstallData;
  UninstallStep uninstallStep = UninstallStep::BEGIN;
  int lastUninstallPercent = 0;
  bool afterInstallUpdatesDone = true;
  bool afterInstallUpdatesIncomplete = false;

 private:
  bool isOrderedBy(const SingleProductSession& parent) const;
  void standAlone();

  void propose(DialogOption option);
  void overrideAdvcOptionsIfNeeded();

  DLMSessionData dlmSessionData;
  ProgressDataVo progressData;
  std::unique_ptr<ManifestFile> manifestFile;
  // Unlike `olderVersions`, it keeps one that goes by itself before the install.
  std::vector<ProductSessionData*> hiddenVersions;
};

}  // namespace velto::ProductsPanel
