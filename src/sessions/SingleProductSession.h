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

// The install, update or removal of one product. One state machine drives the session, as `machine`
// says; members that belong to another one have no meaning then. `ProductsSessionProxy` owns the
// session, and `retireSession` ends it.
class SingleProductSession {
 public:
  // How far "Setup" has got with one package, in percent. -1 where it hasn't reported anything yet.
  // Only for usage events.
  struct PackageInfo {
    float downloadPercent = -1;
    float extractionPercent = -1;
    float installPercent = -1;
  };

  // Makes a session, which claims the row at once. Doesn't check whether somebody else works on the
  // row: do that before. The session isn't open yet: pass it on to `openProductSession`.
  SingleProductSession(ProductSessionData* row, ZVProductWorkflow workflow,
                       const InstallRequest& request = {});
  // Gives back the row if the session still has it. The row itself and the facade may have been
  // deleted before.
  virtual ~SingleProductSession();
  SingleProductSession(const SingleProductSession&) = delete;
  SingleProductSession& operator=(const SingleProductSession&) = delete;

  // --- Record and state ---

  const SessionNumber number = newSessionNumber();
  // Returns the open session with this number. Null when it has ended.
  static SingleProductSession* find(SessionNumber number);
  // Keeps others from working on the row. The session gives the row back at its end. A removal by
  // the interface layer does so a little earlier, and then only waits for the end of its native
  // session.
  RowClaim rowClaim;
  // Whether `retireSession` has begun to end the session. While this is true, the session still
  // counts as open, although it has given back its row.
  std::atomic<bool> isBeingRetired = false;
  // The state machine that drives the session. It stays the same up to the session's end, even if
  // the row changes to another build.
  const SessionMachine machine;
  // Has the state machine go on from the session's current state. The session may have ended when
  // this returns.
  void run();
  // Cancels the session, and has the state machine end its work. The session may have ended when
  // this returns. A removal by the interface layer usually ignores the call while a dialog asks the
  // user to close applications: he can cancel the removal there.
  void cancel();
  // Whether the session still works on its row. True also while the row shows the session's error.
  // False doesn't mean that the user has cancelled: the session may also be closing after a
  // success. In both cases, whatever it has asked for comes too late.
  bool isGoingOn() const { return userAction != SessionUserAction::CANCEL && rowClaim.isHeld(); }

  // Whether the session's main work is over: the product is installed, or the session only has to
  // close. It may still remove older versions and apply updates.
  bool isOver() const {
    return isInstallComplete || dlmState == CLOSING_QZM_SESSION_STATE ||
           zvState == ZV_CLOSING_PRODUCT_SESSION_STATE;
  }
  // Whether the session has stopped with an error. False while a dialog asks the user about the
  // error. True also while the session waits for the network, although it may then go on by itself.
  bool hasFailed() const { return errorState != ProductSessionErrorState::NONE && !isUserAsked; }

  // Returns the row that the session works on. That is always the same one.
  ProductSessionData* row() const { return dlmSessionData.getProductSessionDataForSession(); }

  // Returns the native session's key, by which the interface layer names this session.
  std::string sessionId() const { return dlmSessionData.getSessionId(); }
  DLMSessionData* getCurrSessionData() { return &dlmSessionData; }

  // Returns how far the download is. The session owns the record.
  ProgressDataVo* getCurrProgData() { return &progressData; }

  // Returns the manifest, the file that lists what has to be downloaded. Never null. A reset of the
  // session replaces it, and an error notification may cause such a reset: get the file again after
  // sending one.
  ManifestFile* getManifest() const { return manifestFile.get(); }

  // Returns the type of the product's package, such as ZORB. UNKNOWN without a row or a language
  // set.
  DeploymentType getInstallerType() const;
  // Whether the interface layer removes the product in another way than it removes ZORB products.
  // That is so for other types of packages, and for a ZORB product that the ZORB installer hasn't
  // installed. The answer means nothing for a "zvPackage", which "Setup" removes.
  bool isOtherPackage() const;
  // Whether the user sees the install as an update, since it installs the latest version of the
  // product and an older one is installed.
  bool isUpdateExperienceMode() const;

