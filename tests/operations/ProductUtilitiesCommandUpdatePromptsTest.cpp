/*
 * Tests the questions asked before an install replaces a version or goes back to an older one. A
 * test prepares the row, sends the question with ask() and then looks at the dialog or at the
 * recorded steps. When a dialog opens no step is recorded, and the install goes on or is cancelled
 * only with click(). When no question is needed, the step follows at once. Analytics events are
 * checked along the way, because the answers are reported there.
 */
#include <gmock/gmock.h>

#include "tests/global/PreferenceStore.h"
#include "tests/operations/Prompts.h"
#include "tests/support/InstalledProducts.h"

namespace velto::ProductsPanel {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pair;
using testing::SizeIs;

class UpdatePromptTest : public test::PromptTest {
 protected:
  UpdatePromptTest() { row->isAppUpdate = true; }

  // A reference into the row, so that an assignment to texts changes what the commands read.
  FullAppUpdateDialogData& texts = row->baseProduct->fullAppUpdateDialogData;
};

TEST_F(UpdatePromptTest, AsksBeforeAVersionTakesThePlaceOfAnother) {
  const struct {
    const char* description;
    // Runs after the defaults are restored and before the session is reopened, so a case states
    // only what differs from a plain application update.
    std::function<void()> change;
    bool isAsked;
    InstallRequest request = {};
  } cases[] = {
      {"an application update", [] {}, true},
      {"an install", [&] { row->isAppUpdate = false; }, false},
      {"the catalogue wants no question", [&] { texts.doNotShow = "true"; }, false},
      {"answered before, or for all of a run",
       [] {},
       false,
       {.answeredQuestions = {InstallQuestion::REPLACES_VERSION}}},
      {"tried again before there was one", [] {}, true, {.isFallback = true}},
      {"the other dialog is to be shown, but hidden",
       [&] {
         // The loop does not put showDialog back. A case added after this one that needs the other
         // dialog has to set it itself.
         texts.useCurrentVersionUpdateDialogData = "true";
         row->baseProduct->currentVersionDialogData.showDialog = false;
       },
       false},
  };
  for (const auto& [description, change, isAsked, request] : cases) {
    SCOPED_TRACE(description);
    // The row outlives the cases, so the changes of the one before have to be undone here.
    row->isAppUpdate = true;
    row->baseProduct->isInCurrentVersionGroup = false;
    texts = {};
    change();
    reopen(request);
    if (isAsked) {
      // The earlier cases may have left either package type on the row. ask() switches it when
      // needed and reopens the session with the same request, so the case's request still counts.
      EXPECT_THAT(ask("CHECK_FOR_APP_UPDATE", kZV), IsEmpty());
      EXPECT_EQ(session->dlmState, SHOWING_APP_UPDATE_PROMPT);
      // Closes the dialog, as the next case may expect that none is open.
      click("tertiary");
    } else {
      EXPECT_THAT(ask("CHECK_FOR_APP_UPDATE"), ElementsAre("CHECK_FOR_PREV_VERSION_PROMPT"));
      EXPECT_THAT(ask("CHECK_FOR_APP_UPDATE", kZV),
                  ElementsAre("ZV_SHOW_PREV_VERSION_PROMPT_STATE"));
      EXPECT_EQ(dialog(), nullptr);
    }
  }
}

TEST_F(UpdatePromptTest, AnotherLanguageOrTheChannelStandsInForAMissingText) {
  using Texts = std::map<std::string, std::string>;
  row->baseProduct->productInfoPage = "https://info";
  // With the system in fr_FR, the body is looked up in this order: the product's fr_FR text, its
  // en_US text, the channel's fr_FR text, the channel's en_US text, then nothing. So "en" wins
  // over the French text of the channel. Links go from fr_FR to en_US and then to the product's
  // info page. Other languages such as de_DE are passed over. Only the first {0} is filled in, so
  // "{0} {0}" becomes "DRAW 1 {0}".
  const struct {
    Texts messages;
    Texts ofChannel;
    Texts links;
    const char* body;
    const char* link;
  } cases[] = {
      {{{"fr_FR", "{0} {0}"}, {"en_US", "en"}},
       {},
       {{"fr_FR", "https://fr"}, {"en_US", "https://en"}},
       "DRAW 1 {0}",
       "https://fr"},
      {{{"en_US", "en"}}, {{"fr_FR", "channel"}}, {{"en_US", "https://en"}}, "en", "https://en"},
      {{{"de_DE", "de"}},
       {{"fr_FR", "channel {0}"}, {"en_US", "en"}},
       {{"de_DE", "https://de"}},
       "channel DRAW 1",
       "https://info"},
      {{}, {{"en_US", "channel"}}, {}, "channel", "https://info"},
      {{}, {}, {}, "", "https://info"},
  };
  panel.session.currentOSLocale = "fr_FR";
  for (const auto& [messages, ofChannel, links, body, link] : cases) {
    SCOPED_TRACE(body);
    texts.dialogMessages = messages;
    texts.learnMoreLinks = links;
    const auto channel = std::make_shared<channelSpecificInfo>();
    channel->fullAppUpdateDialogData.dialogMessages = ofChannel;
    row->localizedProduct->channelInfo = channel;
    ask("CHECK_FOR_APP_UPDATE");
    ASSERT_NE(dialog(), nullptr);
    EXPECT_EQ(dialog()->title, "DRAW 1");
    EXPECT_EQ(dialog()->bodyText, body);
    ASSERT_THAT(dialog()->hyperlinks, SizeIs(1));
    EXPECT_EQ(dialog()->hyperlinks[0].target, link);
    // dialog() looks at the first open dialog, so this one has to be closed before the next case
    // asks.
    click("tertiary");
  }

  // A title from the catalogue takes the place of "DRAW 1". The last case left no links, so
  // without an info page there is no hyperlink at all, and a row without channel information is
  // accepted.
  texts.dialogTitle = "Update Draw?";
  row->baseProduct->productInfoPage.clear();
  row->localizedProduct->channelInfo = nullptr;
  ask("CHECK_FOR_APP_UPDATE");
  EXPECT_EQ(dialog()->title, texts.dialogTitle);
  EXPECT_THAT(dialog()->hyperlinks, IsEmpty());
}

TEST_F(UpdatePromptTest, TheAnswerLetsTheInstallGoOnOrCancelsIt) {
  const struct {
    DeploymentType packageType;
    const char* button;
    const char* step;
    const char* answer;
  } cases[] = {
      {kZorb, "primary", "CHECK_FOR_PREV_VERSION_PROMPT", "Continue"},
      {kZV, "primary", "ZV_SHOW_PREV_VERSION_PROMPT_STATE", "Continue"},
      {kZorb, "tertiary", "PRODUCT_CANCEL_CLICKED", "Cancel"},
      {kZV, "tertiary", "CANCEL_ZV_PRODUCT_OPERATION", "Cancel"},
  };
  // Both attribute keys are the name of the event with a suffix, so this is that name and an
  // underscore.
  const std::string attribute = "VORQ_APPS_UPDATE_INSTALLNEW_UNINSTALLOLD_PREFERNCES_EXTENSION_";
  for (const auto& [packageType, button, step, answer] : cases) {
    SCOPED_TRACE(step);
    for (const bool isLinkClicked : {true, false}) {
      // A new session for each round, so that a click on the link in the round before is not
      // counted again.
      reopen();
      ask("CHECK_FOR_APP_UPDATE", packageType);
      // Set after ask(), which may itself reopen the session when the package type changes. A flag
      // set earlier would then be lost.
      if (isLinkClicked) session->appUpdateLearnMoreClicked = true;
      EXPECT_THAT(click(button), ElementsAre(step));
      // click() clears the events first, so this one comes from the answer and not from showing
      // the question.
      ASSERT_THAT(events, SizeIs(1));
      EXPECT_EQ(events[0].eventName, "VORQ_APPS_UPDATE_INSTALLNEW_UNINSTALLOLD_PREFERNCES");
      EXPECT_THAT(events[0].extraAttributes,
                  ElementsAre(Pair(attribute + "LMORE_PVALUE", isLinkClicked ? "Yes" : "No"),
                              Pair(attribute + "PVALUE", answer)));
    }
  }
}

TEST_F(UpdatePromptTest, TheCatalogueMayWantTheDialogOfTheCurrentVersion) {
  // The question is the same, but the other dialog opens. Agreeing there leads straight to the
  // elevation and not to CHECK_FOR_PREV_VERSION_PROMPT.
  texts.useCurrentVersionUpdateDialogData = "true";
  EXPECT_THAT(ask("CHECK_FOR_APP_UPDATE"), IsEmpty());
  ASSERT_NE(dialog(), nullptr);
  EXPECT_EQ(dialog()->style, PopupVo::FULL_APP_UPDATE_CONFIRMATION_WITH_ADVANCED_OPTIONS);
  EXPECT_THAT(click("primary"), ElementsAre("ACQUIRE_ADMIN_ELEVATION_STATE"));
}

// What the user decided holds for all installs that wait for it.
TEST_F(UpdatePromptTest, AChoiceAboutOlderVersionsServesAllThatWait) {
  // With nobody waiting, the choice moves no install on and reports nothing.
  notify(notifications::ProductUtilitiesCommand::APP_UPDATE_KEEP_OLD_COMMAND);
  EXPECT_THAT(steps, IsEmpty());
  EXPECT_THAT(events, IsEmpty());

  auto& waiting = panel.session.waitingProducts["AppUpdatePromptWaitingQueue"];
  // The fixture's address is no session at all, so the command has to check each entry before it
  // uses it, and still serve the ones after it.
  waiting = {{0, this}, {0, session}};  // the first has ended meanwhile
  panel.addRow("DRAW", "0.8");
  panel.addRow("DRAW", "0.9")->productMode = ProductMode::INSTALL;
  panel.addRow("FONT", "3")->productMode = ProductMode::UPDATE;
  // The event lists "DRAW_0.8,FONT_3". DRAW 0.9 is left out because its row is in INSTALL mode,
  // and NOTE 1 because it has no row. The flag beside each product does not decide this, as FONT 3
  // is listed with false.
  row->uninstallSet = {{{"DRAW", "0.8"}, true},
                       {{"DRAW", "0.9"}, true},
                       {{"FONT", "3"}, false},
                       {{"NOTE", "1"}, false}};
  // Set by hand, since no question was asked here. The recorded step then shows that the machine
  // was sent on in the state it waited in.
  session->dlmState = SHOWING_APP_UPDATE_PROMPT;
  notify(notifications::ProductUtilitiesCommand::APP_UPDATE_REMOVE_OLD_COMMAND);
  EXPECT_THAT(steps, ElementsAre("SHOWING_APP_UPDATE_PROMPT"));
  EXPECT_EQ(panel.session.productSessionPreferences.oldVersionPreference,
            AppsProductSessionPreferences::REMOVE);
  ASSERT_THAT(events, SizeIs(1));
  EXPECT_EQ(events[0].eventName, "VORQ_APPS_INSTALL_UPDATE_PREFUPGRET");
  EXPECT_FALSE(events[0].retainOldVersions);
  EXPECT_THAT(events[0].extraAttributes,
              ElementsAre(Pair("VORQ_Pref_Upg_LstProds", "DRAW_0.8,FONT_3")));

  // The first choice emptied the queue. Nothing clears steps between the two calls, so one entry
  // means that no install was sent on twice.
  notify(notifications::ProductUtilitiesCommand::APP_UPDATE_REMOVE_OLD_COMMAND);
  EXPECT_THAT(steps, SizeIs(1)) << "nobody waits any more";
}

TEST_F(UpdatePromptTest, AChoiceThatCannotBeSavedIsReported) {
  test::PreferenceStore store{panel.host};
  // Saving works for this first choice, which shows that the error counted below comes from the
  // failure alone.
  notify(notifications::ProductUtilitiesCommand::APP_UPDATE_REMOVE_OLD_COMMAND);
  EXPECT_EQ(panel.manager.globalErrors(), 0);
  panel.host.answer("SetValue", "Failure");
  notify(notifications::ProductUtilitiesCommand::APP_UPDATE_KEEP_OLD_COMMAND);
  EXPECT_EQ(panel.manager.globalErrors(), 1);
}

class PreviousVersionPromptTest : public test::PromptTest {
 protected:
  static constexpr char kQuestion[] = "CHECK_FOR_PREVIOUS_VERSION";

