#pragma once

#include <list>
#include <mutex>
#include <optional>
#include <stdexcept>
#include <string>
#include <type_traits>
#include <utility>

#include "panelmvc/Interfaces.h"
#include "panelmvc/Mutex.h"

// The lists of names that the framework hands out:
//
//   const NameList names = Facade::listCores();
//   const auto name = names->getIterator();
//   while (name->moveNext()) use(name->getCurrent());
namespace PanelMVC::Patterns {

// Walks a range of a container's positions; the converter makes the element of a position. Threads
// may share it.
template <typename T, typename Position, typename Converter>
class Iterator : public virtual Interfaces::IIterator<T> {
 public:
  const T& getCurrent() const override {
    const std::lock_guard lock(iteratorLock);
    checkRange();
    if (!currentPosition) {
      throw std::out_of_range("Iterator is out of range. Please use moveNext() method.");
    }
    if (currentPosition == endPosition) {
      throw std::out_of_range("Iterator is out of range. Please use reset() method.");
    }
    return Converter()(*currentPosition);
  }

  const T& operator*() const override { return getCurrent(); }

  bool moveNext() const override {
    const std::lock_guard lock(iteratorLock);
    checkRange();
    if (!currentPosition) {
      currentPosition = beginPosition;
    } else if (currentPosition != endPosition) {
      ++*currentPosition;
    }
    return currentPosition != endPosition;
  }

  void reset() const override {
    const std::lock_guard lock(iteratorLock);
    currentPosition.reset();
  }

  // Sets the range.
  virtual void operator()(const Position& begin, const Position& end) const {
    const std::lock_guard lock(iteratorLock);
    beginPosition = begin;
    endPosition = end;
    currentPosition.reset();
  }

 private:
  void checkRange() const {
    if (!beginPosition) throw std::runtime_error("Begin iterator is null.");
    if (!endPosition) throw std::runtime_error("End iterator is null.");
  }

  mutable FastMutex iteratorLock;
  mutable std::optional<Position> beginPosition, endPosition;
  mutable std::optional<Position> currentPosition;  // none before the first moveNext()
};

struct DefaultIteratorConverter {
  const auto& operator()(const auto& position) const { return *position; }
};

struct KeyConverter {
  const auto& operator()(const auto& position) const { return position->first; }
};

// Holds a container, or refers to one when Container is a reference type.
template <typename Container, typename Converter = DefaultIteratorConverter,
          typename T = std::string>
class StdContainerAggregate : public virtual Interfaces::IAggregate<T> {
 public:
  using Position = typename std::remove_reference_t<Container>::const_iterator;
  using IteratorImplement = Iterator<T, Position, Converter>;

  StdContainerAggregate() = default;
  explicit StdContainerAggregate(Container container) : container(container) {}

  // Takes only iterators of this kind of list.
  void setIterator(Interfaces::IIterator<T>& iterator) const override {
    dynamic_cast<IteratorImplement&>(iterator)(container.begin(), container.end());
  }

  std::unique_ptr<Interfaces::IIterator<T>> getIterator() const override {
    auto iterator = std::make_unique<IteratorImplement>();
    setIterator(*iterator);
    return iterator;
  }

  Container& get() { return container; }
  const Container& get() const { return container; }

 private:
  Container container;
};

using PlainNameList = StdContainerAggregate<std::list<std::string>>;

// The keys of a map that stays where it is.
template <typename Map>
Interfaces::NameList listKeys(const Map& map) {
  return std::make_unique<StdContainerAggregate<const Map&, KeyConverter>>(map);
}

}  // namespace PanelMVC::Patterns
