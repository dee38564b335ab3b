#include <algorithm>
#include <functional>
#include <future>
#include <thread>

#include "tests/endtoend/UpdatablePanel.h"

namespace {

using Rows = std::vector<host::ProductList::Row>;

// The panel goes on with its work while its window is closed.
class ClosedWindow : public test::UpdatablePanel {
 protected:
  void close() {
    desktop.closeView();
    EXPECT_TRUE(waitForRest());  // closing the window cancels all work
    closedAt = desktop.received().size();
  }
  // Returns the data of all messages with this name that the panel has sent since the window was
  // closed.
  std::vector<std::string> sentSince(const std::string& name) const {
    std::vector<std::string> documents;
    const std::vector<host::Message> messages = desktop.received();
    for (std::size_t i = closedAt; i < messages.size(); ++i) {
      if (messages[i].name == name) documents.push_back(messages[i].data);
    }
    return documents;
  }
  // Returns the rows that messages with this name tell. "PropertyChange" goes to the client's core
  // at once, "UpdateUI" to the window when it opens.
  Rows rowsFrom(const std::string& name) const {
    host::ProductList list;
    for (const std::string& document : sentSince(name)) list.update(document);
    return list.rows();
  }

  std::string shownModes() const {
    std::string modes;
    for (host::ProductList::Row& row : desktop.state.products.rows()) {
      modes += row["context"] + " " + row["mode"] + "\n";
    }
    return modes;
  }

  auto count(const std::string& element, const std::string& name) const {
    return std::ranges::count_if(sentSince(name), [&](const std::string& document) {
      return document.find("<" + element + "/>") != std::string::npos;
    });
  }

  void refresh(const std::string& message, const std::string& data) {
    const std::size_t runs = logged("Apps Loaded.").size();
    desktop.deliver(message, data);
    ASSERT_TRUE(waitForRuns(runs + 1)) << story();
  }
  void refreshAll() { refresh("DoFullRefresh", "Manual"); }
  void refreshUpdates() { refresh("vorq.localapps.panel.refresh.updates", "<data/>"); }
  void updateUnseen(const std::string& row, const std::string& outcome) {
    click(row, "update");
    const auto isDone = [&](host::ProductList::Row& shown) {
      return shown["context"] == row && shown["mode"] == outcome;
    };
    ASSERT_TRUE(waitUntil([&] {
      Rows rows = rowsFrom("PropertyChange");
      return std::ranges::any_of(rows, isDone);
    })) << story();
  }
  // Has the row's update fail during a refresh of the updates. The list at the refresh's end leaves
  // out rows that were busy.
  void failDuringRefresh(const std::string& row) {
    std::future<host::Message> question = holdBack("checkForUpdates");
    cause({"", row, "downloadUpdates", "", "UpdateDownloadError", {{"errorType", "Other"}}});
    std::thread failure([&] {
      const host::Message job = question.get();
      updateUnseen(row, "error");
      desktop.answer(job);
    });
    refreshUpdates();
    failure.join();
  }

