#include "operations/ConflictingProcessRelatedCommand.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <limits>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "catalog/ConflictingProcessVO.h"
#include "clients/Analytics.h"
#include "clients/ElevationManagerClient.h"
#include "clients/JobDocument.h"
#include "core/host/ProcessMessageManager.h"
#include "global/ProductsAppConfiguration.h"
#include "platform/Clock.h"
#include "tests/support/Conflicts.h"
#include "tests/support/Features.h"
#include "tests/support/Markup.h"
#include "tests/support/Panel.h"
#include "tests/support/Participants.h"
#include "ui/PopupVo.h"
#include "yelmutils/StringUtils.h"

namespace velto::ProductsPanel {
namespace {

using test::conflict;
using test::headlessConflict;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pair;
using testing::SizeIs;
using App = ConflictingProcessVO::_singleAppData;
using Conflict = ConflictingProcessVO::_conflictingProcessData;
using Names = std::vector<std::string>;

// The command between the operation that asks, the service, the elevation manager and the user.
class ConflictingProcessRelatedCommandTest : public testing::Test {
 protected:
  struct Process {
    std::string name;
    std::string friendlyName;
    std::string path;
    bool ignoresQuit = false;
    bool ignoresKill = false;
  };

  ConflictingProcessRelatedCommandTest() {
    panel.manager.elevationClient = &elevation;
    panel.manager.commandLine["anonymousMode"] = "true";
    panel.session.globalSessionData.getSessionInfoForFFC() = {"F", folder.path};
    FacadeWrapper* facade = FacadeWrapper::getInstance();
    facade->registerCommand("CHECK_FOR_CONFLICTING_PROCESS", &command);
    facade->registerCommand("SEND_ANALYTICS_COMMAND", &analytics);
    facade->registerCommand("showPopupDialogSignal", &popups);
    for (const char* name : {"go on", "cancel"}) facade->registerCommand(name, &operation);

    panel.host.answer("PerformSessionJob", [this](const MessageObject& message) {
      requests.push_back(message.xmlData);
      JobReply job(message.xmlData);
      if (!response.empty()) folder.write(job.value("/dlmargs/localFileName"), response);
      return std::string();
    });
    panel.host.answer("GetRunningProcessesRequest",
                      [this](const MessageObject&) { return listing(); });
    panel.host.answer("GetProcessInstancesCountRequest", [this](const MessageObject& message) {
      const auto count = std::ranges::count(running, nameIn(message), &Process::name);
      return YELMUtils::buildXml(
          "output", {{"result", "success"}, {"processRunningCount", std::to_string(count)}});
    });
    answerSignal("QuitSignalToProcessRequest", "quit ", &Process::ignoresQuit);
    answerSignal("ForceKillSignalToProcessRequest", "kill ", &Process::ignoresKill);
  }

  static std::string nameIn(const MessageObject& message) {
    return JobReply(message.xmlData).value("//procesInfo/name");
  }

  std::string listing() const {
    if (!listingError.empty()) return listingError;
    std::string processes;
    for (std::size_t i = 0; i < running.size(); ++i) {
      const auto& [name, friendlyName, path, ignoresQuit, ignoresKill] = running[i];
      processes += YELMUtils::buildXml("runningProcess", {{"executableName", name},
                                                          {"friendlyName", friendlyName},
                                                          {"processPath", path},
                                                          {"processID", std::to_string(i + 1)}});
    }
    return "<output><result>success</result><runningProcesses>" + processes +
           "</runningProcesses></output>";
  }

  void answerSignal(const char* message, const char* signal, bool Process::*isIgnored) {
    panel.host.answer(message, [=, this](const MessageObject& request) {
      const std::string name = nameIn(request);
      signals.push_back(signal + name);
      std::erase_if(running, [&](const Process& process) {
        return process.name == name && !(process.*isIgnored);
      });
      return std::string();
    });
  }

  // Asks about one application, of which these conflicts are known already.
  void run(const std::vector<Conflict>& known = {}) {
    check = std::make_unique<ConflictingProcessVO>();
    check->appsToCheck = {draw};
    if (!known.empty()) check->conflictsByApp = {{draw, known}};
    using Answer = Signal<ConflictingProcessRelatedCommandTest>;
    check->successNotification = {Answer{"go on"}, this};
    check->cancelNotification = {Answer{"cancel"}, this};
    check->linkClickNotification = {Answer{"help"}, this};
    check->listOnlyBody = true;
    check->dialogAnalyticsEvent = std::make_shared<ETSInfoVO>();
    answers.clear();
    dialog.reset();
    notify(notifications::ConflictingProcessRelatedCommand::CHECK_FOR_CONFLICTING_PROCESS_COMMAND,
           check.get());
  }