  // Sets what the interface layer works on, such as the manifest or an asset (`dlmWorkflow`), the
  // download manager's state, from which `run` goes on (`dlmState`), and the session's error. To
  // leave one of them as it is, pass WORKFLOW_DEFAULT, STATE_DEFAULT or an `error` without a value.
  void setDLMState(ProductSessionWorkflow workflow, ProductSessionState state,
                   std::optional<ProductSessionErrorState> error);
  // Sets the download manager's state. If `error` has a value, also sets the session's error, which
  // NONE clears.
  void setDLMState(ProductSessionState state, std::optional<ProductSessionErrorState> error = {}) {
    setDLMState(WORKFLOW_DEFAULT, state, error);
  }
  // Sets the state of the state machine that drives "Setup". Call `run` to go on from there.
  void setZVProductState(ZVProductSessionState state);
  // Sets the session's error, which NONE clears, and returns the one before.
  ProductSessionErrorState setErrorState(ProductSessionErrorState state);

  // Puts the session back to its start, so that it can be tried again: `run` then begins anew.
  void resetSessionData();
  // Puts the session back to its start, and has the interface layer reset the native session, if
  // there is one. `run` then begins anew.
  void resetDLMSession();

  // Ends the session's error, since the download or "Setup" has gone on without the user's answer.
  // The row shows "Waiting" in place of the error, until the next progress is reported. A dialog
  // about the error stays open, and the user may still cancel the session there.
  void endError();

  // Forbids the user to quit the client, until allowQuit() is called or the session has ended. A
  // session does that while it removes something.
  void forbidQuit();
  // Allows the user to quit the client, as far as this session is concerned. Others may still
  // forbid it.
  void allowQuit();

  // --- Bookkeeping (SingleProductSessionBookkeeping.cpp) ---

  // Remembers when the download of a file starts, and how much was downloaded before. The average
  // speed since then is calculated from that.
  void startDownloadIntercept();
  // Calculates how far the session is when this many bytes are downloaded, and returns that. The
  // download counts as half of the work: `percent` is 50 when it is complete. The session owns the
  // record.
  ProgressDataVo* getNormalizedProgressData(std::int64_t bytesDone);

  // Adds an asset, which is an archive or a disk image to download. `assetXml` is its `asset`
  // element in the manifest. Returns false for any other type of asset: the install goes on without
  // it.
  bool addDownloadAsset(const std::string& assetXml);
  // Makes the next asset in `assetContainers` the current one. Returns true when there is one, and
  // false after the last. The panel only calls this to begin with the first asset, so the others
  // are never downloaded.
  bool moveToNextAssetContainer();
  // Returns the asset that is being downloaded or installed. Null before the first one. The session
  // owns it.
  DownloadAssetContainer* getCurrentAsset() const;
  // Returns the asset with this index, which counts from 0, unlike `currentAssetIndex`. Null for an
  // index outside the list. The session owns the asset.
  DownloadAssetContainer* getAssetContainerForInex(int index) const;
  // Sets the address of the manifest file, and the place where it is stored after the download.
  void initializeManifestData();
  // Has the interface layer remove what it has extracted or mounted of the assets so far, and waits
  // until it has answered.
  void cleanExtractedFolders() const;

  // Fills `olderVersions` with the installed versions that this install has to remove. Called
  // before the install, and again after it, when the removals begin.
  void calculateOlderVersionsToUninstall();
  // Starts the removal of the next version in `olderVersions`. Only called when the new version is
  // already installed. Does nothing when no older version is left: then the caller has to have the
  // session go on. The removal may end at once, and this session with it: don't use the session
  // afterwards.
  void uninstallNextOlderVersion();
  // Has the product list leave out the older versions that this install is to remove. Doesn't send
  // the new list.
  void hidePreviousVersionProducts();
  // Lets the product list show the older versions again that this install has hidden. The install
  // does that at its end, whether it has removed them or not. If the removal of one is still going
  // on, it continues as if the user had asked for it.
  void showHiddenPreviousVersionProducts();
  // Writes a file that tells the new version whether to take over an older version's preferences.
  // Returns true when it was written. False if that fails, if there is no older version, and if
  // only the medium replaces one and the user wasn't asked.
  [[nodiscard]] bool createPreferenceMarkerFile() const;
  // Notes that this install, of a base version or an earlier patch, undoes the later patches. The
  // product list then leaves those out.
  void setRollbackStateForPatchVersions();
  // Lets the product list show the later patches of this version again. Called when the install
  // that was to undo them ends, whether or not it has done so.
  void resetRollbackStateForPatchVersions();
  // Has the row show that the work is being cancelled, unless it shows a fatal error.
  void updateCancellingStatus();
  // Has the header bar, at the top of the client's window, say that older versions are being
  // removed. The row itself only shows `percent`, which counts for the whole install and not just
  // for the removals.
  void showOlderVersionsRemoval(int percent);
  // Shows in the product list that the row waits. In an "update all" the row may show that already;
  // then no new list is sent.
  void showWaitingInList();

