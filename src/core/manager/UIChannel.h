#pragma once

#include <deque>
#include <functional>
#include <mutex>
#include <set>
#include <string>

#include "core/base/ManagerServices.h"

namespace velto::ProductsPanel {

// A message for the user interface.
struct Messageinfo {
  std::string name;
  std::string payload;
  ViewSubject subject = {};
};

// The views of the user interface, and the messages that wait while there is none. Each message
// leaves once and in order, whatever views come and go meanwhile, unless a later one makes it
// needless before.
class UIChannel {
 public:
  using Send = std::function<void(const Messageinfo& message)>;

  // Call drain() next.
  void addView(const std::string& instanceID);
  void removeView(const std::string& instanceID);
  bool hasView(const std::string& instanceID) const;

  // Keeps the message when no view is there or others wait before it. Otherwise the caller sends
  // it.
  bool keep(Messageinfo message);
  // Puts the message before all that wait, for the next drain().
  void keepFirst(const Messageinfo& message);
  // Drops what waits and tells about that, or about a part of it.
  void drop(const std::string& subject);
  void dropAll() { drop(""); }
  // Sends what waits, without a lock, and stops when no view is left. One caller at a time does it:
  // another one returns at once.
  void drain(const Send& send);

 private:
  bool takeNext(Messageinfo& message);
  // Under the lock.
  void eraseAbout(const std::string& subject);

  mutable std::mutex mutex;
  std::set<std::string> mViewInstances;
  std::deque<Messageinfo> mUIBacklog;
  bool isDraining = false;
};

}  // namespace velto::ProductsPanel
