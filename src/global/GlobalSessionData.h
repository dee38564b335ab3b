#pragma once

#include <array>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "clients/ProductsAppIL.h"
#include "core/base/QZMInputParams.h"
#include "core/base/QueueNotificationVo.h"
#include "global/JobQueue.h"
#include "platform/Enumerations.h"
#include "ui/ProxyDialogueVo.h"

namespace velto::ProductsPanel {

class DownloadableFile;
class PopupVo;

// The work of the interface layer that isn't for a single product: the global sessions, and what is
// downloaded in them. Also the queues for jobs, and what waits for the user or for the panel.
// `GlobalSessionProxy` has the only object. Only the worker uses it.
class GlobalSessionData {
 public:
  GlobalSessionData();
  ~GlobalSessionData();

  // Returns the global session in which the catalogue is downloaded, and with it all other files
  // that aren't a product's, such as the icons. Its key is empty while the session is closed.
  SessionInfo& getSessionInfoForFFC() { return ffcSessionInfo; }

  // Returns the global session whose folder receives the products' icons. Use only its folder: the
  // download is requested with the key of the session that getSessionInfoForFFC() returns.
  SessionInfo& getSessionInfoForIcon() { return iconSessionInfo; }

  // Returns one of the global sessions, the general one. The descriptions of updates are stored in
  // its folder, and its key is sent with usage events. The key is empty while the session is
  // closed.
  SessionInfo& getGlobalNativeSession() { return generalSessionInfo; }

  // Returns the global session for updates, and opens it first if it is closed. If that fails, the
  // session's key is empty. The session is closed at the end of each run.
  SessionInfo& createAndGetGlobalSessionInfoForUpdates();
  void closeGlobalSessionInfoForUpdates();
  // Opens a new native session, and stores its key and folder in `session`. If `session` has an
  // open one, closes that first. Returns false when no session could be opened; then the key is
  // empty.
  [[nodiscard]] static bool reopen(SessionInfo& session);
  // Whether this is the key of a global session. A closed session has an empty key. So while one of
  // the global sessions is closed, this is also true for an empty text.
  bool IsGlobalSessionKey(const std::string& key) const;

  // Stores the object for a download, and deletes the previous object. The download is the
  // catalogue, the description of an update, or what the maker's service knows about processes in
  // the way. For the products' icons, call setIconDownloadableFile().
  void setFFCDownloadableFile(std::unique_ptr<DownloadableFile> file);
  // Returns the file that setFFCDownloadableFile() has kept last: the catalogue, the description of
  // an update, or what the maker's service knows about processes in the way. Null before the first
  // one, and after a reset of all data.
  DownloadableFile* getFFCDownloadableFile() const { return ffcDownloadableFile.get(); }

  // Keeps the object for the file with the products' icons. Deletes the object before it, but no
  // file on the disk.
  void setIconDownloadableFile(std::unique_ptr<DownloadableFile> file);
  // Returns the file with the products' icons that setIconDownloadableFile() has kept. Null before,
  // and after a reset of all data.
  DownloadableFile* getIconDownloadableFile() const { return iconDownloadableFile.get(); }

  // Returns the queue that the job belongs to. To add or remove a job, use the notifications of
  // `SessionJobQueueCmds` instead.
  JobQueue& queueOf(const QueueNotificationVo& job) { return jobQueues[job.queueType]; }

  // Returns the active job of this type's queue. Null when there is none.
  const QueueNotificationVo* getCurrentActiveSessionJobQueueElement(
      QueueNotificationVo::queueTypes type) const {
    return jobQueues[type].activeJob();
  }
  // Returns how many jobs wait in this type's queue. The active one doesn't count. The panel
  // doesn't call this.
  int getSessionJobQueueSize(QueueNotificationVo::queueTypes type) const {
    return jobQueues[type].waitingCount();
  }
  // Starts the next job of each queue that has no active one. Call it after deleting an object that
  // owns jobs.
  void startWaitingJobs();

  // Removes the waiting requests to install, update or remove a product for which `isMeant` returns
  // true. The user's clicks in busy rows are among them. A request may have come in a file, whose
  // path it contains: then deletes that file, too.
  void forgetRequests(const std::function<bool(const QZMInputParams&)>& isMeant);

  // Part of the reset of all data: closes the global sessions, and forgets all jobs and downloads.
  // Keeps the waiting requests to install, update or remove a product (`inputDownloadRequests`).
  void resetProxyData();

  SessionInfo ffcSessionInfo;
  SessionInfo iconSessionInfo;
  SessionInfo updatesSessionInfo{.sessionType = SessionInfo::UPDATE};
  SessionInfo generalSessionInfo;
  // The requests to install, update or remove a product that wait until the panel is ready for
  // them. The user's clicks in busy rows are among them. A reset of all data keeps them.
  //
  // When the user signs out, his clicks are dropped. Requests of other programs wait until he is
  // back, and are dropped if somebody else signs in.
  std::vector<QZMInputParams> inputDownloadRequests;
  // The popups that are shown or wait, in order of arrival. Only `PopupManager` changes them.
  std::vector<std::unique_ptr<PopupVo>> popups;
  // The popups that are shown, by the id that comes back with the user's answer. Only
  // `PopupManager` changes them.
  std::map<std::string, PopupVo*> popupsByContext;
  // How many popups have ended so far. When the panel finds processes in the way, a popup asks the
  // user to close them. If this number rises while that popup waits for its turn, the panel looks
  // for the processes again before it shows the popup.
  int endedPopups = 0;
  // The `viewContext` of the row in the header bar, the bar at the top of the client's window. It
  // stays when that row's work has ended. Only `HeaderBarManager` changes it.
  std::string headerBarSessionKey;
  // The requests for the user's name and password for the network proxy that he hasn't answered
  // yet.
  ProxyDialogueVo proxyDialogue;

 private:
  // One queue for each type of job, by the type's number. No type has the number 1.
  std::array<JobQueue, platform::valueCount<QueueNotificationVo::queueTypes> + 1> jobQueues;
  std::unique_ptr<DownloadableFile> ffcDownloadableFile;
  std::unique_ptr<DownloadableFile> iconDownloadableFile;
};

}  // namespace velto::ProductsPanel
