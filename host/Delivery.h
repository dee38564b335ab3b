#pragma once

#include <condition_variable>
#include <deque>
#include <functional>
#include <mutex>

#include "yelmutils/NativeThread.h"

namespace host {

// Runs tasks one after the other, on a thread of its own. The tasks hand messages to the plug-in.
// In this way the plug-in gets them even while the host's own thread waits inside it.
class Delivery {
 public:
  using Task = std::function<void()>;

  Delivery();
  ~Delivery() { stop(); }

  void add(Task task);
  // Ends the thread when its current task is done. Tasks that still wait, or are added later, never
  // run.
  void stop();

 private:
  void run();

  std::mutex mutex;
  std::condition_variable changed;
  std::deque<Task> waiting;
  bool isStopped = false;
  YELMUtils::NativeThread thread;
};

}  // namespace host
