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

// Native work that is not tied to one product: the global native sessions and their downloads, the
// session job queues, and what waits for an answer. The global session proxy holds the one object;
// only the worker uses it.
class GlobalSessionData {
 public:
  GlobalSessionData();
  ~GlobalSessionData();

  // The global native sessions: catalogue, icons, and general requests. Closed ones have no key.
  SessionInfo& getSessionInfoForFFC() { return ffcSessionInfo; }
  SessionInfo& getSessionInfoForIcon() { return iconSessionInfo; }
  SessionInfo& getGlobalNativeSession() { return generalSessionInfo; }
  // Opens the session when it has no key; when that fails it still has none.
  SessionInfo& createAndGetGlobalSessionInfoForUpdates();
  void closeGlobalSessionInfoForUpdates();
  // Opens a new session in the place of the old one, if any. When that fails it has no key.
  [[nodiscard]] static bool reopen(SessionInfo& session);
  // An empty key counts as global while one of the sessions has no key.
  bool IsGlobalSessionKey(const std::string& key) const;

  // The file before it is deleted: copy the paths that you still need. Null after a reset.
  void setFFCDownloadableFile(std::unique_ptr<DownloadableFile> file);
  DownloadableFile* getFFCDownloadableFile() const { return ffcDownloadableFile.get(); }
  void setIconDownloadableFile(std::unique_ptr<DownloadableFile> file);
  DownloadableFile* getIconDownloadableFile() const { return iconDownloadableFile.get(); }

  // Each type of job has a queue. Only the command that answers "addJobInSessionQueueSignal"
  // changes them.
  JobQueue& queueOf(const QueueNotificationVo& job) { return jobQueues[job.queueType]; }
  // Null when there is none.
  const QueueNotificationVo* getCurrentActiveSessionJobQueueElement(
      QueueNotificationVo::queueTypes type) const {
    return jobQueues[type].activeJob();
  }
  // Without the active job.
  int getSessionJobQueueSize(QueueNotificationVo::queueTypes type) const {
    return jobQueues[type].waitingCount();
  }
  // For whoever has deleted an owner of jobs: the next ones start.
  void startWaitingJobs();

  // They will never run. Their files go with them.
  void forgetRequests(const std::function<bool(const QZMInputParams&)>& isMeant);

  // Part of the reset of all data. Closes the global sessions.
  void resetProxyData();

  SessionInfo ffcSessionInfo;
  SessionInfo iconSessionInfo;
  SessionInfo updatesSessionInfo{.sessionType = SessionInfo::UPDATE};
  SessionInfo generalSessionInfo;
  // In order of arrival, until the panel is ready for them.
  std::vector<QZMInputParams> inputDownloadRequests;
  // The popups, shown or waiting, in the order in which they came; and those that are shown, by the
  // context of their answer. Only the popup queue changes them.
  std::vector<std::unique_ptr<PopupVo>> popups;
  std::map<std::string, PopupVo*> popupsByContext;
  int endedPopups = 0;
  // The `viewContext` of the row that the header bar shows, or showed last. Only the command that
  // answers "selectedForHeaderBarSignal" changes it.
  std::string headerBarSessionKey;
  ProxyDialogueVo proxyDialogue;

 private:
  // By type; there is no 1.
  std::array<JobQueue, platform::valueCount<QueueNotificationVo::queueTypes> + 1> jobQueues;
  std::unique_ptr<DownloadableFile> ffcDownloadableFile;
  std::unique_ptr<DownloadableFile> iconDownloadableFile;
};

}  // namespace velto::ProductsPanel
