#pragma once

#include <atomic>
#include <charconv>
#include <cstdint>
#include <string>

namespace velto::ProductsPanel {

// Names a session. Whatever outlives a call holds the number: it never comes back, while the
// session's address can be given to the next one.
enum class SessionNumber : std::uint64_t { NONE = 0 };

inline SessionNumber newSessionNumber() {
  static std::atomic<std::uint64_t> last = 0;
  return SessionNumber{++last};
}

// As messages name the session.
inline std::string toText(SessionNumber session) {
  return std::to_string(static_cast<std::uint64_t>(session));
}
// `NONE` for another text.
inline SessionNumber toSessionNumber(const std::string& text) {
  std::uint64_t number = 0;
  std::from_chars(text.data(), text.data() + text.size(), number);
  return SessionNumber{number};
}

}  // namespace velto::ProductsPanel
