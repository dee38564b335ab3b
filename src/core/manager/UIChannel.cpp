#include "core/manager/UIChannel.h"

#include <iterator>
#include <utility>

#include "core/host/Guarded.h"

namespace velto::ProductsPanel {

namespace {

// A window may stay closed for weeks. When this many messages wait, each new one removes those that
// it replaces.
constexpr std::size_t kLongBacklog = 50;

bool isAbout(const Messageinfo& message, const std::string& subject) {
  const std::string& name = message.subject.name;
  return name.starts_with(subject) &&
         (name.size() == subject.size() || name[subject.size()] == '/');
}

// Erases the messages that this one replaces, except those that a window has to get in any case.
void eraseOld(std::deque<Messageinfo>& messages, const Messageinfo& message) {
  if (!message.subject.isWhole) return;
  std::erase_if(messages, [&](const Messageinfo& other) {
    return !other.subject.isOwed && isAbout(other, message.subject.name);
  });
}

}  // namespace

void UIChannel::addView(const std::string& instanceID) {
  const std::lock_guard lock(mutex);
  mViewInstances[instanceID] = ++arrivalCount;
  sayAgain();
}

void UIChannel::removeView(const std::string& instanceID, int arrivals) {
  const std::lock_guard lock(mutex);
  const auto view = mViewInstances.find(instanceID);
  if (view != mViewInstances.end() && view->second <= arrivals) mViewInstances.erase(view);
}

int UIChannel::arrivals() const {
  const std::lock_guard lock(mutex);
  return arrivalCount;
}

bool UIChannel::hasView(const std::string& instanceID) const {
  const std::lock_guard lock(mutex);
  return mViewInstances.contains(instanceID);
}

bool UIChannel::hasViews() const {
  const std::lock_guard lock(mutex);
  return !mViewInstances.empty();
}

bool UIChannel::keep(Messageinfo message) {
  const std::lock_guard lock(mutex);
  if (isAnyoneThere() && mUIBacklog.empty() && !isDraining) {
    remember(std::move(message));
    return false;
  }
  eraseOld(standing, message);
  if (mUIBacklog.size() >= kLongBacklog) eraseOld(mUIBacklog, message);
  mUIBacklog.push_back(std::move(message));
  return true;
}

void UIChannel::keepFirst(const Messageinfo& message) {
  const std::lock_guard lock(mutex);
  sayAgain();
  mUIBacklog.push_front(message);
}

void UIChannel::repeat() {
  const std::lock_guard lock(mutex);
  sayAgain();
}

void UIChannel::drop(const std::string& subject) {
  const std::lock_guard lock(mutex);
  const auto isMeant = [&](const Messageinfo& message) { return isAbout(message, subject); };
  std::erase_if(mUIBacklog, isMeant);
  std::erase_if(standing, isMeant);
}

void UIChannel::dropAll() {
  const std::lock_guard lock(mutex);
  mUIBacklog.clear();
  standing.clear();
}

bool UIChannel::isAnyoneThere() const {
  return !mViewInstances.empty() || isContainerTheView();
}

void UIChannel::remember(Messageinfo message) {
  eraseOld(standing, message);
  if (message.subject.name.empty() || message.subject.isForOneView) return;
  if (!isContainerTheView()) message.subject.isOwed = false;
  standing.push_back(std::move(message));
}

void UIChannel::sayAgain() {
  mUIBacklog.insert(mUIBacklog.begin(), std::move_iterator(standing.begin()),
                    std::move_iterator(standing.end()));
  standing.clear();
}

void UIChannel::drain(const Send& send) {
  {
    const std::lock_guard lock(mutex);
    if (std::exchange(isDraining, true)) return;
  }
  Messageinfo message;
  while (takeNext(message)) guarded(message.name.c_str(), [&] { send(message); });
}

bool UIChannel::takeNext(Messageinfo& message) {
  const std::lock_guard lock(mutex);
  if (!isAnyoneThere() || mUIBacklog.empty()) {
    isDraining = false;
    return false;
  }
  message = std::move(mUIBacklog.front());
  mUIBacklog.pop_front();
  remember(message);
  return true;
}

}  // namespace velto::ProductsPanel
