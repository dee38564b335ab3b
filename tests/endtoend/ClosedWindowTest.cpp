#include <algorithm>
#include <functional>
#include <future>
#include <numeric>
#include <thread>

#include "tests/endtoend/UpdatablePanel.h"

namespace {

using Rows = std::vector<host::ProductList::Row>;

// The panel goes on while nobody looks.
class ClosedWindow : public test::UpdatablePanel {
 protected:
  void close() {
    desktop.closeView();
    EXPECT_TRUE(waitForRest());  // it cancels what it finds
    closedAt = desktop.received().size();
  }
  // What the panel has sent by that name since then.
  std::vector<std::string> sentSince(const std::string& name) const {
    std::vector<std::string> documents;
    const std::vector<host::Message> messages = desktop.received();
    for (std::size_t i = closedAt; i < messages.size(); ++i) {
      if (messages[i].name == name) documents.push_back(messages[i].data);
    }
    return documents;
  }
  // The client's core is told of everything at once, the window when it opens.
  Rows rowsFrom(const std::string& name) const {
    host::ProductList list;
    for (const std::string& document : sentSince(name)) list.update(document);
    return list.rows();
  }

  // What a list says once after each sign-in.
  auto filterVersionsIn(const std::string& name) const {
    return std::ranges::count_if(sentSince(name), [](const std::string& document) {
      return document.find("<showFilterVersion/>") != std::string::npos;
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
  // The list that ends the refresh leaves out what is busy.
  void failDuringRefresh(const std::string& row) {
    std::promise<host::Message> question;
    desktop.replaceAnswer("checkForUpdates", [&](const host::Message& job) {
      desktop.replaceAnswer("checkForUpdates", {});
      question.set_value(job);
      return "";
    });
    cause({"", row, "downloadUpdates", "", "UpdateDownloadError", {{"errorType", "Other"}}});
    std::thread failure([&] {
      const host::Message job = question.get_future().get();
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
    EXPECT_EQ(filterVersionsIn("UpdateUI"), filterVersionsIn("PropertyChange"));
  }
}

TEST_F(ClosedWindow, KeepsNothingForTheNextUser) {
  close();
  refreshAll();
  desktop.signOut();
  desktop.openView();
  EXPECT_THAT(rowsFrom("UpdateUI"), testing::IsEmpty());
}

TEST_F(ClosedWindow, GetsNoMoreAfterManyRefreshesThanAfterTwo) {
  std::vector<std::size_t> counts, sizes;
  for (const int times : {2, 6}) {
    close();
    for (int i = 0; i < times; ++i) refreshAll(), refreshUpdates();
    desktop.openView();
    const std::vector<std::string> changes = sentSince("UpdateUI");
    counts.push_back(changes.size());
    sizes.push_back(std::accumulate(changes.begin(), changes.end(), std::string()).size());
  }
  EXPECT_EQ(counts[0], counts[1]);
  EXPECT_EQ(sizes[0], sizes[1]);
}

}  // namespace
