/*
 * Looks for situations in which the client or its user would wait in vain. The `hear` methods
 * store when something happened and how many messages the desktop had received by then. Each
 * `look` compares this with the desktop's present state and returns the first complaint, or an
 * empty string when nothing is wrong.
 */
#include "tests/lives/Waiting.h"

#include <algorithm>
#include <utility>

#include "host/Desktop.h"
#include "host/Documents.h"
#include "platform/Clock.h"

namespace test {
namespace {

constexpr std::int64_t kPatienceMs = 1000;
// A click may wait until others have begun, each with a pause for the list.
constexpr std::int64_t kRetryPatienceMs = 3000;

bool isRemoval(const host::Message& job) {
  return job.name == "startInstallation" && host::textAt(job.data, "/dlmargs/mode") == "Uninstall";
}

}  // namespace

void Waiting::hearRetry(const std::string& row) {
  retriedRow = row;
  retryMs = platform::now();
  saidBeforeRetry = desktop.received().size();
}

// An installation of the same row replaces the retry, so its outcome no longer counts.
void Waiting::hearInstall(const std::string& row) {
  if (row == retriedRow) retriedRow.clear();
}

void Waiting::hearRefusal() {
  refusalMs = platform::now();
  saidBeforeRefusal = desktop.received().size();
}

// Dialogs are excused by their document, and the proxy dialog until it closes.
void Waiting::excuseDialogs() {
  excusedDialogs.insert(desktop.state.dialog.get());
  isProxyDialogExcused = desktop.state.isProxyDialogShown;
}

void Waiting::forget() {
  retriedRow.clear();
  refusalMs = 0;
}

std::string Waiting::look() {
  // A complaint ends the round, so the later checks keep their state until the next look.
  for (const auto look : {&Waiting::lookAtQuitting, &Waiting::lookAtProxyDialog,
                          &Waiting::lookAtRetry, &Waiting::lookAtPreferences}) {
    const std::string wrong = (this->*look)();
    if (!wrong.empty()) return wrong;
  }
  return "";
}

std::string Waiting::lookAtQuitting() {
  const host::State& state = desktop.state;
  if (!state.isQuitEnabled) return "";
  const std::string dialog = state.dialog.get();
  if (!dialog.empty() && !excusedDialogs.contains(dialog)) {
    return "the client may quit, and asks \"" + host::textAt(dialog, "//style") + "\"";
  }
  const bool isRemoving = std::ranges::any_of(state.sessions.all(), [](const auto& session) {
    return session.second.work != nullptr && isRemoval(session.second.work->job);
  });
  return isRemoving ? "the client may quit, and removes a product" : "";
}

std::string Waiting::lookAtProxyDialog() {
  const host::State& state = desktop.state;
  // Once the dialog has closed, the excuse is gone, and a new one needs a reason again.
  isProxyDialogExcused &= state.isProxyDialogShown;
  if (!state.isProxyDialogShown || isProxyDialogExcused) return "";
  std::vector<host::ProductList::Row> rows = state.products.rows();
  const bool isAwaited = std::ranges::any_of(rows, [](host::ProductList::Row& row) {
    return row["mode"] == "progress" || row["mode"] == "error";
  });
  return isAwaited ? "" : "nobody waits for the proxy's credentials";
}

std::string Waiting::lookAtRetry() {
  if (retriedRow.empty() || platform::now() - retryMs < kRetryPatienceMs) return "";
  // Each retry is judged once, at the first look after its patience is over: one heard at 5000 is
  // judged from 8000 on.
  const std::string name = std::exchange(retriedRow, "");
  for (host::ProductList::Row& row : desktop.state.products.rows()) {
    if (row["context"] != name || row["mode"] != "error") continue;
    // The same error may have come again.
    const std::string another = "//object[context='" + name + "' and mode!='error']/mode";
    // A message with another mode since the retry shows that the row did leave the error, even if
    // it is back there now.
    if (!isSaidSince(saidBeforeRetry, another)) {
      return "Retry changes nothing for \"" + name + "\"";
    }
  }
  return "";
}

// `start` is the number of messages received earlier, so the search begins with the first one
// after them.
bool Waiting::isSaidSince(std::size_t start, const std::string& element) const {
  const std::vector<host::Message> said = desktop.received();
  return std::any_of(said.begin() + start, said.end(), [&](const host::Message& message) {
    return !host::textAt(message.data, element).empty();
  });
}

std::string Waiting::lookAtPreferences() {
  // A closed window tells of it when it opens.
  if (refusalMs == 0 || !desktop.state.isViewOpen) return "";
  // A list may have taken the error's place by now.
  if (isSaidSince(saidBeforeRefusal,
                  "//propertyChange[propertyID='productsAppErrorGlobal']/propertyID")) {
    // Zero means that no refusal is pending. Without such a message the complaint returns at each
    // look with an open window, until `forget` or a new refusal.
    refusalMs = 0;
  }
  if (refusalMs == 0 || platform::now() - refusalMs < kPatienceMs) return "";
  return "a preference isn't saved, and the user doesn't hear of it";
}

}  // namespace test
