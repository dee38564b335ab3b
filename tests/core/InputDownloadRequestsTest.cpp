/*
 * Tests how requests from other programs to install or remove a product are read from files, wait
 * in a queue and start the workflow of a row. One command parses a file into a request, and the
 * other works through the queue that both share with the panel's session data. The fixture
 * registers the two real commands and puts a recorder in place of the workflows, so a test fills
 * the queue, calls process and then looks at the started rows, the notifications and what is still
 * queued. Later tests cover patches, failed removals, relaunches and a newer version that replaces
 * an older one.
 */
#include "core/workflow/InputDownloadRequests.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <filesystem>
#include <set>
#include <string>
#include <vector>

#include "sessions/SingleProductSession.h"
#include "tests/support/InstalledProducts.h"
#include "tests/support/Panel.h"
#include "tests/support/Participants.h"
#include "ui/RowActions.h"

namespace velto::ProductsPanel {
namespace {

using testing::AllOf;
using testing::ElementsAre;
using testing::Field;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::SizeIs;

constexpr char kRefreshList[] = "REFRESH_PRODUCTS_ARRAY_LIST_COMMAND";

// Both workflow names lead to one recorder, so started mixes installs and removals in the order of
// their start. The names that process returns tell the two apart.
class InputDownloadRequestsTest : public testing::Test {
 protected:
  InputDownloadRequestsTest() {
    FacadeWrapper* facade = FacadeWrapper::getInstance();
    facade->registerCommand("PARSE_INPUT_DOWNLOAD_REQUEST_COMMAND", &parser);
    facade->registerCommand("PROCESS_INPUT_DOWNLOAD_REQUEST_COMMAND", &processor);
    for (const char* name : {"INIT_DOWNLOAD_WORKFLOW", "INIT_UNINSTALL_WORKFLOW"}) {
      facade->registerCommand(name, &sessions);
    }
    // A state in which the queue is worked through. Tests that need the queue held back, or a
    // fresh full run, set another one.
    panel.session.currentGlobalState = GlobalSessionProxy::DOWNLOADING_STATE;
  }

  // The path of the new file, whose request waits if it is one.
  std::string readFile(const std::string& name, const std::string& content) {
    const std::string path = panel.machine.write(name, content);
    notify(notifications::ParseInputDownloadRequestCommand::PARSE_INPUT_DOWNLOAD_REQUEST_COMMAND,
           path.c_str());
    return path;
  }

  // Puts a request straight into the queue, without a file. Unlike one that was read from a file,
  // it has an action, and its path and document are left at their defaults.
  void request(const std::string& action, const std::string& sapCode, const std::string& version) {
    QZMInputParams request;
    request.action = action;
    request.sapCode = sapCode;
    request.productVersion = version;
    requests.push_back(request);
  }

  // The notifications that follow, in order.
  std::vector<std::string> process() {
    // Lets go of the row that the last run started, so that this claim does not make the row look
    // busy in the new run.
    work.reset();
    const test::SentNotifications sent;
    notify(
        notifications::ProcessInputDownloadRequestsCommand::PROCESS_INPUT_DOWNLOAD_REQUEST_COMMAND);
    return sent.followers();
  }

