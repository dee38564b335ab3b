/*
 * Takes one row through waiting, download, install, uninstall, cancelling, failure and completion,
 * and checks the three places where that shows: the row's own view, the row documents sent to the
 * panel and the messages for the header bar. The fake manager collects the last two. sentRows()
 * and headerBar() empty what they read, so a check covers what happened since the previous one.
 * progress() sums up the view as text, and needs a row in the PROGRESS view.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <functional>
#include <map>

#include "catalog/ProductSessionData.h"
#include "clients/ContainerBars.h"
#include "tests/support/Markup.h"
#include "tests/support/Panel.h"
#include "ui/BaseProdViewMode.h"

namespace velto::ProductsPanel {
namespace {

using test::markup;
using testing::ElementsAre;
using testing::HasSubstr;

// Answers the default texts.
class Manager : public test::FakeManager {
 public:
  void sendPropertyChangeEventToUI(const std::string& propertyID, YELMUtils::XmlBuilder&& data,
                                   const ViewSubject&, bool checkNetworkScrim) override {
    propertyChanges.emplace_back(propertyID, data.text());
    scrims.push_back(checkNetworkScrim);
  }
  std::string getLocalizedString(const std::string& key) override {
    // A key carries its default text after the first "=". Without one, find() returns npos, adding
    // 1 wraps it to 0 and the whole key comes back. The text for removing can be changed by a
    // test, to see what an empty one does.
    return key == "$$$/VORQ/AppsPanel/StatusBarRemoving" ? removing : key.substr(key.find('=') + 1);
  }

  std::string removing = "Removing {0}";
  std::vector<bool> scrims;
};

class RowProgressTest : public testing::Test {
 protected:
  RowProgressTest() {
    manager.containerBL = &panel.container;
    // The header bar follows the row whose context is stored here. With another key the row would
    // tell it nothing, as TheHeaderBarIsForOneRow shows.
    panel.session.globalSessionData.headerBarSessionKey = row.viewContext;
    row.setCurrentProdViewMode(ProductViewMode::INSTALLED);
  }

  // Throws std::bad_cast while the row shows another kind of view, so that a check can't read the
  // wrong object.
  ProdProgressMode& view() { return dynamic_cast<ProdProgressMode&>(*row.currentView); }
  // Percentage, text, Cancel button and activity.
  std::string progress() {
    static const std::map<ProdProgressMode::Stage, std::string> kStages = {
        {ProdProgressMode::EXTRACTING, " extracting"},
        {ProdProgressMode::WAITING, " waiting"},
        {ProdProgressMode::FINISHING, " finishing"},
        {ProdProgressMode::CANCELLING, " cancelling"},
        {ProdProgressMode::NO_TEXT, ""}};
    // Gives "40" for a bar at 40 without text or Cancel button, and "-10 waiting cancel uninstall"
    // for an uninstall that waits and can be cancelled.
    return std::to_string(view().percent) + kStages.at(view().stage) +
           (view().isCancelEnabled ? " cancel" : "") +
           (view().currentActivity == BaseProdViewMode::UNINSTALLING ? " uninstall" : "");
  }
  // What the header bar was told since the last call.
  std::string headerBar() {
    std::string documents;
    for (const auto& [name, document] : std::exchange(manager.messagesToUI, {})) {
      EXPECT_EQ(name, "UpdateHeaderBar");
      documents += markup(document);
    }
    return documents;
  }
  std::size_t sentRows() { return std::exchange(manager.propertyChanges, {}).size(); }

  // Builds the expected document in the same notation as headerBar(). Extraction has a single
  // space in place of a percentage.
  static std::string header(const std::string& text, const std::string& percentage,
                            bool isAnimated) {
    return markup("<data><headerText>" + text + "</headerText><headerPercentage>" + percentage +
                  "</headerPercentage><animateIcon>" + (isAnimated ? "true" : "false") +
                  "</animateIcon></data>");
  }

  test::Panel panel;
  Manager manager;
  ProductSessionData& row = *panel.addRow("DRAW", "15.0");
  const std::string noHeader = header("", "", false);
};

TEST_F(RowProgressTest, EachStepShowsItself) {
  using Row = ProductSessionData;
  const std::string installing = header("Installing DRAW 15.0 ", "(50%)", true);
  const std::string uninstalling = header("Uninstalling DRAW 15.0... ", "(50%)", true);
  const std::string extracting = header("Extracting DRAW 15.0... ", " ", true);
  // An empty header means that the bar was told nothing, unlike noHeader, which clears it. The
  // view starts at 40: the steps for the Cancel button leave that, those with a percentage set 50,
  // and waiting, extracting, cancelling and finishing set -10. With .send = false the view changes
  // but no row is sent; with .updateHeaderBar = false the row goes out but the bar isn't told.
  const struct {
    const char* step;
    std::function<void(Row&)> take;
    const char* progress;
    std::size_t sentRows;
    std::string header = "";
  } cases[] = {
      {"wait for a download", [](Row& r) { r.updateWaitingDownloadVo(); }, "-10 waiting cancel", 1},
      {"wait for an uninstall",
       [](Row& r) { r.updateWaitingDownloadVo({.send = false, .isUninstall = true}); },
       "-10 waiting cancel uninstall", 0},
      {"wait without Cancel", [](Row& r) { r.updateWaitingVo({.isCancelEnabled = false}); },
       "-10 waiting", 1},
      {"wait silently", [](Row& r) { r.updateWaitingVo({.send = false, .isUninstall = true}); },
       "-10 waiting cancel uninstall", 0},
      {"wait for an update", [](Row& r) { r.updateWaitingForUpdateVo(true); }, "-10 waiting cancel",
       1},
      {"wait for extraction", [](Row& r) { r.updateWaitingExtractingVo(); }, "-10 waiting cancel",
       1},
      {"wait for the install", [](Row& r) { r.updateWaitingInstallingVo(); }, "-10 waiting cancel",
       1},
      {"go back", [](Row& r) { r.revertBackToPrevView(); }, "-10 waiting cancel", 1},
      {"download: Cancel", [](Row& r) { r.setDownloadingCancelButtonState(false); }, "40", 1},
      {"extract: Cancel", [](Row& r) { r.setExtractingCancelButtonState(false); }, "40", 1},
      {"install: Cancel", [](Row& r) { r.setInstallingCancelButtonState(false); }, "40", 1},
      {"download", [](Row& r) { r.updateDownloadingVo(50, {.updateHeaderBar = false}); },
       "50 cancel", 1},
      {"download, with header",
       [](Row& r) { r.updateDownloadProgress(50, {.isCancelEnabled = false}); }, "50", 1,
       installing},
      {"install",
       [](Row& r) {
         r.updateInstallingVo(50, {.isCancelEnabled = false, .updateHeaderBar = false});
       },
       "50", 1},
      {"install, with header", [](Row& r) { r.updateInstallProgress(50); }, "50 cancel", 1,
       installing},
      {"uninstall", [](Row& r) { r.updateUninstallingVo(50); }, "50 uninstall", 1, uninstalling},
      {"extract", [](Row& r) { r.updateExtractingVo(false); }, "-10 extracting", 1, extracting},
      {"cancel a download", [](Row& r) { r.updateDownloadCancellingStatus(); }, "-10 cancelling", 1,
       noHeader},
      {"cancel an install", [](Row& r) { r.updateInstallationCancellingStatus(); },
       "-10 cancelling", 1, noHeader},
      {"cancel updates", [](Row& r) { r.updateUpdatesCancellingStatus(); }, "-10 cancelling", 1,
       noHeader},
      {"finish updates", [](Row& r) { r.updateUpdatesFinishingStatus(); }, "-10 finishing", 1,
       noHeader},
  };
  for (const auto& [step, take, expected, rows, bar] : cases) {
    SCOPED_TRACE(step);
    // Leaves PROGRESS first, so that a case doesn't start with the stage, activity or Cancel
    // button of the one before.
    row.setCurrentProdViewMode(ProductViewMode::INSTALLED);
    row.setCurrentProdViewMode(ProductViewMode::PROGRESS);
    view().percent = 40;
    take(row);
    EXPECT_EQ(progress(), expected);
    EXPECT_EQ(sentRows(), rows);
    EXPECT_EQ(headerBar(), bar);
  }
}

TEST_F(RowProgressTest, OnlyADownloadOrInstallStartsAgainFromNothing) {
  row.updateDownloadingVo(40);
  // Neither 30 nor a second 40 is more than the 40 shown, so both calls are dropped as a whole:
  // the Cancel button stays enabled, and there is one row and one header message.
  row.updateDownloadingVo(30, {.isCancelEnabled = false});
  row.updateDownloadingVo(40, {.isCancelEnabled = false});
  EXPECT_EQ(progress(), "40 cancel");
  EXPECT_EQ(sentRows(), 1u);
  EXPECT_EQ(headerBar(), header("Installing DRAW 15.0 ", "(40%)", true));
  row.updateDownloadingVo(0, {.updateHeaderBar = false});
  EXPECT_EQ(progress(), "0 cancel");

  row.setCurrentProdViewMode(ProductViewMode::INSTALLED);
  row.updateUninstallingVo(0);
  row.updateUninstallingVo(40);
  // A 0 after 40 is a new start for a download, but for an uninstall it is dropped, so the view
  // stays at 40 and the bar hears of the first 0 and of 40.
  row.updateUninstallingVo(0);
  EXPECT_EQ(progress(), "40 uninstall");
  EXPECT_EQ(headerBar(), header("Uninstalling DRAW 15.0... ", "(0%)", true) +
                             header("Uninstalling DRAW 15.0... ", "(40%)", true));
}

TEST_F(RowProgressTest, ACompletedInstallOffersTheLaunch) {
  row.launchPath = "/Draw.app";
  const auto offeredPath = [&] {
    return dynamic_cast<ProdInstallCompleteMode&>(*row.currentView).launchPath;
  };
  // The first flag decides whether the launch path is offered, the second whether the row is sent.
  // The header bar is cleared either way, and by updateCompletedStatus() too, hence three times
  // below.
  row.updateInstallationCompleteVo(true, false);
  EXPECT_EQ(offeredPath(), "/Draw.app");
  EXPECT_EQ(sentRows(), 0u);
  row.updateCompletedStatus();
  EXPECT_EQ(offeredPath(), "/Draw.app");
  EXPECT_EQ(sentRows(), 1u);
  row.updateInstallationCompleteVo(false, true);
  EXPECT_EQ(offeredPath(), "");
  EXPECT_EQ(sentRows(), 1u);
  EXPECT_EQ(headerBar(), noHeader + noHeader + noHeader);
}

TEST_F(RowProgressTest, AnErrorCoversThePanelOnce) {
  BaseErrorVo error;
  error.errTitle = "Title";
  error.showScrim = true;
  row.updateErrorFromBaseVO(error, true);
  row.setProdViewAsPerCurrentMode(false);
  row.updateErrorFromBaseVO(error, true);
  // The scrim comes with the first sending of the error. Sending the row again, or reporting the
  // same error again, leaves it out.
  EXPECT_THAT(manager.scrims, ElementsAre(true, false, false));
  const std::string scrim = "<showScrim>true</showScrim>";
  EXPECT_THAT(manager.propertyChanges[0].second, HasSubstr(scrim));
  EXPECT_THAT(manager.propertyChanges[1].second, Not(HasSubstr(scrim)));
  EXPECT_THAT(manager.propertyChanges[2].second, Not(HasSubstr(scrim)));
  EXPECT_EQ(dynamic_cast<ProdErrorMode&>(*row.currentView).error.errTitle, "Title");
  // Two messages for three sendings: the plain resend in between doesn't touch the bar.
  EXPECT_EQ(headerBar(), noHeader + noHeader);
}

TEST_F(RowProgressTest, TheHeaderBarSaysWhatHappens) {
  using enum HeaderBarData::HeaderBarState;
  using enum HeaderBarActivity;
  // An install reads "Updating" when the mode is UPDATE or the row is an application update. A
  // percentage of -1 takes away the text and the animation even in progress. Extraction keeps its
  // single space in place of the percentage, also with -1 or in the state UNSET.
  const struct {
    HeaderBarData::HeaderBarState state;
    int percentage;
    HeaderBarActivity activity;
    ProductMode mode;
    bool isAppUpdate;
    std::string header;
  } cases[] = {
      {IN_PROGRESS, 7, INSTALLING, ProductMode::INSTALL, false,
       header("Installing DRAW 15.0 ", "(7%)", true)},
      {IN_PROGRESS, 7, INSTALLING, ProductMode::UPDATE, false,
       header("Updating DRAW 15.0 ", "(7%)", true)},
      {IN_PROGRESS, 7, INSTALLING, ProductMode::INSTALL, true,
       header("Updating DRAW 15.0 ", "(7%)", true)},
      {IN_PROGRESS, 7, REMOVING_OLD_VERSIONS, ProductMode::UPDATE, true,
       header("Removing DRAW 15.0", "(7%)", true)},
      {IN_PROGRESS, 7, UNINSTALLING, ProductMode::UPDATE, true,
       header("Uninstalling DRAW 15.0... ", "(7%)", true)},
      {IN_PROGRESS, 7, EXTRACTING, ProductMode::UPDATE, true,
       header("Extracting DRAW 15.0... ", " ", true)},
      {IN_PROGRESS, -1, INSTALLING, ProductMode::INSTALL, false, noHeader},
      {IN_PROGRESS, -1, EXTRACTING, ProductMode::INSTALL, false, header("", " ", false)},
      {FINISHED, 7, INSTALLING, ProductMode::INSTALL, false, noHeader},
      {UNSET, 7, EXTRACTING, ProductMode::INSTALL, false, header("", " ", false)},
  };
  for (const auto& [state, percentage, activity, mode, isAppUpdate, expected] : cases) {
    row.productMode = mode;
    row.isAppUpdate = isAppUpdate;
    row.updateStatusBarProgress(state, percentage, activity);
    EXPECT_EQ(headerBar(), expected);
  }
  // An empty text must clear the bar, and not leave "(7%)" standing alone.
  manager.removing.clear();
  row.updateStatusBarProgress(IN_PROGRESS, 7, REMOVING_OLD_VERSIONS);
  EXPECT_EQ(headerBar(), noHeader) << "without a text";
}

TEST_F(RowProgressTest, TheHeaderBarIsForOneRow) {
  panel.session.globalSessionData.headerBarSessionKey = "FILM_1.0";
  row.updateDownloadProgress(50);
  row.updateCompletedStatus();
  EXPECT_EQ(headerBar(), "");
}

TEST_F(RowProgressTest, AClosingPanelShowsNothingMore) {
  // Cancelling and finishing don't even change the view once the panel closes, while a download
  // still does. None of them sends anything.
  panel.data.isAppClosing = true;
  row.updateDownloadCancellingStatus();
  row.updateUpdatesFinishingStatus();
  EXPECT_EQ(row.currentView->getCurrentProdViewMode(), ProductViewMode::INSTALLED);
  row.updateDownloadProgress(50);
  EXPECT_EQ(progress(), "50 cancel");
  EXPECT_EQ(sentRows(), 0u);
  EXPECT_EQ(headerBar(), "");
}

}  // namespace
}  // namespace velto::ProductsPanel
