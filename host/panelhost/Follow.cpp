#include "host/panelhost/Follow.h"

#include <strings.h>

#include <iostream>
#include <utility>

#include "host/Desktop.h"
#include "host/Documents.h"
#include "host/User.h"
#include "host/panelhost/Options.h"
#include "platform/Clock.h"

namespace {

constexpr int kPollMs = 20;
// When the panel has done nothing for so many polls, no work will begin any more.
constexpr int kRestPolls = 100;

// --- Dialogs ---

constexpr const char* kButtons[] = {"primary", "secondary", "tertiary"};

// The dialog's buttons: each one's name and its label.
std::vector<std::pair<std::string, std::string>> buttonsOf(const std::string& dialog) {
  std::vector<std::pair<std::string, std::string>> buttons;
  for (const std::string name : kButtons) {
    const std::string label = host::textAt(dialog, "//" + name + "Button");
    if (!label.empty()) buttons.emplace_back(name, label);
  }
  return buttons;
}

void show(const std::string& dialog) {
  std::cout << '\n' << host::textAt(dialog, "//title") << '\n';
  for (const std::string& text : host::textsAt(dialog, "//bodyText")) std::cout << text << '\n';
  for (const auto& [name, label] : buttonsOf(dialog)) std::cout << "  " << label << '\n';
  std::cout << "> " << std::flush;
}

// Has the user type a button's label or its name. False when there is nobody to answer.
bool answerDialog(host::Desktop& desktop, bool isUnattended) {
  const std::string dialog = desktop.state.dialog.get();
  if (isUnattended) {
    host::answerDialog(desktop, kButtons[0]);
    return true;
  }
  show(dialog);
  for (std::string answer; std::getline(std::cin, answer);) {
    std::string labels;
    for (const auto& [name, label] : buttonsOf(dialog)) {
      if (answer == name || ::strcasecmp(answer.c_str(), label.c_str()) == 0) {
        host::answerDialog(desktop, name);
        return true;
      }
      labels += (labels.empty() ? "\"" : ", \"") + label + '"';
    }
    std::cout << "Please type one of these: " << labels << ".\n> " << std::flush;
  }
  return false;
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

// Whether the panel has begun work. On a busy machine the row may not show that yet.
bool isPanelAtWork(host::Desktop& desktop) {
  return host::textAt(desktop.ask("canQuit"), "//canQuit") != "1";
}

}  // namespace

std::string follow(host::Desktop& desktop, const Row& start, const Options& options) {
  const std::string mode = Row(start)["mode"];
  const std::string context = Row(start)["context"];
  Progress progress;
  bool hasBegun = false;
  for (int polls = 0; polls < kRestPolls; ++polls) {
    Row row = currentRow(desktop, context);
    if (!desktop.state.dialog.get().empty()) {
      if (!answerDialog(desktop, options.isUnattended)) {
        return "The panel's question needs an answer, or use --yes.";
      }
      polls = 0;
    } else if (isBusy(row)) {
      if (!row["progress"].empty()) progress.show(std::stoi(row["progress"]));
      hasBegun = true;
      polls = 0;
    } else if (hasBegun || row["mode"] != mode) {
      return "";
    } else if (isPanelAtWork(desktop)) {
      polls = 0;
    }
    platform::sleepMs(kPollMs);
  }
  return "";
}