  test::Panel panel;
  // A reference to the panel's own queue and not a copy, so tests can alter a waiting request and
  // see what a run leaves behind. It is bound through panel, which therefore has to be declared
  // first.
  std::vector<QZMInputParams>& requests = panel.session.globalSessionData.inputDownloadRequests;
  ParseInputDownloadRequestCommand parser;
  ProcessInputDownloadRequestsCommand processor;
  // The rows whose workflow was to start, the actions asked for, and whether one was busy then.
  std::vector<const ProductSessionData*> started;
  std::vector<std::set<std::string>> actionLists;
  bool wasBusy = false;
  std::optional<RowClaim> work;
  test::Command sessions{[this](const auto& notification) {
    started.push_back(test::bodyAs<const ProductSessionData>(notification));
    actionLists.push_back(started.back()->nextRequest.actionLists);
    // Read before the claim below is taken, since that claim is itself work on the row and would
    // hide whether the row was free when its workflow was to start.
    wasBusy = started.back()->isWorkflowActive();
    // Plays the workflow that has begun. The optional holds one claim, and emplace drops the old
    // one first, so after two starts in one run just the second row is still claimed.
    work.emplace(started.back()->workers, RowWork::INSTALL);
  }};
};

TEST_F(InputDownloadRequestsTest, ReadsBothFormsOfAFile) {
  // The older form has the root product_info. Its source and version elements are empty, so the
  // values of Source and productVersion remain: web and 1.0.
  const std::string old = readFile(
      "old.xml",
      "<product_info><SAPCode>AAAA</SAPCode><locale>de_DE</locale><Source>web</Source><source/>"
      "<productVersion>1.0</productVersion><version/><platform>OSX10</platform>"
      "<actionList>a,b</actionList></product_info>");
  readFile("new.xml",
           "<productInfo><SAPCode>BBBB</SAPCode><Source>web</Source><source>mail</source>"
           "<productVersion>1.0</productVersion><version>2.0</version></productInfo>");
  ASSERT_THAT(requests, SizeIs(2));
  EXPECT_EQ(requests[0].inputXmlPath, old);
  EXPECT_THAT(
      requests[0],
      AllOf(Field(&QZMInputParams::sapCode, "AAAA"), Field(&QZMInputParams::locale, "de_DE"),
            Field(&QZMInputParams::source, "web"), Field(&QZMInputParams::productVersion, "1.0"),
            Field(&QZMInputParams::platform, "OSX10"), Field(&QZMInputParams::actionList, "a,b"),
            Field(&QZMInputParams::action, "")));
  // When both spellings have a value, source beats Source and version beats productVersion: mail
  // and 2.0 are kept, web and 1.0 are not.
  EXPECT_THAT(requests[1],
              AllOf(Field(&QZMInputParams::sapCode, "BBBB"), Field(&QZMInputParams::source, "mail"),
                    Field(&QZMInputParams::productVersion, "2.0")));
  EXPECT_THAT(requests[1].document, HasSubstr("<SAPCode>BBBB</SAPCode>"));
}

TEST_F(InputDownloadRequestsTest, AFileThatIsNoRequestSurvives) {
  // A foreign root element that even contains an SAPCode, a text without markup, and an empty
  // file.
  for (const char* content : {"<preferences><SAPCode>AAAA</SAPCode></preferences>", "text", ""}) {
    const test::LogCapture log;
    const std::string path = readFile("other.xml", content);
    EXPECT_TRUE(log.has(50, "Invalid input xml at path " + path + ". Failed to process"));
    // The queue is run as well, because that is the step after which the file of a real request is
    // gone.
    notify(
        notifications::ProcessInputDownloadRequestsCommand::PROCESS_INPUT_DOWNLOAD_REQUEST_COMMAND);
    EXPECT_EQ(test::contentOf(path), content);
  }
  // A path without a file and an empty path must not leave a request either.
  notify(notifications::ParseInputDownloadRequestCommand::PARSE_INPUT_DOWNLOAD_REQUEST_COMMAND,
         "/no/such/file.xml");
  notify(notifications::ParseInputDownloadRequestCommand::PARSE_INPUT_DOWNLOAD_REQUEST_COMMAND, "");
  EXPECT_THAT(requests, IsEmpty());
}

TEST_F(InputDownloadRequestsTest, StartsWhatTheFilesAskForAndShowsTheLastRow) {
  const ProductSessionData* first = panel.addRow("AAAA", "1.0");
  const ProductSessionData* second = panel.addRow("BBBB", "1.0");
  // This request names no version and still finds the row of AAAA. The next one names its version
  // in the newer element.
  const std::string path = readFile(
      "a.xml", "<productInfo><SAPCode>AAAA</SAPCode><actionList>a</actionList></productInfo>");
  readFile("b.xml", "<productInfo><SAPCode>BBBB</SAPCode><version>1.0</version></productInfo>");
  // Both rows start in the order of their files, but the list is refreshed once, at the end.
  EXPECT_THAT(process(), ElementsAre("PERFORM_PRE_INSTALL_ACTIONS", "INIT_DOWNLOAD_WORKFLOW",
                                     "INIT_DOWNLOAD_WORKFLOW", kRefreshList));
  EXPECT_THAT(started, ElementsAre(first, second));
  EXPECT_THAT(actionLists, ElementsAre(ElementsAre("a"), IsEmpty()));
  EXPECT_FALSE(std::filesystem::exists(path));
  // One change for two requests: just the row of the last one is brought into view.
  ASSERT_THAT(panel.manager.propertyChanges, SizeIs(1));
  EXPECT_THAT(panel.manager.propertyChanges[0].second, HasSubstr(">BBBB_1.0<"));
  EXPECT_THAT(process(), IsEmpty()) << "each is started once";
}

TEST_F(InputDownloadRequestsTest, RequestsWaitForThePanel) {
  panel.addRow("AAAA", "1.0");
  request("Install", "AAAA", "1.0");
  // The same request waits through four obstacles: a frozen panel, a closing app, sessions that
  // are being quit, and a state that is too early. Each is lifted before the next is set, so each
  // is shown to be enough by itself. That the request survives them is proved by the last run,
  // which starts it without a new one.
  panel.data.FreezeState();
  EXPECT_THAT(process(), IsEmpty());
  panel.data.UnfreezePanel();
  panel.data.isAppClosing = true;
  EXPECT_THAT(process(), IsEmpty());
  panel.data.isAppClosing = false;
  panel.productSessions.isQuittingAll = true;
  EXPECT_THAT(process(), IsEmpty());
  panel.productSessions.isQuittingAll = false;
  panel.session.currentGlobalState = GlobalSessionProxy::ADD_CHANNELS_IN_UPDATER_PREFS;
  EXPECT_THAT(process(), IsEmpty());
  panel.session.currentGlobalState = GlobalSessionProxy::PROCESS_DOWNLOAD_REQUESTS_STATE;
  EXPECT_THAT(process(), ElementsAre("INIT_DOWNLOAD_WORKFLOW", kRefreshList));
}

TEST_F(InputDownloadRequestsTest, RequestsWaitForTheEndOfACancelledSession) {
  ProductSessionData* row = panel.addRow("AAAA", "1.0");
  for (const char* action : {"Install", "Uninstall"}) {
    SCOPED_TRACE(action);
    // In the second round the claim from the first is still held, and it has to go before the new
    // session is set up; process would release it only later.
    work.reset();
    auto* session = panel.productSessions.addProductSessionAndProductProxy(
        "S", std::make_unique<SingleProductSession>(row, ZV_INSTALL_WORKFLOW));
    panel.productSessions.addProductViewVoAndProductProxy(row->viewContext, session);
    session->userAction = SessionUserAction::CANCEL;
    request(action, "AAAA", "1.0");
    process();
    EXPECT_THAT(started, IsEmpty());
    // Stands for the end of the session. The request was kept in the queue meanwhile, so the next
    // run starts it without being asked again.
    panel.productSessions.resetProxyData();
    process();
    EXPECT_THAT(started, ElementsAre(row));
    started.clear();
  }
}

TEST_F(InputDownloadRequestsTest, AClickWaitsForTheEndOfACancelledSession) {
  ProductSessionData* row = panel.addRow("AAAA", "1.0");
  panel.productSessions
      .addProductSessionAndProductProxy(
          "S", std::make_unique<SingleProductSession>(row, ZV_INSTALL_WORKFLOW))
      ->userAction = SessionUserAction::CANCEL;
  panel.productSessions.addProductViewVoAndProductProxy(
      row->viewContext, panel.productSessions.getAppropriateSessionProxyForSessId("S"));
  // Two clicks on the same row while the cancelled session is still there. They must end in one
  // start, not two.
  handleInstallClickAction(row);
  handleInstallClickAction(row);
  process();
  EXPECT_THAT(started, IsEmpty());
  panel.productSessions.resetProxyData();
  process();
  EXPECT_THAT(started, ElementsAre(row)) << "nobody wants it twice";
}

// Unless the user can be asked whether to step back.
TEST_F(InputDownloadRequestsTest, APatchWillDoForItsVersion) {
  // Each case asks for 1.0 while 1.1 is a patch of it. The patch is started instead when it is
  // installed or on its way: COMING has 1.1 in progress and gets 1.1, but FAILED has it in error
  // and gets 1.0. An offered previous version gives 1.0 back to the user, unless 1.1 is at work.
  // If 1.0 itself is in progress over an installed 1.1, it stays 1.0; if that has failed or is
  // still being asked about, it is 1.1.
  const struct {
    const char* sapCode;
    bool isPatchThere;
    const char* busy;  // the version that is being installed
    ProductViewMode view;
    const char* started;
    bool isOffered = false;
    ProductMode mode = ProductMode::INSTALL;  // of the version that the request names
  } cases[] = {
      {"NONE", false, "", {}, "1.0"},
      {"THERE", true, "", {}, "1.1"},
      {"THERE_AND_OFFERED", true, "", {}, "1.0", true},
      {"AT_WORK", true, "1.1", ProductViewMode::PROGRESS, "1.1", true},
      {"COMING", false, "1.1", ProductViewMode::PROGRESS, "1.1"},
      {"COMING_FOR_AN_EARLIER_ONE", false, "1.1", ProductViewMode::PROGRESS, "1.1", false,
       ProductMode::UPDATE},
      {"FAILED", false, "1.1", ProductViewMode::ERROR, "1.0"},
      {"ASKED_WHETHER_TO_STEP_BACK", true, "1.0", ProductViewMode::INSTALL, "1.1"},
      {"STEPPING_BACK", true, "1.0", ProductViewMode::PROGRESS, "1.0"},
      {"STAYING", true, "1.0", ProductViewMode::ERROR, "1.1"},
  };
  for (const auto& [sapCode, isPatchThere, busy, view, version, isOffered, mode] : cases) {
    // Lives for one case, so the busy row is released before the next case begins.
    std::vector<std::unique_ptr<RowClaim>> claims;
    for (const char* number : {"1.0", "1.1"}) {
      ProductSessionData* row = panel.addRow(sapCode, number, DeploymentType::ZV_PACKAGE);
      // The shared base version is what makes 1.1 a patch of 1.0 and not a separate version.
      row->baseProduct->baseVersion = "1.0";
      row->productMode = number == std::string("1.0") ? mode : ProductMode::INSTALL;
      row->isOfferedAsPreviousVersion = isOffered && number == std::string("1.0");
      // Just the busy version gets a claim and a view mode. An empty string equals neither number,
      // so then both rows stay idle.
      if (number != std::string(busy)) continue;
      claims.push_back(std::make_unique<RowClaim>(row->workers, RowWork::INSTALL));
      row->setCurrentProdViewMode(view);
    }
    if (isPatchThere) test::installProduct(panel.machine, sapCode, "1.1");
    request("Install", sapCode, "1.0");
    process();
    EXPECT_EQ(started.back()->baseProduct->version, version) << sapCode;
  }
}

// Other programs are told the installed version, though the list has only the row of a lower one.
TEST_F(InputDownloadRequestsTest, FindsAnInstalledVersionThatTheListLacks) {
  const ProductSessionData* row = panel.addRow("DRAW", "1.0", DeploymentType::ZV_PACKAGE);
  // The same version is asked for before it is installed, and nothing starts. So it is the
  // installed product that later leads to the row of 1.0, not a loose match of versions.
  request("Install", "DRAW", "1.1");
  process();
  EXPECT_THAT(started, IsEmpty());
  test::installProduct(panel.machine, "DRAW", "1.1");
  for (const char* action : {"Install", "Uninstall"}) {
    started.clear();
    request(action, "DRAW", "1.1");
    process();
    EXPECT_THAT(started, ElementsAre(row)) << action;
  }
}

// The list has only patches for the installed version, and the newest one's row stands for it. An
// install would bring that patch, which nobody has asked for.
TEST_F(InputDownloadRequestsTest, RemovesAnInstalledVersionOfWhichTheListHasOnlyPatches) {
  ProductSessionData* newest = nullptr;
  for (const char* number : {"1.1", "1.2"}) {
    // After the loop newest points to the row of 1.2, the one that has to stand for the installed
    // 1.0.
    newest = panel.addRow("DRAW", number, DeploymentType::ZV_PACKAGE);
    newest->baseProduct->baseVersion = "1.0";
  }
  test::installProduct(panel.machine, "DRAW", "1.0");
  request("Install", "DRAW", "1.0");
  process();
  EXPECT_THAT(started, IsEmpty());
  request("Uninstall", "DRAW", "1.0");
  process();
  EXPECT_THAT(started, ElementsAre(newest));
}

// A removal goes first. But one that has failed may wait for the user for hours.
TEST_F(InputDownloadRequestsTest, OpensWhatAFailedRemovalHasLeft) {
  panel.host.answer("GetActionsForId", "<actions><action name='Launch'>true</action></actions>");
  // A request to open the product gets past a removal when three things hold: the removal has
  // failed, the product is still installed and the action list says open. HAS_FAILED meets them
  // all; each other case misses one.
  const struct {
    const char* sapCode;
    ProductViewMode view;  // of the row, whose version is being removed
    bool isThere = true;
    const char* actionList = "open";
    bool isStarted = false;
  } cases[] = {
      {.sapCode = "GOES_ON", .view = ProductViewMode::PROGRESS},
      {.sapCode = "HAS_FAILED", .view = ProductViewMode::ERROR, .isStarted = true},
      {.sapCode = "GONE_SINCE", .view = ProductViewMode::ERROR, .isThere = false},
      {.sapCode = "NOT_TO_BE_OPENED", .view = ProductViewMode::ERROR, .actionList = ""},
  };
  for (const auto& [sapCode, view, isThere, actionList, isStarted] : cases) {
    ProductSessionData* row = panel.addRow(sapCode, "1.0", DeploymentType::ZV_PACKAGE);
    const RowClaim removal(row->workers, RowWork::REMOVAL);
    row->isInstalled = true;
    row->setCurrentProdViewMode(view);
    if (isThere) test::installProduct(panel.machine, sapCode, "1.0");
    started.clear();
    // Requests of the earlier cases may still be waiting and would spoil the counts below.
    requests.clear();
    request("Install", sapCode, "1.0");
    requests.back().actionList = actionList;
    process();
    EXPECT_EQ(started.size(), isStarted) << sapCode;
    // The flag counts as 0 or 1. When started, the queue must not hold 1 request, so it is empty;
    // when not, it must not hold 0, so the request still waits.
    EXPECT_NE(requests.size(), isStarted) << sapCode;
  }
}

TEST_F(InputDownloadRequestsTest, DropsWhatNobodyKnows) {
  const ProductSessionData* row = panel.addRow("AAAA", "1.0");
  request("Install", "FILM", "1.0");
  request("Uninstall", "FILM", "1.0");
  // The row exists, but the action is neither Install nor Uninstall, so this request is dropped
  // like the two for the unknown product. Not even the list is refreshed.
  request("Repair", "AAAA", "1.0");
  EXPECT_THAT(process(), IsEmpty());
  request("Install", "FILM", "1.0");
  request("Uninstall", "AAAA", "1.0");
  EXPECT_THAT(process(), ElementsAre("INIT_UNINSTALL_WORKFLOW", kRefreshList));
  EXPECT_THAT(started, ElementsAre(row));
  EXPECT_THAT(requests, IsEmpty());
}

TEST_F(InputDownloadRequestsTest, ARelaunchFetchesTheCatalogueAgainForANewProduct) {
  const ProductSessionData* known = panel.addRow("AAAA", "1.0");
  const ProductSessionData* added = nullptr;
  // Plays the full run that fetches the catalogue: it adds the missing row and then has the queue
  // worked through again, while the outer run is still under way. Both requests must start once
  // each, whichever of the two runs gets to them.
  test::Command refresh([&](const auto&) {
    panel.data.refreshes.beginFullRun();
    panel.session.currentGlobalState = GlobalSessionProxy::PROCESS_DOWNLOAD_REQUESTS_STATE;
    added = panel.addRow("FILM", "1.0");
    notify(
        notifications::ProcessInputDownloadRequestsCommand::PROCESS_INPUT_DOWNLOAD_REQUEST_COMMAND);
  });
  FacadeWrapper::getInstance()->registerCommand("START_APPS_PANEL_WORKFLOW_COMMAND", &refresh);
  panel.manager.commandLine["relaunch"] = "true";
  request("Install", "FILM", "1.0");
  request("Install", "AAAA", "1.0");
  notify(
      notifications::ProcessInputDownloadRequestsCommand::PROCESS_INPUT_DOWNLOAD_REQUEST_COMMAND);
  ASSERT_NE(added, nullptr);
  EXPECT_THAT(started, ElementsAre(added, known)) << "it doesn't take the other one with it";
  EXPECT_THAT(requests, IsEmpty());
}

// Neither does a removal load a new list, nor is it an error that the user can do something about.
TEST_F(InputDownloadRequestsTest, DropsTheRemovalOfWhatTheListLacks) {
  panel.manager.commandLine["relaunch"] = "true";
  // The second mode is the one in which an unknown product to install is reported as an error. A
  // removal stays silent in it too.
  for (const char* mode : {"", "wamProductInstall"}) {
    panel.manager.commandLine["mode"] = mode;
    request("Uninstall", "FILM", "1.0");
    EXPECT_THAT(process(), IsEmpty()) << mode;
    EXPECT_THAT(requests, IsEmpty()) << mode;
    EXPECT_THAT(panel.manager.propertyChanges, IsEmpty()) << mode;
  }
}

// The catalogue is fetched again only for a relaunch, and once for each request.
TEST_F(InputDownloadRequestsTest, AsksForNoSecondRefresh) {
  panel.session.currentGlobalState = GlobalSessionProxy::PROCESS_DOWNLOAD_REQUESTS_STATE;
  const ProductSessionData* row = panel.addRow("AAAA", "1.0");
  const struct {
    const char* sapCode;
    const char* version;
    bool isUnlisted;
    const char* relaunch;
  } cases[] = {{"FILM", "1.0", true, "true"},
               {"FILM", "", false, "true"},
               {"", "1.0", false, "true"},
               {"FILM", "1.0", false, "false"}};
  for (const auto& [sapCode, version, isUnlisted, relaunch] : cases) {
    panel.manager.commandLine["relaunch"] = relaunch;
    request("Install", sapCode, version);
    requests.back().isUnlisted = isUnlisted;
    request("Install", "AAAA", "1.0");
    EXPECT_THAT(process(), ElementsAre("INIT_DOWNLOAD_WORKFLOW", kRefreshList));
    EXPECT_EQ(started.back(), row);
    EXPECT_THAT(requests, IsEmpty());
  }
}

TEST_F(InputDownloadRequestsTest, AnInstallerReportsAnUnknownProductLast) {
  panel.addRow("AAAA", "1.0");
  panel.manager.commandLine = {{"mode", "wamProductInstall"}, {"relaunch", "true"}};
  request("Install", "FILM", "1.0");
  request("Install", "AAAA", "1.0");
  EXPECT_THAT(process(), ElementsAre("INIT_DOWNLOAD_WORKFLOW", kRefreshList));
  // The error is the second change, so it comes after the one that the started row brings and is
  // not covered by it.
  ASSERT_THAT(panel.manager.propertyChanges, SizeIs(2));
  const auto& [property, error] = panel.manager.propertyChanges[1];
  EXPECT_EQ(property, "productsAppErrorGlobal");
  EXPECT_THAT(error, HasSubstr("<errType>205</errType>"));
  EXPECT_THAT(error, HasSubstr("<errCode>205</errCode>"));

  EXPECT_THAT(process(), IsEmpty()) << "it waits for the next full run";
  const ProductSessionData* added = panel.addRow("FILM", "1.0");
  // The next full run has the product in its list, and the request that was kept since the error
  // now starts.
  panel.session.currentGlobalState = GlobalSessionProxy::PROCESS_DOWNLOAD_REQUESTS_STATE;
  process();
  EXPECT_EQ(started.back(), added);
  EXPECT_THAT(requests, IsEmpty());
}

// A newer version that takes the place of an installed one.
class ReplacedVersionTest : public InputDownloadRequestsTest {
 protected:
  // Links the two rows in both directions: the newer one is an update that will remove 1.0, and
  // the older one names 2.0 as its successor. The rows are members and already exist when this
  // body runs.
  ReplacedVersionTest() {
    newer->productMode = ProductMode::INSTALL;
    newer->isAppUpdate = true;
    newer->uninstallSet = {{{"DRAW", "1.0"}, false}};
    older->highestNewerSapCode = "DRAW";
    older->highestNewerVersion = "2.0";
    FacadeWrapper::getInstance()->registerCommand(kRefreshList, &list);
  }

