#pragma once

#include <climits>
#include <deque>
#include <functional>
#include <map>
#include <mutex>
#include <string>
#include <utility>

#include "core/base/ManagerServices.h"

namespace velto::ProductsPanel {

// A message for the user interface.
struct Messageinfo {
  std::string name;
  std::string payload;
  ViewSubject subject = {};
};

// The views of the user interface, and what they have to hear. Messages wait while no view is
// there, and leave in order. Each view that comes first hears what others were told and still
// holds. In some launch modes the container hears it in their place, and needs no view for that.
class UIChannel {
 public:
  using Send = std::function<void(const Messageinfo& message)>;

  explicit UIChannel(std::function<bool()> isContainerTheView = [] { return false; })
      : isContainerTheView(std::move(isContainerTheView)) {}

  // Call drain() next.
  void addView(const std::string& instanceID);
  // Not one that has come after so many arrivals.
  void removeView(const std::string& instanceID, int arrivals = INT_MAX);
  int arrivals() const;
  bool hasView(const std::string& instanceID) const;
  bool hasViews() const;

  // True when the message waits, since no view is there or others wait before it. Otherwise the
  // caller sends it.
  bool keep(Messageinfo message);
  // The next view hears this before all else.
  void keepFirst(const Messageinfo& message);
  // Those that are there hear again what holds. Call drain() next.
  void repeat();
  // Drops all that tells about the subject, or about a part of it.
  void drop(const std::string& subject);
  void dropAll();
  // Sends what waits, without a lock, and stops when no view is left. One caller at a time does it:
  // another one returns at once.
  void drain(const Send& send);

 private:
  bool takeNext(Messageinfo& message);
  // Under the lock.
  bool isAnyoneThere() const;
  void remember(Messageinfo message);
  void sayAgain();

  const std::function<bool()> isContainerTheView;
  mutable std::mutex mutex;
  std::map<std::string, int> mViewInstances;  // and which arrival it was
  int arrivalCount = 0;
  std::deque<Messageinfo> mUIBacklog;
  std::deque<Messageinfo> standing;  // was told, and holds
  bool isDraining = false;
};

}  // namespace velto::ProductsPanel
