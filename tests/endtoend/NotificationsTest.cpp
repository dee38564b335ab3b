/*
 * Drives a simulated desktop from start to finish and compares the update notifications that it
 * received with the expected ones, each written as a state and a row. A test usually empties the
 * list with told(), makes the user or the server do something, waits for the panel to settle, and
 * calls told() again for what this alone caused. The fixtures build on one another: the derived
 * ones only add products to the catalogue. The wait matters, since told() takes what has arrived
 * so far and doesn't wait itself.
 */
#include "tests/endtoend/UpdatablePanel.h"

namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::UnorderedElementsAre;

constexpr char kNewDraw[] = "DRAW_2.0";

// The desktop notifications about updates and new versions.
class Notifications : public test::UpdatablePanel {
 protected:
  // Returns what the desktop was told since the last call, such as "NEW DRAW_1.0".
  std::vector<std::string> told() {
    std::vector<std::string> told;
    const std::vector<host::Message> messages = desktop.received();
    // The position is a member, so it outlives the call and no message is reported twice. Messages
    // that are skipped below count as heard too.
    for (; heard < messages.size(); ++heard) {
      const std::string& message = messages[heard].data;
      // The payload's text is itself XML, so it is searched in a second step. The state, in
      // contrast, is read from the outer message.
      const std::string row = host::textAt(host::textAt(message, "//payload"), "//updateContext");
      if (messages[heard].name != "vorq.notifications" || row.empty()) continue;
      told.push_back(host::textAt(message, "//state") + " " + row);
    }
    return told;
  }
  void refresh() {
    // The log keeps earlier runs, so the wait has to be for one more than there are now. With one
    // run logged, it waits for the second.
    const std::size_t runs = logged("Apps Loaded.").size();
    desktop.deliver("DoFullRefresh", "Manual");
    ASSERT_TRUE(waitForRuns(runs + 1)) << story();
  }
  // The user removes both versions. The new one is gone before he has said what is to become of the
  // old one's settings.
  void removeBoth(const std::string& newer, const std::string& older) {
    // Returns while the dialog about the older version is still open. The caller decides with
    // "primary" or "tertiary" whether that version goes.
    click(newer, "Uninstall");
    ASSERT_EQ(waitForDialog(), "UninstallPreferences") << story();
    host::answerDialog(desktop, "primary");
    click(older, "Uninstall");
    ASSERT_EQ(waitForDialog(), "UninstallPreferences") << story();
    EXPECT_TRUE(waitForMode(newer, "install")) << story();
  }

 private:
  std::size_t heard = 0;
};

TEST_F(Notifications, TellAgainAfterARefreshOfWhatIsStillOnOffer) {
  EXPECT_THAT(told(), UnorderedElementsAre("NEW DRAW_1.0", "NEW FILM_1.0", "NEW NOTE_1.0"));
  // NOTE is missing from this answer, so its notification expires. The two that are named are told
  // as new a second time.
  desktop.state.updates = test::updates({"DRAW/1.9", "FILM/1.1"});
  refresh();
  EXPECT_THAT(told(), UnorderedElementsAre("NEW DRAW_1.0", "NEW FILM_1.0", "EXPIRED NOTE_1.0"));
}

TEST_F(Notifications, AreForOneUser) {
  // Drops the notifications of the first run, so that the next call returns only those of the
  // sign-out.
  told();
  desktop.signOut();
  EXPECT_THAT(told(),
              UnorderedElementsAre("EXPIRED DRAW_1.0", "EXPIRED FILM_1.0", "EXPIRED NOTE_1.0"));
  desktop.openView();
  desktop.signIn();
  // The number is a total: the first run belongs to the first session, the second to the new one.
  ASSERT_TRUE(waitForRuns(2)) << story();
  EXPECT_THAT(told(), UnorderedElementsAre("NEW DRAW_1.0", "NEW FILM_1.0", "NEW NOTE_1.0"));
}

