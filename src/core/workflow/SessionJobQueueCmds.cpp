#include "core/workflow/SessionJobQueueCmds.h"

#include "global/GlobalSessionProxy.h"
#include "yelmutils/Log.h"

namespace velto::ProductsPanel {

namespace {

constexpr char kComponent[] = "SessionJobQueueCmds";

GlobalSessionData& queues() {
  return findProxy<GlobalSessionProxy>()->globalSessionData;
}

// Null when the notification came without a job.
QueueNotificationVo* receiveJob(const BaseCommand::INotification& notification,
                                const char* command) {
  auto* job = bodyAs<QueueNotificationVo>(notification);
  if (job == nullptr) {
    PANEL_LOG(Warning, kComponent, "Notification Data is NULL!");
  } else {
    PANEL_LOG(Trace, kComponent, "%s command received for queue type: %d", command, job->queueType);
  }
  return job;
}

// A job may end, and the next one start, while it is being started: so it has its place first.
void start(QueueNotificationVo* job) {
  queues().incrementActiveSession(job->queueType);
  queues().setCurrentActiveSessionJobQueueElement(job->queueType, job);
  notify(job->notificationName.c_str(), job->notificationBody);
}

}  // namespace

const BaseCommand::Handler<SessionJobQueueCmds> SessionJobQueueCmds::kHandlers[] = {
    {notifications::SessionJobQueueCmds::ADD_JOB_IN_SESSION_QUEUE,
     &SessionJobQueueCmds::addJobInSessionQueue},
    {notifications::SessionJobQueueCmds::REMOVE_JOB_FROM_SESSION_QUEUE,
     &SessionJobQueueCmds::removeJobFromSessionQueue},
    {notifications::SessionJobQueueCmds::SESSION_QUEUE_JOB_COMPLETE_NOTIFICATION,
     &SessionJobQueueCmds::handleJobCompleteNotification},
};

SessionJobQueueCmds::SessionJobQueueCmds() {
  addHandlers(kHandlers);
}

void SessionJobQueueCmds::execute(const INotification& notification) {
  runHandler(*this, kHandlers, notification);
}

void SessionJobQueueCmds::addJobInSessionQueue(const INotification& notification) {
  QueueNotificationVo* job = receiveJob(notification, "ADD_JOB_IN_SESSION_QUEUE");
  if (job == nullptr) return;
  if (queues().getCurrentActiveSessionsCount(job->queueType) < 1) {
    start(job);
  } else {
    queues().pushInSessionJobQueue(job);
  }
}

void SessionJobQueueCmds::removeJobFromSessionQueue(const INotification& notification) {
  const QueueNotificationVo* job = receiveJob(notification, "REMOVE_JOB_FROM_SESSION_QUEUE");
  if (job == nullptr) return;
  if (queues().getCurrentActiveSessionJobQueueElement(job->queueType) == job) {
    notify(notifications::SessionJobQueueCmds::SESSION_QUEUE_JOB_COMPLETE_NOTIFICATION, job);
  } else {
    queues().removeJobFromSessionJobQueue(job);
  }
}

void SessionJobQueueCmds::handleJobCompleteNotification(const INotification& notification) {
  const QueueNotificationVo* job =
      receiveJob(notification, "SESSION_QUEUE_JOB_COMPLETE_NOTIFICATION");
  if (job == nullptr) return;
  const auto type = job->queueType;
  queues().decrementActiveSession(type);
  if (QueueNotificationVo* next = queues().popNextFromSessionJobQueue(type)) {
    start(next);
  } else {
    queues().setCurrentActiveSessionJobQueueElement(type, nullptr);
  }
}

}  // namespace velto::ProductsPanel
