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

// Downloads and installs the pending updates of one product: the updates in the order in which they
// are installed, with one cursor for the download and one for the install, the state, the progress
// and the jobs in the queues. `AllUpdateSessionsProxy` owns it; it ends with
// `retireUpdateSession`.
class SingleUpdateSession {
 public:
  static constexpr char ALL_UPDATES_DONE[] = "ALL_UPDATES_DONE";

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

  enum UpdateSessionErrorState {
    UPDATE_ERROR_NONE = 1,
    // The row shows an error and offers Retry.
    UPDATE_ERROR_FAILED = 2,
    UPDATE_ERROR_NETWORK_RETRY = 4,
  };

  explicit SingleUpdateSession(ProductSessionData* row, const UpdateStateMachineVo& request = {});
  ~SingleUpdateSession();
  SingleUpdateSession(const SingleUpdateSession&) = delete;
  SingleUpdateSession& operator=(const SingleUpdateSession&) = delete;

  // Null when it has ended.
  static SingleUpdateSession* find(SessionNumber number);
  // False once the session is on its way out: whatever it has asked for comes too late.
  bool isGoingOn() const;
  // Among the installs. Before, the updater and the lock are another's.
  bool hasHadTurn() const;
  bool holdsDeploymentLock() const;

  void InitUpdateSession();
  // Back to the start, with the same updates.
  void ResetUpdateSession();
  void resetCurrentState();
  void SetUpdateSessionState(UpdateSessionState newState, UpdateSessionErrorState newErrorState);

  // Collects the row's updates anew, in the order of installing.
  void initUpdatesInfo();

  // The update at a cursor: its id, ALL_UPDATES_DONE at the end; or the update itself, then null.
  std::string GetCurrentSingleUpdateForDownload() const;
  const UpdateInfo* GetCurrentSingleUpdateInfoForDownload() const;
  std::string GetCurrentSingleUpdateForInstall() const;
  const UpdateInfo* GetCurrentSingleUpdateInfoForInstall() const;
  void MovetoNextSingleUpdateForDownload();
  void MovetoNextSingleUpdateForInstall();
  bool AreAllUpdatesDownloaded() const;
  bool IsLastUpdateInstalling() const;
  bool AreAllUpdatesInstalled() const;

  // Progress of the whole session: the download fills the first half of the bar, the install the
  // second. The record is the session's own.
  ProgressDataVo* GetNormalizedDownloadProgressData(std::uint64_t bytesOfCurrent);
  int GetNormalizedInstallProgressData(int percentOfCurrent) const;

  // The `<dlmargs/>` documents of the session's jobs.
  std::string getStartUpdateDownloadNativeArguments() const;
  std::string getStartUpdateInstallNativeArguments() const;
  std::string getContinueUpdateInstallNativeArguments() const;
  std::string getCancelUpdateDownloadNativeArguments() const;
  std::string getCancelUpdateInstallNativeArguments() const;

  // Writes the file that names the conflicting processes. Its path, or empty when there are none.
  std::string getConflicingProcessInstallParamValue() const;

  // They follow an install, whose session keeps the row and the place in the install queue.
  bool isAfterInstall() const { return startRequest.isAfterInstallUpdate; }
  // Does nothing when it was done before.
  void enqueueInHeaderBar();

  // Words the error for updates that follow an install nobody asked to update.
  static void overrideErrVoAsPerInconspicuousWorkflow(BaseErrorVo& error);

  // A body that names this session, for its notifications. It lives as long as the session, since a
  // queued job may hold it.
  UpdateSessionDataVo* addNotificationBody(const std::string& text = "");

  bool hasFailed() const { return errorState != UPDATE_ERROR_NONE; }

  const SessionNumber number = newSessionNumber();
  ProductSessionData* const productSessionData;
  // Beside that of the install, if the updates follow one.
  RowClaim rowClaim;
  // Copies: an updates run empties the updates container while the session goes on.
  std::vector<UpdateInfo> updates;
  int updateCount = 0;
  int downloadIndex = 0;
  int installIndex = 0;
  // One was installed, in whatever try, and others haven't been told.
  bool isProductUpdated = false;
  // In bytes; 0 when no update tells its size.
  std::uint64_t totalUpdatesSize = 0;
  // The native session's key, and its folder.
  std::string sessionKey;
  ConflictingProcessVO conflictingProcessVo;
  std::string tempLocation;
  UpdateSessionState state = ACQUIRE_ELEVATION;
  SessionUserAction userAction = SessionUserAction::RUN;
  // The host's thread reads it.
  std::atomic<UpdateSessionErrorState> errorState = UPDATE_ERROR_NONE;
  ProgressDataVo progressData;
  // The installer's last list, for analytics.
  std::string conflictingProcessList = "NA";
  // The row shows an error while the session keeps its place.
  bool isRetryableErrorShown = false;
  // The session's places among the installs and among the downloads of updates, and its row's in
  // the header bar.
  QueueNotificationVo sessionJob{QueueNotificationVo::PRODUCT_SESSIONS};
  QueueNotificationVo downloadJob{QueueNotificationVo::UPDATE_DOWNLOADS};
  QueueNotificationVo headerBarJob{QueueNotificationVo::HEADER_BAR};
  int networkRetryCount = 0;
  UpdateStateMachineVo startRequest;
  std::vector<std::unique_ptr<UpdateSessionDataVo>> notificationBodies;
  // What the last conflict dialog listed, joined by commas.
  std::string conflictingProcessNames;
};

}  // namespace velto::ProductsPanel