 private:
  std::size_t closedAt = 0;
};

TEST_F(ClosedWindow, ShowsTheSameAsOneThatStayedOpen) {
  const std::vector<std::function<void()>> stories = {
      [&] { desktop.signIn(), refreshAll(), refreshUpdates(); },
      [&] { updateUnseen(test::kDraw, "uptodate"), refreshAll(); },
      [&] { refreshAll(), updateUnseen(test::kFilm, "uptodate"), refreshUpdates(); },
      [&] { refreshAll(), refreshUpdates(), failDuringRefresh(test::kNote); },
  };
  for (const auto& happen : stories) {
    close();
    happen();
    EXPECT_THAT(rowsFrom("UpdateUI"), testing::IsEmpty());
    desktop.openView();
    EXPECT_EQ(rowsFrom("UpdateUI"), rowsFrom("PropertyChange"));
    // This element comes once after each sign-in.
    EXPECT_EQ(count("showFilterVersion", "UpdateUI"), count("showFilterVersion", "PropertyChange"));
  }
}

// The panel says none of this again by itself.
TEST_F(ClosedWindow, LearnsWhatWasToldToTheOneBefore) {
  const std::string modes = shownModes();
  const auto reopen = [this] {
    close();
    desktop.openView();
  };

  // While updates are looked for, however long that takes.
  std::future<host::Message> question = holdBack("checkForUpdates");
  desktop.deliver("vorq.localapps.panel.refresh.updates", "<data/>");
  const host::Message job = question.get();
  reopen();
  EXPECT_EQ(shownModes(), modes);
  desktop.answer(job);
  ASSERT_TRUE(waitForRest());

  // When the list can't be loaded.
  const test::Fault failure{
      "", "", "downloadCompleteFile", "", "DownloadError", {{"errorType", "ServerUnresponsive"}}};
  cause(failure);
  desktop.deliver("DoFullRefresh", "Manual");
  ASSERT_TRUE(waitUntil([&] { return !desktop.state.globalError.get().empty(); })) << story();
  reopen();
  ASSERT_NE(desktop.state.globalError.get(), "");
  repair(failure);
  const std::size_t runs = logged("Apps Loaded.").size();
  host::retryPanel(desktop);
  EXPECT_TRUE(waitForRuns(runs + 1)) << story();
  reopen();
  EXPECT_EQ(desktop.state.globalError.get(), "");
  EXPECT_EQ(shownModes(), modes);

  // When nothing is going on. Without this feature, the list isn't refreshed when a window comes to
  // the front.
  desktop.ask("UserContextData",
              "<feature-response><feature-entry id=\"com.velto.yelm.dxv.v1.appsLocalRefresh\" "
              "state=\"OFF\"/></feature-response>");
  reopen();
  desktop.ask("ShowView", "<data><isvisible>1</isvisible></data>");
  EXPECT_EQ(shownModes(), modes);
}

TEST_F(ClosedWindow, IsAskedAgainWhenItOnlyLoadsAnew) {
  click(test::kFilm, "Uninstall");
  ASSERT_EQ(waitForDialog(), "UninstallPreferences");
  const std::string question = desktop.state.dialog.get();
  desktop.openView();
  EXPECT_EQ(desktop.state.dialog.get(), question);
  host::answerDialog(desktop, "tertiary");
  EXPECT_TRUE(waitForRest());
  desktop.openView();
  EXPECT_EQ(desktop.state.dialog.get(), "");

  // When the window's process has died, questions wait for the next window.
  desktop.killView();
  desktop.deliver("ProcessCommandLine",
                  "<args relaunch=\"true\"><appMode>Uninstall</appMode><sapCode>FILM</sapCode>"
                  "<productVersion>1.0</productVersion></args>");
  ASSERT_TRUE(waitUntil([&] { return !desktop.state.isQuitEnabled; })) << story();
  desktop.openView();
  ASSERT_EQ(waitForDialog(), "UninstallPreferences");
  host::answerDialog(desktop, "tertiary");
  EXPECT_TRUE(waitForRest());
}

TEST_F(ClosedWindow, ScrollsNoMoreWhenItLoadsAnew) {
  cause({"", test::kFilm, "downloadUpdates", "", "UpdateDownloadError", {{"errorType", "Other"}}});
  click(test::kFilm, "update");
  ASSERT_TRUE(waitForMode(test::kFilm, "error")) << story();
  ASSERT_EQ(count("autoScrollProduct", "UpdateUI"), 1);
  desktop.openView();
  EXPECT_EQ(shown(test::kFilm, "mode"), "error");
  EXPECT_EQ(count("autoScrollProduct", "UpdateUI"), 1);
}

TEST_F(ClosedWindow, KeepsNothingForTheNextUser) {
  close();
  refreshAll();
  desktop.signOut();
  desktop.openView();
  EXPECT_THAT(rowsFrom("UpdateUI"), testing::IsEmpty());
}

TEST_F(ClosedWindow, KeepsNothingOfARunThatEndedWithTheUser) {
  std::future<host::Message> question = holdBack("checkForUpdates");
  desktop.deliver("DoFullRefresh", "Manual");
  const host::Message job = question.get();
  desktop.ask("SigningOut", "<xmlData/>");
  close();
  desktop.answer(job);
  desktop.deliver("SignedOut", "<data/>");
  EXPECT_TRUE(waitForRest());
  desktop.openView();
  EXPECT_THAT(rowsFrom("UpdateUI"), testing::IsEmpty());
}

TEST_F(ClosedWindow, HearsAllButWhatIsTooMuch) {
  close();
  refreshAll();
  desktop.openView();
  EXPECT_EQ(sentSince("UpdateUI").size(), sentSince("PropertyChange").size());

  close();
  while (sentSince("PropertyChange").size() < 60) refreshAll();
  desktop.openView();
  EXPECT_LE(sentSince("UpdateUI").size(), 50u);
  EXPECT_EQ(rowsFrom("UpdateUI"), rowsFrom("PropertyChange"));
}

}  // namespace
