#pragma once

#include <algorithm>
#include <future>
#include <map>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "host/User.h"
#include "sessions/SessionTypes.h"
#include "tests/endtoend/RunningPanel.h"
#include "yelmutils/StringUtils.h"

namespace test {

// A panel that shows its products, and somebody who uses it.
class UsedPanel : public RunningPanel {
 protected:
  // No updates are on offer unless the test says so before the start.
  UsedPanel() { desktop.state.updates = "<Updates/>"; }
  void SetUp() override {
    RunningPanel::SetUp();
    desktop.openView();
    desktop.signIn();
    ASSERT_TRUE(waitForRuns(1)) << story();
  }
  // Quits in any case, however the test has gone.
  void TearDown() override {
    expectQuit();
    RunningPanel::TearDown();
  }

  // Quits the client, and checks that no session is left open.
  void expectQuit() {
    desktop.quit();
    std::vector<std::string> givenUp = logged("Gave up waiting until ");
    // This line is no failure: the plug-in doesn't wait for a busy worker before it answers that
    // the client may shut down.
    std::erase(givenUp, "the sessions are asked to quit");
    EXPECT_THAT(givenUp, testing::IsEmpty());
    EXPECT_THAT(desktop.state.sessions.all(), testing::IsEmpty());
  }

  // Clicks in the row with this context.
  void click(const std::string& row, const std::string& action) {
    host::click(desktop, row, action);
  }
  // Returns an element of the row with this context, or "no row".
  std::string shown(const std::string& row, const std::string& element) const {
    for (host::ProductList::Row& shownRow : desktop.state.products.rows()) {
      if (shownRow["context"] == row) return shownRow[element];
    }
    return "no row";
  }
  // Waits until the row has this mode. False when that takes too long.
  bool waitForMode(const std::string& row, const std::string& mode) {
    return waitUntil([&] { return shown(row, "mode") == mode; });
  }
  // Waits until a dialog is shown, and returns its style.
  std::string waitForDialog() {
    waitUntil([&] { return !desktop.state.dialog.get().empty(); });
    return host::textAt(desktop.state.dialog.get(), "//style");
  }
  // Whether the panel has finished its work: quitting is allowed, each session is closed, and the
  // updater doesn't look for updates.
  bool isAtRest() {
    const std::map<std::string, host::Session> sessions = desktop.state.sessions.all();
    return host::textAt(desktop.ask("canQuit"), "//canQuit") == "1" &&
           desktop.state.isQuitEnabled && sessions.size() <= kGlobalSessions &&
           std::ranges::all_of(sessions, [](const auto& entry) { return !entry.second.work; });
  }
  // Waits until the panel has finished its work and sends no more messages. False when that takes
  // too long.
  bool waitForRest() {
    // Some messages come a moment after the end of a session.
    constexpr int kQuietPolls = 8;
    std::size_t messages = 0;
    int quietPolls = 0;
    return waitUntil([&] {
      const std::size_t before = std::exchange(messages, desktop.received().size());
      quietPolls = isAtRest() && messages == before ? quietPolls + 1 : 0;
      if (quietPolls < kQuietPolls) return false;
      quietPolls = 0;
      // This message changes nothing. The worker deals with it after all others.
      tell("TabSwitchNotification", "<data><isvisible>0</isvisible></data>");
      return desktop.received().size() == messages;
    });
  }

  // Sends the plug-in a message, and returns when the worker has dealt with it. Without that, the
  // user's next click could overtake the message.
  void tell(const std::string& message, const std::string& data) {
    const std::size_t before = handled(message);
    desktop.ask(message, data);
    ASSERT_TRUE(waitUntil([&] { return handled(message) > before; }));
  }
  // Returns how many messages with this name the worker has dealt with.
  std::size_t handled(const std::string& message) const {
    return logged("BLDataHandlerCommand: Message received - " + message).size();
  }

  // Has the next message of the plug-in with this name wait. The test gets it, and has to answer
  // it.
  std::future<host::Message> holdBack(const std::string& name) {
    const auto message = std::make_shared<std::promise<host::Message>>();
    desktop.replaceAnswer(name, [this, name, message](const host::Message& job) {
      desktop.replaceAnswer(name, {});
      message->set_value(job);
      return "";
    });
    return message->get_future();
  }

  // Installs the row's product, and waits until all work is finished.
  void install(const std::string& row) {
    click(row, "download");
    ASSERT_TRUE(waitForMode(row, "uptodate")) << story();
    ASSERT_TRUE(waitForRest());
  }

  // The maker brings out a new build of a product that "Setup" installs, and the user updates to
  // it.
  void updateToNewBuild(const std::string& row) {
    desktop.state.catalogue =
        StringUtils::StringFindAndReplace(desktop.state.catalogue.text(), "1.0.0.2", "1.0.0.3");
    desktop.deliver("DoFullRefresh", "Manual");
    ASSERT_TRUE(waitForMode(row, "update")) << story();
    ASSERT_TRUE(waitForRuns(2));
    click(row, "update");
    ASSERT_TRUE(waitForMode(row, "uptodate")) << story();
    ASSERT_TRUE(waitForRest());
  }

  // Returns the percentages that the row has shown, one for each change.
  std::vector<int> percentages(const std::string& row) const {
    std::vector<int> percentages;
    for (const host::Message& message : sentTo("AppsPanel_UI")) {
      const std::string text = host::textAt(
          message.data, "//object[context='" + row + "' and mode='progress']/progress");
      if (text.empty()) continue;
      const int percent = std::stoi(text);
      if (percentages.empty() || percentages.back() != percent) percentages.push_back(percent);
    }
    return percentages;
  }
  // Returns what other programs were told, with the product's code, such as "Install AAAA".
  std::vector<std::string> announcements() const { return deploymentEvents("//productCode"); }
  // Returns what other programs were told, with the product's version, such as "Install 1.0". Older
  // versions that have no row are among them.
  std::vector<std::string> changes() const { return deploymentEvents("//productVersion"); }
  // Returns the states of all sessions, in the order in which they were entered.
  std::vector<std::string> sessionStates() const {
    std::vector<std::string> states;
    for (const std::string& transition : logged(": state transition from ")) {
      const std::size_t to = transition.find(" to ");
      // This is only the set-up of a new session.
      if (transition.starts_with("STATE_DEFAULT")) continue;
      states.push_back(transition.substr(to + 4));
    }
    return states;
  }

 private:
  std::vector<std::string> deploymentEvents(const char* subject) const {
    std::vector<std::string> events;
    for (const host::Message& message : desktop.received()) {
      if (message.name == "any.vorq.app.ProductDeploymentEvent") {
        events.push_back(host::textAt(message.data, "//eventType") + " " +
                         host::textAt(message.data, subject));
      }
    }
    return events;
  }

  // How many native sessions the panel always has: for icons, catalogue, preferences and updates.
  static constexpr std::size_t kGlobalSessions = 4;
};

// Returns the names of the states, as they are in the log.
template <typename State>
std::vector<std::string> namesOf(const std::vector<State>& states) {
  std::vector<std::string> names;
  for (const State state : states) names.push_back(velto::ProductsPanel::nameOf(state));
  return names;
}

}  // namespace test
