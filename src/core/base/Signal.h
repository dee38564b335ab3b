#pragma once

#include <string_view>
#include <type_traits>

#include "core/base/SessionNumber.h"

namespace velto::ProductsPanel {

// The name of a notification, with the type of what its body points to, or `void` when it has no
// body. The framework itself carries only texts and addresses. With the signal, the compiler checks
// that sender and receiver use the same type: see notify(), bodyOf() and BaseCommand::on().
template <typename Body>
struct Signal {
  const char* name;
  // Distinguishes the signal from another one with the same name. Empty for nearly all signals.
  const char* type = "";
};

// A signal whose notification may also be sent without a body. Its receivers then get null.
template <typename Body>
struct OptionalSignal : Signal<Body> {};

// A type of notification body that can be found by its number, such as a session. If such a body no
// longer exists, a `PendingNotification` is sent with null in its place. The type has a member
// `number`, and a static function `find` that returns the body with this number, or null.
template <typename Body>
concept Numbered = requires(Body& body) {
  Body::find(body.number);
};

// A notification that is to be sent later, if at all: when a dialog is answered, a job gets its
// turn, or a run ends. It doesn't own the body. When the body is a session that has ended since,
// the notification is sent with null.
class PendingNotification {
 public:
  // Makes an empty notification: sending it does nothing.
  PendingNotification() = default;
  PendingNotification(Signal<void> signal) : signalName(signal.name), signalType(signal.type) {}
  template <typename Body>
  PendingNotification(Signal<Body> signal, std::type_identity_t<Body>* body)
      : signalName(signal.name), signalType(signal.type), signalBody(body) {
    static_assert(!std::is_same_v<Body, void>, "the signal has no body");
    if constexpr (!std::is_void_v<Body>) {
      static_assert(sizeof(Body) > 0, "whether the body has a number can't be told yet");
    }
    if constexpr (Numbered<Body>) {
      if (body != nullptr) number = body->number;
      find = [](SessionNumber session) -> const void* { return Body::find(session); };
    }
  }

  bool empty() const { return *signalName == '\0'; }
  const char* name() const { return signalName; }
  const char* type() const { return signalType; }
  const void* body() const { return find != nullptr ? find(number) : signalBody; }

  // Whether this is a notification of the signal.
  template <typename Body>
  bool isFor(Signal<Body> signal) const {
    return std::string_view(signalName) == signal.name &&
           std::string_view(signalType) == signal.type;
  }
  // Returns the body if this is a notification of the signal, otherwise null.
  template <typename Body>
  Body* bodyFor(Signal<Body> signal) const {
    return isFor(signal) ? static_cast<Body*>(const_cast<void*>(body())) : nullptr;
  }

 private:
  const char* signalName = "";
  const char* signalType = "";
  const void* signalBody = nullptr;
  SessionNumber number = SessionNumber::NONE;
  const void* (*find)(SessionNumber session) = nullptr;
};

}  // namespace velto::ProductsPanel
