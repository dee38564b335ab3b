#pragma once

#include <algorithm>
#include <deque>
#include <mutex>
#include <string>

namespace host {

// Who may change the machine's applications: one session at a time, in the order in which they
// asked.
class DeploymentLock {
 public:
  // False while another has it: this one then waits.
  bool acquire(const std::string& session) {
    const std::lock_guard lock(mutex);
    if (std::ranges::find(queue, session) == queue.end()) queue.push_back(session);
    return queue.front() == session;
  }
  // Gives up the lock, or the place among those who wait. Whose turn has come, else empty.
  std::string release(const std::string& session) {
    const std::lock_guard lock(mutex);
    const bool hadLock = !queue.empty() && queue.front() == session;
    std::erase(queue, session);
    return hadLock && !queue.empty() ? queue.front() : "";
  }
  bool isFree() const {
    const std::lock_guard lock(mutex);
    return queue.empty();
  }

 private:
  mutable std::mutex mutex;
  std::deque<std::string> queue;  // the first one has it
};

}  // namespace host
