#pragma once

#include <atomic>
#include <chrono>
#include <condition_variable>
#include <deque>
#include <functional>
#include <memory>
#include <mutex>
#include <string>

#include "core/host/MessageObject.h"
#include "yelmutils/EventUtils.h"
#include "yelmutils/NativeThread.h"

namespace velto::ProductsPanel {

// The worker: the thread that does the plug-in's queued work. It first sends the notification
// "APPLICATION_STARTUP", then handles one message at a time, and sleeps while there is none. The
// user's clicks go before most other messages. The worker can be started and stopped only once.
class GlobalMessageHandler {
 public:
  using Task = std::function<void()>;
  using Limit = std::chrono::milliseconds;

  GlobalMessageHandler();
  // Doesn't stop the thread. Call closeThread() before.
  ~GlobalMessageHandler();
  GlobalMessageHandler(const GlobalMessageHandler&) = delete;
  GlobalMessageHandler& operator=(const GlobalMessageHandler&) = delete;

  // Starts the worker's thread, unless it is running, and returns true. Returns false when that
  // fails, or when the worker was told to stop before.
  [[nodiscard]] bool initMessageHandler();
  // Whether the worker has been told to stop.
  bool isStopped() const;
  // Queues a message for the worker, or deletes it when the worker was told to stop. Always returns
  // true.
  //
  // A click of the user goes before the messages that wait, even before earlier clicks in other
  // rows. But it stays behind a message that it may depend on, such as an earlier click in the same
  // row or the answer to a dialog.
  bool addMessagetoQueue(std::unique_ptr<const MessageObject> message);
  // Deletes the waiting messages with this name whose data contains the text. With an empty text,
  // deletes all that have the name.
  void dropMessages(const std::string& name, const std::string& text);
  // Whether a host message with this name, such as "SignedOut", waits for the worker.
  bool isMessageWaiting(const std::string& name) const;
  // Whether such a message waits for the worker, or the worker is handling it now.
  bool isMessagePending(const std::string& name) const;
  // Whether a click of the user waits for the worker. If `text` isn't empty, looks only for clicks
  // whose data contains it, such as the name of a row.
  bool isClickWaiting(const std::string& text = "") const;

  // Runs the task on the worker, before the messages that wait, and waits until it has run. Called
  // on the worker itself, or while there is no worker, it runs the task at once.
  //
  // Returns whether the task has run. Returns false after the limit: the task may still run later,
  // so it has to own all that it uses. Returns false, too, if the worker stops before it gets to
  // the task.
  bool runOnWorker(Task task, Limit limit);
  // Whether a task of runOnWorker() waits for the worker.
  bool isTaskWaiting() const;

  // Handles the next message that waits. Meant for a long command on the worker, in the middle of
  // its work. Does nothing if that message has to wait for the command's end, such as a sign-out.
  // The panel doesn't call this.
  void processSingleMessage();

  // Tells the worker to stop after the message that it is handling. Deletes all messages that wait.
  void requestStop();
  // Stops the worker, waits until it has ended, and returns true. Returns false when it hasn't
  // ended within the limit. The worker is then still running, so nothing that it uses may be
  // deleted.
  bool closeThread(Limit limit);

  // Whether the calling thread is the worker.
  bool isWorkerThread() const;

 private:
  enum ThreadState { RUNNING = 0, STOP_REQUESTED = 1, STOPPED = 2 };
  // A task of runOnWorker(), and what has become of it.
  struct Job {
    Task task;
    enum { WAITING, DONE, DROPPED } state = WAITING;
  };
  using Message = std::unique_ptr<const MessageObject>;

  static void MessageSpawnProc(void* handler);
  void run();
  bool runNextJob();
  bool handleNextMessage();
  void waitForWork();
  void wakeUp();
  void destroyEvent();
  void endWork();

  YELMUtils::NativeThread messageThread;
  std::atomic<ThreadState> threadState{STOPPED};

  // Protects all members that are declared below it. While you hold it, lock no other mutex but the
  // one inside `wakeUpEvent`.
  mutable std::mutex mutex;
  std::deque<Message> messageQueue;
  std::string handledMessage;  // the name of the one that the worker handles now; empty if none
  // The tasks of runOnWorker() that wait.
  std::deque<std::shared_ptr<Job>> jobs;
  // Notified when a task of runOnWorker() has run, and when the worker ends.
  std::condition_variable jobEnded;
  // Wakes the worker when there is something to do. Null if it couldn't be made, and after
  // closeThread().
  YELM_Event_t wakeUpEvent;
  bool isClosed = false;                // whether the worker was told to stop
  bool hasWorker = false;               // whether the thread has started, and not ended yet
  std::atomic<pthread_t> workerThread;  // the worker's thread; 0 while none runs
};

}  // namespace velto::ProductsPanel
