#include "tests/endtoend/UpdatablePanel.h"

namespace {

using test::kDraw;
using test::kFilm;
using test::kNote;
using testing::ElementsAre;
using testing::Values;

class Update : public test::UpdatablePanel {
 protected:
  // Does something when the panel asks for this the next time, before it is answered.
  void whenAsked(const std::string& message, const std::function<void()>& act) {
    desktop.replaceAnswer(message, [=, this](const host::Message& request) {
      desktop.replaceAnswer(message, {});
      act();
      return desktop.answer(request);
    });
  }

  // What updates take, in order: "installUpdates DRAW/1.9".
  std::vector<std::string> jobs() const {
    constexpr const char* kJobs[] = {"LaunchLumoraHelper",     "downloadUpdates",
                                     "acquireDeployementLock", "installUpdates",
                                     "closeUpdaterCore",       "releaseCurrentDeploymentLock",
                                     "closeSessionAsync"};
    std::vector<std::string> jobs;
    for (const host::Message& message : sent()) {
      if (!std::ranges::count(kJobs, message.name)) continue;
      const std::string update = host::textAt(message.data, "//refid");
      jobs.push_back(message.name + (update.empty() ? "" : " " + update));
    }
    return jobs;
  }
};

TEST_F(Update, GoesStepByStepFromTheOldestOn) {
  update(kDraw);
  EXPECT_TRUE(waitForRest());

  EXPECT_THAT(
      jobs(),
      ElementsAre("LaunchLumoraHelper", "downloadUpdates DRAW/1.9", "downloadUpdates DRAW/1.10",
                  "acquireDeployementLock", "installUpdates DRAW/1.9", "installUpdates DRAW/1.10",
                  "closeUpdaterCore", "releaseCurrentDeploymentLock", "closeSessionAsync"));
  const std::vector<int> percent = percentages(kDraw);
  EXPECT_TRUE(std::ranges::is_sorted(percent)) << testing::PrintToString(percent);
  EXPECT_THAT(percent, testing::IsSupersetOf({12, 37, 50, 62, 87}));
  EXPECT_THAT(announcements(), ElementsAre("Update DRAW"));
  EXPECT_EQ(shown(kDraw, "isLaunchable"), "True");
  EXPECT_EQ(shown(kFilm, "mode"), "update");
}

// --- All at once ---

class UpdateAll : public Update, public testing::WithParamInterface<const char*> {
 protected:
  void SetUp() override {
    if (std::string(GetParam()) == "updateAllPreviousVersionClicked") group = "2014";
    Update::SetUp();
  }
};

TEST_P(UpdateAll, GivesEachProductOneSession) {
  click("", GetParam());
  click("", GetParam());
  click(kFilm, "update");
  for (const char* row : {kDraw, kFilm, kNote})
    EXPECT_TRUE(waitForMode(row, "uptodate")) << story();
  EXPECT_TRUE(waitForRest());
  EXPECT_EQ(count("createSession"), 3);
  EXPECT_THAT(announcements(),
              testing::UnorderedElementsAre("Update DRAW", "Update FILM", "Update NOTE"));
}

INSTANTIATE_TEST_SUITE_P(, UpdateAll,
                         Values("updateAll", "updateAllCurrentVersionClicked",
                                "updateAllPreviousVersionClicked"),
                         [](const auto& info) { return std::string(info.param); });

// --- Cancelling ---

// The user cancels while this is asked for.
class CancelledUpdate : public Update, public testing::WithParamInterface<const char*> {};

TEST_P(CancelledUpdate, MakesRoomForTheNext) {
  whenAsked("LaunchLumoraHelper", [this] { click(kFilm, "update"); });
  whenAsked(GetParam(), [this] { click(kDraw, "cancel"); });
  click(kDraw, "update");
  EXPECT_TRUE(waitForMode(kFilm, "uptodate")) << story();
  EXPECT_TRUE(waitForRest());
  EXPECT_EQ(shown(kDraw, "mode"), "update");
  EXPECT_EQ(count("closeSessionAsync"), 2);

  update(kDraw);
}

INSTANTIATE_TEST_SUITE_P(, CancelledUpdate,
                         Values("downloadUpdates", "acquireDeployementLock", "installUpdates"),
                         [](const auto& info) { return std::string(info.param); });

TEST_F(Update, LeavesTheQueueWhenItIsCancelled) {
  desktop.replaceAnswer("acquireDeployementLock", [](const host::Message&) { return ""; });
  click(kDraw, "update");
  ASSERT_TRUE(waitUntil([this] { return count("acquireDeployementLock") > 0; }));
  click(kFilm, "update");
  ASSERT_TRUE(waitForMode(kFilm, "progress"));
  click(kNote, "update");
  ASSERT_TRUE(waitForMode(kNote, "progress"));
  click(kFilm, "cancel");
  ASSERT_TRUE(waitForMode(kFilm, "update"));

  desktop.replaceAnswer("acquireDeployementLock", {});
  click(kDraw, "cancel");
  EXPECT_TRUE(waitForMode(kNote, "uptodate")) << story();
  EXPECT_TRUE(waitForRest());
  EXPECT_EQ(shown(kDraw, "mode"), "update");
  EXPECT_EQ(shown(kFilm, "mode"), "update");
}

}  // namespace
