#pragma once

#include <condition_variable>
#include <deque>
#include <functional>
#include <mutex>

#include "yelmutils/NativeThread.h"

namespace host {

// Runs tasks one after the other, on a thread of its own. They hand messages to the plug-in, which
// so gets a result also while the host's own thread waits inside it.
class Delivery {
 public:
  using Task = std::function<void()>;

  Delivery();
  ~Delivery() { stop(); }

  void add(Task task);
  // Drops what still waits, and all that comes later.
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
