#pragma once

#include <atomic>
#include <map>
#include <memory>
#include <mutex>
#include <string>
#include <vector>

#include "panelmvc/Mutex.h"
#include "panelmvc/NameList.h"

namespace PanelMVC {

// The framework's maps hold pointers that aren't null, so null says that there is no such name.
template <typename T>
T* findIn(const std::map<std::string, T*>& map, const std::string& name) {
  const auto entry = map.find(name);
  return entry == map.end() ? nullptr : entry->second;
}

template <typename T>
T* takeFrom(std::map<std::string, T*>& map, const std::string& name) {
  const auto entry = map.extract(name);
  return entry ? entry.mapped() : nullptr;
}

// A process-wide registry: which instance stands for a key. Instances enter and leave it
// themselves, in their constructors and destructors; cleanCache() deletes those that are still
// there.
//
// Nothing is locked where there is no map. So a registry that was emptied, or never filled, can be
// asked from anywhere, also by the destructors that cleanCache() runs and while the process exits.
template <typename T>
class InstanceMap {
 public:
  constexpr InstanceMap() = default;
  ~InstanceMap() { cleanCache(); }
  InstanceMap(const InstanceMap&) = delete;
  InstanceMap& operator=(const InstanceMap&) = delete;

  // Null when there is none.
  T* find(const std::string& key) const {
    T* value = nullptr;
    withCache([&](const Map& map) { value = findIn(map, key); });
    return value;
  }

  // False when the key is taken; it keeps its value.
  bool insert(const std::string& key, T* value) {
    const std::lock_guard lock(cacheLock);
    return openCache().try_emplace(key, value).second;
  }

  // Gives back what the key stood for, or null.
  T* remove(const std::string& key) {
    T* value = nullptr;
    withCache([&](Map& map) { value = takeFrom(map, key); });
    return value;
  }

  // For destructors: the key may stand for a newer instance by now, which stays.
  void remove(const std::string& key, const T* value) {
    withCache([&](Map& map) {
      if (findIn(map, key) == value) map.erase(key);
    });
  }

  Interfaces::NameList getKeyAggregate() {
    const std::lock_guard lock(cacheLock);
    return Patterns::listKeys(openCache());
  }

  // Calls the function with each value, in order of key. It runs without the lock.
  template <typename F>
  void forEachValue(F function) const {
    std::vector<T*> values;
    withCache([&](const Map& map) {
      for (const auto& [key, value] : map) values.push_back(value);
    });
    for (T* value : values) function(value);
  }

  void createCache() {
    const std::lock_guard lock(cacheLock);
    openCache();
  }

  // Deletes the instances. The map is taken away first, since their destructors look for themselves
  // in it. Whoever wants to register something waits until all are gone, so no destructor may do
  // it, nor send a notification.
  void cleanCache() {
    if (cache == nullptr) return;
    const std::lock_guard lock(cacheLock);
    const std::unique_ptr<Map> map(cache.exchange(nullptr));
    if (map == nullptr) return;
    for (const auto& [key, value] : *map) std::unique_ptr<T>(value).reset();
  }

 private:
  using Map = std::map<std::string, T*>;

  template <typename F>
  void withCache(F function) const {
    if (cache == nullptr) return;
    const std::lock_guard lock(cacheLock);
    if (Map* map = cache) function(*map);  // it may have gone while this thread waited
  }

  // To be called under the lock.
  Map& openCache() {
    if (cache == nullptr) cache = std::make_unique<Map>().release();
    return *cache;
  }

  std::atomic<Map*> cache{nullptr};
  mutable FastMutex cacheLock;
};

}  // namespace PanelMVC
