#include "host/panelhost/Operations.h"

#include <algorithm>
#include <iostream>
#include <vector>

#include "host/Desktop.h"
#include "host/Documents.h"
#include "host/User.h"
#include "host/panelhost/Options.h"
#include "host/panelhost/ProductTable.h"
#include "platform/Clock.h"

namespace {

using Row = host::ProductList::Row;

constexpr int kPollMs = 20;
// The row shows within this time that something is done.
constexpr int kRestPolls = 100;

bool isOnOffer(Row& row) {
  return row["mode"] == "install";
}
bool hasUpdate(Row& row) {
  return row["mode"] == "update";
}
bool isRemovable(Row& row) {
  return row["manageoptions"].starts_with("Uninstall{|}") && !isOnOffer(row);
}
bool isLaunchable(Row& row) {
  return row["isLaunchable"] == "True";
}

struct Operation {
  const char* click;
  const char* result;  // "is" it then
  bool (*isPossible)(Row& row);
};
constexpr Operation kInstall{"download", "installed", isOnOffer};
constexpr Operation kUpdate{"update", "updated", hasUpdate};
constexpr Operation kUninstall{"Uninstall", "uninstalled", isRemovable};

// Without a version, the first in the list. Empty when there is none.
Row findRow(const host::Desktop& desktop, const std::string& code, const std::string& version) {
  for (const Row& row : desktop.state.products.rows()) {
    if (codeOf(row) == code && (version.empty() || Row(row)["productVersion"] == version)) {
      return row;
    }
  }
  return {};
}

Row findRow(const host::Desktop& desktop, const Options& options) {
  return findRow(desktop, options.arguments[0],
                 options.arguments.size() > 1 ? options.arguments[1] : "");
}

std::string nameOf(Row& row) {
  return row["productName"] + " " + row["productVersion"];
}

// --- Dialogs ---

constexpr const char* kButtons[] = {"primary", "secondary", "tertiary"};

// False when there is nobody to answer.
bool answerDialog(host::Desktop& desktop, bool isUnattended) {
  const std::string dialog = desktop.state.dialog.get();
  std::string button = kButtons[0];
  if (!isUnattended) {
    std::cout << '\n' << host::textAt(dialog, "//title") << '\n';
    for (const std::string& text : host::textsAt(dialog, "//bodyText")) std::cout << text << '\n';
    for (const char* name : kButtons) {
      const std::string text = host::textAt(dialog, "//" + std::string(name) + "Button");
      if (!text.empty()) std::cout << "  " << name << ": " << text << '\n';
    }
    std::cout << "> " << std::flush;
    if (!std::getline(std::cin, button)) return false;
  }
  if (std::ranges::count(kButtons, button) > 0) host::answerDialog(desktop, button);
  return true;
}

// --- Progress ---

// The percentage on one line, in steps that a person can follow.
class Progress {
 public:
  ~Progress() {
    if (last >= 0) std::cout << std::endl;
  }
  void show(int percent) {
    if (percent < last + kStep) return;
    if (last >= 0) std::cout << ' ';
    last = percent - percent % kStep;
    std::cout << last << '%' << std::flush;
  }

 private:
  static constexpr int kStep = 10;
  int last = -kStep;
};

bool isBusy(Row& row) {
  return row["mode"] == "progress" || row["mode"] == "installationComplete";
}

// Waits until the row is at rest again. Empty, or why that can't be.
std::string follow(host::Desktop& desktop, const Row& start, const Options& options) {
  const std::string code = codeOf(start);
  const std::string version = Row(start)["productVersion"];
  Progress progress;
  bool hasBegun = false;
  for (int polls = 0; polls < kRestPolls; ++polls) {
    Row row = findRow(desktop, code, version);
    if (!desktop.state.dialog.get().empty()) {
      if (!answerDialog(desktop, options.isUnattended)) {
        return "The panel asks a question. Answer it, or use --yes.";
      }
      polls = 0;
    } else if (isBusy(row)) {
      if (!row["progress"].empty()) progress.show(std::stoi(row["progress"]));
      hasBegun = true;
      polls = 0;
    } else if (hasBegun || row["mode"] != Row(start)["mode"]) {
      return "";
    }
    platform::sleepMs(kPollMs);
  }
  return "";
}

// Waits for the end of an operation and prints what became of it. Empty, or why it failed.
std::string finish(host::Desktop& desktop, Row start, const Operation& operation,
                   const Options& options) {
  const std::string name = nameOf(start);
  if (const std::string problem = follow(desktop, start, options); !problem.empty()) return problem;
  Row row = findRow(desktop, codeOf(start), start["productVersion"]);
  if (row["mode"] == "error") {
    return name + " could not be " + operation.result + ": " + row["errType"] + " " +
           row["errCode"];
  }
  if (operation.isPossible(row)) return name + " was not " + operation.result + ".";
  std::cout << name << " is " << operation.result << ".\n";
  return "";
}

// A click is forgotten when the client quits at once. The usage event follows the attempt.
bool waitForLaunch(const host::Desktop& desktop) {
  for (int polls = 0; polls < kRestPolls; ++polls) {
    for (const host::Message& message : desktop.received()) {
      if (host::textAt(message.data, "//event/eventCode") == "VORQ_LAUNCHAPP") return true;
    }
    platform::sleepMs(kPollMs);
  }
  return false;
}

std::string operate(host::Desktop& desktop, const Options& options, const Operation& operation) {
  Row row = findRow(desktop, options);
  if (row.empty()) return "There is no such product.";
  if (!operation.isPossible(row)) return nameOf(row) + " can't be " + operation.result + " now.";
  host::click(desktop, row["context"], operation.click);
  return finish(desktop, row, operation, options);
}

}  // namespace

std::string install(host::Desktop& desktop, const Options& options) {
  return operate(desktop, options, kInstall);
}

std::string update(host::Desktop& desktop, const Options& options) {
  return operate(desktop, options, kUpdate);
}

std::string updateAll(host::Desktop& desktop, const Options& options) {
  std::vector<Row> rows = desktop.state.products.rows();
  std::erase_if(rows, [](Row& row) { return !hasUpdate(row); });
  if (rows.empty()) {
    std::cout << "Everything is up to date.\n";
    return "";
  }
  host::click(desktop, "", "updateAll");
  std::string problems;
  for (const Row& row : rows) {
    const std::string problem = finish(desktop, row, kUpdate, options);
    if (!problem.empty()) problems += (problems.empty() ? "" : "\n") + problem;
  }
  return problems;
}

std::string uninstall(host::Desktop& desktop, const Options& options) {
  return operate(desktop, options, kUninstall);
}

std::string launch(host::Desktop& desktop, const Options& options) {
  Row row = findRow(desktop, options);
  if (row.empty()) return "There is no such product.";
  if (!isLaunchable(row)) return nameOf(row) + " can't be started now.";
  host::click(desktop, row["context"], "launchApp");
  return waitForLaunch(desktop) ? "" : nameOf(row) + " was not started.";
}
