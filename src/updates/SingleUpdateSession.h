#pragma once

#include <atomic>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "catalog/ConflictingProcessVO.h"
#include "catalog/RowClaim.h"
#include "catalog/UpdateInfo.h"
#include "core/base/QueueNotificationVo.h"
#include "core/base/SessionNumber.h"
#include "sessions/SessionTypes.h"
#include "updates/UpdateStateMachineVo.h"

namespace velto::ProductsPanel {

class BaseErrorVo;
class ProductSessionData;

// The panel's work on the updates of one product: which updates there are, how far they have been
// downloaded and installed, and where the session waits for its turn. `AllUpdateSessionsProxy` owns
// it, and `retireUpdateSession` ends it.
class SingleUpdateSession {
 public:
  // Returned instead of an update's id when no update is left.
  static constexpr char ALL_UPDATES_DONE[] = "ALL_UPDATES_DONE";

  // The states of an update session. It begins with ACQUIRE_ELEVATION.
  enum UpdateSessionState {
    QUEUE_UPDATE = 0,
    WAIT_UPDATE_QUEUE = 1,
    ACQUIRE_ELEVATION = 2,
    CHECK_CONFLICTING_PROCESSES = 3,
    RESOLVE_UPDATES = 4,
    QUEUE_DOWNLOAD = 5,
    WAIT_DOWNLOAD_QUEUE = 6,
    START_DOWNLOAD = 7,
    DOWNLOADING = 8,
    CANCELLING_DOWNLOAD = 9,
    ACQUIRE_DEPLOY_LOCK = 11,
    WAIT_INSTALL = 12,
    START_INSTALL = 13,
    INSTALLING = 14,
    CANCELLING_INSTALL = 15,
    RELEASE_DEPLOY_LOCK = 16,
    CLOSE_SESSION = 18,
    WAIT_SESSION_CLOSED = 19,
  };

  // Whether an update session has stopped with an error. A failed download and a failed install
  // have the same value.
  enum UpdateSessionErrorState {
    UPDATE_ERROR_NONE = 1,
    // The session has stopped, and the row shows the error.
    UPDATE_ERROR_FAILED = 2,
    // Meant for a failed download that the panel tries again by itself. Nothing leads to this so
    // far: a lost network stops the session, as other errors do.
    UPDATE_ERROR_NETWORK_RETRY = 4,
  };

  // Makes a session for the updates of the row's product, which claims the row at once. Copies the
  // request. Doesn't check whether somebody else works on the row, since an install has its claim
  // still when the updates follow it.
  explicit SingleUpdateSession(ProductSessionData* row, const UpdateStateMachineVo& request = {});
  ~SingleUpdateSession();
  SingleUpdateSession(const SingleUpdateSession&) = delete;
  SingleUpdateSession& operator=(const SingleUpdateSession&) = delete;

  // Finds the update session with this number. Null when it has ended.
  static SingleUpdateSession* find(SessionNumber number);
  // Whether the session isn't being cancelled or closed yet. After that, a dialog's answer for it
  // comes too late. True also while the row shows the session's error.
  bool isGoingOn() const;
  // Whether the session's turn has come. Only then does the session begin to download its updates
  // and to install them. Also true while the session is being closed. False again when an error has
  // stopped the session, since a retry has to wait for another turn.
  bool hasHadTurn() const;
  // Whether the session needs the interface layer's updater: from the session's turn until its
  // updates are installed, an error has stopped them, or a cancel has ended their work.
  bool usesUpdater() const;
  // Whether the session has the interface layer's deployment lock or waits for it. The lock lets
  // only one installer work at a time.
  bool holdsDeploymentLock() const;

  // Puts the session into its first state, and collects the row's updates. The constructor has done
  // this already.
  void InitUpdateSession();
  // Puts the session back into its first state, for another try. The updates that are still to be
  // installed are collected later, when the session's turn comes.
  void ResetUpdateSession();
  // Sets the state to the first one, and the error to none. For another try, call
  // ResetUpdateSession() instead: this function alone could make the session skip updates.
  void resetCurrentState();
  void SetUpdateSessionState(UpdateSessionState newState, UpdateSessionErrorState newErrorState);

  // Collects the row's updates again, in the order in which they are installed. Doesn't go back to
  // the first of them: `downloadIndex` and `installIndex` stay.
  void initUpdatesInfo();

  // Returns the id of the update whose download is next or under way. ALL_UPDATES_DONE after the
  // last one.
  std::string GetCurrentSingleUpdateForDownload() const;
  // Returns the update whose download is next or under way. Null after the last one. The session
  // owns it.
  const UpdateInfo* GetCurrentSingleUpdateInfoForDownload() const;
  // Returns the id of the update whose install is next or under way. ALL_UPDATES_DONE after the
  // last one.
  std::string GetCurrentSingleUpdateForInstall() const;
  // Returns the update whose install is next or under way. Null after the last one. The session
  // owns it.
  const UpdateInfo* GetCurrentSingleUpdateInfoForInstall() const;
  void MovetoNextSingleUpdateForDownload();
  void MovetoNextSingleUpdateForInstall();
  bool AreAllUpdatesDownloaded() const;
  bool IsLastUpdateInstalling() const;
  bool AreAllUpdatesInstalled() const;

  // Returns the progress of the whole session when this many bytes of the current update are
  // downloaded. All downloads together count as 50 percent. The session owns the record.
  ProgressDataVo* GetNormalizedDownloadProgressData(std::uint64_t bytesOfCurrent);
  // Returns the progress of the whole session in percent, from 50 to 100, when this much of the
  // current update is installed.
  int GetNormalizedInstallProgressData(int percentOfCurrent) const;

