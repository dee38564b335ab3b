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

// Returns the object that the map has for the name. Null when it has none.
template <typename T>
T* findIn(const std::map<std::string, T*>& map, const std::string& name) {
  const auto entry = map.find(name);
  return entry == map.end() ? nullptr : entry->second;
}

// Removes the name from the map, and returns its object. Null when the map doesn't have the name.
template <typename T>
T* takeFrom(std::map<std::string, T*>& map, const std::string& name) {
  const auto entry = map.extract(name);
  return entry ? entry.mapped() : nullptr;
}

// A registry for the whole process, in which objects are found by a key. Facades, controllers,
// models and `View`s add themselves in their constructors and remove themselves in their
// destructors. cleanCache() deletes all objects that are left.
//
// find() and remove() may be called at any time: also by the destructors that cleanCache() runs,
// and afterwards, while the process exits. They find nothing then, and take no lock.
template <typename T>
class InstanceMap {
 public:
  constexpr InstanceMap() = default;
  ~InstanceMap() { cleanCache(); }
  InstanceMap(const InstanceMap&) = delete;
  InstanceMap& operator=(const InstanceMap&) = delete;

  // Returns the object that is registered under the key. Null when there is none.
  T* find(const std::string& key) const {
    T* value = nullptr;
    withCache([&](const Map& map) { value = findIn(map, key); });
    return value;
  }

  // Registers the object under the key. cleanCache() will delete it, unless it was removed before.
  // Returns false, and changes nothing, when the key already has one.
  bool insert(const std::string& key, T* value) {
    const std::lock_guard lock(cacheLock);
    return openCache().try_emplace(key, value).second;
  }

  // Removes the key, and returns its object without deleting it. Null when the key has none. A
  // controller, model or `View` still belongs to its facade.
  T* remove(const std::string& key) {
    T* value = nullptr;
    withCache([&](Map& map) { value = takeFrom(map, key); });
    return value;
  }

  // Removes the key if it still has this object. Destructors call it, since by then a newer object
  // may be registered under the key.
  void remove(const std::string& key, const T* value) {
    withCache([&](Map& map) {
      if (findIn(map, key) == value) map.erase(key);
    });
  }

  // Returns a list of the registry's keys. It is no copy: nothing may be added or removed while it
  // is read. The panel doesn't call this.
  Interfaces::NameList getKeyAggregate() {
    const std::lock_guard lock(cacheLock);
    return Patterns::listKeys(openCache());
  }

  // Calls the function with each object, in the order of the keys. The registry isn't locked
  // meanwhile. The panel doesn't call this.
  template <typename F>
  void forEachValue(F function) const {
    std::vector<T*> values;
    withCache([&](const Map& map) {
      for (const auto& [key, value] : map) values.push_back(value);
    });
    for (T* value : values) function(value);
  }

  // Makes the registry's map, unless there is one. The first insert() would do it, too.
  void createCache() {
    const std::lock_guard lock(cacheLock);
    openCache();
  }

  // Deletes all registered objects. Their destructors may call find() and remove(), which find
  // nothing any more. They must not call insert(), which would wait for ever. They must not send a
  // notification either: that may make a new facade, which calls insert().
  void cleanCache() {
    if (cache == nullptr) return;
    const std::lock_guard lock(cacheLock);
    const std::unique_ptr<Map> map(cache.exchange(nullptr));
    if (map == nullptr) return;
    for (const auto& [key, value] : *map) std::unique_ptr<T>(value).reset();
  }

 private:
  using Map = std::map<std::string, T*>;

  // Calls the function with the map of all registered objects, while `cacheLock` is held. Does
  // nothing when the map wasn't made yet, or when cleanCache() has deleted it.
  template <typename F>
  void withCache(F function) const {
    if (cache == nullptr) return;
    const std::lock_guard lock(cacheLock);
    if (Map* map = cache) function(*map);  // another thread may have deleted it
  }

  // Returns the registry's map, which has the registered objects by their keys. Makes it when there
  // is none. The caller must hold `cacheLock`.
  Map& openCache() {
    if (cache == nullptr) cache = std::make_unique<Map>().release();
    return *cache;
  }

  std::atomic<Map*> cache{nullptr};
  mutable FastMutex cacheLock;
};

}  // namespace PanelMVC
