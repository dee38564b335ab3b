#include <algorithm>
#include <utility>

#include "host/Desktop.h"
#include "host/Documents.h"
#include "platform/Clock.h"
#include "tests/lives/Client.h"
#include "tests/lives/Dialog.h"
#include "tests/lives/Laws.h"
#include "tests/lives/Life.h"
#include "tests/lives/Order.h"
#include "tests/lives/World.h"
#include "yelmutils/StringUtils.h"

namespace test {
namespace {

using Rows = Evidence::Rows;
using Row = host::ProductList::Row;

constexpr std::int64_t kMomentMs = 10;
constexpr std::int64_t kReopeningMs = kBetweenStepsMs + kMomentMs;

bool isRemoval(const host::Message& job) {
  return job.name == "startInstallation" && host::textAt(job.data, "/dlmargs/mode") == "Uninstall";
}

// Each question has somebody who waits for the answer, and the client may quit only while nothing
// speaks against it.
class Questions : public Law {
 public:
  explicit Questions(Evidence& evidence) : Law(evidence), state(evidence.client.desktop.state) {}

  void hear(const Deed& deed) override {
    // A question that the user has cancelled stays so when another program asks for the same, or
    // has installed the version again.
    const bool isOfOthers = deed.isOfAnotherProgram || deed.kind == Deed::OTHERS_CHANGED;
    if (deed.kind != Deed::REMOVAL && !isOfOthers) cancelled.erase(deed.row);
    switch (deed.kind) {
      case Deed::INSTALL:
        replaced.erase(deed.row);
        if (!deed.isToOpen) installs.insert(deed.row);
        if (!installs.contains(deed.row) && !hasProduct(removals, productOf(deed.row))) {
          toOpen.insert(deed.row);
        } else {
          toOpen.erase(deed.row);
        }
        break;
      case Deed::REMOVAL:
        // After a removal, the other program's version is installed again.
        std::erase_if(
            toOpen, [&](const std::string& row) { return productOf(row) == productOf(deed.row); });
        if (deed.isOfAnotherProgram) {
          ownRemovals.erase(deed.row);
        } else if (!removals.contains(deed.row)) {
          ownRemovals.insert(deed.row);
        }
        removals.insert(deed.row);
        break;
      case Deed::CLOSED_WINDOW:
      case Deed::SIGNED_OUT:
        closedMs = platform::now();
        for (const std::string& row : std::exchange(ownRemovals, {})) removals.erase(row);
        break;
      case Deed::UPDATE:
        // An update replaces a removal that waits for an answer.
        if (removals.contains(deed.row)) replacedRemovals.insert(deed.row);
        break;
      case Deed::CANCEL:
        // The dialog may stay until the user answers, or still come.
        cancelled.insert(deed.row);
        isProxyDialogExcused = state.isProxyDialogShown;
        break;
      case Deed::ANSWER:
        // The user may only look at the dialog's options, and a window that is loaded again shows
        // the dialog again.
        excusedDialogs.insert(state.dialog.get());
        isProxyDialogExcused = state.isProxyDialogShown;
        break;
      default:
        break;
    }
  }

