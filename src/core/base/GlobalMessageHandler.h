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

// The worker thread, on which all queued work of the plug-in runs. Its first act is the
// notification "APPLICATION_STARTUP"; then it takes one message after the other and sleeps when
// there is none. It is started and stopped once.
class GlobalMessageHandler {
 public:
  using Task = std::function<void()>;
  using Limit = std::chrono::milliseconds;

  GlobalMessageHandler();
  // Neither stops the thread nor waits for it.
  ~GlobalMessageHandler();
  GlobalMessageHandler(const GlobalMessageHandler&) = delete;
  GlobalMessageHandler& operator=(const GlobalMessageHandler&) = delete;

  // False when no thread could be started, and after a stop.
  [[nodiscard]] bool initMessageHandler();
  // Whether a stop was asked for.
  bool isStopped() const;
  // Always true. A click of the user overtakes what waits, so several are served newest first; but
  // none overtakes one in the same row, the answer to a dialog, a choice or the end of an earlier
  // window. Once the worker is to stop, the message is only deleted.
  bool addMessagetoQueue(std::unique_ptr<const MessageObject> message);
  // Drops the messages of that name that wait and whose data has the text.
  void dropMessages(const std::string& name, const std::string& text);
  bool isMessageWaiting(const std::string& name) const;
  // Whether the user has done something that nobody has looked at yet, and whose data has the text.
  bool isClickWaiting(const std::string& text = "") const;

  // Runs the task on the worker, before any message that waits, and returns when it has run. False
  // when the limit ran out, and it runs later, or when the worker stopped first, and it never does:
  // so the task owns all it uses. On the worker itself, and without one, it runs at once.
  bool runOnWorker(Task task, Limit limit);
  bool isTaskWaiting() const;

  // Lets a long command on the worker serve the next message in the middle of its own work, unless
  // that one has to wait for the command's end.
  void processSingleMessage();

  // The worker ends after the message in hand; what still waits is dropped.
  void requestStop();
  // Asks for the stop and waits for it. False when the limit ran out: the worker then still uses
  // whatever it knows.
  bool closeThread(Limit limit);

  bool isWorkerThread() const;

 private:
  enum ThreadState { RUNNING = 0, STOP_REQUESTED = 1, STOPPED = 2 };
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

  // Guards what follows. While it is held only the event's own lock is taken.
  mutable std::mutex mutex;
  std::deque<Message> messageQueue;
  std::deque<std::shared_ptr<Job>> jobs;
  std::condition_variable jobEnded;     // also the worker's own end
  YELM_Event_t wakeUpEvent;             // null when there is none, and after the end
  bool isClosed = false;                // takes no more messages
  bool hasWorker = false;               // from the start of the thread to its last job
  std::atomic<pthread_t> workerThread;  // 0 until the worker runs
};

}  // namespace velto::ProductsPanel