  static std::string bodyFor(const Names& processes) {
    std::string body;
    for (const std::string& name : processes) body += "$$$/VORQ/AppsPanel/Hyphen " + name + "<br>";
    return body;
  }

  test::Panel panel;
  const test::TemporaryFolder folder;
  ElevationManagerClient elevation{GetMessageManager()};
  ConflictingProcessRelatedCommand command;
  const App draw = [] {
    App app;
    app.sapCode = "DRAW";
    app.version = "1.0";
    return app;
  }();

  std::string response;  // of the service; without one there is no file
  Names requests;
  std::vector<Process> running;
  std::string listingError;
  Names signals;
  double waitedMs = 0;
  const platform::Replaceable<void(double)>::Replacement clock =
      platform::sleepMs.replaceWith([this](double ms) { waitedMs += ms; });

  std::unique_ptr<ConflictingProcessVO> check;
  Names answers;
  // Ends with the answer, as an operation may.
  test::Command operation{[this](const auto& notification) {
    EXPECT_EQ(notification.getBody(), this);
    answers.push_back(notification.getName());
    check.reset();
  }};
  std::unique_ptr<PopupVo> dialog;
  test::Command popups{[this](const auto& notification) {
    dialog = std::move(*test::bodyAs<std::unique_ptr<PopupVo>>(notification));
  }};
  std::vector<ETSInfoVO> events;
  test::Command analytics{[this](const auto& notification) {
    events.push_back(*test::bodyAs<const ETSInfoVO>(notification));
  }};
};

TEST_F(ConflictingProcessRelatedCommandTest, AsksTheServiceAboutEachApplication) {
  ProductsAppConfiguration::CONFLICTING_PROCESS_SERVICE_URL = "https://s.test/conflicting";
  panel.host.answer("getQWSClientID", "client");
  ProductSessionData* row = panel.addRow("PLAN", "2.0 beta", DeploymentType::ZV_PACKAGE);
  row->localizedProduct->name = "en_US";
  ConflictingProcessVO request;
  request.appsToCheck = {App(row), draw};
  request.successNotification = Signal<void>{"done"};
  notify(notifications::ConflictingProcessRelatedCommand::CHECK_FOR_CONFLICTING_PROCESS_COMMAND,
         &request);

  ASSERT_THAT(requests, SizeIs(1));
  JobReply job(requests.front());
  EXPECT_EQ(job.value("/dlmargs/SessionKey"), "F");
  EXPECT_EQ(job.value("/dlmargs/operation"), "downloadCompleteFileSync");
  EXPECT_EQ(job.value("/dlmargs/noRetryRequired"), "false");
  EXPECT_EQ(job.value("/dlmargs/headerData/Accept"), "application/xml");
  EXPECT_EQ(job.value("/dlmargs/headerData/x-api-key"), "client");
  const std::string address = job.value("/dlmargs/serverFilePath");
  const std::string start = "https://s.test/conflicting?builds=";
  ASSERT_TRUE(address.starts_with(start)) << address;
  std::string query = address.substr(start.size());
  EXPECT_EQ(query.find_first_of("<>/ \n"), std::string::npos) << query;
  StringUtils::GetURLDecodedString(query);
  EXPECT_EQ(test::markup(query),
            "<ConflictingProcessRequest><BuildId><SAPCode>PLAN</SAPCode><Version>2.0 beta</Version>"
            "<Platform>OSX10-64</Platform><LanguageSet>en_US</LanguageSet>"
            "<BuildType>zvPackage</BuildType></BuildId><BuildId><SAPCode>DRAW</SAPCode>"
            "<Version>1.0</Version><Platform/><LanguageSet/><BuildType/></BuildId>"
            "</ConflictingProcessRequest>");
}

TEST_F(ConflictingProcessRelatedCommandTest, KeepsTheServicesAnswer) {
  const std::string build =
      "<Build><BuildId><SAPCode>DRAW</SAPCode><Version>1.0</Version></BuildId>";
  response = "<ConflictingProcessResponse>" + build +
             "<ConflictingProcess headless=\"true\" forceKillAllowed=\"TRUE\" veltoOwned=\"true\">"
             "<RegularExpression>^draw$</RegularExpression>"
             "<ProcessDisplayName>Draw &amp; paint</ProcessDisplayName>"
             "<ParentRegularExpression>parent</ParentRegularExpression>"
             "<ParentDisplayName>Parent</ParentDisplayName>"
             "<RelativePath>[AppFolder]/[x]/Draw</RelativePath></ConflictingProcess>"
             "<ConflictingProcess><RegularExpression>tool</RegularExpression>"
             "<RelativePath>Tool[1].app</RelativePath></ConflictingProcess></Build>" +
             build + "</Build></ConflictingProcessResponse>";
  running = {{"draw", "Draw", "/Programs/[x]/Draw"}};
  run();
  ASSERT_NE(dialog, nullptr);
  Conflict first = headlessConflict("^draw$", "Draw & paint", "parent", "Parent", "/[x]/Draw");
  first.veltoOwned = true;
  const std::vector<Conflict> conflicts = {first, conflict("tool", "", "Tool[1].app")};
  EXPECT_THAT(check->conflictsByApp, ElementsAre(Pair(draw, conflicts), Pair(draw, IsEmpty())));
  EXPECT_TRUE(std::filesystem::is_empty(folder.path));
}

TEST_F(ConflictingProcessRelatedCommandTest, TheOperationGoesOnWhenNobodyCanTell) {
  const std::string build =
      "<ConflictingProcessResponse><Build><ConflictingProcess><RegularExpression>draw"
      "</RegularExpression></ConflictingProcess></Build></ConflictingProcessResponse>";
  const std::string noRights = "<output><errorType>AdminPrivilegeFailed</errorType></output>";
  const struct {
    const char* feature;
    const char* anonymous;
    std::string response;
    std::string listingError;
    int level;
    std::string line;
    const char* answer;
  } cases[] = {
      {"OFF", "true", build, "", 40, "Conflicting process feature flag is disabled.", "go on"},
      {"ON", "", build, "", 50, "Unable to add authorization for Conflicting Process Call",
       "go on"},
      {"ON", "true", "", "", 50, "Error in downloading Conflicting Process XML!", "go on"},
      {"ON", "true", "no markup", "", 40, "Invalid XML from Conflicting Process service!", "go on"},
      {"ON", "true", build, "<output/>", 50,
       "Unable to find running processes, Error Received <output/>, returning as success", "go on"},
      {"ON", "true", build, noRights, 50,
       "Unable to find running processes, Error Received " + noRights + ", returning as success",
       "cancel"},
  };
  running = {{"draw", "Draw", ""}};
  for (const auto& [feature, anonymous, text, error, level, line, answer] : cases) {
    const test::LogCapture log;
    test::setFeatures(panel.data, {{"dxv.v1.apps.serverConflictingProcess", feature}});
    panel.manager.commandLine["anonymousMode"] = anonymous;
    response = text;
    listingError = error;
    run();
    EXPECT_THAT(answers, ElementsAre(answer)) << line;
    EXPECT_TRUE(log.has(level, line)) << line;
    EXPECT_TRUE(std::filesystem::is_empty(folder.path)) << line;
  }
}

TEST_F(ConflictingProcessRelatedCommandTest, ListsWhatTheUserHasToClose) {
  const Conflict any = conflict("^DRAW$", "Draw 1");
  const Conflict nameless = conflict("draw");
  const Conflict helper = headlessConflict("helper", "Helper", "^draw$", "Draw and its helper");
  Conflict withWindow = helper;
  withWindow.headless = false;
  const Process drawing{"draw", "My draw", "/Programs/Draw.app/draw"};
  const Process film{"film", "Film", ""};
  const Process help{"helper", "My helper", ""};
  const struct {
    const char* description;
    std::vector<Conflict> conflicts;
    std::vector<Process> running;
    Names listed;
  } cases[] = {
      {"by the service's name", {any}, {film, drawing}, {"Draw 1"}},
      {"by its own name", {nameless}, {drawing}, {"My draw"}},
      {"doesn't run", {any}, {film}, {}},
      {"without a pattern", {conflict("", "Draw")}, {drawing}, {}},
      {"in another folder", {conflict("draw", "", "/Other.app")}, {drawing}, {}},
      {"in that folder", {conflict("draw", "", "/draw.APP/")}, {drawing}, {"My draw"}},
      {"in any folder", {conflict("draw", "", "*")}, {drawing}, {"My draw"}},
      {"named twice", {any, nameless}, {drawing}, {"Draw 1"}},
      {"two of one name", {any}, {drawing, drawing}, {"Draw 1"}},
      {"in the order of their names", {conflict("film"), any}, {film, drawing}, {"Draw 1", "Film"}},
      {"under its parent's name", {helper}, {help, drawing}, {"Draw and its helper"}},
      {"its parent doesn't run", {helper}, {help}, {"Helper"}},
      {"has a window", {withWindow}, {help, drawing}, {"Helper"}},
      {"its parent has no name",
       {headlessConflict("helper", "Helper", "draw", "")},
       {help, drawing},
       {"My helper"}},
      {"not the parent too",
       {helper, conflict("^draw$", "Draw")},
       {help, drawing},
       {"Draw and its helper"}},
  };
  for (const auto& [description, conflicts, processes, listed] : cases) {
    running = processes;
    run(conflicts);
    EXPECT_EQ(dialog == nullptr ? "" : dialog->bodyText, bodyFor(listed)) << description;
    EXPECT_EQ(answers, listed.empty() ? Names{"go on"} : Names{}) << description;
  }
  EXPECT_THAT(signals, IsEmpty());
}

TEST_F(ConflictingProcessRelatedCommandTest, EndsTheMakersHelpersQuietly) {
  const struct {
    const char* description;
    const char* relativePath;
    bool isMakers;
    bool ignoresQuit;
    bool ignoresKill;
    Names signals;
    int waitedMs;
    bool isListed;
  } cases[] = {
      {"quits", "/Helper.app", true, false, false, {"quit helper"}, 2000, false},
      {"killed", "/Helper.app", true, true, false, {"quit helper", "kill helper"}, 7000, false},
      {"stays", "/Helper.app", true, true, true, {"quit helper", "kill helper"}, 12000, true},
      {"anywhere", "*", true, false, false, {}, 0, true},
      {"another folder", "/Tool.app", true, false, false, {}, 0, false},
      {"another maker", "/Helper.app", false, false, false, {}, 0, true},
  };
  for (const auto& [description, path, isMakers, ignoresQuit, ignoresKill, expectedSignals,
                    expectedWait, isListed] : cases) {
    running = {{"helper", "Helper", "/Programs/Helper.app/helper", ignoresQuit, ignoresKill}};
    signals.clear();
    events.clear();
    waitedMs = 0;
    Conflict helper = headlessConflict("helper", "", "", "", path);
    helper.forceKillAllowed = true;
    helper.veltoOwned = isMakers;
    run({helper});
    EXPECT_EQ(signals, expectedSignals) << description;
    EXPECT_EQ(waitedMs, expectedWait) << description;
    EXPECT_EQ(dialog != nullptr, isListed) << description;
    if (expectedSignals.empty()) continue;
    ASSERT_THAT(events, SizeIs(1)) << description;
    const std::string prefix = "VORQ_APPS_PANEL_CONFLICTINGPROCESS_";
    EXPECT_THAT(events[0].extraAttributes,
                ElementsAre(Pair(prefix + "QUIT_SIGNAL_SENT_LIST_PVALUE", "helper"),
                            Pair(prefix + "TERMINATE_SIGNAL_SENT_LIST_PVALUE",
                                 ignoresQuit ? "helper" : "")));
  }
}

TEST_F(ConflictingProcessRelatedCommandTest, KillsNobodyWhoStillHasTime) {
  panel.data.quitTimeoutSeconds = std::numeric_limits<int>::max();
  const auto endsLate = platform::sleepMs.replaceWith([this](double) { running.clear(); });
  running = {{"helper", "Helper", "/Programs/Helper.app/helper", true}};
  Conflict helper = headlessConflict("helper", "", "", "", "/Helper.app");
  helper.forceKillAllowed = helper.veltoOwned = true;
  run({helper});
  EXPECT_THAT(signals, ElementsAre("quit helper"));
}

TEST_F(ConflictingProcessRelatedCommandTest, WaitsAMinuteAtMostForEachSignal) {
  panel.data.quitTimeoutSeconds = panel.data.killTimeoutSeconds = 3600;
  running = {{"helper", "Helper", "/Programs/Helper.app/helper", true, true}};
  Conflict helper = headlessConflict("helper", "", "", "", "/Helper.app");
  helper.forceKillAllowed = helper.veltoOwned = true;
  run({helper});
  EXPECT_THAT(signals, ElementsAre("quit helper", "kill helper"));
  EXPECT_EQ(waitedMs, 60000 + 60000 + 2000);
}

TEST_F(ConflictingProcessRelatedCommandTest, WaitsForNobodyOnceTheClientQuits) {
  const auto quits = platform::sleepMs.replaceWith([this](double ms) {
    waitedMs += ms;
    panel.data.isAppClosing = true;
  });
  running = {{"helper", "Helper", "/Programs/Helper.app/helper", true}};
  Conflict helper = headlessConflict("helper", "", "", "", "/Helper.app");
  helper.forceKillAllowed = helper.veltoOwned = true;
  run({helper});
  EXPECT_THAT(signals, ElementsAre("quit helper")) << "no program may be closed any more";
  EXPECT_EQ(waitedMs, 500 + 2000);
}

// The user went while an administrator was asked.
TEST_F(ConflictingProcessRelatedCommandTest, EndsNothingOfTheNextUsers) {
  panel.productSessions.isQuittingAll = true;
  running = {{"helper", "Helper", "/Programs/Helper.app/helper"}};
  Conflict helper = headlessConflict("helper", "", "", "", "/Helper.app");
  helper.forceKillAllowed = helper.veltoOwned = true;
  run({helper});
  EXPECT_THAT(signals, IsEmpty());
}

TEST_F(ConflictingProcessRelatedCommandTest, ContinueLooksAgainWithoutAskingTheService) {
  response =
      "<ConflictingProcessResponse><Build><BuildId><SAPCode>DRAW</SAPCode><Version>1.0</Version>"
      "</BuildId><ConflictingProcess><RegularExpression>draw|tool</RegularExpression>"
      "</ConflictingProcess></Build><Build><BuildId><SAPCode>FILM</SAPCode><Version>2.0</Version>"
      "</BuildId><ConflictingProcess><RegularExpression>film</RegularExpression>"
      "</ConflictingProcess></Build></ConflictingProcessResponse>";
  running = {{"draw", "Draw", ""}, {"film", "Film", ""}, {"tool", "A tool", ""}};
  run();
  ASSERT_NE(dialog, nullptr);
  const auto buttonOf = [](const PopupButton& button) {
    return std::pair(std::string(button.notification.name()), button.notification.body());
  };
  const PendingNotification again = dialog->primaryButton.notification;
  EXPECT_THAT(buttonOf(dialog->primaryButton), Pair("CHECK_FOR_CONFLICTING_PROCESS", check.get()));
  EXPECT_THAT(buttonOf(dialog->secondaryButton), Pair("cancel", this));
  EXPECT_THAT(buttonOf(dialog->tertiaryButton), Pair("help", this));
  EXPECT_THAT(buttonOf(dialog->linkButton), Pair("help", this));
  EXPECT_THAT(events, IsEmpty());

  running = {{"draw", "Draw", ""}};
  dialog.reset();
  notify(again);
  ASSERT_NE(dialog, nullptr) << "one still runs";
  ASSERT_THAT(events, SizeIs(1));
  EXPECT_EQ(events[0].eventName, "VORQ_APPS_PANEL_DOWNLOAD_CONFLICTINGPROCESS_DIALOG");
  EXPECT_EQ(events[0].errorInfo, "tool,draw,film");
  const std::string prefix = "VORQ_APPS_PANEL_DOWNLOAD_CONFLICTINGPROCESS_DIALOG_";
  EXPECT_THAT(events[0].extraAttributes,
              ElementsAre(Pair(prefix + "ACTION_PVALUE", "Retry"),
                          Pair(prefix + "LIST_PVALUE", "DRAW(1.0):draw,tool;FILM(2.0):film"),
                          Pair(prefix + "PROCESSNAME_PVALUE", "A tool,Draw,Film")));

  running.clear();
  notify(again);
  EXPECT_THAT(answers, ElementsAre("go on"));
  EXPECT_THAT(requests, SizeIs(1));
}

}  // namespace
}  // namespace velto::ProductsPanel