  void hear(const host::Message& message) override {
    // The whole panel may wait for the credentials. Its error has a button, too, which leaves the
    // dialog open.
    isProxyDialogExcused |=
        message.name == "PropertyChange" &&
        host::textAt(message.data, "//propertyChange/propertyID") == "productsAppErrorGlobal";
    // If the version was to be installed again, its dialog stays on the screen.
    if (const std::optional<Order> order = orderIn(message, evidence.world);
        order && order->isRemoval) {
      replaced.insert(order->row);
    }
    // On a busy machine a window may close in the instant in which a new dialog is sent. The next
    // window gets the dialog if it opens before the panel's worker has heard of that.
    const bool isNewDialog =
        message.name == "ShowPopup" && shownDialogs.insert(message.data).second;
    if (isNewDialog && evidence.world.isBusy && platform::now() - closedMs < kReopeningMs) {
      excusedDialogs.insert(message.data);
    }
    if (message.name == "ShowProxyDialog") {
      proxyDialogMs = platform::now();
      // Work that needs the credentials while the window closes ends with the window.
      isProxyDialogExcused |= !state.isViewOpen;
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
    lookAtRemovalsBySetup();
  }

  void judgeRest() override {
    installs.clear();
    toOpen.clear();
    removals.clear();
    ownRemovals.clear();
    cancelled.clear();
    replaced.clear();
    replacedRemovals.clear();
  }

 private:
  void lookAtDialog() {
    const std::string document = state.dialog.get();
    if (document.empty()) return;
    const Dialog dialog(document);
    const auto isItsTitle = [&](const std::string& row) { return isNamed(row, dialog.title); };
    const bool isReplaced =
        (dialog.isAboutRemoval() && std::ranges::any_of(replacedRemovals, isItsTitle)) ||
        (dialog.isAboutReturn() && std::ranges::any_of(replaced, isItsTitle));
    if (isReplaced || isCancelled(dialog)) excusedDialogs.insert(document);
    // The dialog may have been on its way to a window that has closed.
    const bool isShown = state.isViewOpen || state.isContainerTheView;
    if (isShown && state.isQuitEnabled && !excusedDialogs.contains(document)) {
      evidence.complain("the client may quit, and asks", dialog.style);
    }
    for (const std::string& row : toOpen) {
      const bool isThere = holdPlace(evidence.world, evidence.there, row);
      if (dialog.isAboutReturn() && isThere && isNamed(row, dialog.title)) {
        evidence.complain("another program wants it opened, and the user is to replace it:", row);
      }
    }
    const bool isWanted = std::ranges::any_of(removals, [&](const std::string& removal) {
      // A medium may have removed the version meanwhile.
      return evidence.isDisputed(removal) || isItsTitle(removal) ||
             std::ranges::any_of(evidence.there, [&](const std::string& row) {
               return isMeant(evidence, row, removal);
             });
    });
    if (dialog.isAboutRemoval() && !isWanted) {
      evidence.complain("the user is asked, and nobody wanted it:", dialog.title);
    }
  }

  // Whether the user has cancelled what the dialog is about. He may have done that in the row of an
  // update, which stands for the installed version.
  bool isCancelled(const Dialog& dialog) const {
    return std::ranges::any_of(cancelled, [&](const std::string& cancelledRow) {
      return isNamed(cancelledRow, dialog.title) ||
             std::ranges::any_of(evidence.there, [&](const std::string& row) {
               return isMeant(evidence, row, cancelledRow) && isNamed(row, dialog.title);
             });
    });
  }

  // "Setup" removes a product while the percentage in its row grows.
  void lookAtRemovalsBySetup() {
    const std::map<std::string, int> before = std::exchange(removedPercents, {});
    for (Row& row : evidence.client.toldToAll.rows()) {
      const Version* version = evidence.world.find(row["context"]);
      if (version == nullptr || version->installer != Installer::SETUP ||
          row["mode"] != "progress" || row["currUIActivity"] != "Uninstall") {
        continue;
      }
      const int percent = StringUtils::NativeStringToInt(row["progress"]);
      removedPercents[row["context"]] = percent;
      const auto last = before.find(row["context"]);
      const bool getsOn = last != before.end() && last->second < percent && percent < 100;
      if (getsOn && state.isQuitEnabled) {
        evidence.complain("the client may quit, and has removed half of", row["context"]);
      }
    }
  }

  void lookAtProxyDialog() {
    isProxyDialogExcused &= state.isProxyDialogShown;
    // The panel's error, which tells that it waits, comes right after the dialog.
    const bool isNew = platform::now() - proxyDialogMs < kMomentMs;
    if (!state.isProxyDialogShown || isProxyDialogExcused || isNew) return;
    std::vector<Row> rows = evidence.client.toldToAll.rows();
    const bool isAwaited = std::ranges::any_of(
        rows, [](Row& row) { return row["mode"] == "progress" || row["mode"] == "error"; });
    if (!isAwaited) evidence.complain("nobody waits for the proxy's credentials");
  }

  const host::State& state;
  // Since all was at rest.
  Rows installs;
  Rows toOpen;  // what other programs want only opened
  Rows removals;
  Rows ownRemovals;  // those that only the user wants, and no longer than his window is open
  Rows cancelled;
  Rows replaced;          // versions that an installer has removed
  Rows replacedRemovals;  // by updates
  Rows shownDialogs;
  Rows excusedDialogs;
  std::map<std::string, int> removedPercents;  // by the row, when it was looked at last
  bool isProxyDialogExcused = false;
  std::int64_t proxyDialogMs = 0;  // when it was shown last
  std::int64_t closedMs = 0;       // when the last window closed
};

}  // namespace

std::unique_ptr<Law> questionsLaw(Evidence& evidence) {
  return std::make_unique<Questions>(evidence);
}

}  // namespace test
