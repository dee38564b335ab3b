#include "core/workflow/SessionJobQueueCmds.h"

#include "global/GlobalSessionProxy.h"
#include "yelmutils/Log.h"

namespace velto::ProductsPanel {

namespace {

constexpr char kComponent[] = "SessionJobQueueCmds";

JobQueue& queueOf(const QueueNotificationVo& job) {
  return findProxy<GlobalSessionProxy>()->globalSessionData.queueOf(job);
}

// False when the notification came without a job.
bool isReceived(const QueueNotificationVo* job, const char* command) {
  if (job == nullptr) {
    PANEL_LOG(Warning, kComponent, "Notification Data is NULL!");
    return false;
  }
  PANEL_LOG(Trace, kComponent, "%s command received for queue type: %d", command, job->queueType);
  return true;
}

}  // namespace

SessionJobQueueCmds::SessionJobQueueCmds() {
  using namespace notifications::SessionJobQueueCmds;
  on(ADD_JOB_IN_SESSION_QUEUE, &SessionJobQueueCmds::addJobInSessionQueue);
  on(REMOVE_JOB_FROM_SESSION_QUEUE, &SessionJobQueueCmds::removeJobFromSessionQueue);
  on(SESSION_QUEUE_JOB_COMPLETE_NOTIFICATION, &SessionJobQueueCmds::handleJobCompleteNotification);
}

void SessionJobQueueCmds::addJobInSessionQueue(QueueNotificationVo* job) {
  if (isReceived(job, "ADD_JOB_IN_SESSION_QUEUE")) queueOf(*job).add(*job);
}

void SessionJobQueueCmds::removeJobFromSessionQueue(const QueueNotificationVo* job) {
  if (!isReceived(job, "REMOVE_JOB_FROM_SESSION_QUEUE")) return;
  if (queueOf(*job).activeJob() == job) {
    notify(notifications::SessionJobQueueCmds::SESSION_QUEUE_JOB_COMPLETE_NOTIFICATION, job);
  } else {
    queueOf(*job).remove(*job);
  }
}

void SessionJobQueueCmds::handleJobCompleteNotification(const QueueNotificationVo* job) {
  if (isReceived(job, "SESSION_QUEUE_JOB_COMPLETE_NOTIFICATION")) queueOf(*job).complete(*job);
}

}  // namespace velto::ProductsPanel
