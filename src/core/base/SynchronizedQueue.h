#pragma once

#include <deque>
#include <mutex>
#include <utility>

#include "core/base/PlatformLock.h"

namespace velto::ProductsPanel {

// A queue that several threads may use at once. None of its functions waits for an element. The
// panel doesn't use this class.
template <typename T>
class SynchronizedQueue {
 public:
  SynchronizedQueue() { mLock.init(); }
  ~SynchronizedQueue() { mLock.deleteLock(); }
  SynchronizedQueue(const SynchronizedQueue&) = delete;
  SynchronizedQueue& operator=(const SynchronizedQueue&) = delete;

  // Adds the element at the end. Always returns true.
  bool push(T element) {
    const std::lock_guard guard(mLock);
    mQueue.push_back(std::move(element));
    return true;
  }
  // Adds the element at the beginning. Always returns true. The panel doesn't call this.
  bool pushFront(T element) {
    const std::lock_guard guard(mLock);
    mQueue.push_front(std::move(element));
    return true;
  }
  // Removes the first element, and stores it in `element`. When the queue is empty, returns false
  // and leaves `element` as it is.
  bool pop(T& element) {
    const std::lock_guard guard(mLock);
    if (mQueue.empty()) return false;
    element = std::move(mQueue.front());
    mQueue.pop_front();
    return true;
  }
  bool empty() const {
    const std::lock_guard guard(mLock);
    return mQueue.empty();
  }

 private:
  std::deque<T> mQueue;
  mutable PlatformLock mLock;
};

}  // namespace velto::ProductsPanel
