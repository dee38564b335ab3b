#pragma once

#include <deque>
#include <mutex>
#include <utility>

#include "core/base/PlatformLock.h"

namespace velto::ProductsPanel {

// A queue that several threads use. Nothing in it waits.
template <typename T>
class SynchronizedQueue {
 public:
  SynchronizedQueue() { mLock.init(); }
  ~SynchronizedQueue() { mLock.deleteLock(); }
  SynchronizedQueue(const SynchronizedQueue&) = delete;
  SynchronizedQueue& operator=(const SynchronizedQueue&) = delete;

  bool push(T element) {
    const std::lock_guard guard(mLock);
    mQueue.push_back(std::move(element));
    return true;
  }
  bool pushFront(T element) {
    const std::lock_guard guard(mLock);
    mQueue.push_front(std::move(element));
    return true;
  }
  // False, and the argument unchanged, when there is nothing.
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
