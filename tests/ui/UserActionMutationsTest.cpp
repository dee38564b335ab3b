/*
 * Sends damaged copies of the interface layer's documents, clicks on the list as well as answers
 * to dialogs, to the handler of session events and checks that the panel survives them. install()
 * is the yardstick: it ends whatever is open, builds the same list anew, installs one product,
 * updates another and returns the jobs this took. Both tests run it before and after the
 * mutations, and equal job lists show that no damaged document left lasting state behind.
 */
#include <gmock/gmock.h>

#include <algorithm>
#include <filesystem>
#include <string>
#include <utility>
#include <vector>

#include "platform/Launch.h"
#include "tests/catalog/Catalogue.h"
#include "tests/global/PreferenceStore.h"
#include "tests/global/UserAction.h"
#include "tests/support/InstallingPanel.h"
#include "tests/support/Mutations.h"
#include "ui/PopupVo.h"
#include "ui/ResetAllDataCommand.h"
#include "yelmutils/StringUtils.h"

namespace velto::ProductsPanel {
namespace {

using YELMUtils::XmlFields;

// What the view tells of the user, in the list and in its dialogs.
class UserActionMutations : public InstallingPanel {
 protected:
  UserActionMutations() {
    FacadeWrapper::getInstance()->registerCommand("RESET_ALL_DATA_COMMAND", &reset);
  }

  // The package code takes a form such as DRAW-1.0, the same as in installedCodes, which is how
  // showList() has a version count as installed. The entries come by value, so the one added here
  // doesn't reach the caller's list.
  static std::string application(const std::string& sapCode, const std::string& version,
                                 XmlFields entries = {}) {
    entries.emplace_back("proxyXml", "<PayloadInfo/>");
    const std::string build = test::languageSet(
        "packageType=\"application\" packageCode=\"" + sapCode + "-" + version + "\"", "en_US",
        "<urls><manifestURL>/manifest.xml</manifestURL></urls>");
    return test::product(sapCode, version, entries, test::platform("OSX10", build));
  }
  // NOTE is new and asks first; the others take the place of a version that is installed.
  void showList() {
    // A test builds the list more than once, so what the last pass left has to go before the
    // catalogue is read again.
    notify(notifications::ResetAllDataCommand::RESET_ALL_DATA_COMMAND);
    installedCodes = {"DRAW-1.0", "PLAN-1.0"};
    std::filesystem::remove_all(panel.machine / "Users");
    const XmlFields update = {{"updateVersion", "1.0"}, {"uninstallVersions", "1.0,true"}};
    // The extra entry is what sets the two updates apart: DRAW 2.0 asks with the plain
    // confirmation, PLAN 2.0 with the one that has advanced options.
    XmlFields updateWithOptions = update;
    updateWithOptions.emplace_back(
        "FullAppUpdateDialogData",
        "<FullAppUpdateDialogData><useCurrentVersionUpdateDialogData>true"
        "</useCurrentVersionUpdateDialogData></FullAppUpdateDialogData>");
    test::readCatalogue(
        panel,
        test::channel("qzm", application("NOTE", "1.0", {{"showNotice", "true"}}) +
                                 application("DRAW", "1.0") + application("DRAW", "2.0", update) +
                                 application("PLAN", "1.0") +
                                 application("PLAN", "2.0", updateWithOptions)));
    notify(notifications::ResolveAllProductsInTheListCommand::RESOLVE_ALL_PRODUCTS_IN_LIST_COMMAND);
    notify(notifications::RefreshProductsArrayListCommand::REFRESH_PRODUCTS_ARRAY_LIST_COMMAND);
  }

  static std::string click(const std::string& context, const std::string& mode,
                           const std::string& propertyID = "userActionProperty") {
    return action(propertyID, "<context>" + context + "</context><event>click</event>" +
                                  "<componentMode>" + mode + "</componentMode>");
  }
  static std::string action(const std::string& propertyID, const std::string& arguments) {
    return test::userAction(arguments, propertyID).messageData;
  }
  static void act(const std::string& document) {
    const NotificationDataVO action{"UserAction", document};
    notify(notifications::ProductSessionUIEventsHandler::HANDLE_SESSION_RELATED_UI_EVENTS_COMMAND,
           &action);
  }

