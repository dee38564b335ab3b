#include "global/GlobalSessionData.h"

#include <algorithm>
#include <utility>

#include "clients/JobDocument.h"
#include "clients/ProductsAppIL.h"
#include "sessions/DownloadableFile.h"
#include "ui/PopupVo.h"
#include "yelmutils/Log.h"

namespace velto::ProductsPanel {

namespace {

void close(SessionInfo& session) {
  const std::string key = std::exchange(session.sessionKey, "");
  interfaceLayer().closeDLMSessionSync(JobDocument().add("SessionKey", key).text());
}

}  // namespace

GlobalSessionData::GlobalSessionData() = default;
GlobalSessionData::~GlobalSessionData() = default;

SessionInfo& GlobalSessionData::createAndGetGlobalSessionInfoForUpdates() {
  if (updatesSessionInfo.sessionKey.empty() &&
      !interfaceLayer().createNativeSession(updatesSessionInfo, false)) {
    PANEL_LOG(InvalidInput, "GlobalSessionData",
              "Update Session ID is empty and failed in creating new session for Update");
  }
  return updatesSessionInfo;
}

void GlobalSessionData::closeGlobalSessionInfoForUpdates() {
  if (!updatesSessionInfo.sessionKey.empty()) close(updatesSessionInfo);
}

bool GlobalSessionData::reopen(SessionInfo& session) {
  if (!session.sessionKey.empty()) close(session);
  return interfaceLayer().createNativeSession(session, false);
}

bool GlobalSessionData::IsGlobalSessionKey(const std::string& key) const {
  return key == ffcSessionInfo.sessionKey || key == iconSessionInfo.sessionKey ||
         key == updatesSessionInfo.sessionKey || key == generalSessionInfo.sessionKey;
}

void GlobalSessionData::setFFCDownloadableFile(std::unique_ptr<DownloadableFile> file) {
  ffcDownloadableFile = std::move(file);
}

void GlobalSessionData::setIconDownloadableFile(std::unique_ptr<DownloadableFile> file) {
  iconDownloadableFile = std::move(file);
}

const GlobalSessionData::JobQueue& GlobalSessionData::queueOf(
    QueueNotificationVo::queueTypes type) const {
  static const JobQueue unused;
  const auto queue = jobQueues.find(type);
  return queue == jobQueues.end() ? unused : queue->second;
}

void GlobalSessionData::pushInSessionJobQueue(QueueNotificationVo* job) {
  if (job != nullptr) jobQueues[job->queueType].waiting.push_back(job);
}

QueueNotificationVo* GlobalSessionData::popNextFromSessionJobQueue(
    QueueNotificationVo::queueTypes type) {
  std::deque<QueueNotificationVo*>& waiting = jobQueues[type].waiting;
  if (waiting.empty()) return nullptr;
  QueueNotificationVo* job = waiting.front();
  waiting.pop_front();
  return job;
}

void GlobalSessionData::removeJobFromSessionJobQueue(const QueueNotificationVo* job) {
  if (job != nullptr) std::erase(jobQueues[job->queueType].waiting, job);
}

int GlobalSessionData::getSessionJobQueueSize(QueueNotificationVo::queueTypes type) const {
  return static_cast<int>(queueOf(type).waiting.size());
}

void GlobalSessionData::setCurrentActiveSessionJobQueueElement(QueueNotificationVo::queueTypes type,
                                                               QueueNotificationVo* job) {
  jobQueues[type].active = job;
}

QueueNotificationVo* GlobalSessionData::getCurrentActiveSessionJobQueueElement(
    QueueNotificationVo::queueTypes type) const {
  return queueOf(type).active;
}

void GlobalSessionData::incrementActiveSession(QueueNotificationVo::queueTypes type) {
  ++jobQueues[type].activeCount;
}

void GlobalSessionData::decrementActiveSession(QueueNotificationVo::queueTypes type) {
  // A queue that was never used stays at 0.
  if (const auto queue = jobQueues.find(type); queue != jobQueues.end()) {
    --queue->second.activeCount;
  }
}

int GlobalSessionData::getCurrentActiveSessionsCount(QueueNotificationVo::queueTypes type) const {
  return queueOf(type).activeCount;
}

void GlobalSessionData::forgetJob(const QueueNotificationVo* job) {
  if (job == nullptr) return;
  // Its type may have changed since it was added.
  for (auto& [type, queue] : jobQueues) {
    std::erase(queue.waiting, job);
    if (queue.active != job) continue;
    queue.active = nullptr;
    --queue.activeCount;
  }
}

void GlobalSessionData::removeWaitingJobs(QueueNotificationVo::queueTypes type,
                                          const void* notificationBody) {
  std::erase_if(jobQueues[type].waiting, [notificationBody](const QueueNotificationVo* job) {
    return job->notification.body() == notificationBody;
  });
}

void GlobalSessionData::resetProxyData() {
  ffcDownloadableFile.reset();
  iconDownloadableFile.reset();
  for (auto& [type, queue] : jobQueues) queue.waiting.clear();
  for (SessionInfo* session :
       {&updatesSessionInfo, &ffcSessionInfo, &generalSessionInfo, &iconSessionInfo}) {
    close(*session);
  }
}

}  // namespace velto::ProductsPanel
