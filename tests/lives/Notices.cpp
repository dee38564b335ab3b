#include "tests/lives/Notices.h"

#include <algorithm>

#include "host/Desktop.h"
#include "host/Documents.h"

namespace test {

Notices::Notices(host::Desktop& desktop) : desktop(desktop) {
  desktop.replaceAnswer("vorq.notifications", [this](const host::Message& message) {
    hear(message);
    return "";
  });
}

void Notices::complain(const std::string& what, const std::string& row) {
  if (complaint.empty()) complaint = what + " \"" + row + "\"";
}

void Notices::hear(const host::Message& message) {
  const std::string row = host::textAt(host::textAt(message.data, "//payload"), "//updateContext");
  if (row.empty()) return;
  const std::string state = host::textAt(message.data, "//state");
  const std::string kind = host::textAt(message.data, "//sub-type");
  if (desktop.trace) desktop.trace("notified of: " + kind + " " + state + " " + row);
  if (state == "EXPIRED") shown.erase({kind, row});
  if (state == "NEW" && !shown.emplace(kind, row).second) {
    complain("the user is notified again of", row);
  }
}

void Notices::hearSignOut() {
  for (const auto& [kind, row] : shown) complain("the next user still sees the notice of", row);
}

std::string Notices::judge() {
  auto rows = desktop.state.products.rows();
  for (const auto& [kind, notified] : shown) {
    const bool isOffered = std::ranges::any_of(rows, [&](host::ProductList::Row& row) {
      return row["context"] == notified && row["mode"] == "update";
    });
    if (!isOffered) complain("the user still sees the notice of", notified);
  }
  return complaint;
}

}  // namespace test