  // Requests to the interface layer, as `<dlmargs/>` documents

  // Returns the XML text that asks the interface layer to download the current update.
  std::string getStartUpdateDownloadNativeArguments() const;
  // Returns the XML text that asks the interface layer to install the current update.
  std::string getStartUpdateInstallNativeArguments() const;
  // Returns the XML text that asks the interface layer to go on with an install that has stopped
  // because of processes in its way.
  std::string getContinueUpdateInstallNativeArguments() const;
  // Returns the XML text that asks the interface layer to cancel the download.
  std::string getCancelUpdateDownloadNativeArguments() const;
  // Returns the XML text that asks the interface layer to cancel the install.
  std::string getCancelUpdateInstallNativeArguments() const;

  // Writes a file for the installer, with the processes that mustn't run while it updates the row's
  // product. Returns the file's path, or an empty text when the maker's service has said nothing
  // about the product. The caller has to tell the interface layer the path.
  std::string getConflicingProcessInstallParamValue() const;

  // Whether the updates follow an install of the product. They then belong to its turn in the queue
  // of installs, and don't wait for one of their own. False again when an error has stopped the
  // updates.
  bool isAfterInstall() const { return startRequest.isAfterInstallUpdate; }

  // Puts the session into the queue for the header bar, the bar at the top of the client's window,
  // which shows the progress of one row at a time. Does nothing if the session is in that queue
  // already.
  void enqueueInHeaderBar();

  // Changes the error's texts to say that the install has succeeded, but an update after it has
  // failed.
  static void overrideErrVoAsPerInconspicuousWorkflow(BaseErrorVo& error);

  // Returns a new body for a notification about this session. The session owns it until it ends,
  // since a queued job may refer to it. `text` is the interface layer's result, if there is one.
  UpdateSessionDataVo* addNotificationBody(const std::string& text = "");

  // Whether the session has stopped with an error that the row shows. A question in a dialog, such
  // as to close applications, doesn't count as an error.
  bool hasFailed() const { return errorState != UPDATE_ERROR_NONE; }

  const SessionNumber number = newSessionNumber();
  // The row whose product is updated.
  ProductSessionData* const productSessionData;
  // Keeps others from working on the row. Every update session has this claim. If the updates
  // follow an install, the session of that install has another one on the same row.
  RowClaim rowClaim;
  // Whether `retireUpdateSession` has begun to end the session. While this is true, the session
  // still counts as open, although it has given back its row.
  std::atomic<bool> isBeingRetired = false;
  // Copies of the updates, since those in `UpdatesContainer` may be deleted while the session is
  // open. Collected again after the session has waited for its turn.
  std::vector<UpdateInfo> updates;
  int updateCount = 0;
  // The place in `updates` of the update whose download is next or under way, counted from 0.
  int downloadIndex = 0;
  // The place in `updates` of the update whose install is next or under way, counted from 0.
  int installIndex = 0;
  // Whether an update was installed, perhaps in an earlier try, and other applications haven't been
  // told yet.
  bool isProductUpdated = false;
  // The id of an update that is installed, although some components that are recommended with it
  // aren't. It is still on offer, so that the user can try it again, until the session ends. Empty
  // when there is none.
  std::string incompleteUpdate;
  // The size of all updates in bytes. 0 when the updater doesn't tell it.
  std::uint64_t totalUpdatesSize = 0;
  // The key of the native session.
  std::string sessionKey;
  // The search for processes in the way of this session. It keeps the list from the maker's
  // service, which names all processes that mustn't run, not only those that do.
  ConflictingProcessVO conflictingProcessVo;
  // The folder of the native session.
  std::string tempLocation;
  UpdateSessionState state = ACQUIRE_ELEVATION;
  SessionUserAction userAction = SessionUserAction::RUN;
  // Whether the session has stopped with an error. The host's thread reads this, too.
  std::atomic<UpdateSessionErrorState> errorState = UPDATE_ERROR_NONE;
  ProgressDataVo progressData;
  // The processes that the installer has last found in its way, as usage events report them: the
  // installer's own text, then a line for each process. "NA" for none.
  std::string conflictingProcessList = "NA";
  // Whether the installer waits while a dialog asks the user to close applications that are in its
  // way. The session keeps its place in the queue meanwhile. False after any other error, even if
  // the row offers "Retry".
  bool isRetryableErrorShown = false;
  // The session's place in the queue of installs.
  QueueNotificationVo sessionJob{QueueNotificationVo::PRODUCT_SESSIONS};
  // The session's place in the queue of update downloads.
  QueueNotificationVo downloadJob{QueueNotificationVo::UPDATE_DOWNLOADS};
  // The session's place in the queue for the header bar, the bar at the top of the client's window.
  QueueNotificationVo headerBarJob{QueueNotificationVo::HEADER_BAR};
  // How often the panel has tried a failed download again by itself. Always 0, since nothing leads
  // to that so far.
  int networkRetryCount = 0;
  // The request that started the session. It is emptied when the session stops with an error. Then
  // a retry counts as an update by itself, even if the updates followed an install.
  UpdateStateMachineVo startRequest;
  // The bodies that `addNotificationBody` has returned, which are kept until the session ends.
  std::vector<std::unique_ptr<UpdateSessionDataVo>> notificationBodies;
  // The names of the processes that the installer has last found in its way, with commas between
  // them. For usage events about the dialog that asks the user to close them.
  std::string conflictingProcessNames;
};

}  // namespace velto::ProductsPanel