  // Puts the session into the queue of installs, unless it is in there. Its turn may begin before
  // this returns.
  void enqueueInDownloadQueue();
  // Takes the session out of the queue of installs, if it is in there. The next session's turn may
  // begin before this returns.
  void dequeueFromDownloadQueue();
  // Puts the session into the queue for the header bar, the bar at the top of the client's window,
  // which shows the progress of one row at a time. Does nothing if the session is in that queue
  // already.
  void enqueueInHeaderBar();
  // Whether it is this session's turn in the queue of installs.
  bool hasTurn() const;

  // --- Requests to the interface layer (SingleProductSessionJobs.cpp) ---

  // Adds the native session's key to the request that closes it. `jobXml` is the request's XML
  // text, which the caller sends; an empty one becomes a new request.
  void getSessionCloseNativeArgument(std::string& jobXml) const;
  // Adds what the interface layer needs to install the current asset. `jobXml` is the XML text of
  // the request, which the caller sends; an empty one becomes a new request. Does nothing when
  // there is no asset.
  void getStartInstallationQZMNativeArgumentXml(std::string& jobXml);
  // Fills in `jobXml`, the XML text of the request that has the interface layer start a removal.
  // The caller sends it. An empty text becomes a new request. The next document of `uninstallData`
  // says what to remove. It then counts as handed out, so call this function only while a document
  // is left.
  void getStartUninstallationQZMNativeArgumentXml(std::string& jobXml);
  // Writes a new file for the installer, with the processes that mustn't run during its work.
  // Returns the file's path, even if the file couldn't be written. Returns an empty text when the
  // maker's service has said nothing about the products in `affectedApps`. Adds the row's product
  // to `affectedApps` if that is empty.
  std::string getConflicingProcessInstallParamValue();

  // --- The download manager ---

  // The assets that the manifest lists, in its order. Only the first is downloaded and installed,
  // since the panel never goes on to the next one.
  std::vector<std::unique_ptr<DownloadAssetContainer>> assetContainers;
  // When the download of the current file was started, in seconds since 1970. The download's speed
  // is calculated from that. The start of the installer also sets it, but nothing reads it then.
  std::int64_t downloadStartTime = 0;
  // How many bytes were downloaded at `downloadStartTime`. The download's speed is calculated from
  // those that have come since.
  std::int64_t downloadStartBytes = 0;
  // The number of the current asset, counted from 1. 0 until the manifest, which lists the assets,
  // was downloaded.
  int currentAssetIndex = 0;
  // The part of the work that the interface layer does at present. An install has a part for each
  // file: first the manifest, then the files that describe and check the asset, and last the asset
  // itself, with its download, extraction and install. A removal has only one part. The constructor
  // sets this, so it is never WORKFLOW_DEFAULT.
  ProductSessionWorkflow dlmWorkflow = WORKFLOW_DEFAULT;
  ProductSessionState dlmState = STATE_DEFAULT;
  // How often the panel has tried a failed download again by itself. Always 0, since nothing leads
  // to that so far.
  int autoNetworkRetryCount = 0;
  // The address of the file whose download was requested last. It stays after the download.
  std::string currentServerFilePath;
  // The path of the file into which the installer writes the detailed codes of its errors. The
  // panel makes the file, still empty, before it has the installer started.
  std::string analyticsFilePath;

  // --- The state machine that drives "Setup" ---

  ZVProductSessionState zvState = ZV_DEFAULT_STATE;
  // Whether the session installs, updates or removes the product. Set for all state machines.
  ZVProductWorkflow zvWorkflow;
  // Always empty. Meant for the path of the manifest of a "zvPackage", but "Setup" downloads that
  // file itself. For the manifest of any other product, call getManifest().
  std::string appManifestPath;
  // The address of the maker's service that "Setup" gets the packages from. Empty until an install
  // or an update has its turn in the queue.
  std::string packageServiceUrl;
  ZVSetupExecInterface setupExecInterface;
  // The id of the session that "Setup" has opened for this one. Empty while none is open.
  std::string pimSessionId;
  // Whether "Setup" was started again, since it had ended before its work began. If it ends early
  // once more, the user gets an error.
  bool isSetupRestarted = false;
  // How the work of "Setup" has last stopped: it was cancelled, or it has failed. NONE while it
  // goes on. Also NONE after some errors: call hasFailed() to know whether there is one.
  ZVProgressType lastProgressType = ZVProgressType::NONE;
  // Whether a new session tries the same again as soon as this one has closed.
  bool retryAfterFatalError = false;
  // Whether a new session that tries again takes the product's older build, if there is one: a
  // build of another package type than "zvPackage".
  bool fallbackOnRetry = false;
  // True from a fatal error until "Setup" has ended its work because of it. Then false, although
  // the row still shows the error: hasFailed() tells that.
  bool hasFatalError = false;
  // How far "Setup" has got with each package, by the package's id. Only for usage events.
  std::map<std::string, PackageInfo> packageProgress;

