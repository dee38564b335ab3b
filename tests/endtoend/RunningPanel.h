#pragma once

#include <mutex>
#include <stdexcept>
#include <string>
#include <vector>

#include "host/Documents.h"
#include "platform/Clock.h"
#include "tests/endtoend/LoadedPlugin.h"

namespace test {

// The loaded plug-in with its log, from which a test learns how far the plug-in has got.
class RunningPanel : public LoadedPlugin {
 protected:
  RunningPanel() {
    desktop.trace = [this](const std::string& line) {
      const std::lock_guard lock(mutex);
      lines.push_back(line);
    };
  }

  std::vector<std::string> log() const {
    const std::lock_guard lock(mutex);
    return lines;
  }
  // Returns the whole log as one text, to explain a failure.
  std::string story() const {
    std::string text;
    for (const std::string& line : log()) text += line + '\n';
    return text;
  }
  // Finds the lines with this text, and returns what follows the text in each of them.
  std::vector<std::string> logged(const std::string& text) const {
    std::vector<std::string> rests;
    for (const std::string& line : log()) {
      const std::size_t found = line.find(text);
      if (found != std::string::npos) rests.push_back(line.substr(found + text.size()));
    }
    return rests;
  }
  // Returns the states of all runs so far whose work has been done.
  std::vector<std::string> states() const {
    return logged("Global Workflow Manager: Global State Machine: Current state is : ");
  }

  // Waits until the condition is true. False when that takes more than a minute. Throws what the
  // client complains of, if anything: then the condition may never become true, and the log would
  // hide why.
  template <typename Condition>
  bool waitUntil(Condition condition) const {
    for (int poll = 0; poll < 6000; ++poll) {
      if (condition()) return true;
      const std::vector<std::string> complaints = desktop.complaints();
      if (!complaints.empty()) throw std::runtime_error(complaints.front());
      platform::sleepMs(10);
    }
    return false;
  }
  // Waits until this number of runs has ended, and the list is complete.
  bool waitForRuns(std::size_t count) {
    return waitUntil([&] { return logged("Apps Loaded.").size() >= count; }) && waitUntil([&] {
             return host::textAt(desktop.ask("GetMenuList"), "//menuitem/enabled") == "true";
           });
  }

  // Returns each row's context and mode, such as "AAAA_1.0 install".
  std::vector<std::string> rows() const {
    std::vector<std::string> rows;
    for (host::ProductList::Row& row : desktop.state.products.rows()) {
      rows.push_back(row["context"] + " " + row["mode"]);
    }
    return rows;
  }

 private:
  mutable std::mutex mutex;
  std::vector<std::string> lines;
};

}  // namespace test
