#pragma once

#include <condition_variable>
#include <deque>
#include <functional>
#include <mutex>
#include <thread>

#include "host/Message.h"

namespace host {

// Hands messages over one after the other, on a thread of its own. So a result arrives also while
// the host's own thread waits inside the plug-in.
class Delivery {
 public:
  using Send = std::function<void(const Message&)>;

  explicit Delivery(Send send);
  ~Delivery() { stop(); }

  void add(Message message);
  // Drops what still waits, and all that comes later.
  void stop();

 private:
  void run();

  const Send send;
  std::mutex mutex;
  std::condition_variable changed;
  std::deque<Message> waiting;
  bool isStopped = false;
  std::thread thread;  // the last member: it uses the others
};

}  // namespace host
