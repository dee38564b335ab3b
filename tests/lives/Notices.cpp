#include <algorithm>
#include <utility>

#include "host/Desktop.h"
#include "host/Documents.h"
#include "tests/lives/Client.h"
#include "tests/lives/Laws.h"

namespace test {
namespace {

// The desktop shows only notices of updates and new versions that are on offer, each once between
// two full refreshes. A notice of an installed application names the path where it is.
class Notices : public Law {
 public:
  using Law::Law;

  void hear(const Deed& deed) override {
    if (deed.kind == Deed::SIGNED_OUT) {
      for (const auto& [kind, row] : shown) {
        evidence.complain("the next user still sees the notice of", row);
      }
    }
  }

  void hear(const host::Message& message) override {
    if (message.data.find("VORQ_APPS_PANEL_REFRESH") != std::string::npos) told.clear();
    if (message.name != "vorq.notifications") return;
    const std::string payload = host::textAt(message.data, "//payload");
    const std::string application = host::textAt(payload, "//launchPath");
    if (!application.empty() && !application.starts_with('/')) {
      evidence.complain("the desktop isn't told where the application is:", application);
    }
    const std::string row = host::textAt(payload, "//updateContext");
    if (row.empty()) return;
    const std::string state = host::textAt(message.data, "//state");
    const std::string kind = host::textAt(message.data, "//sub-type");
    if (state == "EXPIRED") {
      shown.erase({kind, row});
      told.erase({kind, row});
    }
    if (state != "NEW") return;
    shown.emplace(kind, row);
    if (!told.emplace(kind, row).second) evidence.complain("the user is notified again of", row);
  }

  void judgeRest() override {
    auto rows = evidence.client.desktop.state.products.rows();
    for (const auto& [kind, notified] : shown) {
      const bool isOffered = std::ranges::any_of(rows, [&](host::ProductList::Row& row) {
        return row["context"] == notified && row["mode"] == "update";
      });
      if (!isOffered) evidence.complain("the user still sees the notice of", notified);
    }
  }

 private:
  using Notified = std::set<std::pair<std::string, std::string>>;  // the kind, and the row

  Notified shown;
  Notified told;  // since the last refresh
};

}  // namespace

std::unique_ptr<Law> noticesLaw(Evidence& evidence) {
  return std::make_unique<Notices>(evidence);
}

}  // namespace test
