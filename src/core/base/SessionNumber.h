#pragma once

#include <atomic>
#include <charconv>
#include <cstdint>
#include <string>

namespace velto::ProductsPanel {

// The number of a session. Keep this and not a pointer wherever the session may end before: a
// number is never used again, but a new session may get the same address.
enum class SessionNumber : std::uint64_t { NONE = 0 };

// Returns a number that no session has had yet.
inline SessionNumber newSessionNumber() {
  static std::atomic<std::uint64_t> last = 0;
  return SessionNumber{++last};
}

// Returns the number as a text. The panel adds it to each message from "Setup", so that the worker
// finds the session.
inline std::string toText(SessionNumber session) {
  return std::to_string(static_cast<std::uint64_t>(session));
}
// Reads a number that toText() has written. Returns `NONE` when the text doesn't begin with a
// number.
inline SessionNumber toSessionNumber(const std::string& text) {
  std::uint64_t number = 0;
  std::from_chars(text.data(), text.data() + text.size(), number);
  return SessionNumber{number};
}

}  // namespace velto::ProductsPanel