// After the failure, nobody knows what is on offer until the user tries again.
TEST_F(Notifications, OutliveARefreshThatFails) {
  told();
  desktop.replaceAnswer("checkForUpdates", [this](const host::Message& job) {
    host::report(desktop, host::sessionOf(job), "UpdatesFetchResult");
    return "";
  });
  desktop.deliver("DoFullRefresh", "Manual");
  // refresh() wouldn't do here, as it waits for a run that ends with the apps loaded. The error is
  // the sign that this one is over.
  ASSERT_TRUE(waitUntil([&] { return !desktop.state.globalError.get().empty(); })) << story();
  EXPECT_THAT(told(), IsEmpty());
  // An empty function takes the replacement away. This has to come before the retry, which would
  // otherwise fail in the same way.
  desktop.replaceAnswer("checkForUpdates", {});
  host::retryPanel(desktop);
  ASSERT_TRUE(waitForRuns(2)) << story();
  EXPECT_THAT(told(), UnorderedElementsAre("NEW DRAW_1.0", "NEW FILM_1.0", "NEW NOTE_1.0"));
}

// The old version has an update of its own. It is removed when the user installs the new one.
class NotificationsOfAnOldVersion : public Notifications {
 protected:
  NotificationsOfAnOldVersion() {
    // This is set in the constructor because GoogleTest runs it before SetUp(), so the products
    // are there when the panel starts.
    moreProducts = test::product(
        "DRAW", "2.0", {{"updateVersion", "1.0-"}},
        test::platform("OSX10-64", test::languageSet(
                                       "packageType='ZORB' productCode='{DRAW-2}'", "en_US",
                                       "<urls><manifestURL>/2/manifest.xml</manifestURL></urls>")),
        "<groups>2015</groups>");
  }
};

TEST_F(NotificationsOfAnOldVersion, StayWhileTheNewOneFails) {
  // With this feature, the click on "update" leads to a dialog first. The next test leaves it out
  // and gets to "uptodate" without one.
  desktop.state.user().features["dxv.v1.apps.QZ2015UpdateWorkflow"] = {};
  desktop.tellFeatures();
  refresh();
  told();
  const test::Fault failure{
      "", "", "prepareNewDownload", "", "DownloadError", {{"errorType", "ServerUnresponsive"}}};
  cause(failure);
  click(kNewDraw, "update");
  ASSERT_NE(waitForDialog(), "") << story();
  host::answerDialog(desktop, "primary");
  ASSERT_TRUE(waitForMode(kNewDraw, "error")) << story();
  // The failed attempt neither withdraws the offer of 2.0 nor tells it anew.
  EXPECT_THAT(told(), IsEmpty());
  repair(failure);
  click(kNewDraw, "retry");
  ASSERT_TRUE(waitForMode(kNewDraw, "uptodate")) << story();
  // The row of 2.0 can be up to date before the old version is dealt with, so the test waits for
  // everything to end.
  EXPECT_TRUE(waitForRest());
  EXPECT_THAT(told(),
              UnorderedElementsAre("COMPLETE DRAW_2.0", "EXPIRED DRAW_2.0", "EXPIRED DRAW_1.0"));
}

TEST_F(NotificationsOfAnOldVersion, OfferTheNewOneAgainOnlyIfTheRemovalFails) {
  click(kNewDraw, "update");
  ASSERT_TRUE(waitForMode(kNewDraw, "uptodate")) << story();
  ASSERT_TRUE(waitForRest());
  told();
  removeBoth(kNewDraw, test::kDraw);
  // 2.0 is gone by now, but it isn't offered again while the question about 1.0 is open.
  EXPECT_THAT(told(), ElementsAre("EXPIRED DRAW_1.0"));
  // The fault has to be in place before the answer, which starts the removal.
  const test::Fault failure{.name = "", .row = "", .installerError = 30};
  cause(failure);
  host::answerDialog(desktop, "primary");
  ASSERT_TRUE(waitForMode(test::kDraw, "error")) << story();
  // 1.0 is still there after the error, so 2.0 is an update for it and is offered again. Once the
  // retry has removed 1.0, 2.0 is a plain install and the offer expires.
  EXPECT_TRUE(waitForMode(kNewDraw, "update")) << story();
  EXPECT_THAT(told(), ElementsAre("NEW DRAW_2.0"));

  repair(failure);
  click(test::kDraw, "retry");
  EXPECT_TRUE(waitForMode(kNewDraw, "install")) << story();
  ASSERT_TRUE(waitForRest());
  EXPECT_THAT(told(), ElementsAre("EXPIRED DRAW_2.0"));
}