  // --- All state machines ---

  SessionUserAction userAction = SessionUserAction::RUN;
  // Whether the session has stopped with an error, and how much of the work has to be repeated
  // then. The user can usually retry, also after a FATAL one. The host's thread reads this, too,
  // through `SessionRegistry`. Change it with setErrorState(), which logs that.
  std::atomic<ProductSessionErrorState> errorState = ProductSessionErrorState::NONE;
  // Whether the last error of "Setup" was shown in a dialog, which asks the user about it, and not
  // in the row. Stays true after his answer, until the next error.
  bool isUserAsked = false;
  // Whether the row shows a download error after which the download can go on, or a dialog asks
  // about processes that the installer has found in its way. The session keeps its place in the
  // queue then. Not set for errors of "Setup".
  bool isErrorShown = false;
  // How far the download was, in percent, when its progress was last reported to the panel. The
  // next report sends a usage event for each milestone in between.
  int lastDownloadPercent = 0;
  // How far the install was, in percent, when the interface layer last reported its progress. The
  // next report sends a usage event for each milestone in between.
  int installAnalyticsPercent = 0;
  // How far the install was last, in percent. If "Setup" does the work, this is what it has
  // reported for the install alone. Otherwise it is what the row has shown, which includes the
  // download.
  int installPercent = 0;
  // Whether the error has to do with the install folder. If so, the next try reads again which
  // folder the user wants.
  bool reloadInstallLocation = false;
  // The detailed codes of the installer's last error, as it has written them.
  std::string errorSubCode;
  // The XML in which the installer has described its last error.
  std::string lastErrorMessageXml;
  // The session's place in the queue of installs.
  QueueNotificationVo downloadJob{QueueNotificationVo::PRODUCT_SESSIONS};
  // The session's place in the queue for the header bar, the bar at the top of the client's window.
  QueueNotificationVo headerBarJob{QueueNotificationVo::HEADER_BAR};

  LaunchablePayloadInfo launchablePayload;
  // The path of the product's application, as the medium or the file that describes the package
  // gives it. It may contain tokens such as "[INSTALLDIR]".
  std::string launchPath;
  // The path of the product's application on this machine. Nothing reads it: the row has a
  // `launchPath` of its own.
  std::string resolvedLaunchPath;

  // --- Conflicting processes ---

  // The search for processes in the way of this session. It keeps the list from the maker's
  // service, which names all processes that mustn't run, not only those that do.
  ConflictingProcessVO conflictingProcessData;
  // The product versions that the work affects. For each, the maker's service says which processes
  // mustn't run meanwhile, and the installer gets that list. If "Setup" does the work, the older
  // versions that an install removes are included. Otherwise this is only the row's own version.
  std::vector<ConflictingProcessVO::_singleAppData> affectedApps;
  // The processes that the installer has last found in its way, as a text for usage events. "NA" if
  // it has found none. The form of the text depends on the installer.
  std::string lastConflictingProcesses = "NA";
  // The names of the processes that the installer itself has last found in its way, with commas
  // between them. They are for the usage event about the dialog that asks the user to close them.
  std::string conflictingProcessList;

  // --- What the user chose ---

  InstallRequest request;
  // Whether this version is to take over an older version's preferences, if there is one. The user
  // decides that, or the catalogue if he wasn't asked.
  bool importPreferences() const;
  // Prepares the session for the dialog before an update. Presets the check boxes with the user's
  // earlier answers or else the catalogue's defaults, and lists in `request.olderVersions` all
  // versions that the install may remove. When the user has answered, takeAnswers() drops from that
  // list the versions that he keeps. The install begins only after that.
  void proposeOptions();
  // Stores what the user has checked in the dialog before an update. Older versions that were
  // installed after he was asked aren't removed. So that he isn't asked again, the caller adds the
  // question to `request.answeredQuestions`.
  void takeAnswers(const DialogAnswers& answers);
  // Whether the user has followed the link in the dialog that asks whether to replace an installed
  // version.
  bool appUpdateLearnMoreClicked = false;
  // Whether the user has followed the link in the privacy notice.
  bool privacyNoticeLearnMoreClicked = false;
  // Whether the removal of the product keeps the user's preferences for it.
  bool keepUserPreferences = false;
  // The open dialog before an update to a current version, from which the user's answer is read.
  // Null when there is none. `GlobalSessionData` owns it.
  PopupVo* currentVersionDialog = nullptr;
  // The data of the dialog which says that the installed version is too old for this session's
  // update. It is the body of the dialog's notifications.
  BlockingInstallVO blockingInstall;

