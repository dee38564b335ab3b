#include "host/panelhost/Operations.h"

#include <string.h>

#include <algorithm>
#include <iostream>
#include <vector>

#include "host/Desktop.h"
#include "host/Documents.h"
#include "host/User.h"
#include "host/panelhost/ErrorText.h"
#include "host/panelhost/Follow.h"
#include "host/panelhost/Options.h"
#include "host/panelhost/Products.h"
#include "platform/Clock.h"
#include "yelmutils/StringUtils.h"

namespace {

bool hasUpdate(Row& row) {
  return row["mode"] == "update";
}

// True also when the application is gone while its folder is still there. Such a product can only
// be removed.
bool isListedAsInstalled(Row& row) {
  return !isOlder(row) && row["mode"] == "uptodate";
}

bool contains(const std::vector<std::string>& texts, const std::string& text) {
  return std::ranges::count(texts, text) > 0;
}

// Prints the text. Returns the empty text that stands for success.
std::string say(const std::string& text) {
  std::cout << text << '\n';
  return "";
}

// --- The product that is meant ---

// What the user names: a product, and one of its versions or none.
struct Choice {
  Choice(host::Desktop& desktop, const Options& options)
      : code(options.arguments[0]),
        version(options.arguments.size() > 1 ? options.arguments[1] : ""),
        installed(installedVersions(desktop, code)),
        all(versions(allProducts(desktop))) {}

  // Returns the first row that fits, otherwise any row of the chosen version. Empty when the list
  // has none.
  template <typename Condition>
  Row find(Condition fits) const {
    std::vector<Row> rows = all;
    std::erase_if(rows,
                  [&](Row& row) { return !version.empty() && row["productVersion"] != version; });
    const auto found = std::ranges::find_if(rows, fits);
    if (found != rows.end()) return *found;
    return rows.empty() ? Row() : rows.front();
  }
  Row findInstalled() const {
    return find([this](Row& row) { return isInstalled(row); });
  }
  bool isInstalled(Row& row) const { return isListedAsInstalled(row) || canStart(row); }
  bool canStart(Row& row) const { return contains(installed, row["productVersion"]); }
  // Returns the message for the user when the list has no row for his choice.
  std::string explainMissing() const {
    if (all.empty()) return "There is no product " + code + ". The list shows what there is.";
    std::vector<std::string> versions;
    for (Row row : all) versions.push_back(row["productVersion"]);
    return "There is no " + Row(all.front())["productName"] + " " + version + ", only " +
           StringUtils::CombineStrings(versions, " and ") + ".";
  }

  const std::string code;
  const std::string version;
  const std::vector<std::string> installed;
  const std::vector<Row> all;  // the newest first

