/*
 * Sends user actions through the notification facade to a ProductSessionUIEventsHandler and checks
 * what follows: further notifications, an opened page, an analytics event, saved preferences or
 * log lines. The base fixture registers the handler and a recorder for analytics, and replaces the
 * opening of addresses by one that only notes them. Most tests go through act, which forgets the
 * last page and event, sends one action and answers the notifications it led to. RowClicksTest
 * adds two rows for the clicks that name a product. Tables run on one fixture, so panel state and
 * preferences carry over from row to row unless a test sets them again.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <memory>
#include <string>
#include <vector>

#include "clients/Analytics.h"
#include "clients/JobDocument.h"
#include "core/base/NotificationDataVO.h"
#include "core/host/ProcessMessageManager.h"
#include "platform/Launch.h"
#include "sessions/SingleProductSession.h"
#include "tests/global/PreferenceStore.h"
#include "tests/global/UserAction.h"
#include "tests/support/Panel.h"
#include "tests/support/Participants.h"
#include "ui/BaseErrorVo.h"
#include "ui/ProductSessionUIEventsHandler.h"

namespace velto::ProductsPanel {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using Names = std::vector<std::string>;

constexpr char kEvents[] = "HANDLE_SESSION_RELATED_UI_EVENTS_COMMAND";

class ProductSessionUIEventsHandlerTest : public testing::Test {
 protected:
  // The facade is shared by the whole process and gets the addresses of members here, so these
  // commands can be used only while the fixture lives. The members are complete by now, as a
  // constructor's body runs after them.
  ProductSessionUIEventsHandlerTest() {
    FacadeWrapper::getInstance()->registerCommand(kEvents, &command);
    FacadeWrapper::getInstance()->registerCommand("SEND_ANALYTICS_COMMAND", &analytics);
    AppsPanelUIStrings& texts = panel.manager.texts;
    // The addresses differ from each other, so that the text in opened tells which of these links
    // was followed.
    texts.curVersionWhatsNew = "https://www.example.com/new";
    texts.qz2016BannerLinkURL = "https://www.example.com/2016";
    texts.curVersionOSSupport = "https://www.example.com/system";
    texts.curVersionUpdatesHelp = "https://www.example.com/updates";
    texts.mobileAppsLink = "https://www.example.com/mobile";
    texts.commonRuvDownloadLink = "https://www.example.com/download";
    texts.commonGoSupportLink = "https://www.example.com/support";
    panel.manager.containerBL = &container;
    // With this answer an address goes on to platform::openDefault, which browser replaces below,
    // and so ends up in opened.
    panel.host.answer("OpenQWSJumpURL", "3");  // the container can't
  }

  // The row gets the context sapCode_1.0, for example DRAW_1.0, by which the clicks name it. It
  // has to be put in the view list as well; addRow is not relied on for that.
  ProductSessionData* addShownRow(const std::string& sapCode, ProductMode mode) {
    ProductSessionData* row = panel.addRow(sapCode, "1.0");
    row->productMode = mode;
    panel.session.productsContainer->addProdSessionInViewList(row);
    return row;
  }

  // The message lives only until this returns, so the handler has to be done with it by then.
  static void send(const std::string& propertyID, const std::string& arguments) {
    const NotificationDataVO message = test::userAction(arguments, propertyID);
    test::send(kEvents, &message);
  }
  // The notifications that follow from the action.
  Names act(const std::string& propertyID, const std::string& arguments = "") {
    // Cleared first, so that an action that opens or reports nothing leaves both texts empty
    // instead of showing those of the action before.
    opened.clear();
    reported.clear();
    const test::SentNotifications sent;
    send(propertyID, arguments);
    // The followers leave out the notification of the action itself, which names() would include.
    // One sent again while the first is handled does count, as AClickInAPopupGoesOnToItsRow shows.
    return sent.followers();
  }
  // Each document made here has the event click; a test of another event spells its document
  // itself.
  static std::string click(const std::string& context, const std::string& mode) {
    return "<context>" + context + "</context><event>click</event><componentMode>" + mode +
           "</componentMode>";
  }

  test::Panel panel;
  ContainerClientWrapper container{{}, GetMessageManager()->getExternalGateway()};
  test::PreferenceStore store{panel.host};
  GlobalPreference& preferences = panel.session.globalPreference;
  ProductSessionUIEventsHandler command;
  std::string opened;
  platform::Replaceable<bool(const std::string&)>::Replacement browser =
      platform::openDefault.replaceWith([this](const std::string& address) {
        // Appended rather than assigned, so that a second page opened by the same action would
        // show.
        opened += address;
        return true;
      });
  // The last event's name, action and source.
  std::string reported;
  test::Command analytics{[this](const auto& notification) {
    auto& event = *test::bodyAs<ETSInfoVO>(notification);
    // The fields are joined into one text, so a field filled by mistake shows up in the
    // comparison. A filter event, for example, reads as its name, a space, the origin Filter and
    // the value Photo , Video. Being assigned, the text holds only the last event of an action.
    reported = event.eventName + " " + event.bannerAction + event.oldMacMessageAction +
               event.updateAllAction + event.searchAction + event.filterOrigin + event.filterValue +
               event.extraAttributes["VORQ_APPS_PANEL_QZBANNER_SOURCE"];
  }};
};

TEST_F(ProductSessionUIEventsHandlerTest, EachPropertyLeadsToWhatItMeans) {
  const std::string analyticsEvent = "SEND_ANALYTICS_COMMAND";
  const std::string site = "https://www.example.com/";
  // An empty page or event means that none is expected. The actions come without arguments, so
  // this table also fixes what a missing element means: without isRecoverable the download page is
  // opened, and without a context userActionProperty does nothing. Property names are compared
  // exactly, so useractionupdatepref leads nowhere.
  const struct {
    const char* propertyID;
    Names notifications;
    std::string page;
    const char* event;
  } cases[] = {
      {"userActionIgnoreUpdate", {"UPDATE_IGNORE_COMMAND"}, "", ""},
      {"userActionIgnoreNewAppUpdate", {"NEWAPP_UPDATE_IGNORE_COMMAND"}, "", ""},
      {"userActionUpdatePref", {"PREF_SAVE_NOTIFICATION"}, "", ""},
      {"userActionAppsPopup", {"receivePopupEventFromUISignal"}, "", ""},
      {"fotaraPanelSearchTriggered", {analyticsEvent}, "", "VORQ_APPS_PANEL_FOTARABANNER GO"},
      {"QZ2015_1_BannerClicked",
       {analyticsEvent},
       site + "new",
       "VORQ_APPS_PANEL_QZBANNER WhatsNew"},
      {"QZ2015_1_BannerCancelClicked", {analyticsEvent}, "", "VORQ_APPS_PANEL_QZBANNER Close"},
      {"currentVersionUnApplicableBannerClicked",
       {analyticsEvent},
       site + "system",
       "VORQ_APPS_PANEL_OLDMACMSG LearnMore"},
      {"currentVersionUnApplicableBannerCancelClicked",
       {analyticsEvent},
       "",
       "VORQ_APPS_PANEL_OLDMACMSG Close"},
      {"updateAllCurrentVersionButtonClicked",
       {analyticsEvent, "HANDLE_UPDATE_ALL_CURRENT_VERSIONS_COMMAND"},
       "",
       "VORQ_APPS_PANEL_QZUPDATEALL UpdateAll"},
      {"updateAllCurrentVersionLearnMoreClicked",
       {analyticsEvent},
       site + "updates",
       "VORQ_APPS_PANEL_QZUPDATEALL LearnMore"},
      {"updateAllCurrentVersionClicked", {"HANDLE_UPDATE_ALL_CURRENT_VERSIONS_COMMAND"}, "", ""},
      {"updateAllPreviousVersionClicked", {"HANDLE_UPDATE_ALL_PREVIOUS_VERSIONS_COMMAND"}, "", ""},
      {"mobileAppsLinkClicked",
       {analyticsEvent},
       site + "mobile",
       "VORQ_APPS_PANEL_ViewMobileApps "},
      {"categoryListClicked", {analyticsEvent}, "", "VORQ_APPS_PANEL_FILTER FilterAll Apps , "},
      {"productsAppErrorGlobalUserAction", {}, site + "download", ""},
      {"userActionCustomerSupportLinkClick", {}, site + "support", ""},
      {"userActionManageApp", {}, "", ""},
      {"learnMoreLinkClick", {}, "", ""},
      {"userActionProperty", {}, "", ""},
      {"useractionupdatepref", {}, "", ""},
      {"", {}, "", ""},
  };
  for (const auto& [propertyID, notifications, page, event] : cases) {
    SCOPED_TRACE(propertyID);
    EXPECT_EQ(act(propertyID), notifications);
    EXPECT_EQ(opened, page);
    EXPECT_EQ(reported, event);
  }
}

TEST_F(ProductSessionUIEventsHandlerTest, WhatTheUserClosesStaysClosed) {
  // Closing the 2016 banner has to save the flag of the 2015 one too, even if only the newer is
  // shown: the product list falls back to the older banner when just the newer is closed. With
  // neither shown, the same action saves no flag.
  const struct {
    const char* propertyID;
    bool is2016Shown;
    bool is2015Shown;
    Names saved;
  } cases[] = {
      {"QZ2015_1_BannerCancelClicked", false, false, {}},
      {"QZ2015_1_BannerCancelClicked", false, true, {"wasQZ2015_1_BannerCancelClicked"}},
      {"QZ2015_1_BannerCancelClicked",
       true,
       false,
       {"wasQZ2016BannerCancelClicked", "wasQZ2015_1_BannerCancelClicked"}},
      {"currentVersionUnApplicableBannerCancelClicked",
       false,
       false,
       {"wasCurVersionUnApplicableBannerCancelClicked"}},
      {"updateAllCurrentVersionButtonClicked", false, false, {"wasUpdateAllHidden"}},
      {"updateAllCurrentVersionClicked", false, false, {"wasUpdateAllHidden"}},
  };
  for (const auto& [propertyID, is2016Shown, is2015Shown, saved] : cases) {
    SCOPED_TRACE(propertyID);
    // Both the preferences in memory and the stored document are reset, since a flag closed by the
    // row before would otherwise be saved again and counted here.
    preferences.setDefaults();
    panel.data.showAppsBanner2016 = is2016Shown;
    panel.data.showAppsBanner2015_1 = is2015Shown;
    store.values.clear();
    act(propertyID);
    JobReply document(store.values[test::kPanelPreferences]);
    Names closed;
    // The order of this loop decides the order of closed, so the names in saved have to follow it.
    for (const char* flag :
         {"wasQZ2016BannerCancelClicked", "wasQZ2015_1_BannerCancelClicked",
          "wasCurVersionUnApplicableBannerCancelClicked", "wasUpdateAllHidden"}) {
      if (document.value(std::string("//globalPref/") + flag) == "1") closed.push_back(flag);
    }
    // The store was emptied before the action, so a document is expected even where no flag is
    // closed.
    EXPECT_TRUE(document.isXml());
    EXPECT_EQ(closed, saved);
  }
}

TEST_F(ProductSessionUIEventsHandlerTest, AFailedSaveIsAnErrorAndStopsNothing) {
  for (const char* propertyID :
       {"QZ2015_1_BannerCancelClicked", "currentVersionUnApplicableBannerCancelClicked",
        "updateAllCurrentVersionButtonClicked", "updateAllCurrentVersionClicked",
        "categoryListClicked"}) {
    SCOPED_TRACE(propertyID);
    act(propertyID);  // which ends the error of the one before
    // The action is done once more while saving still works, and its notifications are the measure
    // for the failing run: it has to send the same ones.
    const Names expected = act(propertyID);
    // Dropped here, so that globalErrors counts only what the failing run below publishes.
    panel.manager.propertyChanges.clear();
    // An empty answer to SetValue makes the save fail. The store's own answers are put back at the
    // end of the loop, because the next row begins with a save that works.
    panel.host.answer("SetValue", "");
    EXPECT_EQ(act(propertyID), expected);
    EXPECT_EQ(panel.manager.globalErrors(), 1);
    store.answer();
  }
}

TEST_F(ProductSessionUIEventsHandlerTest, TheNewerBannerIsMeant) {
  // Both banners share the property names with QZ2015_1, so the name can't tell which one was
  // clicked. The two flags in the panel's data decide, and with both set the 2016 banner wins for
  // the page as well as for the source.
  const struct {
    bool is2016Shown;
    bool is2015Shown;
    const char* page;
    const char* source;
  } cases[] = {
      {true, true, "https://www.example.com/2016", "JUN2016"},
      {true, false, "https://www.example.com/2016", "JUN2016"},
      {false, true, "https://www.example.com/new", "NOV2015"},
  };
  for (const auto& [is2016Shown, is2015Shown, page, source] : cases) {
    panel.data.showAppsBanner2016 = is2016Shown;
    panel.data.showAppsBanner2015_1 = is2015Shown;
    act("QZ2015_1_BannerClicked");
    EXPECT_EQ(opened, page);
    EXPECT_EQ(reported, "VORQ_APPS_PANEL_QZBANNER WhatsNew" + std::string(source));
    // Here act clears the event of the click first, so the source is known to be reported again on
    // closing.
    act("QZ2015_1_BannerCancelClicked");
    EXPECT_EQ(reported, "VORQ_APPS_PANEL_QZBANNER Close" + std::string(source));
  }
}

TEST_F(ProductSessionUIEventsHandlerTest, ACategoryIsReportedWithTheOneBefore) {
  // The rows build on each other, as each reports the category stored by the one before: Photo is
  // stored first and then reported ahead of Video. An empty category is stored as such and reads
  // as All Apps in the next row. Only the exact text true means a choice within the panel; TRUE
  // counts as Filter.
  const struct {
    const char* arguments;
    const char* event;
    const char* stored;
  } cases[] = {
      {"<category>Photo</category><isViaWithinPanel>true</isViaWithinPanel>",
       "WithinPanelAll Apps , Photo", "Photo"},
      {"<category>Video</category><isViaWithinPanel>TRUE</isViaWithinPanel>", "FilterPhoto , Video",
       "Video"},
      {"", "FilterVideo , ", ""},
      {"<category>Web</category>", "FilterAll Apps , Web", "Web"},
  };
  for (const auto& [arguments, event, stored] : cases) {
    act("categoryListClicked", arguments);
    EXPECT_EQ(reported, "VORQ_APPS_PANEL_FILTER " + std::string(event));
    EXPECT_EQ(preferences.lastVisitedCreativeField.get(), stored);
  }
}

// The store didn't answer when the preferences were loaded.
TEST_F(ProductSessionUIEventsHandlerTest, NoCategoryIsAChoiceToo) {
  // Put into the store behind the back of the preferences in memory, so the handler has to fetch
  // Photo from there to report it as the category before.
  store.values[test::kPanelPreferences] =
      "<qzmPreferences><globalPref><lastVisitedCreativeField>Photo</lastVisitedCreativeField>"
      "</globalPref></qzmPreferences>";
  act("categoryListClicked");
  EXPECT_EQ(reported, "VORQ_APPS_PANEL_FILTER FilterPhoto , ");
  // The empty choice has to win over the stored Photo; taking empty for not loaded would bring
  // Photo back.
  EXPECT_EQ(preferences.lastVisitedCreativeField.get(), "");
}

TEST_F(ProductSessionUIEventsHandlerTest, OnlyARecoverableErrorIsTriedAgain) {
  // A recoverable error leads to the retry and opens no page; for the others it is the download
  // page and no notification.
  EXPECT_THAT(act("productsAppErrorGlobalUserAction", "<isRecoverable>true</isRecoverable>"),
              ElementsAre("GLOBAL_ERROR_RETRY_HANDLER"));
  EXPECT_EQ(opened, "");
  EXPECT_THAT(act("productsAppErrorGlobalUserAction", "<isRecoverable>false</isRecoverable>"),
              IsEmpty());
  EXPECT_EQ(opened, "https://www.example.com/download");
}

TEST_F(ProductSessionUIEventsHandlerTest, ExplainsTheErrorOfARow) {
  ProductSessionData* row = addShownRow("DRAW", ProductMode::INSTALL);
  row->setCurrentProdViewMode(ProductViewMode::INSTALL);
  // The link reads the error from the row's view document, so the row gets one first, still
  // without an error. The dialog appears only once updateErrorFromBaseVO has added the error and
  // the context names this row.
  row->setProdViewAsPerCurrentMode(false);
  act("learnMoreLinkClick", "<context>DRAW_1.0</context>");
  EXPECT_EQ(panel.manager.errorDialogs, 0) << "its document describes no error";

  BaseErrorVo error;
  row->updateErrorFromBaseVO(error, true);
  act("learnMoreLinkClick", "<context>NONE</context>");
  EXPECT_EQ(panel.manager.errorDialogs, 0);
  act("learnMoreLinkClick", "<context>DRAW_1.0</context>");
  EXPECT_EQ(panel.manager.errorDialogs, 1);
}

// DRAW can be installed and has a session behind its context, while FILM is just a row with an
// update and has none. Clicks on both show which modes need what.
class RowClicksTest : public ProductSessionUIEventsHandlerTest {
 protected:
  RowClicksTest() {
    ProductSessionData* draw = addShownRow("DRAW", ProductMode::INSTALL);
    draw->baseProduct->productInfoPage = "https://www.example.com/draw";
    // The inner call runs first: it hands the session over and gives back the proxy, which the
    // outer call then ties to the context DRAW_1.0.
    panel.productSessions.addProductViewVoAndProductProxy(
        "DRAW_1.0", panel.productSessions.addProductSessionAndProductProxy(
                        "S", std::make_unique<SingleProductSession>(draw, ZV_INSTALL_WORKFLOW)));
    addShownRow("FILM", ProductMode::UPDATE);
  }
};

TEST_F(RowClicksTest, EachModeReachesItsNotification) {
  // The modes updateAll and cancelUpdateAll concern the whole panel and need no context. An
  // unknown context, or download on FILM, ends without a notification, and link is accepted but
  // sends nothing.
  const struct {
    const char* context;
    const char* mode;
    Names notifications;
  } cases[] = {
      {"DRAW_1.0", "download", {"INIT_DOWNLOAD_WORKFLOW"}},
      {"DRAW_1.0", "cancel", {"PRODUCT_CANCEL_CLICKED"}},
      {"DRAW_1.0", "retry", {"PRODUCT_RETRY_BUTTON_CLICKED"}},
      {"DRAW_1.0", "launchApp", {"LAUNCH_APP_COMMAND"}},
      {"DRAW_1.0", "Uninstall", {"INIT_UNINSTALL_WORKFLOW"}},
      {"DRAW_1.0", "link", {}},
      {"FILM_1.0", "update", {"initQZMUpdateSessionSignal"}},
      {"FILM_1.0", "download", {}},
      {"", "updateAll", {"updateAllSignal"}},
      {"", "cancelUpdateAll", {"cancelUpdateAllSignal"}},
      {"NONE", "cancel", {}},
  };
  for (const auto& [context, mode, notifications] : cases) {
    EXPECT_EQ(act("userActionProperty", click(context, mode)), notifications) << mode;
  }
  act("userActionProperty", click("DRAW_1.0", "moreInfoLink"));
  EXPECT_EQ(opened, "https://www.example.com/draw");
  const test::LogCapture log;
  send("userActionProperty", click("", "installAll"));
  EXPECT_TRUE(log.has(30, "No product has available pending New Versions Install."));
}

TEST_F(RowClicksTest, OthersAreRefused) {
  // One recorder spans the five messages below, so the names at the end prove that none of them
  // led to anything further.
  const test::SentNotifications sent;
  // Modes are compared exactly, so Download is not download.
  send("userActionProperty", click("DRAW_1.0", "Download"));
  EXPECT_TRUE(sent.log.has(40, "Invalid component mode in click event = Download"));
  send("userActionProperty",
       "<context>DRAW_1.0</context><event>hover</event><componentMode>download</componentMode>");
  // The same click is good for userActionProperty, but of the modes tried here userActionManageApp
  // takes only Uninstall.
  send("userActionManageApp", click("DRAW_1.0", "download"));
  const NotificationDataVO noDocument{"UserAction", "click"};
  test::send(kEvents, &noDocument);
  // Sent without a body at all, so the handler has to cope with a missing message as well as with
  // one that is no document.
  test::send(kEvents);
  EXPECT_TRUE(sent.log.has(60, "Invalid notification data"));
  EXPECT_EQ(sent.names(), Names(5, kEvents));

  EXPECT_THAT(act("userActionManageApp", click("DRAW_1.0", "Uninstall")),
              ElementsAre("INIT_UNINSTALL_WORKFLOW"));
}

// They would be cancelled together with the window, after an administrator was asked.
TEST_F(RowClicksTest, WhatAClosingWindowHasAskedForDoesNotBegin) {
  panel.data.closingViews = 1;
  for (const char* mode : {"download", "retry", "Uninstall", "updateAll"}) {
    EXPECT_THAT(act("userActionProperty", click("DRAW_1.0", mode)), IsEmpty()) << mode;
  }
  EXPECT_THAT(act("userActionManageApp", click("DRAW_1.0", "Uninstall")), IsEmpty());
  // Starting an app is not work of the panel that closing would cancel, so it goes through even
  // now.
  EXPECT_THAT(act("userActionProperty", click("DRAW_1.0", "launchApp")),
              ElementsAre("LAUNCH_APP_COMMAND"));
}

TEST_F(RowClicksTest, AFrozenPanelStillAnswers) {
  panel.data.FreezeState();
  const test::LogCapture log;
  send("userActionProperty", click("DRAW_1.0", "download"));
  // Freezing, unlike closing, doesn't hold the click back: it is logged and then handled as usual.
  EXPECT_TRUE(log.has(40,
                      "This should not happen that Container said us to freeze and still we got "
                      "ui events"));
  EXPECT_TRUE(log.has(10, "sendNotification: INIT_DOWNLOAD_WORKFLOW"));
}

// The dialog's answer leads to another action of the user while the first one is handled.
TEST_F(RowClicksTest, AClickInAPopupGoesOnToItsRow) {
  // The entry alone sends the click to the popup first; its value may be null.
  panel.session.globalSessionData.popupsByContext["DRAW_1.0"] = nullptr;
  Names answers;
  test::Command popups([&](const auto& notification) {
    const auto* answer = test::bodyAs<const NotificationDataVO>(notification);
    answers = {answer->messageName, answer->messageData};
    // This runs inside the handler's work on the first click, so the handler is entered a second
    // time, for another row.
    send("userActionProperty", click("FILM_1.0", "update"));
  });
  FacadeWrapper::getInstance()->registerCommand("receivePopupEventFromUISignal", &popups);
  std::string context;
  test::Command retry(
      [&](const auto& notification) { context = test::bodyAs<const char>(notification); });
  FacadeWrapper::getInstance()->registerCommand("PRODUCT_RETRY_BUTTON_CLICKED", &retry);

  const std::string arguments = click("DRAW_1.0", "retry");
  // The order counts: the popup hears of the click first, the nested update for FILM is finished,
  // and only then does the retry of DRAW go on.
  EXPECT_THAT(act("userActionProperty", arguments),
              ElementsAre("receivePopupEventFromUISignal", kEvents, "initQZMUpdateSessionSignal",
                          "PRODUCT_RETRY_BUTTON_CLICKED"));
  // Still DRAW and not FILM, so the nested action must not overwrite what the handler knows of the
  // first one.
  EXPECT_EQ(context, "DRAW_1.0");
  // The popup gets the document of the click unchanged, under the name of the signal instead of
  // the property.
  EXPECT_THAT(answers, ElementsAre("receivePopupEventFromUISignal",
                                   test::userAction(arguments, "userActionProperty").messageData));
}

}  // namespace
}  // namespace velto::ProductsPanel