  PreviousVersionPromptTest() {
    session->isPreviousVersionInstall = true;
    row->baseProduct->customData["branding_name"] = {"Draw 2015"};
    row->sessionPreferences->installLanguage.set("fr_FR");
  }

  // Holds for the time since the last ask() or click(), as both clear the events. The product
  // string is "DRAW_1" for a plain install of the older version and "DOTREVERT_DRAW_1" when a
  // patch is undone.
  void expectEvent(const std::string& products) {
    ASSERT_THAT(events, SizeIs(1));
    EXPECT_EQ(events[0].eventName, "VORQ_APPS_INSTALL_UPDATE_ARCHVER");
    EXPECT_EQ(events[0].productId + events[0].productVersion, "DRAW1");
    EXPECT_EQ(events[0].productLanguage, "fr_FR");
    EXPECT_THAT(events[0].extraAttributes,
                ElementsAre(Pair("VORQ_Archive_ProdLst", products),
                            Pair("VORQ_Archive_VersQZ", "Draw 2015"),
                            Pair("YELM_WorkflowContext", "vorqinstall")));
  }
};

TEST_F(PreviousVersionPromptTest, AsksOnlyWhenTheInstallUndoesAPatch) {
  constexpr char kNext[] = "SHOW_CURRENT_VERSION_UPDATE_CONFIRMATION_DIALOG_STATE";
  // No patch is applied, so no dialog opens, yet the install is reported at once. With a dialog
  // the event comes with the agreement.
  EXPECT_THAT(ask(kQuestion), ElementsAre(kNext));
  expectEvent("DRAW_1");

  panel.manager.localizedTexts = {
      {"$$$/VORQ/AppsPanel/Product/PrevVersionConfirm", "Install {0}?"},
      {"$$$/VORQ/AppsPanel/Product/PrevVersionConfirmDesc", "{0} is older"}};
  row->isPatchApplied = true;
  EXPECT_THAT(ask(kQuestion), IsEmpty());
  ASSERT_NE(dialog(), nullptr);
  EXPECT_EQ(dialog()->style, PopupVo::PREV_VERSION_CONFIRMATION);
  EXPECT_EQ(dialog()->title, "Install DRAW 1?");
  EXPECT_EQ(dialog()->bodyText, "DRAW 1 is older");
  EXPECT_THAT(click("primary"), ElementsAre(kNext));
  expectEvent("DOTREVERT_DRAW_1");

  // The new session starts from the request of the one that was answered, and goes on without a
  // second question although the patch is still applied.
  reopen(InstallRequest(session->request));
  // The flag belongs to the session and not to the request, so it has to be set again after
  // reopening.
  session->isPreviousVersionInstall = true;
  EXPECT_THAT(ask(kQuestion), ElementsAre(kNext)) << "tried again";
  // Without the flag the step is passed without a dialog and without an event.
  session->isPreviousVersionInstall = false;
  EXPECT_THAT(ask(kQuestion), ElementsAre(kNext));
  EXPECT_THAT(events, IsEmpty());
}

TEST_F(PreviousVersionPromptTest, KeepingTheCurrentVersionClosesTheSession) {
  row->isPatchApplied = true;
  ask(kQuestion);
  EXPECT_THAT(click("tertiary"), ElementsAre("PRODUCT_CANCEL_CLICKED"));
}

TEST_F(PreviousVersionPromptTest, SetupsProductsAskForAPatchThatIsInstalled) {
  constexpr char kNext[] = "ZV_SHOW_CURRENT_VERSION_UPDATE_CONFIRMATION_DIALOG_STATE";
  row->baseProduct->deploymentType = kZV;
  ProductSessionData* patch = panel.addRow("DRAW", "1.1", kZV);
  // The base version ties the patch to the row: 1.1 is a patch of DRAW 1.
  patch->baseProduct->baseVersion = "1";
  row->isPatchApplied = true;
  // For this package type isPatchApplied is not enough. The patch is in the catalogue but not
  // installed, so nothing is asked.
  EXPECT_THAT(ask(kQuestion, kZV), ElementsAre(kNext));

  test::installProduct(panel.machine, "DRAW", "1.1");
  // While an install holds the patch's row the question is left out, and the patch is not hidden
  // either.
  RowClaim install(patch->workers, RowWork::INSTALL);
  EXPECT_THAT(ask(kQuestion, kZV), ElementsAre(kNext));
  EXPECT_FALSE(patch->isHiddenPreviousVersion());

  install.giveBack();
  EXPECT_THAT(ask(kQuestion, kZV), IsEmpty());
  EXPECT_THAT(click("tertiary"), ElementsAre("CANCEL_ZV_PRODUCT_OPERATION"));
  EXPECT_FALSE(patch->isHiddenPreviousVersion()) << "it can be used until the user has agreed";
  // Asked once more in the same session, because the cancelled dialog is closed. Only agreeing
  // hides the patch.
  ask(kQuestion, kZV);
  EXPECT_THAT(click("primary"), ElementsAre(kNext));
  EXPECT_TRUE(patch->isHiddenPreviousVersion());
}

}  // namespace
}  // namespace velto::ProductsPanel