  ProductSessionData* const older = panel.addRow("DRAW", "1.0");
  ProductSessionData* const newer = panel.addRow("DRAW", "2.0");
  // Whether the list was made with the older version in a row of its own.
  std::vector<bool> wasListedApart;
  test::Command list{[this](const auto&) {
    // True if, at the moment the list is rebuilt, the older row is at work and the newer one no
    // longer counts as its update.
    wasListedApart.push_back(older->isWorkflowActive() && !newer->isAppUpdate);
  }};
};

TEST_F(ReplacedVersionTest, IsUninstalledUnderEitherName) {
  for (const char* version : {"1.0", "2.0"}) {
    SCOPED_TRACE(version);
    // The removal in the first round has cleared this flag, so it is set again to begin from the
    // same state.
    newer->isAppUpdate = true;
    wasListedApart.clear();
    started.clear();
    request("Uninstall", "DRAW", version);
    // The list is rebuilt before the workflow starts, so that the older version has its own row by
    // then, and once more at the end.
    EXPECT_THAT(process(), ElementsAre(kRefreshList, "INIT_UNINSTALL_WORKFLOW", kRefreshList));
    EXPECT_TRUE(wasListedApart.at(0));
    EXPECT_THAT(started, ElementsAre(older));
    // The row was active while the list was made, yet is free again when its workflow is to start.
    EXPECT_FALSE(wasBusy);
  }
}

TEST_F(ReplacedVersionTest, GoesWithoutTheUpdateThatWaited) {
  clickLater(newer, "Update");
  // The click is on the newer row, but the older version is what gets removed. The update queued
  // before it must not start.
  handleUninstallClickAction(newer);
  process();
  EXPECT_THAT(started, ElementsAre(older));
}

TEST_F(ReplacedVersionTest, StaysBusyWhenItWas) {
  // Work from elsewhere, which is still there when the workflow is to start. The temporary hold
  // during the rebuilding of the list must not release it.
  test::keepBusy(*older);
  for (const char* version : {"1.0", "2.0"}) {
    newer->isAppUpdate = true;
    wasBusy = false;
    request("Uninstall", "DRAW", version);
    process();
    EXPECT_TRUE(wasBusy) << version;
  }
}

TEST_F(ReplacedVersionTest, ThatIsGoneIsLeftAlone) {
  // The older version is no longer installed. Its removal is dropped without a workflow, while the
  // install of 1.0 goes ahead as usual.
  older->productMode = ProductMode::INSTALL;
  request("Uninstall", "DRAW", "2.0");
  request("Install", "DRAW", "1.0");
  EXPECT_THAT(process(), ElementsAre("INIT_DOWNLOAD_WORKFLOW", kRefreshList));
  EXPECT_THAT(requests, IsEmpty());
}

}  // namespace
}  // namespace velto::ProductsPanel
