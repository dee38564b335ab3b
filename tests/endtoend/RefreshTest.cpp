/*
 * Checks how a running panel follows changes that reach it from outside: a new version of the
 * catalogue, and updates that appear, vanish or are shared. Each test alters what the simulated
 * desktop would answer, sends it an announcement or a refresh message, and then reads the modes of
 * the rows. A completed load is recognised by one more "Apps Loaded." in the log, so the tests
 * wait for a number of runs before they look at rows.
 */
#include "tests/endtoend/UpdatablePanel.h"
#include "yelmutils/StringUtils.h"

namespace {

using test::kAlpha;
using test::kDraw;
using test::kFilm;

// The maker brings out DDDD while the panel runs. The client has a copy of the old catalogue.
class Refresh : public test::TroubledPanel {
 protected:
  void SetUp() override {
    // Puts EEEE where the catalogue has DDDD, so a DDDD row can't come from this copy. It is set
    // before the base class starts its own setup.
    desktop.state.catalogueCopy.set(StringUtils::StringFindAndReplace(offered, "DDDD", "EEEE"));
    TroubledPanel::SetUp();
  }

  bool waitForNewProduct() { return waitForMode("DDDD_1.0", "install"); }
  // Has the panel load everything again, and waits for the list.
  void refreshAll() {
    // Counted before the message goes out. Counted afterwards, a quick run could already be
    // included, and the wait would be for a further run that nobody asked for.
    const std::size_t runs = logged("Apps Loaded.").size();
    desktop.deliver("DoFullRefresh", "Manual");
    ASSERT_TRUE(waitForRuns(runs + 1)) << story();
  }

  // Returns how often the panel has had the catalogue downloaded.
  std::ptrdiff_t downloads() const {
    return std::ranges::count_if(desktop.received(), [](const host::Message& message) {
      return message.name == "downloadCompleteFile" &&
             message.data.find("/products/all") != std::string::npos;
    });
  }

