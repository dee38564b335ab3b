/*
 * Checks the question that comes before a new version is installed over older ones: when it's
 * asked, what its title says, which options it offers and where each button leads. The fixture
 * sets up an install for which the question is due, and the tests change that state, ask, and
 * click as the user would. They reopen the session after changing showDialog or the options,
 * whereas a changed title shows at the next ask. Outcomes are read from the step that follows, the
 * session's request and the one event.
 */
#include <gmock/gmock.h>

#include "tests/operations/Prompts.h"
#include "tests/support/Features.h"

namespace velto::ProductsPanel {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

constexpr char kQuestion[] = "SHOW_CURRENT_VERSION_UPDATE_CONFIRMATION_DIALOG";
const std::string kText = "$$$/VORQ/AppsPanel/";

class CurrentVersionPromptTest : public test::PromptTest {
 protected:
  CurrentVersionPromptTest() { prepare(); }

  // An install of a new version, which has a question.
  void prepare() {
    test::setFeatures(panel.data, {{"dxv.v1.apps.QZ2015UpdateWorkflow", "ENABLED"}});
    row->productMode = ProductMode::INSTALL;
    // One chain sets three conditions of the question, and the exceptions in the first test turn
    // each of them off in turn.
    row->isNewVersion = row->baseProduct->isInCurrentVersionGroup = data.showDialog = true;
    // A new session also drops what a case has set on the old one, such as
    // isPreviousVersionInstall or an answered question.
    reopen();
  }

  // As the view answers.
  static std::string options(const std::string& importPreferences, const std::string& removeOld) {
    return "<optionsArr><data><option index=\"0\" checked=\"" + importPreferences +
           "\"/><option index=\"1\" checked=\"" + removeOld + "\"/></data></optionsArr>";
  }

  // Of the one event.
  std::string attribute(const std::string& name) {
    // ASSERT can't be used in a function that returns a value, so the check for an empty list
    // below has to protect events[0].
    EXPECT_THAT(events, SizeIs(1));
    if (events.empty()) return "no event";
    EXPECT_EQ(events[0].eventName, "VORQ_APPS_PANEL_AppUpDateToLatest_Dialog");
    EXPECT_EQ(events[0].productSession, session);
    return events[0]
        .extraAttributes["VORQ_APPS_PANEL_APPUPDATETOLATEST_DIALOG_" + name + "_PVALUE"];
  }

