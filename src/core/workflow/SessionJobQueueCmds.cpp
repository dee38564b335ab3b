#include "core/workflow/SessionJobQueueCmds.h"

#include "global/GlobalSessionProxy.h"
#include "yelmutils/Log.h"

namespace velto::ProductsPanel {

namespace {

constexpr char kComponent[] = "SessionJobQueueCmds";

GlobalSessionData& queues() {
  return findProxy<GlobalSessionProxy>()->globalSessionData;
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

// A job may end, and the next one start, while it is being started: so it has its place first.
void start(QueueNotificationVo* job) {
  queues().incrementActiveSession(job->queueType);
  queues().setCurrentActiveSessionJobQueueElement(job->queueType, job);
  notify(job->notification);
}

}  // namespace

SessionJobQueueCmds::SessionJobQueueCmds() {
  using namespace notifications::SessionJobQueueCmds;
  on(ADD_JOB_IN_SESSION_QUEUE, &SessionJobQueueCmds::addJobInSessionQueue);
  on(REMOVE_JOB_FROM_SESSION_QUEUE, &SessionJobQueueCmds::removeJobFromSessionQueue);
  on(SESSION_QUEUE_JOB_COMPLETE_NOTIFICATION, &SessionJobQueueCmds::handleJobCompleteNotification);
}

void SessionJobQueueCmds::addJobInSessionQueue(QueueNotificationVo* job) {
  if (!isReceived(job, "ADD_JOB_IN_SESSION_QUEUE")) return;
  if (queues().getCurrentActiveSessionsCount(job->queueType) < 1) {
    start(job);
  } else {
    queues().pushInSessionJobQueue(job);
  }
}

void SessionJobQueueCmds::removeJobFromSessionQueue(const QueueNotificationVo* job) {
  if (!isReceived(job, "REMOVE_JOB_FROM_SESSION_QUEUE")) return;
  if (queues().getCurrentActiveSessionJobQueueElement(job->queueType) == job) {
    notify(notifications::SessionJobQueueCmds::SESSION_QUEUE_JOB_COMPLETE_NOTIFICATION, job);
  } else {
    queues().removeJobFromSessionJobQueue(job);
  }
}

void SessionJobQueueCmds::handleJobCompleteNotification(const QueueNotificationVo* job) {
  if (!isReceived(job, "SESSION_QUEUE_JOB_COMPLETE_NOTIFICATION")) return;
  const auto type = job->queueType;
  queues().decrementActiveSession(type);
  if (QueueNotificationVo* next = queues().popNextFromSessionJobQueue(type)) {
    start(next);
  } else {
    queues().setCurrentActiveSessionJobQueueElement(type, nullptr);
  }
}

}  // namespace velto::ProductsPanel