 private:
  std::vector<Row> versions(std::vector<Row> rows) const {
    std::erase_if(rows, [this](const Row& row) { return codeOf(row) != code; });
    // The list may show an update instead of an installed version.
    const std::string name = rows.empty() ? code : rows.front()["productName"];
    for (const std::string& number : installed) {
      if (std::ranges::any_of(rows, [&](Row& row) { return row["productVersion"] == number; })) {
        continue;
      }
      rows.push_back(
          {{"context", code + "_" + number}, {"productName", name}, {"productVersion", number}});
    }
    std::ranges::stable_sort(rows, [](Row a, Row b) {
      return ::strverscmp(a["productVersion"].c_str(), b["productVersion"].c_str()) > 0;
    });
    return rows;
  }
};

// --- What is done with the product ---

struct Operation {
  const char* click;
  const char* result;  // as in "Alpha 1.0 is installed."
  bool isInstalledAfter;
};
constexpr Operation kInstall{"download", "installed", true};
constexpr Operation kUpdate{"update", "updated", true};
constexpr Operation kUninstall{"Uninstall", "uninstalled", false};

// Waits for the end of an operation, and prints the result. Returns why it failed, or an empty
// text.
std::string finish(host::Desktop& desktop, Row start, const Operation& operation,
                   const Options& options) {
  const std::string name = nameOf(start);
  const std::string context = start["context"];
  const std::string notDone = name + " was not " + operation.result + ".";
  if (const std::string problem = follow(desktop, start, options); !problem.empty()) {
    return notDone + " " + problem;
  }
  Row row = currentRow(desktop, context);
  if (row["mode"] == "error") {
    return name + " could not be " + operation.result + ". " + productError(desktop, context);
  }
  const bool isInstalled =
      isListedAsInstalled(row) ||
      contains(installedVersions(desktop, codeOf(start)), start["productVersion"]);
  const bool isDone = isInstalled == operation.isInstalledAfter && !(isInstalled && hasUpdate(row));
  return isDone ? say(name + " is " + operation.result + ".") : notDone;
}

std::string operate(host::Desktop& desktop, Row row, const Operation& operation,
                    const Options& options) {
  host::click(desktop, row["context"], operation.click);
  return finish(desktop, row, operation, options);
}

// Waits for the usage event that the plug-in sends once it has tried to start the application. If
// the client quit earlier, the click would be lost.
bool waitForLaunch(const host::Desktop& desktop) {
  constexpr int kPolls = 1500;
  constexpr int kPollMs = 20;
  for (int polls = 0; polls < kPolls; ++polls) {
    for (const host::Message& message : desktop.received()) {
      if (host::textAt(message.data, "//event/eventCode") == "VORQ_LAUNCHAPP") return true;
    }
    platform::sleepMs(kPollMs);
  }
  return false;
}

}  // namespace

std::string install(host::Desktop& desktop, const Options& options) {
  const Choice choice(desktop, options);
  // An older version is installed only when the user names it.
  Row row = choice.find([&](Row& row) {
    return !choice.isInstalled(row) && (!choice.version.empty() || !isOlder(row));
  });
  if (row.empty()) return choice.explainMissing();
  if (choice.isInstalled(row)) return say(nameOf(row) + " is already installed.");
  // A new version may be offered as an update of the installed one.
  Operation operation = kInstall;
  if (hasUpdate(row)) operation.click = kUpdate.click;
  return operate(desktop, row, operation, options);
}

std::string update(host::Desktop& desktop, const Options& options) {
  const Choice choice(desktop, options);
  Row row = choice.find(hasUpdate);
  if (row.empty()) return choice.explainMissing();
  if (hasUpdate(row)) return operate(desktop, row, kUpdate, options);
  row = choice.findInstalled();
  return choice.isInstalled(row) ? say(nameOf(row) + " is up to date.")
                                 : nameOf(row) + " isn't installed.";
}

std::string updateAll(host::Desktop& desktop, const Options& options) {
  std::vector<Row> rows = allProducts(desktop);
  std::erase_if(rows, [](Row& row) { return !hasUpdate(row); });
  if (rows.empty()) return say("Everything is up to date.");
  // The panel's own "update all" leaves out new versions.
  for (Row& row : rows) host::click(desktop, row["context"], kUpdate.click);
  std::vector<std::string> problems;
  for (const Row& row : rows) problems.push_back(finish(desktop, row, kUpdate, options));
  std::erase(problems, "");
  return StringUtils::CombineStrings(problems, "\n");
}

std::string uninstall(host::Desktop& desktop, const Options& options) {
  const Choice choice(desktop, options);
  Row row = choice.findInstalled();
  if (row.empty()) return choice.explainMissing();
  if (!choice.isInstalled(row)) return say(nameOf(row) + " isn't installed.");
  return operate(desktop, row, kUninstall, options);
}

std::string launch(host::Desktop& desktop, const Options& options) {
  const Choice choice(desktop, options);
  Row row = choice.findInstalled();
  if (row.empty()) return choice.explainMissing();
  if (!choice.isInstalled(row)) return nameOf(row) + " isn't installed.";
  host::click(desktop, row["context"], "launchApp");
  return choice.canStart(row) && waitForLaunch(desktop) ? say(nameOf(row) + " is started.")
                                                        : nameOf(row) + " was not started.";
}
