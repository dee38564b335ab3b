#include "core/manager/UIChannel.h"

#include <utility>

#include "core/host/Guarded.h"

namespace velto::ProductsPanel {

void UIChannel::addView(const std::string& instanceID) {
  const std::lock_guard lock(mutex);
  mViewInstances.insert(instanceID);
}

void UIChannel::removeView(const std::string& instanceID) {
  const std::lock_guard lock(mutex);
  mViewInstances.erase(instanceID);
}

bool UIChannel::hasView(const std::string& instanceID) const {
  const std::lock_guard lock(mutex);
  return mViewInstances.contains(instanceID);
}

bool UIChannel::keep(Messageinfo message) {
  const std::lock_guard lock(mutex);
  if (!mViewInstances.empty() && mUIBacklog.empty() && !isDraining) return false;
  if (message.subject.isWhole) eraseAbout(message.subject.name);
  mUIBacklog.push_back(std::move(message));
  return true;
}

void UIChannel::keepFirst(const Messageinfo& message) {
  const std::lock_guard lock(mutex);
  mUIBacklog.push_front(message);
}

void UIChannel::drop(const std::string& subject) {
  const std::lock_guard lock(mutex);
  eraseAbout(subject);
}

void UIChannel::eraseAbout(const std::string& subject) {
  std::erase_if(mUIBacklog, [&](const Messageinfo& message) {
    return message.subject.name.starts_with(subject);
  });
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
  if (mViewInstances.empty() || mUIBacklog.empty()) {
    isDraining = false;
    return false;
  }
  message = std::move(mUIBacklog.front());
  mUIBacklog.pop_front();
  return true;
}

}  // namespace velto::ProductsPanel
