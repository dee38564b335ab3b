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

// A message for the panel's window.
struct Messageinfo {
  std::string name;
  std::string payload;  // an XML document, or nothing
  ViewSubject subject = {};
};

// Keeps the messages for the panel's windows. While no window is open they wait, and then leave in
// their order. A new window also gets earlier messages, if their `ViewSubject` says so and nothing
// has replaced them since. In some launch modes the container is shown instead of a window, and
// gets the messages at any time.
class UIChannel {
 public:
  using Send = std::function<void(const Messageinfo& message)>;

  // `isContainerTheView` returns whether the messages go to the container, since the client's
  // launch mode shows that instead of the panel's window.
  explicit UIChannel(std::function<bool()> isContainerTheView = [] { return false; })
      : isContainerTheView(std::move(isContainerTheView)) {}

  // Adds a window that was opened, and queues the earlier messages that it has to get. Other open
  // windows get them again, too. Call drain() next.
  void addView(const std::string& instanceID);
  // Forgets the window with this id, since it was closed. Messages that still wait go to the next
  // window.
  //
  // `arrivals` is what arrivals() returned when the closing began: how many windows had been opened
  // until then. A window that was opened after that stays, even if it has the same id.
  void removeView(const std::string& instanceID, int arrivals = INT_MAX);
  // Returns how many windows have been opened so far.
  int arrivals() const;
  bool hasView(const std::string& instanceID) const;
  bool hasViews() const;

  // Returns false when the caller has to send the message now. Otherwise queues it and returns
  // true: no window is open, or other messages wait before it.
  bool keep(Messageinfo message);
  // Puts a message before all others in the queue, such as the user's filter for the list, which a
  // new window needs before the list itself. Call addView() and drain() next.
  void keepFirst(const Messageinfo& message);
  // Queues for the open windows all messages that a new window would get, even though they were
  // sent before. Needed when the client's launch mode ends: until then the container may have got
  // them in place of the windows. Call drain() next.
  void repeat();
  // Drops the messages about this subject, such as "list", and about its parts, such as
  // "list/error": those that wait, and those that a new window would get again.
  void drop(const std::string& subject);
  // Drops all messages: those that wait, and those that a new window would get again.
  void dropAll();
  // Calls `send` for each message that waits, until none is left or no window is open. No lock is
  // held meanwhile. Does nothing while another thread is doing this.
  void drain(const Send& send);

 private:
  // Takes the first message out of the queue. Returns false when none is left, or no window is
  // open.
  bool takeNext(Messageinfo& message);
  // Whether messages can be sent now: to an open window or, in some launch modes, to the container.
  // The caller holds the lock.
  bool isAnyoneThere() const;
  // Called when a message is being sent. Keeps it in `standing` if windows that open later have to
  // get it, too. The caller holds the lock.
  void remember(Messageinfo message);
  // Moves the messages in `standing` to the beginning of the queue. They were sent before, but a
  // new window needs them, too. Windows that were open already get them again. The caller holds the
  // lock.
  void sayAgain();

  const std::function<bool()> isContainerTheView;
  mutable std::mutex mutex;
  // The open windows by their ids. The value numbers the windows in the order in which they were
  // opened, from 1 on.
  std::map<std::string, int> mViewInstances;
  int arrivalCount = 0;
  // The messages that are still to be sent, the next one first.
  std::deque<Messageinfo> mUIBacklog;
  // The messages that were sent, and that a window which opens later gets, too. A message leaves
  // when a newer one replaces it.
  std::deque<Messageinfo> standing;
  bool isDraining = false;
};

}  // namespace velto::ProductsPanel
