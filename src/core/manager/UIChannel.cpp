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

bool UIChannel::keep(const Messageinfo& message) {
  const std::lock_guard lock(mutex);
  if (!mViewInstances.empty() && mUIBacklog.empty() && !isDraining) return false;
  mUIBacklog.push_back(message);
  return true;
}

void UIChannel::keepFirst(const Messageinfo& message) {
  const std::lock_guard lock(mutex);
  mUIBacklog.push_front(message);
}

void UIChannel::dropQuestions() {
  const std::lock_guard lock(mutex);
  std::erase_if(mUIBacklog, [](const Messageinfo& message) { return message.name == "ShowPopup"; });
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