  // Taken at construction, so it keeps the full catalogue even when a test overwrites the one in
  // the desktop's state.
  const std::string offered = desktop.state.catalogue.text();
};

TEST_F(Refresh, ForANewVersionWaitsForAnInstall) {
  // The announcement comes while the download request is still being answered, so the install is
  // already under way when the panel hears of the new version.
  desktop.replaceAnswer("startDownload", [this](const host::Message& request) {
    desktop.replaceAnswer("startDownload", {});
    desktop.announce("version");
    return desktop.answer(request);
  });
  click(kAlpha, "download");
  EXPECT_TRUE(waitForNewProduct()) << story();
  EXPECT_EQ(shown(kAlpha, "mode"), "uptodate");
  EXPECT_TRUE(waitForRest());
}

TEST_F(Refresh, ForANewVersionCanBeRetried) {
  const test::Fault failure{
      "", "", "downloadCompleteFile", "", "DownloadError", {{"errorType", "ServerUnresponsive"}}};
  cause(failure);
  desktop.announce("version");
  ASSERT_TRUE(waitUntil([&] { return !desktop.state.globalError.get().empty(); })) << story();
  // The fault has to end before the retry, or the catalogue's download would fail again.
  repair(failure);
  host::retryPanel(desktop);
  EXPECT_TRUE(waitForNewProduct()) << story();
  EXPECT_TRUE(waitForRest());
}

// The client keeps its old copy for a while.
TEST_F(Refresh, KeepsTheNewVersionUntilTheClientHasALaterCopy) {
  desktop.announce("version");
  ASSERT_TRUE(waitForNewProduct()) << story();
  install("DDDD_1.0");
  refreshAll();
  // The copy still has EEEE in place of DDDD, so this row shows that the panel held on to the
  // downloaded catalogue.
  EXPECT_EQ(shown("DDDD_1.0", "mode"), "uptodate") << story();
  desktop.signOut();
  desktop.openView();
  desktop.signIn();
  EXPECT_TRUE(waitForMode("DDDD_1.0", "uptodate")) << story();
  ASSERT_TRUE(waitForRest());

  // This copy has DDDD and EEEE but no CCCC. The EEEE row therefore proves that the panel has
  // turned to the copy.
  desktop.state.catalogueCopy.set(StringUtils::StringFindAndReplace(offered, "CCCC", "EEEE"));
  refreshAll();
  EXPECT_EQ(shown("EEEE_1.0", "mode"), "install") << "as the later copy says";
  EXPECT_EQ(shown("DDDD_1.0", "mode"), "uptodate");
}

// The client has renewed its copy before the server tells of the new version.
TEST_F(Refresh, ReadsTheCopyAgainIfItIsAsNewAsTheCatalogue) {
  desktop.state.catalogueCopy.set(offered);
  desktop.announce("version");
  ASSERT_TRUE(waitForRuns(2)) << story();
  // The count covers the whole test: one download up to here, and the refresh below must add none,
  // as the copy already holds the same catalogue.
  EXPECT_EQ(downloads(), 1);
  refreshAll();
  EXPECT_EQ(downloads(), 1);
}

TEST_F(Refresh, KeepsTheNewVersionThatCameDuringADownload) {
  // The first announcement must find nothing new, so the server offers the old text. The second
  // one arrives during that run, just after the freeze, and the third run follows once the panel
  // is unfrozen.
  desktop.state.catalogue = desktop.state.catalogueCopy.get();
  desktop.replaceAnswer("getQWSClientID", [this](const host::Message& request) {
    desktop.replaceAnswer("getQWSClientID", {});
    desktop.deliver("freezePanel", "");
    desktop.announce("version");
    return desktop.answer(request);
  });
  desktop.announce("version");
  ASSERT_TRUE(waitForRuns(2)) << story();
  // Changed before the unfreezing, so that the run it releases finds DDDD.
  desktop.state.catalogue = offered;
  desktop.deliver("unFreezePanel", "");
  ASSERT_TRUE(waitForNewProduct()) << story();
  ASSERT_TRUE(waitForRuns(3)) << story();
  refreshAll();
  EXPECT_EQ(shown("DDDD_1.0", "mode"), "install");
}

// The updates on offer change while the panel runs.
class RefreshOfUpdates : public test::UpdatablePanel {
 protected:
  void refresh(const char* message = "vorq.localapps.panel.refresh.updates") {
    const std::size_t runs = logged("Apps Loaded.").size();
    desktop.deliver(message, "Manual");
    ASSERT_TRUE(waitForRuns(runs + 1)) << story();
  }
};

TEST_F(RefreshOfUpdates, FollowsAnAdministratorWhoSuppressesThem) {
  desktop.replaceAnswer("getPreferences", [this](const host::Message& job) {
    host::report(desktop, host::sessionOf(job), "onGetPreferencesComplete", {{"errorCode", "23"}});
    return "";
  });
  // Nothing gets installed here: the row loses its update only because of the reported error, and
  // has it back once the usual answer returns.
  refresh();
  EXPECT_EQ(shown(kDraw, "mode"), "uptodate");
  desktop.replaceAnswer("getPreferences", {});
  refresh();
  EXPECT_EQ(shown(kDraw, "mode"), "update");
}

TEST_F(RefreshOfUpdates, LooksForNewOnesOnlyWithAllTheRest) {
  desktop.state.isOldCheckKept = true;
  desktop.state.updates = "<Updates/>";
  // The list is already empty, yet the lighter refresh must leave the offer standing. Only the
  // full one may notice.
  refresh();
  EXPECT_EQ(shown(kDraw, "mode"), "update");
  refresh("DoFullRefresh");
  EXPECT_EQ(shown(kDraw, "mode"), "uptodate");
}

TEST_F(RefreshOfUpdates, BringsTheNextOneOfAnUpdatedProduct) {
  update(kDraw);
  EXPECT_TRUE(waitForRest());
  desktop.state.updates = test::updates({"DRAW/1.11"});
  refresh("DoFullRefresh");
  EXPECT_EQ(shown(kDraw, "mode"), "update");
  update(kDraw);
}

// One update is for all three products.
class SharedUpdate : public RefreshOfUpdates {
 protected:
  SharedUpdate() {
    // The text begins inside the first Recommendation and closes it, so each further product needs
    // an opening tag of its own. The result is a single update with three recommendations, for
    // DRAW-1.0, FILM-1.0 and NOTE-1.0.
    const std::string channel = "<ChannelID>DRAW-1.0</ChannelID></Recommendation>";
    std::string all = channel;
    for (const std::string code : {"FILM", "NOTE"}) {
      all += "<Recommendation>" + StringUtils::StringFindAndReplace(channel, "DRAW", code);
    }
    desktop.state.updates =
        StringUtils::StringFindAndReplace(test::updates({"DRAW/1.1"}), channel, all);
  }
};

TEST_F(SharedUpdate, IsNotOfferedAgainForTheOthers) {
  update(kDraw);
  EXPECT_TRUE(waitForRest());
  EXPECT_EQ(shown(kFilm, "mode"), "uptodate");
}

TEST_F(SharedUpdate, IsInstalledOnceForAll) {
  click("", "updateAll");
  for (const char* row : {kDraw, kFilm, test::kNote}) {
    EXPECT_TRUE(waitForMode(row, "uptodate")) << story();
  }
  // Counting only after the panel is at rest lets a belated second installation show up.
  EXPECT_TRUE(waitForRest());
  EXPECT_EQ(count("installUpdates"), 1);
}

// The update belongs to no product that the catalogue knows, and has a row of its own.
class StandAloneUpdate : public RefreshOfUpdates {
 protected:
  StandAloneUpdate() {
    // Strips the opening tag from a list that holds just CORE, and puts the remainder where the
    // existing list ends. Its own closing tag then closes the joined list.
    desktop.state.updates = StringUtils::StringFindAndReplace(
        desktop.state.updates, "</Updates>",
        StringUtils::StringFindAndReplace(test::updates({"CORE/1.1"}), "<Updates>", ""));
    desktop.replaceAnswer("getApplicableVeltoCodes", [](const host::Message& question) {
      // The first four letters of the channel are the code: "FILM-1.0" gives FILM, which is
      // answered with itself. CORE is answered with DRAW and a payload type.
      const std::string code = host::textAt(question.data, "//recommendingChannel").substr(0, 4);
      const bool isStandAlone = code == "CORE";
      return "<output><hasLEIDorIcon>true</hasLEIDorIcon><topLevelVeltoCodes><veltoCode>{" +
             (isStandAlone ? "DRAW" : code) +
             "}</veltoCode></topLevelVeltoCodes><payloadDisplayName>Core</payloadDisplayName>" +
             (isStandAlone ? "<payloadType>STI</payloadType></output>" : "</output>");
    });
  }
};

TEST_F(StandAloneUpdate, GoesWithItsInstall) {
  ASSERT_EQ(shown("CORE-1.0", "mode"), "update") << story();
  EXPECT_EQ(shown("CORE-1.0", "manageoptions"), "UninstallUnavailable{|}0");
  click("CORE-1.0", "update");
  // The row has to disappear, not turn to "uptodate", since no product stands behind it.
  EXPECT_TRUE(waitUntil([this] { return shown("CORE-1.0", "mode") == "no row"; })) << story();
  EXPECT_TRUE(waitForRest());
  EXPECT_THAT(announcements(), testing::ElementsAre("Update "));
}

}  // namespace