  // Refers into the row's base product, so a change here is a change of the catalogue's data. It's
  // bound before the constructor's body runs, which prepare relies on.
  CurrentVersionDialogData& data = row->baseProduct->currentVersionDialogData;
};

TEST_F(CurrentVersionPromptTest, AsksBeforeANewVersionOfTheCurrentGroup) {
  const std::pair<const char*, std::function<void()>> exceptions[] = {
      {"of an earlier group", [&] { row->baseProduct->isInCurrentVersionGroup = false; }},
      {"no older version", [&] { row->isNewVersion = false; }},
      {"from the previous versions", [&] { session->isPreviousVersionInstall = true; }},
      {"the catalogue wants no question",
       [&] {
         data.showDialog = false;
         reopen();
       }},
      {"for another product's sake", [&] { reopen({.isReferencedInstall = true}); }},
      {"answered before, or for all of a run",
       [&] { reopen({.answeredQuestions = {InstallQuestion::UPDATE_OPTIONS}}); }},
      {"switched off", [&] { test::setFeatures(panel.data, {}); }},
  };
  for (const auto& [description, change] : exceptions) {
    SCOPED_TRACE(description);
    // Undoes the change of the case before, so that each exception is tested alone.
    prepare();
    change();
    // An install that isn't asked about goes to the same step as one whose question was answered
    // with Update.
    EXPECT_THAT(ask(kQuestion), ElementsAre("ACQUIRE_ADMIN_ELEVATION_STATE"));
    EXPECT_THAT(ask(kQuestion, kZV), ElementsAre("ZV_INITIALIZE_SETUP"));
  }
  prepare();
  EXPECT_THAT(ask(kQuestion), IsEmpty());
  ASSERT_NE(dialog(), nullptr);
  EXPECT_EQ(dialog()->style, PopupVo::FULL_APP_UPDATE_CONFIRMATION_WITH_ADVANCED_OPTIONS);
  EXPECT_THAT(dialog()->bodyTextArr, ElementsAre(kText + "CurrVerUpdateConfirmDialogBodyText0",
                                                 kText + "CurrVerUpdateConfirmDialogBodyText1",
                                                 kText + "CurrVerUpdateConfirmDialogBodyText2",
                                                 kText + "CurrVerUpdateConfirmDialogBodyText3"));
}

TEST_F(CurrentVersionPromptTest, TheTitleDependsOnTheVersionsThatGo) {
  using Values = std::vector<std::string>;
  const std::string usual = "Update to DRAW 1?";
  panel.manager.localizedTexts[kText + "CurrVerUpdateConfirmDialogTitle"] = "Update to {0}?";
  // With 0.4 and 0.6 installed, the range 0.4 to 0.6 covers both and the override is used; a range
  // with 0.5 at one end leaves one of them out and gives the usual title. Each value fills the
  // first place with its number, so a second {0} stays. With an empty first value neither place is
  // filled, although the second value is there.
  const struct {
    bool isEnabled;
    std::pair<std::string, std::string> range;
    std::string id;
    Values values;
    std::string title;
  } cases[] = {
      {false, {}, "Other", {}, usual},
      {true, {}, "Other", {}, kText + "Other"},
      {true, {"0.4", "0.6"}, "Other", {}, kText + "Other"},
      {true, {"0.5", ""}, "Other", {}, usual},
      {true, {"", "0.5"}, "Other", {}, usual},
      {true, {}, "{0} {0} {1}", {"Draw"}, kText + "Draw {0} {1}"},
      {true, {}, "{1} {0}", {"Draw", "15"}, kText + "15 Draw"},
      {true, {}, "{0} {1}", {"", "15"}, kText + "{0} {1}"},
  };
  panel.addRow("DRAW", "0.4");
  panel.addRow("DRAW", "0.6");
  for (const auto& [isEnabled, range, id, values, title] : cases) {
    data.isTitleOverrideEnabled = isEnabled;
    data.installedVersionRange = range;
    data.titleOverrideStringId = id;
    data.titleOverrideValues = values;
    ask(kQuestion);
    ASSERT_NE(dialog(), nullptr);
    EXPECT_EQ(dialog()->title, title) << range.first << "-" << range.second;
    click("secondary");
  }
}

TEST_F(CurrentVersionPromptTest, TheInstallTakesOverWhatTheUserChecked) {
  // The presets are false for importing and true for removing. "1" and "0" replace them, while an
  // empty checked or an empty answer leaves them alone. The event's options name only what the
  // answer checked: in the last two cases they are {}, yet the old versions are still removed
  // because the preset says so.
  const struct {
    std::string answer;
    bool importPreferences;
    bool removeOld;
    const char* options;
    const char* removed;
  } cases[] = {
      {options("1", "0"), true, false, "{ImportPrefs}", ""},
      {options("0", "1"), false, true, "{RemovePrev}", "DRAW_0.4,DRAW_0.6"},
      {options("1", "1"), true, true, "{ImportPrefs,RemovePrev}", "DRAW_0.4,DRAW_0.6"},
      {options("0", "0"), false, false, "{}", ""},
      // The options stay as they were.
      {options("", ""), false, true, "{}", "DRAW_0.4,DRAW_0.6"},
      {"", false, true, "{}", "DRAW_0.4,DRAW_0.6"},
  };
  panel.addRow("DRAW", "0.4");
  panel.addRow("DRAW", "0.6");
  for (const auto& [answer, importPreferences, removeOld, options, removed] : cases) {
    SCOPED_TRACE(answer);
    // A new session for each case, since the click writes the user's choice into the request. The
    // two presets differ, so an option left alone can be told from one that was reset.
    reopen({.presetOptions = {{DialogOption::IMPORT_PREFERENCES, false},
                              {DialogOption::REMOVE_OLD, true}}});
    ask(kQuestion);
    EXPECT_THAT(click("primary", answer), ElementsAre("ACQUIRE_ADMIN_ELEVATION_STATE"));
    EXPECT_EQ(session->importPreferences(), importPreferences);
    EXPECT_EQ(session->request.presetOptions.at(DialogOption::REMOVE_OLD), removeOld);
    EXPECT_EQ(attribute("ACTION"), "Update");
    EXPECT_EQ(attribute("SOURCE"), "UpdateButton");
    EXPECT_EQ(attribute("OPTIONS"), options);
    EXPECT_EQ(attribute("PREVIOUSVERSIONSTOUNINSTALL"), removed);
  }
}

TEST_F(CurrentVersionPromptTest, TheOptionsOpenInTheSameDialog) {
  // The values after the name are checked and show. The first option leaves show out and is shown;
  // the second is checked but hidden.
  data.options = {{"importPreferences", false}, {"removeOld", true, false}};
  reopen();
  ask(kQuestion, kZV);
  ASSERT_THAT(dialog()->optionsArr, SizeIs(2));
  EXPECT_FALSE(dialog()->optionsArr[0].checked);
  EXPECT_TRUE(dialog()->optionsArr[0].show);
  EXPECT_FALSE(dialog()->optionsArr[1].show);
  EXPECT_EQ(dialog()->tertiaryButton.text, kText + "AdvancedOptions");
  // Opening the options isn't an answer: no step follows, and the dialog stays for the click on
  // Update below.
  EXPECT_THAT(click("tertiary"), IsEmpty());
  EXPECT_EQ(attribute("ACTION"), "AdvOptions");
  EXPECT_THAT(click("primary", options("1", "0")), ElementsAre("ZV_INITIALIZE_SETUP"));

  // Now both options are hidden, so the button that opens them has no text.
  data.options[0].show = false;
  reopen();
  ask(kQuestion);
  EXPECT_EQ(dialog()->tertiaryButton.text, "") << "there is nothing to choose";
}

// The list stays as it is: nothing was installed.
TEST_F(CurrentVersionPromptTest, CancelEndsTheInstall) {
  const std::pair<DeploymentType, const char*> cases[] = {{kZorb, "PRODUCT_CANCEL_CLICKED"},
                                                          {kZV, "CANCEL_ZV_PRODUCT_OPERATION"}};
  for (const auto& [packageType, step] : cases) {
    // Nothing here reopens the session, so the second case also shows that a cancelled question is
    // asked again.
    ask(kQuestion, packageType);
    EXPECT_THAT(click("secondary"), ElementsAre(step));
    EXPECT_EQ(attribute("ACTION"), "Cancel");
    EXPECT_EQ(session->currentVersionDialog, nullptr);
  }
}

}  // namespace
}  // namespace velto::ProductsPanel
