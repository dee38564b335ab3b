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

// The lists of names that the framework returns. They are read like this:
//
//   const NameList names = Facade::listCores();
//   const auto name = names->getIterator();
//   while (name->moveNext()) use(name->getCurrent());
namespace PanelMVC::Patterns {

// Walks from one position of a standard container to another. `Converter` returns the element at a
// position. Several threads may share an iterator.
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

  // Sets the range over which the iterator walks, from `begin` up to but not including `end`. The
  // next moveNext() leads to `begin`. This function is const, as moveNext() is, although both
  // change the iterator.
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
  mutable std::optional<Position> currentPosition;  // empty before the first moveNext()
};

// A function object that returns the element to which a container's iterator points.
struct DefaultIteratorConverter {
  const auto& operator()(const auto& position) const { return *position; }
};

// A function object that returns the key of the entry to which a map's iterator points.
struct KeyConverter {
  const auto& operator()(const auto& position) const { return position->first; }
};

// Presents a standard container as an `IAggregate`, the framework's interface for lists. The list
// has the container's elements or, when `Converter` is `KeyConverter`, the keys of a map.
//
// This object holds the container itself or, when `Container` is a reference type, refers to one
// that somebody else keeps.
template <typename Container, typename Converter = DefaultIteratorConverter,
          typename T = std::string>
class StdContainerAggregate : public virtual Interfaces::IAggregate<T> {
 public:
  using Position = typename std::remove_reference_t<Container>::const_iterator;
  using IteratorImplement = Iterator<T, Position, Converter>;

  StdContainerAggregate() = default;
  explicit StdContainerAggregate(Container container) : container(container) {}

  // Makes the iterator walk over this list. The iterator's next moveNext() leads to the first
  // element. Throws std::bad_cast unless the iterator is of the type that getIterator() makes.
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

// A list of names that keeps copies of them, and so depends on no other object.
using PlainNameList = StdContainerAggregate<std::list<std::string>>;

// Returns a list of the map's keys. It is no copy: the map has to outlive it.
template <typename Map>
Interfaces::NameList listKeys(const Map& map) {
  return std::make_unique<StdContainerAggregate<const Map&, KeyConverter>>(map);
}

}  // namespace PanelMVC::Patterns
