#pragma once

#include <algorithm>
#include <deque>
#include <mutex>
#include <string>

namespace host {

// Says which native session may change the machine's applications: one at a time, in the order in
// which they asked.
class DeploymentLock {
 public:
  // Asks for the lock. False while another session has it: then this one waits for its turn.
  bool acquire(const std::string& session) {
    const std::lock_guard lock(mutex);
    if (std::ranges::find(queue, session) == queue.end()) queue.push_back(session);
    return queue.front() == session;
  }
  // Gives up the lock, or the session's place among those that wait. Returns the session that gets
  // the lock because of that, or an empty text.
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
  std::deque<std::string> queue;  // the first one has the lock
};

}  // namespace host