  // --- Other versions ---

  // Whether the dialog before an update to a current version may be shown. The catalogue can forbid
  // it.
  bool isConfirmationWanted;
  // Whether an older version is installed whose preferences this one can take over.
  const bool canImportPreferences;
  // Whether the row has offered this version as newer than an installed one, be it to replace that
  // one or beside it. False when only the medium replaces an older version.
  const bool isOfferedAsNewer;
  // Whether the session installs an older version, such as one from the menu of older versions. It
  // doesn't matter whether the user has chosen it there or somebody else has asked for it. If it
  // would undo a later patch, the user has to agree. No updates follow such an install.
  bool isPreviousVersionInstall = false;
  // In a removal: whether an install has asked for it, since a newer version replaces this one. In
  // an install or an update, despite the name: whether this version replaces an older one.
  bool isOlderVersionUninstall = false;
  // The installed versions that this install removes when it is done, one after the other. They
  // stay in the list when they have been removed.
  std::vector<ProductSessionData*> olderVersions;
  // The index in `olderVersions` of the version whose removal was requested last. -1 before the
  // first one.
  int olderVersionIndex = -1;
  // The request to remove an older version, while this install has to wait until other work on that
  // version has ended.
  std::optional<OlderVersionUninstallRequest> postponedRemoval;
  // In a removal: whether an install has asked for it, and waits for its end.
  bool notifyParentSession = false;
  // In a removal that an install has asked for: the key of the install's native session. Otherwise
  // empty.
  std::string parentSessionId;

  // --- Removal, and the end of an install ---

  // The version that was installed before the installer began its work, such as "1.0". It is the
  // row's own, or an earlier one that the row's version patches. Empty text if neither was
  // installed. Only set from the installer's start until other programs are told what has changed.
  std::optional<std::string> versionBefore;
  // Installed product versions that the installer removes before it installs the session's product,
  // and the language of each. The medium or the catalogue names them. They have no sessions of
  // their own, so this session tells other programs when they are removed.
  std::map<ProductKey, std::string> versionsInTheWay;
  // The language that the installer works in. The row's language may change meanwhile, if the user
  // chooses another.
  std::string deploymentLanguage;
  // Whether the installer has reported that the product is installed.
  bool isInstallComplete = false;
  ProductUninstallData uninstallData;
  UninstallStep uninstallStep = UninstallStep::BEGIN;
  // How far the removal was when the row showed it last, in percent. For a removal that an install
  // has asked for, this is the percentage of the whole install, which the row of that install
  // shows.
  int lastUninstallPercent = 0;
  // False when the row shows that an update after the install has failed. Despite the name, true in
  // all other cases, even before these updates begin.
  bool afterInstallUpdatesDone = true;
  // Whether the updates that follow the install were cancelled, or couldn't begin, before all of
  // them were installed. False after a failure.
  bool afterInstallUpdatesIncomplete = false;

 private:
  // Whether `request.olderVersions` has the row's version or, for a "zvPackage", another one with
  // the same base version: "Setup" may have put that in its place since the user was asked.
  bool isToRemove(const ProductSessionData* older) const;
  // Whether this session is a removal that the install `parent` has asked for, and that is still
  // going on.
  bool isOrderedBy(const SingleProductSession& parent) const;
  // Makes this removal independent of the install that has asked for it. The removal goes on as if
  // the user had asked for it, and no install waits for its end.
  void standAlone();

  // Presets one check box of the dialog before an update. Takes the user's earlier answer if he has
  // given one, and otherwise the catalogue's default. If the catalogue leaves him no choice, his
  // earlier answer doesn't count.
  void propose(DialogOption option);
  // Leaves out the dialog before an update if an older version with a perpetual licence is
  // installed, and the catalogue wants such versions to be kept. Despite the name, changes no
  // option: `ProductSessionData::versionsToRemove` decides which older versions are removed.
  void overrideAdvcOptionsIfNeeded();

  DLMSessionData dlmSessionData;
  ProgressDataVo progressData;
  std::unique_ptr<ManifestFile> manifestFile;
  // The older versions that hidePreviousVersionProducts() has hidden in the product list, to be
  // shown again at the end. `olderVersions` is calculated anew later, and then lacks those that
  // somebody has removed meanwhile.
  std::vector<ProductSessionData*> hiddenVersions;
};

}  // namespace velto::ProductsPanel
