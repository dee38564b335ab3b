#pragma once

#include <mutex>
#include <stdexcept>
#include <string>
#include <vector>

#include "host/Documents.h"
#include "platform/Clock.h"
#include "tests/endtoend/LoadedPlugin.h"

namespace test {

// The plug-in with its log, from which a test learns how far it is.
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
  // All of it, to explain a failure.
  std::string story() const {
    std::string text;
    for (const std::string& line : log()) text += line + '\n';
    return text;
  }
  // What follows the text, for each line that has it.
  std::vector<std::string> logged(const std::string& text) const {
    std::vector<std::string> rests;
    for (const std::string& line : log()) {
      const std::size_t found = line.find(text);
      if (found != std::string::npos) rests.push_back(line.substr(found + text.size()));
    }
    return rests;
  }
  // The states whose work was done, of all runs.
  std::vector<std::string> states() const {
    return logged("Global Workflow Manager: Global State Machine: Current state is : ");
  }

  // False when it doesn't happen within a minute. Throws what the client complains of: then it may
  // never happen, and the log would hide why.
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
  bool waitForRuns(std::size_t count) {
    return waitUntil([&] { return logged("Apps Loaded.").size() >= count; }) && waitUntil([&] {
             return host::textAt(desktop.ask("GetMenuList"), "//menuitem/enabled") == "true";
           });
  }

  // "AAAA_1.0 install", for each row.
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
