#pragma once

#include <string_view>
#include <type_traits>

#include "core/base/SessionNumber.h"

namespace velto::ProductsPanel {

// A notification's name, with the type of what its body points to; `void` for none. The framework
// carries texts and addresses; notify(), bodyOf() and BaseCommand::on() hold sender and
// receiver to the type.
template <typename Body>
struct Signal {
  const char* name;
  // Tells apart the signals that share a name.
  const char* type = "";
};

// A signal that may also be sent without its body.
template <typename Body>
struct OptionalSignal : Signal<Body> {};

// A body that is found again by its number, while it is there.
template <typename Body>
concept Numbered = requires(Body& body) {
  Body::find(body.number);
};

// A notification that is sent later, if at all: a dialog's answer, the turn of a job, the end of a
// run. The body is borrowed; that of a session which has ended is null.
class PendingNotification {
 public:
  // Sends nothing.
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

  template <typename Body>
  bool isFor(Signal<Body> signal) const {
    return std::string_view(signalName) == signal.name &&
           std::string_view(signalType) == signal.type;
  }
  // Null when it is for another signal.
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
