#include <algorithm>
#include <filesystem>
#include <functional>
#include <utility>

#include "host/Desktop.h"
#include "host/Documents.h"
#include "host/User.h"
#include "tests/lives/Client.h"
#include "tests/lives/Laws.h"
#include "tests/lives/World.h"

namespace test {
namespace {

using Rows = Evidence::Rows;
using Row = host::ProductList::Row;

// A click may have to wait until the panel has dealt with others. After each of these comes a pause
// for the list.
constexpr std::int64_t kPatienceMs = 3000;

// Each button that a row shows does something, and each installed application has a row that starts
// and removes it. What has lost its application can only be removed.
class Offer : public Law {
 public:
  using Law::Law;

  void hear(const Deed& deed) override {
    if (deed.kind == Deed::RETRY) {
      retriedRow = deed.row;
      retryMs = platform::now();
    }
    // After a change of the language, the list with what is installed in it comes only when no
    // session is open any more. An install that fails meanwhile stays open.
    if (deed.preference == "selectedLanguage") known.clear();
    const bool isInstall = deed.kind == Deed::INSTALL || deed.kind == Deed::UPDATE;
    // The new install may fail in the same row.
    const bool isOver = isInstall && deed.row == retriedRow;
    if (isOver || deed.kind == Deed::SLEEP || deed.kind == Deed::CLOSED_WINDOW ||
        deed.kind == Deed::SIGNED_OUT) {
      retriedRow.clear();
    }
  }

  void hear(const host::Message& message) override {
    if (message.name == "any.vorq.app.ProductDeploymentEvent" &&
        host::textAt(message.data, "//eventType") != "Uninstall") {
      known.insert(host::textAt(message.data, "//productCode") + "_" +
                   host::textAt(message.data, "//productVersion"));
    }
    // The panel does nothing else while it waits for the end of a program, for the list of running
    // processes, or for the user's profile.
    if (message.name == "GetProcessInstancesCountRequest" ||
        message.name == "GetRunningProcessesRequest" || message.name == "GetUserProfileXml") {
      retryMs = platform::now();
    }
    // Without rights the same error comes again at once.
    if (message.name == "LaunchLumoraHelper") retriedRow.clear();
    if (retriedRow.empty() || message.data.find(retriedRow) == std::string::npos) return;
    // The same error may come again.
    const std::string another = "//object[context='" + retriedRow + "' and mode!='error']/mode";
    if (!host::textAt(message.data, another).empty()) retriedRow.clear();
  }

  void look() override {
    if (retriedRow.empty() || platform::now() - retryMs < kPatienceMs) return;
    const std::string name = std::exchange(retriedRow, "");
    for (Row& row : evidence.client.desktop.state.products.rows()) {
      if (row["context"] == name && row["mode"] == "error") {
        evidence.complain("Retry changes nothing for", name);
      }
    }
  }

  void judgePause() override { tryAll(&Evidence::isDisputed); }

  void judgeRest() override {
    known.clear();
    for (const std::string& row : evidence.there) {
      if (isKnown(evidence, row)) known.insert(row);
    }
    // By now the panel knows what others have changed.
    tryAll([](const Evidence&, const std::string&) { return false; });
  }

 private:
  template <typename Test>
  void tryAll(const Test& mayBeOld) {
    std::map<std::string, Application> unreachable = evidence.applications;
    for (Row& row : evidence.client.desktop.state.products.rows()) {
      const std::string& name = row["context"];
      // An install that failed may have left something behind.
      if (row["mode"] == "error") unreachable.erase(name);
      if (!isLaunchable(name) || std::invoke(mayBeOld, evidence, name)) continue;
      const std::string opened = launch(name);
      const bool isRemovable = row["manageoptions"].starts_with("Uninstall{|}");
      std::erase_if(unreachable, [&](const auto& application) {
        return (opened + "/").starts_with(application.second.path + "/") &&
               (isRemovable || !application.second.isRemovable);
      });
    }
    if (evidence.world.isSwitchedOff("dxv.v1.launchApp")) return;
    for (const auto& [row, application] : unreachable) {
      const bool isForPanel = known.contains(row) && isKnown(evidence, row) &&
                              !std::invoke(mayBeOld, evidence, row) && !application.isForeign;
      if (isForPanel) evidence.complain("no row opens and removes", row);
    }
  }

  // Whether the row can start its application, by the list as it is now. The list for a new
  // language may come between two clicks, when a dialog was declined just before and its session
  // ends.
  bool isLaunchable(const std::string& name) const {
    std::vector<Row> rows = evidence.client.desktop.state.products.rows();
    return std::ranges::any_of(
        rows, [&](Row& row) { return row["context"] == name && row["isLaunchable"] == "True"; });
  }

  // Has the row start its application. Returns the path of what was opened, or of what has been
  // lost.
  std::string launch(const std::string& row) {
    std::string& opened = evidence.client.opened;
    opened.clear();
    host::click(evidence.client.desktop, row, "launchApp");
    platform::sleepMs(100);
    const std::string lost = lostApplication(evidence, row);
    // Another install may just begin. Then the panel waits until "Setup" has started.
    const std::int64_t end = platform::now() + kPatienceMs;
    while (opened.empty() && lost.empty() && platform::now() < end) platform::sleepMs(100);
    if (opened.empty() && !lost.empty()) return lost;
    if (opened.find(productOf(row)) == std::string::npos || !std::filesystem::exists(opened)) {
      evidence.complain(row + " opens", opened);
    }
    return opened;
  }

  std::string retriedRow;
  std::int64_t retryMs = 0;
  Rows known;  // versions that the panel has to know
};

}  // namespace

std::unique_ptr<Law> offerLaw(Evidence& evidence) {
  return std::make_unique<Offer>(evidence);
}

}  // namespace test
