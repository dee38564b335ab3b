#pragma once

#include <atomic>
#include <charconv>
#include <cstdint>
#include <string>

namespace velto::ProductsPanel {

// Identifies a session. What may outlive the session keeps this number and not a pointer: the
// number is never used again, while a new session may get the same address.
enum class SessionNumber : std::uint64_t { NONE = 0 };

// Returns a number that no session has had yet.
inline SessionNumber newSessionNumber() {
  static std::atomic<std::uint64_t> last = 0;
  return SessionNumber{++last};
}

// Writes the number as messages name the session.
inline std::string toText(SessionNumber session) {
  return std::to_string(static_cast<std::uint64_t>(session));
}
// Reads a number that toText() has written. `NONE` when the text doesn't begin with a number.
inline SessionNumber toSessionNumber(const std::string& text) {
  std::uint64_t number = 0;
  std::from_chars(text.data(), text.data() + text.size(), number);
  return SessionNumber{number};
}

}  // namespace velto::ProductsPanel
