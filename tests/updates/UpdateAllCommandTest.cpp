#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <list>
#include <map>
#include <set>
#include <string>
#include <vector>

#include "clients/Analytics.h"
#include "platform/Clock.h"
#include "platform/Launch.h"
#include "tests/catalog/Rows.h"
#include "tests/support/BusinessLayer.h"
#include "tests/support/ConflictService.h"
#include "tests/support/Features.h"
#include "tests/support/InterfaceLayer.h"
#include "tests/support/Participants.h"
#include "ui/PopupVo.h"
#include "ui/ResetAllDataCommand.h"
#include "updates/UpdateStateMachineVo.h"

namespace velto::ProductsPanel {
namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Not;
using testing::Pair;

constexpr char kCurrentVersions[] = "HANDLE_UPDATE_ALL_CURRENT_VERSIONS_COMMAND";
constexpr char kPreviousVersions[] = "HANDLE_UPDATE_ALL_PREVIOUS_VERSIONS_COMMAND";
constexpr char kConflictAction[] =
    "VORQ_APPS_PANEL_DOWNLOAD_CONFLICTINGPROCESS_DIALOG_ACTION_PVALUE";
constexpr char kUpdateDialog[] = "VORQ_APPS_PANEL_AppUpDateToLatest_Dialog";
const std::string kUpdateDialogValue = "VORQ_APPS_PANEL_APPUPDATETOLATEST_DIALOG_";

// "Update all" with its real dialogs. What starts the sessions only notes whom it was asked for.
class UpdateAllCommandTest : public testing::Test {
 protected:
  UpdateAllCommandTest() {
    test::setFeatures(panel.data, {{"dxv.v1.apps.QZ2015UpdateWorkflow", "ENABLED"}});
    FacadeWrapper* facade = FacadeWrapper::getInstance();
    facade->registerCommand("initQZMUpdateSessionSignal", &updates);
    facade->registerCommand("INIT_DOWNLOAD_WORKFLOW", &installs);
    facade->registerCommand("SEND_ANALYTICS_COMMAND", &analytics);
  }

  ProductSessionData* add(const std::string& sapCode, const std::string& traits,
                          const std::string& version = "2.0") {
    return test::addListedRow(panel, sapCode, version, traits, DeploymentType::ZORB);
  }

  // A new version that the installed one is too old for.
  void addBlocked(const std::string& sapCode) {
    add(sapCode, "installed", "1.0")->localizedProduct->productCode = "{" + sapCode + "}";
    installedCodes.insert("{" + sapCode + "}");
    test::answerInstalled(panel.host, installedCodes);
    add(sapCode, "install newVersion")->baseProduct->baseCompatibleVersions = {{"1.0", "1.5"}};
  }

  // The check boxes as the user left them.
  static std::string options(const std::vector<const char*>& values) {
    std::string markup;
    for (std::size_t i = 0; i < values.size(); ++i) {
      markup += "<option index=\"" + std::to_string(i) + "\" checked=\"" + values[i] + "\"/>";
    }
    return "<optionsArr><data>" + markup + "</data></optionsArr>";
  }

  void start(const std::string& name, const ProductSessionData* row,
             const InstallRequest& request) {
    EXPECT_TRUE(request.areProcessesChecked) << "else its session looks again";
    const bool isAsked = panel.allSessions.isCurrentVersionUpdateAllSessionActiveRunning();
    EXPECT_EQ(request.answeredQuestions.size(), isAsked ? 2u : 0u) << "the others its session asks";
    EXPECT_FALSE(request.conflictingProcesses.conflictsByApp.empty())
        << "its installer wants to know";
    EXPECT_FALSE(row->isWorkflowActive()) << "its session finds the row busy";
    started.push_back(name + " " + row->baseProduct->sapCode);
    presetOptions = request.presetOptions;
    if (!refused.contains(row)) sessions.emplace_back(row->workers, RowWork::INSTALL);
  }

  // Nothing holds up the next refresh, a sign-out or the end of the client.
  void expectOver() const {
    EXPECT_EQ(panel.dialog(), nullptr);
    EXPECT_FALSE(panel.allSessions.isCurrentVersionUpdateAllSessionActiveRunning());
    EXPECT_FALSE(panel.allSessions.isPreviousVersionUpdateAllSessionActiveRunning());
    std::string lastSignOut;
    for (const std::string& name : panel.host.messageNames()) {
      if (name.ends_with("SignOut")) lastSignOut = name;
    }
    EXPECT_EQ(lastSignOut, "EnableSignOut");
  }

