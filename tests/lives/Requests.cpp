#include <algorithm>

#include "host/Desktop.h"
#include "host/Documents.h"
#include "platform/Clock.h"
#include "tests/lives/Client.h"
#include "tests/lives/Dialog.h"
#include "tests/lives/Laws.h"
#include "tests/lives/World.h"

namespace test {
namespace {

using Rows = Evidence::Rows;
using Row = host::ProductList::Row;

constexpr std::int64_t kPatienceMs = 1000;

bool isRemoval(const host::Message& job) {
  return job.name == "startInstallation" && host::textAt(job.data, "/dlmargs/mode") == "Uninstall";
}

// Each question has somebody who waits for the answer, and the client may quit only while nothing
// speaks against it.
class Requests : public Law {
 public:
  explicit Requests(Evidence& evidence) : Law(evidence), state(evidence.client.desktop.state) {}

  void hear(const Deed& deed) override {
    switch (deed.kind) {
      case Deed::REMOVAL:
        removals.insert(deed.row);
        break;
      case Deed::CANCEL:
      case Deed::ANSWER:
        // A dialog may stay until the user answers, though he has cancelled its operation behind
        // it. Or he looks at its options, and it comes again in a window that loads anew.
        excusedDialogs.insert(state.dialog.get());
        isProxyDialogExcused = state.isProxyDialogShown;
        break;
      case Deed::CLOSED_WINDOW:
      case Deed::SIGNED_OUT:
        settings.clear();
        break;
      default:
        break;
    }
  }

  void hear(const host::Message& message) override {
    if (message.name == "SetValue") {
      settings[host::textAt(message.data, "/k7prefs/appID") + "/" +
               host::textAt(message.data, "/k7prefs/key")] = {
          host::textAt(message.data, "/k7prefs/value"), platform::now()};
    }
    // A list may soon take the error's place.
    if (!settings.empty() && message.name == "UpdateUI" &&
        host::textAt(message.data, "//propertyChange/propertyID") == "productsAppErrorGlobal") {
      settings.clear();
    }
  }

  void look() override {
    lookAtDialog();
    lookAtProxyDialog();
    const bool isRemoving = std::ranges::any_of(state.sessions.all(), [](const auto& session) {
      return session.second.work != nullptr && isRemoval(session.second.work->job);
    });
    if (state.isQuitEnabled && isRemoving) {
      evidence.complain("the client may quit, and removes a product");
    }
    lookAtSettings();
  }

  void judgeRest() override { removals.clear(); }

 private:
  void lookAtDialog() {
    const std::string document = state.dialog.get();
    if (document.empty()) return;
    const Dialog dialog(document);
    if (state.isQuitEnabled && !excusedDialogs.contains(document)) {
      evidence.complain("the client may quit, and asks", dialog.style);
    }
    const bool isWanted = std::ranges::any_of(removals, [this](const std::string& removal) {
      return evidence.isDisputed(removal) ||
             std::ranges::any_of(evidence.there, [&](const std::string& row) {
               return isMeant(evidence, row, removal);
             });
    });
    if (dialog.isAboutRemoval() && !isWanted) {
      evidence.complain("the user is asked, and nobody wanted it:", dialog.title);
    }
  }

  void lookAtProxyDialog() {
    isProxyDialogExcused &= state.isProxyDialogShown;
    if (!state.isProxyDialogShown || isProxyDialogExcused) return;
    std::vector<Row> rows = evidence.client.toldToAll.rows();
    const bool isAwaited = std::ranges::any_of(
        rows, [](Row& row) { return row["mode"] == "progress" || row["mode"] == "error"; });
    if (!isAwaited) evidence.complain("nobody waits for the proxy's credentials");
  }

  void lookAtSettings() {
    if (!state.isViewOpen) return;  // it tells of an error when it opens
    std::erase_if(settings, [this](const auto& setting) {
      return state.user().preferences.get(setting.first) == setting.second.value;
    });
    for (const auto& [key, setting] : settings) {
      if (platform::now() - setting.sentMs < kPatienceMs) continue;
      evidence.complain("a preference isn't saved, and the user doesn't hear of it");
    }
  }

  struct Setting {
    std::string value;
    std::int64_t sentMs;
  };

  const host::State& state;
  Rows removals;  // since all was at rest
  Rows excusedDialogs;
  bool isProxyDialogExcused = false;
  std::map<std::string, Setting> settings;  // sent to the store, and not known to be there
};

}  // namespace

std::unique_ptr<Law> requestsLaw(Evidence& evidence) {
  return std::make_unique<Requests>(evidence);
}

}  // namespace test