  // Ends whatever the user has begun.
  void cancelAll() {
    notify(notifications::SessionRelatedEventCommand::SESSIONS_CANCEL_INITIATE_CMD);
    // A dialog in the queue would wait for an answer that no longer comes. One result can lead to
    // another, hence the loop below until nothing is left to deliver.
    notify(notifications::PopupManager::FLUSH_POPUP_QUEUE);
    while (deliverResult()) continue;
    EXPECT_TRUE(panel.allSessions.areAllSessionsClosed());
    EXPECT_TRUE(panel.manager.isQuitEnabled);
  }
  // What the interface layer does for a user who installs a product and updates another.
  std::vector<std::string> install() {
    cancelAll();
    showList();
    // Drops the jobs that cancelling and building the list caused, so that the returned list holds
    // just those of the two clicks.
    panel.takeJobs();
    for (const std::string& document :
         {click("NOTE_1.0", "download"), click("PLAN_2.0", "update")}) {
      act(document);
      panel.answerDialog("primary");
      while (deliverResult()) continue;
    }
    return panel.takeJobs();
  }
  void expectDocuments() {
    for (auto* sent : {&panel.manager.messagesToUI, &panel.manager.propertyChanges}) {
      EXPECT_THAT(test::takeUnreadable(*sent), testing::IsEmpty());
    }
  }

  ResetAllDataCommand reset;
  test::PreferenceStore store{panel.host};
  const platform::Replaceable<bool(const std::string&)>::Replacement browser =
      platform::openDefault.replaceWith([](const std::string&) { return true; });
};

TEST_F(UserActionMutations, OfTheListLeaveItInOrder) {
  const std::vector<std::string> jobs = install();
  // Guards the yardstick itself: two empty lists would be equal too, and the comparison at the end
  // would prove nothing.
  EXPECT_EQ(std::ranges::count(jobs, "startInstallation"), 3);
  const std::string actions[] = {
      click("NOTE_1.0", "download"),
      click("DRAW_2.0", "update"),
      click("NOTE_1.0", "cancel"),
      click("DRAW_1.0", "Uninstall", "userActionManageApp"),
      click("NOTE_1.0", "retry"),
      click("DRAW_2.0", "cancel"),
      click("DRAW_1.0", "launchApp"),
      click("NOTE_1.0", "moreInfoLink"),
      click("", "installAll"),
      click("", "updateAll"),
      click("", "cancelUpdateAll"),
      action("categoryListClicked",
             "<category>Web</category><isViaWithinPanel>true</isViaWithinPanel>"),
      action("fotaraPanelSearchTriggered", "<searchText>Ink</searchText>"),
      action("learnMoreLinkClick", "<context>NOTE_1.0</context>"),
      action("userActionIgnoreUpdate", "<context>NOTE_1.0</context>"),
      action("productsAppErrorGlobalUserAction", "<isRecoverable>true</isRecoverable>"),
  };
  for (const std::string& valid : actions) {
    SCOPED_TRACE(valid);
    test::forEachMutation(valid, 30, [this](const std::string& damaged) {
      // One result is delivered for a document, not all of them, so work that one action began may
      // still be under way when the next one arrives.
      act(damaged);
      deliverResult();
      expectDocuments();
    });
  }
  EXPECT_EQ(install(), jobs);
}

TEST_F(UserActionMutations, OfDialogsLeaveNobodyWaiting) {
  const std::vector<std::string> jobs = install();
  showList();
  const struct {
    std::string question;
    PopupVo::Style style;
  } cases[] = {
      {click("NOTE_1.0", "download"), PopupVo::PRIVACY_NOTICE},
      {click("DRAW_2.0", "update"), PopupVo::FULL_APP_UPDATE_CONFIRMATION},
      {click("PLAN_2.0", "update"), PopupVo::FULL_APP_UPDATE_CONFIRMATION_WITH_ADVANCED_OPTIONS},
  };
  for (const auto& [question, style] : cases) {
    for (const std::string button : {"primary", "secondary", "tertiary", "link"}) {
      SCOPED_TRACE(std::to_string(style) + button);
      // DIALOG holds the place of the context, which is known only once the dialog is open. The
      // mutation comes first and the real context is filled in afterwards; where the damage hits
      // the word itself, nothing is replaced and the answer names a context that doesn't exist.
      const std::string answer =
          action("userActionAppsPopup",
                 "<context>DIALOG</context><buttonClicked>" + button +
                     "</buttonClicked><optionsArr><data><option index=\"0\" checked=\"1\"/>"
                     "<option index=\"1\" checked=\"0\"/></data></optionsArr>");
      test::forEachMutation(answer, 10, [&](std::string damaged) {
        // The question has to come up anew for each damaged answer, so nothing stored by an
        // earlier answer may remain.
        std::filesystem::remove_all(panel.machine / "Users");
        act(question);
        // Leaves just this one call of the lambda when it fails. The context is read from the open
        // dialog below, so there must be one.
        ASSERT_NE(panel.dialog(), nullptr);
        EXPECT_EQ(panel.dialog()->style, style);
        StringUtils::Replace(damaged, "DIALOG",
                             panel.session.globalSessionData.popupsByContext.begin()->first);
        act(damaged);
        // This is where somebody left waiting would show: it expects all sessions to be closed and
        // quitting to be possible, whatever the damaged answer did or failed to do.
        cancelAll();
        expectDocuments();
      });
    }
  }
  EXPECT_EQ(install(), jobs);
}

}  // namespace
}  // namespace velto::ProductsPanel
