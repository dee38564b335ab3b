#pragma once

#include <atomic>
#include <functional>
#include <utility>

namespace platform {

// A function of the operating-system layer that a test can replace. It is called like any function.
// `replaceWith` has another one called for as long as the returned object lives:
//
//   auto noonForever = platform::now.replaceWith([] { return kNoon; });
template <typename Signature>
class Replaceable;

template <typename Result, typename... Arguments>
class Replaceable<Result(Arguments...)> {
 public:
  using Body = std::function<Result(Arguments...)>;

  // Keeps a test's function in place of the real one for as long as this object lives.
  class Replacement {
   public:
    Replacement(std::atomic<const Body*>& slot, Body body)
        : slot(slot), body(std::move(body)), previous(slot.exchange(&this->body)) {}
    ~Replacement() { slot.store(previous); }
    Replacement(const Replacement&) = delete;
    Replacement& operator=(const Replacement&) = delete;

   private:
    std::atomic<const Body*>& slot;
    const Body body;
    const Body* const previous;
  };

  // Takes the function to call unless a test replaces it. A `Replaceable` has no destructor of its
  // own, as threads may still call it while the process exits.
  constexpr explicit Replaceable(Result (*real)(Arguments...)) : real(real) {}

  Result operator()(Arguments... arguments) const {
    const Body* body = replacement.load(std::memory_order_acquire);
    return body ? (*body)(std::forward<Arguments>(arguments)...)
                : real(std::forward<Arguments>(arguments)...);
  }

  // Has `body` called in place of the function, until the returned object is destroyed.
  [[nodiscard]] Replacement replaceWith(Body body) {
    return Replacement(replacement, std::move(body));
  }

 private:
  Result (*const real)(Arguments...);
  std::atomic<const Body*> replacement{nullptr};
};

}  // namespace platform