  test::BusinessLayer panel;
  std::set<std::string> installedCodes;
  test::ConflictService service{panel.host};
  std::set<const ProductSessionData*> refused;
  std::vector<std::string> started;
  std::list<RowClaim> sessions;
  // Of the last one that was started.
  DialogAnswers presetOptions;
  test::Command updates{[this](const auto& notification) {
    const auto* request = test::bodyAs<const UpdateStateMachineVo>(notification);
    start("update", request->productSessionData, request->installRequest);
  }};
  test::Command installs{[this](const auto& notification) {
    const auto* row = test::bodyAs<ProductSessionData>(notification);
    start("install", row, row->nextRequest);
  }};
  std::vector<ETSInfoVO> events;
  test::Command analytics{[this](const auto& notification) {
    events.push_back(*test::bodyAs<ETSInfoVO>(notification));
  }};
};

TEST_F(UpdateAllCommandTest, StartsForEachProductWhatItOffers) {
  add("DRAW", "update");
  add("FILM", "install newVersion");
  add("FONT", "install appUpdate");
  add("NOTE", "");
  add("PLAN", "update old");
  panel.manager.localizedTexts = {
      {"$$$/VORQ/AppsPanel/CurrVerUpdateAllConfirmDialogTitle", "Update to {0}?"}};
  panel.session.primaryFFCChannel = "2015";
  test::send(kCurrentVersions);
  EXPECT_TRUE(panel.allSessions.isCurrentVersionUpdateAllSessionActiveRunning());
  EXPECT_THAT(panel.host.messageNames(), Contains("DisableSignOut"));
  panel.answerDialog("tertiary");
  ASSERT_NE(panel.dialog(), nullptr) << "it only shows more of itself";
  EXPECT_EQ(panel.dialog()->title, "Update to 2015?");
  EXPECT_THAT(started, IsEmpty());
  panel.answerDialog("primary");
  EXPECT_THAT(started, ElementsAre("update DRAW", "install FILM", "install FONT"));
  EXPECT_EQ(service.apps.size(), 3u);
  expectOver();
}

// A box that the user leaves as it was needn't be in the answer.
TEST_F(UpdateAllCommandTest, UpdatesNothingThatItRemoves) {
  add("DRAW", "update installed", "1.0");
  add("DRAW", "install newVersion");
  for (const std::vector<const char*>& answer :
       {std::vector<const char*>{}, {"1", "1"}, {"", "0"}}) {
    started.clear();
    sessions.clear();
    test::send(kCurrentVersions);
    panel.answerDialog("primary", options(answer));
    const bool isRemoved = answer.empty() || *answer[1] == '1';
    EXPECT_EQ(started, isRemoved ? std::vector<std::string>{"install DRAW"}
                                 : std::vector<std::string>({"update DRAW", "install DRAW"}));
    EXPECT_EQ(presetOptions.at(DialogOption::REMOVE_OLD), isRemoved);
  }
}

TEST_F(UpdateAllCommandTest, AsksOnlyBeforeNewVersionsComeIn) {
  const struct {
    const char* description;
    const char* film;
    const char* feature;
    bool isWantedByCatalogue;
    bool isAsked;
  } cases[] = {
      {"updates alone", "update", "ENABLED", true, false},
      {"a new version", "install newVersion", "ENABLED", true, true},
      {"one that is being installed already", "install newVersion busy", "ENABLED", true, true},
      {"switched off", "install newVersion", "DISABLED", true, false},
      {"unwanted", "install newVersion", "ENABLED", false, false},
  };
  for (const auto& [description, film, feature, isWantedByCatalogue, isAsked] : cases) {
    SCOPED_TRACE(description);
    panel.session.productsContainer->resetProductData();
    add("DRAW", "update");
    add("FILM", film);
    test::setFeatures(panel.data, {{"dxv.v1.apps.QZ2015UpdateWorkflow", feature}});
    panel.session.catalogueChannels["qzm"].currentVersionDialogData.showDialog =
        isWantedByCatalogue;
    started.clear();
    events.clear();
    test::send(kCurrentVersions);
    EXPECT_EQ(panel.dialog() != nullptr, isAsked);
    EXPECT_EQ(started.empty(), isAsked);
    panel.answerDialog("secondary");
    EXPECT_EQ(started.empty(), isAsked) << "the user has said no";
    if (isAsked) {
      EXPECT_EQ(events.back().extraAttributes[kUpdateDialogValue + "ACTION_PVALUE"], "Cancel");
    }
    expectOver();
  }
}

// The boxes follow the catalogue, and so do their answers.
TEST_F(UpdateAllCommandTest, TheUserSaysWhatBecomesOfOlderVersions) {
  using enum DialogOption;
  using Options = std::vector<CurrentVersionDialogOption>;
  const CurrentVersionDialogOption import{"importPreferences"};
  const CurrentVersionDialogOption remove{"removeOld", false, true, false};
  const struct {
    Options catalogue;
    std::string shown;
    std::vector<const char*> answers;
    DialogAnswers presetOptions;
    std::string reported;
    std::string removed;
  } cases[] = {
      {{},
       "import:11 remove:11 ",
       {"1", "1"},
       {{IMPORT_PREFERENCES, true}, {REMOVE_OLD, true}},
       "{ImportPrefs,RemovePrev}",
       "FILM_1.0"},
      {{},
       "import:11 remove:11 ",
       {"0", "0"},
       {{IMPORT_PREFERENCES, false}, {REMOVE_OLD, false}},
       "{}",
       ""},
      {{remove}, "remove:00 ", {"0"}, {{REMOVE_OLD, false}}, "{}", ""},
      {{remove, {"other"}, import},
       "remove:00 import:11 ",
       {"0", "1"},
       {{IMPORT_PREFERENCES, true}, {REMOVE_OLD, false}},
       "{ImportPrefs}",
       ""},
      {{import}, "import:11 ", {"0"}, {{IMPORT_PREFERENCES, false}}, "{}", "FILM_1.0"},
  };
  panel.manager.localizedTexts = {
      {"$$$/VORQ/AppsPanel/CurrVerUpdateConfirmDialogPrevSettingOption", "import"},
      {"$$$/VORQ/AppsPanel/CurrVerUpdateConfirmDialogOldVersionsOption", "remove"}};
  add("FILM", "installed", "1.0");
  add("FILM", "install newVersion");
  for (const auto& [catalogue, shown, answers, expected, reported, removed] : cases) {
    SCOPED_TRACE(shown + reported);
    panel.session.catalogueChannels["qzm"].currentVersionDialogData.options = catalogue;
    sessions.clear();
    test::send(kCurrentVersions);
    ASSERT_NE(panel.dialog(), nullptr);
    std::string boxes;
    for (const CheckBoxOption& box : panel.dialog()->optionsArr) {
      boxes += box.text + ":" + std::to_string(box.checked) + std::to_string(box.isEditable) + " ";
    }
    EXPECT_EQ(boxes, shown);
    events.clear();
    panel.answerDialog("primary", options(answers));
    EXPECT_EQ(presetOptions, expected);
    EXPECT_EQ(service.apps.size(), removed.empty() ? 1u : 2u);
    ASSERT_FALSE(events.empty());
    EXPECT_EQ(events[0].eventName, kUpdateDialog);
    EXPECT_THAT(
        events[0].extraAttributes,
        ElementsAre(Pair(kUpdateDialogValue + "ACTION_PVALUE", "Update"),
                    Pair(kUpdateDialogValue + "OPTIONS_PVALUE", reported),
                    Pair(kUpdateDialogValue + "PREVIOUSVERSIONSTOUNINSTALL_PVALUE", removed),
                    Pair(kUpdateDialogValue + "SOURCE_PVALUE", "UpdateAllButton")));
  }
}

TEST_F(UpdateAllCommandTest, TheUserIsAskedOnlyAboutVersionsThatCanGo) {
  ProductSessionData* older = add("FILM", "installed", "1.0");
  add("FILM", "install newVersion");
  for (const bool canGo : {true, false}) {
    older->canBeUninstalled = canGo;
    test::send(kCurrentVersions);
    ASSERT_NE(panel.dialog(), nullptr);
    EXPECT_EQ(panel.dialog()->optionsArr.at(1).show, canGo);
    panel.answerDialog("secondary");
  }
}

TEST_F(UpdateAllCommandTest, AProductThatCantBeUpdatedIsSkippedOrTheUserGoesBack) {
  addBlocked("FILM");
  add("DRAW", "update");
  add("FONT", "install newVersion");
  test::send(kCurrentVersions);
  panel.answerDialog("primary", options({"1", "0"}));
  ASSERT_NE(panel.dialog(), nullptr);
  EXPECT_EQ(panel.dialog()->title, "$$$/VORQ/AppsPanel/CannotInstall");
  panel.answerDialog("secondary");
  ASSERT_NE(panel.dialog(), nullptr);
  ASSERT_EQ(panel.dialog()->optionsArr.size(), 2u);
  EXPECT_TRUE(panel.dialog()->optionsArr[0].checked);
  EXPECT_FALSE(panel.dialog()->optionsArr[1].checked) << "as the user had left it";
  panel.answerDialog("primary", options({"1", "0"}));
  EXPECT_THAT(started, IsEmpty());
  panel.answerDialog("primary");
  EXPECT_THAT(started, ElementsAre("update DRAW", "install FONT"));
  expectOver();
}

TEST_F(UpdateAllCommandTest, OneQuestionNamesWhatIsInTheWayOfAll) {
  panel.host.answer("OpenQWSJumpURL", "3");  // the container can't
  std::vector<std::string> opened;
  const auto browser = platform::openDefault.replaceWith([&](const std::string& address) {
    opened.push_back(address);
    return true;
  });
  panel.manager.localizedTexts = {{"$$$/VORQ/AppsPanel/ConflictProcURL", "https://help"}};
  add("DRAW", "update old");
  add("FILM", "install appUpdate old");
  for (const char* button : {"secondary", "primary"}) {
    service.isDrawRunning = true;
    test::send(kPreviousVersions);
    ASSERT_NE(panel.dialog(), nullptr);
    EXPECT_EQ(service.apps.size(), 2u);
    events.clear();
    panel.answerDialog("link");
    EXPECT_THAT(opened, ElementsAre("https://help"));
    opened.clear();
    ASSERT_EQ(events.size(), 1u);
    EXPECT_EQ(events[0].eventSubCode, "UpdateAll");
    EXPECT_EQ(events[0].conflictDialogAction, "LearnMore");
    EXPECT_TRUE(panel.allSessions.isPreviousVersionUpdateAllSessionActiveRunning());
    service.isDrawRunning = false;
    panel.answerDialog(button);
    EXPECT_EQ(events.back().extraAttributes[kConflictAction],
              button == std::string("primary") ? "Retry" : "Cancel");
    EXPECT_EQ(started.size(), button == std::string("primary") ? 2u : 0u);
    expectOver();
  }
  EXPECT_THAT(started, ElementsAre("install FILM", "update DRAW"));
  EXPECT_THAT(panel.host.messageNames(), Not(Contains("DisableSignOut")));
}

TEST_F(UpdateAllCommandTest, ASecondClickAsksNothingMore) {
  add("DRAW", "update");
  add("FILM", "update old");
  service.isDrawRunning = true;
  for (const char* name : {kCurrentVersions, kPreviousVersions}) {
    for (int i = 0; i < 2; ++i) test::send(name);
    ASSERT_NE(panel.dialog(), nullptr) << name;
    panel.answerDialog("secondary");
    expectOver();
  }
}

// The user may start an install while a dialog is open.
TEST_F(UpdateAllCommandTest, WhatIsUnderWayGoesOnUndisturbed) {
  ProductSessionData* rows[] = {add("DRAW", "update old busy"), add("FILM", "update old"),
                                add("FONT", "install appUpdate old busy")};
  add("NOTE", "update old");
  service.isDrawRunning = true;
  test::send(kPreviousVersions);
  test::keepBusy(*rows[1]);
  service.isDrawRunning = false;
  panel.answerDialog("primary");
  EXPECT_THAT(started, ElementsAre("update NOTE"));
  for (const ProductSessionData* row : rows) {
    SCOPED_TRACE(row->baseProduct->sapCode);
    EXPECT_TRUE(row->isWorkflowActive());
    EXPECT_EQ(row->currentView->getCurrentProdViewMode(), ProductViewMode::INSTALLED);
  }
}

TEST_F(UpdateAllCommandTest, ARefusedProductOffersItsUpdateAgain) {
  ProductSessionData* rows[] = {add("DRAW", "update"), add("FILM", "update")};
  refused = {rows[0]};
  test::send(kCurrentVersions);
  EXPECT_THAT(started, ElementsAre("update DRAW", "update FILM"));
  EXPECT_EQ(rows[0]->currentView->getCurrentProdViewMode(), ProductViewMode::UPDATE);
  EXPECT_EQ(rows[1]->currentView->getCurrentProdViewMode(), ProductViewMode::PROGRESS);
  EXPECT_FALSE(rows[0]->isWorkflowActive());
}

TEST_F(UpdateAllCommandTest, NothingStartsWithoutAdministratorRights) {
  add("DRAW", "update");
  add("FILM", "update old");
  for (const char* name : {kCurrentVersions, kPreviousVersions}) {
    started.clear();
    for (const char* reply : {"", "no", "<output><result>failed</result></output>"}) {
      SCOPED_TRACE(std::string(name) + " " + reply);
      panel.host.answer("LaunchLumoraHelper", reply);
      test::send(name);
      EXPECT_THAT(started, IsEmpty());
      expectOver();
    }
    panel.host.answer("LaunchLumoraHelper", "<output/>");
    test::send(name);
    EXPECT_EQ(started.size(), 1u);
  }
}

TEST_F(UpdateAllCommandTest, NoOpenQuestionHoldsUpTheEndOfTheClient) {
  addBlocked("FILM");
  add("FONT", "install newVersion");
  service.isDrawRunning = true;
  for (int answered = 0; answered < 3; ++answered) {
    SCOPED_TRACE(answered);
    test::send(kCurrentVersions);
    for (int i = 0; i < answered; ++i) panel.answerDialog("primary");
    ASSERT_NE(panel.dialog(), nullptr);
    notify(notifications::PopupManager::FLUSH_POPUP_QUEUE);
    expectOver();
  }
  panel.data.isAppClosing = true;
  test::send(kCurrentVersions);
  expectOver();
  EXPECT_THAT(started, IsEmpty());
}

// The user has signed out: nobody can answer any more.
TEST_F(UpdateAllCommandTest, ItsQuestionsGoWithAllData) {
  ResetAllDataCommand reset;
  FacadeWrapper::getInstance()->registerCommand("RESET_ALL_DATA_COMMAND", &reset);
  service.isDrawRunning = true;
  for (const char* name : {kCurrentVersions, kPreviousVersions}) {
    add("DRAW", name == kPreviousVersions ? "update old" : "update");
    test::send(name);
    ASSERT_NE(panel.dialog(), nullptr);
    EXPECT_FALSE(panel.allSessions.areAllSessionsClosed());
    notify(notifications::ResetAllDataCommand::RESET_ALL_DATA_COMMAND);
    EXPECT_TRUE(panel.allSessions.areAllSessionsClosed()) << "every refresh would wait";
    EXPECT_THAT(panel.allSessions.updateAllRuns, IsEmpty()) << "they name rows that are gone";
  }
}

// Each session pauses for the list to show. Nobody opens an application because of that.
TEST(UpdateAllSessionsTest, TheirPausesMakeNobodyLookAgain) {
  test::BusinessLayer panel;
  const test::ConflictService service(panel.host);
  std::int64_t timeMs = 0;
  const auto pause = platform::sleepMs.replaceWith([&](double ms) { timeMs += std::lround(ms); });
  const auto clock = platform::steadyNow.replaceWith([&] { return timeMs; });
  for (const char* code : {"A", "B", "C", "D", "E", "F", "G", "H", "I"}) {
    test::addListedRow(panel, code, "2.0", "install newVersion", DeploymentType::ZORB);
  }
  test::send(kCurrentVersions);
  EXPECT_EQ(panel.sessionCount, 9);
  EXPECT_GT(timeMs, 3000);
  EXPECT_EQ(std::ranges::count(panel.host.messageNames(), "GetRunningProcessesRequest"), 1);
}

}  // namespace
}  // namespace velto::ProductsPanel