// PLAY 2.0 is the update of 1.0, which the user installs from the menu of older versions.
class NotificationsOfAnUpdate : public Notifications {
 protected:
  // For "2.0", this gives the product code {PLAY-2.0} and the manifest /PLAY2.0/manifest.xml, so
  // the versions don't share a build.
  static std::string play(const std::string& number, const YELMUtils::XmlFields& entries) {
    const std::string build = "packageType='ZORB' productCode='{PLAY-" + number + "}'";
    const std::string urls =
        "<urls><manifestURL>/PLAY" + number + "/manifest.xml</manifestURL></urls>";
    return test::product("PLAY", number, entries,
                         test::platform("OSX10-64", test::languageSet(build, "en_US", urls)),
                         "<groups>2015</groups>");
  }
  NotificationsOfAnUpdate() {
    moreProducts = play("1.0", {}) +
                   play("2.0", {{"updateVersion", "1.0"}, {"uninstallVersions", "1.0,true"}});
  }
};

TEST_F(NotificationsOfAnUpdate, TellOnceWhatTheNewVersionIs) {
  told();
  click("PLAY_1.0", "download");
  ASSERT_TRUE(waitForMode("PLAY_2.0", "update")) << story();
  ASSERT_TRUE(waitForRest());
  // ElementsAre also fails on a second notification, which is why the test waits for rest first.
  EXPECT_THAT(told(), ElementsAre("NEW PLAY_2.0"));
}

// Then 2.0 stands for 1.0 in the list, as before.
TEST_F(NotificationsOfAnUpdate, ComeOnceTheRemovalOfTheOldVersionIsCancelled) {
  // 2.0 goes first, so that 1.0 is then installed beside it and gets a row of its own.
  install("PLAY_2.0");
  click("PLAY_1.0", "download");
  ASSERT_TRUE(waitForMode("PLAY_1.0", "uptodate")) << story();
  ASSERT_TRUE(waitForRest());
  told();
  removeBoth("PLAY_2.0", "PLAY_1.0");
  EXPECT_THAT(told(), IsEmpty());
  // "tertiary" cancels the removal. 1.0 stays, which makes 2.0 its update.
  host::answerDialog(desktop, "tertiary");
  EXPECT_TRUE(waitForMode("PLAY_2.0", "update")) << story();
  ASSERT_TRUE(waitForRest());
  EXPECT_THAT(told(), ElementsAre("NEW PLAY_2.0"));
  EXPECT_EQ(shown("PLAY_1.0", "mode"), "no row");
}

// "Setup" installs PLAY 1.0, and has a patch for it.
class NotificationsOfAPatch : public Notifications {
 protected:
  static std::string play(const std::string& number) {
    // Both products have the base version 1.0, which makes 1.1 a patch and not a version of its
    // own. Their product versions are 1.0.1 and 1.1.1.
    const std::string build =
        "packageType='zvPackage' baseVersion='1.0' productVersion='" + number + ".1'";
    return test::product("PLAY", number, {},
                         test::platform("OSX10-64", test::languageSet(build, "en_US")),
                         "<groups>2015</groups>");
  }
  NotificationsOfAPatch() { moreProducts = play("1.0") + play("1.1"); }

  // Returns what the last notification about an update says that it brings.
  std::string lastText() const {
    // Each match replaces the one before, so the last one remains. This reads all messages from
    // the start and leaves the position of told() alone.
    std::string text;
    for (const host::Message& message : desktop.received()) {
      const std::string payload = host::textAt(message.data, "//payload");
      if (message.name == "vorq.notifications" && !host::textAt(payload, "//updateType").empty()) {
        text = host::textAt(payload, "//info");
      }
    }
    return text;
  }
};

TEST_F(NotificationsOfAPatch, SayWhatItBringsOnceTheSearchForUpdatesHasEnded) {
  told();
  // The search is held open: get() returns once the client has asked, and the answer is given only
  // after PLAY 1.0 is installed. The row shows the update before that, but the notification waits
  // for the answer.
  std::future<host::Message> search = holdBack("checkForUpdates");
  desktop.deliver("vorq.localapps.panel.refresh.updates", "<data/>");
  const host::Message question = search.get();
  click("PLAY_1.0", "download");
  ASSERT_TRUE(waitForMode("PLAY_1.1", "update")) << story();
  EXPECT_THAT(told(), IsEmpty());
  desktop.answer(question);
  ASSERT_TRUE(waitForRuns(2)) << story();
  EXPECT_THAT(told(), ElementsAre("NEW PLAY_1.1"));
  EXPECT_EQ(lastText(), "Fixes");
}

}  // namespace
