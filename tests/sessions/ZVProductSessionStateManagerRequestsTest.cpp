#include <gmock/gmock.h>

#include "tests/sessions/SetupSessions.h"
#include "tests/support/InstalledProducts.h"
#include "tests/support/Markup.h"

namespace velto::ProductsPanel {
namespace {

using testing::AllOf;
using testing::Contains;
using testing::HasSubstr;
using testing::Not;

constexpr int kZV = DeploymentType::ZV_PACKAGE;

class ZVSetupRequestsTest : public test::SetupSessions {
 protected:
  ZVSetupRequestsTest() {
    panel.host.answer("getQWSClientID", "client");
    panel.session.globalPreference.proxyUserName.set("ann");
    panel.session.globalPreference.proxyPassword.set("secret");
    row->baseProduct->productVersion = "2.0.0.7";
    row->sessionPreferences->installLanguage.set("en_US");
    row->sessionPreferences->installLocation.set("/Apps");
    // "Setup" listens, but says nothing.
    script(
        "zvpimCreateSession\nzvpimInstallProduct\nzvpimUnInstallProduct\nzvpimControlProgress\n"
        "zvpimTerminateSession\nzvpimRepairProduct\n");
  }

  // One whose "Setup" has begun its session "P".
  SingleProductSession* openConnected(ZVProductWorkflow workflow) {
    SingleProductSession* session = open(workflow, row);
    session->pimSessionId = "P";
    session->packageServiceUrl = "https://packages.test";
    EXPECT_EQ(session->setupExecInterface.initialize(panel.machine / "ZVCore/Setup", session), 0);
    return session;
  }

  // What "Setup" was asked last. The log hides the password.
  std::string lastRequest() const {
    constexpr std::string_view kSent = "Sending message to ZV Setup : ";
    std::string last;
    for (const std::string& text : sent.log.texts()) {
      if (text.starts_with(kSent)) last = text.substr(kSent.size());
    }
    return test::markup(last);
  }
  std::string requestIn(SingleProductSession* session, ZVProductSessionState state) {
    runFrom(session, state);
    return lastRequest();
  }

  static std::string message(const std::string& name, const std::string& data) {
    return "<ZVSetupMsg><MsgName>" + name + "</MsgName><MsgData><sessionID>P</sessionID>" + data +
           "</MsgData></ZVSetupMsg>";
  }
  std::string productMessage(const std::string& name, const std::string& product,
                             const std::string& request) const {
    return "<ZVSetupMsg><MsgData><sessionID>P</sessionID><DeployInfo><DriverInfo><ProductInfo>"
           "<SAPCode>BBBB</SAPCode>" +
           product + "</ProductInfo><RequestInfo><ClientWorkingDirectory>" +
           panel.machine / "work" + "</ClientWorkingDirectory>" + request +
           "</RequestInfo></DriverInfo></DeployInfo></MsgData><MsgName>" + name +
           "</MsgName></ZVSetupMsg>";
  }

  static constexpr char kProduct[] =
      "<CodexVersion>2.0</CodexVersion><Platform>OSX10-64</Platform>"
      "<BuildVersion>2.0.0.7</BuildVersion>";
  static constexpr char kRequest[] =
      "<InstallLanguage>en_US</InstallLanguage><InstallDir>/Apps</InstallDir>"
      "<PackageServiceURL>https://packages.test</PackageServiceURL><x-api-key>client</x-api-key>"
      "<ProxyUserName>ann</ProxyUserName><ProxyPassword>***</ProxyPassword>"
      "<prefMigration>FALSE</prefMigration><PreserveInstallData>true</PreserveInstallData>";

  ProductSessionData* row = panel.addRow("BBBB", "2.0", kZV);
};

TEST_F(ZVSetupRequestsTest, AsksForAnInstallOrUpdate) {
  SingleProductSession* session = openConnected(ZV_INSTALL_WORKFLOW);
  EXPECT_EQ(requestIn(session, ZV_START_PRODUCT_OPERATIONS_STATE),
            productMessage("zvpimInstallProduct", kProduct, kRequest));

  session->importPreferences = true;
  row->baseProduct->productVersion = "";
  panel.host.answer("getQWSClientID", "MethodNotFoundError");
  session->conflictingProcessData.conflictsByApp = {
      {ConflictingProcessVO::_singleAppData(row), {}}};
  session->affectedApps = {ConflictingProcessVO::_singleAppData(row)};
  EXPECT_THAT(requestIn(session, ZV_START_PRODUCT_OPERATIONS_STATE),
              AllOf(HasSubstr("<prefMigration>TRUE</prefMigration>"), HasSubstr("<x-api-key/>"),
                    HasSubstr("<ConflictXML>" + panel.machine / "work/"),
                    Not(HasSubstr("BuildVersion")), Not(HasSubstr("DeleteUserPreferences"))));

  session->zvWorkflow = ZV_UPDATE_WORKFLOW;
  EXPECT_THAT(
      requestIn(session, ZV_START_PRODUCT_OPERATIONS_STATE),
      HasSubstr(
          "</ConflictXML><DeleteUserPreferences>false</DeleteUserPreferences></RequestInfo>"));
}

TEST_F(ZVSetupRequestsTest, NamesWhatTheProductDependsOn) {
  panel.addRow("FONT", "1.0", kZV)->baseProduct->productVersion = "1.0.1";
  panel.addRow("PLAN", "3.0", kZV);
  row->localizedProduct->dependencies = {{"PLAN", "3.0"}, {"FONT", "1.0"}};
  row->dependencies = {{"PLAN", "3.0"}, {"FONT", "1.0"}};
  SingleProductSession* session = openConnected(ZV_INSTALL_WORKFLOW);
  EXPECT_THAT(requestIn(session, ZV_START_PRODUCT_OPERATIONS_STATE),
              HasSubstr("<Dependencies><Dependency><SAPCode>PLAN</SAPCode><CodexVersion>3.0"
                        "</CodexVersion><Platform>OSX10-64</Platform></Dependency><Dependency>"
                        "<SAPCode>FONT</SAPCode><CodexVersion>1.0</CodexVersion><Platform>OSX10-64"
                        "</Platform><BuildVersion>1.0.1</BuildVersion></Dependency></Dependencies>"
                        "</ProductInfo>"));
}

TEST_F(ZVSetupRequestsTest, InstallsNothingWithoutWhatTheProductDependsOn) {
  const std::pair<std::vector<ProductKey>, const char*> cases[] = {
      {{},
       "startZVProductOperation: Looks like some dependency information is missing, erroring out!"},
      {{{"FONT", "1.0"}},
       "startZVProductOperation: Dependency FONT_1.0 ProductSessionData is not available, erroring "
       "out!"},
  };
  row->localizedProduct->dependencies = {{"FONT", "1.0"}};
  for (const auto& [found, line] : cases) {
    row->dependencies = found;
    SingleProductSession* session = openConnected(ZV_INSTALL_WORKFLOW);
    EXPECT_EQ(requestIn(session, ZV_START_PRODUCT_OPERATIONS_STATE),
              message("zvpimTerminateSession", ""));
    EXPECT_TRUE(sent.log.has(50, line));
    EXPECT_EQ(session->errorState, ProductSessionErrorState::FATAL);
    EXPECT_THAT(events, Contains("VORQ_APPS_COUNT_QZM_INSTALLS"));
  }
}

TEST_F(ZVSetupRequestsTest, AsksForARemoval) {
  SingleProductSession* session = openConnected(ZV_UNINSTALL_WORKFLOW);
  for (const bool keepsPreferences : {true, false}) {
    session->keepUserPreferences = keepsPreferences;
    EXPECT_EQ(
        requestIn(session, ZV_START_PRODUCT_OPERATIONS_STATE),
        productMessage("zvpimUnInstallProduct",
                       "<CodexVersion>2.0</CodexVersion><Platform>OSX10-64</Platform>",
                       std::string("<DeleteUserPreferences>") +
                           (keepsPreferences ? "false" : "true") + "</DeleteUserPreferences>"));
  }
}

TEST_F(ZVSetupRequestsTest, ControlsWhatRuns) {
  constexpr char kRetry[] = "<progressAction>ZVPIM_DO_RETRY</progressAction>";
  SingleProductSession* session = openConnected(ZV_INSTALL_WORKFLOW);
  EXPECT_EQ(
      requestIn(session, ZV_RETRY_PRODUCT_OPERATIONS_STATE),
      message("zvpimControlProgress",
              std::string(kRetry) +
                  "<DeployInfo><DriverInfo><RequestInfo><ProxyUserName>ann</ProxyUserName>"
                  "<ProxyPassword>***</ProxyPassword></RequestInfo></DriverInfo></DeployInfo>"));
  EXPECT_EQ(session->zvState, ZV_PERFORMING_PRODUCT_OPERATIONS_STATE);
  session->zvWorkflow = ZV_UNINSTALL_WORKFLOW;
  EXPECT_EQ(requestIn(session, ZV_RETRY_PRODUCT_OPERATIONS_STATE),
            message("zvpimControlProgress",
                    std::string(kRetry) +
                        "<DeployInfo><DriverInfo><RequestInfo/></DriverInfo></DeployInfo>"));

  notify("CANCEL_ZV_PRODUCT_OPERATION", session);
  EXPECT_EQ(lastRequest(),
            message("zvpimControlProgress", "<progressAction>ZVPIM_DO_CANCEL</progressAction>"));
  EXPECT_EQ(session->zvState, ZV_PRODUCT_OPERATIONS_CANCELING_STATE);
  EXPECT_EQ(requestIn(session, ZV_TERMINATE_PIM_SESSION_STATE),
            message("zvpimTerminateSession", ""));
  EXPECT_EQ(session->zvState, ZV_TERMINATING_PIM_SESSION_STATE);
}

TEST_F(ZVSetupRequestsTest, RepairsWhatIsInstalled) {
  SingleProductSession* session = openConnected(ZV_INSTALL_WORKFLOW);
  EXPECT_EQ(requestIn(session, ZV_CREATE_PIM_SESSION_STATE_FOR_REPAIR),
            "<ZVSetupMsg><MsgName>zvpimCreateSession</MsgName></ZVSetupMsg>");
  run(session);
  EXPECT_EQ(session->zvState, ZV_PRODUCT_INSTALL_REPAIR_STATE);
  EXPECT_EQ(lastRequest(),
            message("zvpimRepairProduct",
                    "<DeployInfo><DriverInfo><ProductInfo><SAPCode>BBBB</SAPCode><CodexVersion>2.0"
                    "</CodexVersion><Platform>OSX10-64</Platform></ProductInfo><RequestInfo>"
                    "<InstallLanguage>en_US</InstallLanguage></RequestInfo></DriverInfo>"
                    "</DeployInfo>"));
  EXPECT_EQ(requestIn(session, ZV_TERMINATE_PIM_SESSION_STATE_FOR_REPAIR),
            message("zvpimTerminateSession", ""));
  run(session);
  EXPECT_TRUE(serveUntilClosed(session));
}

// "Setup" is gone, so nobody would answer.
TEST_F(ZVSetupRequestsTest, EndsAnOperationThatNobodyRuns) {
  for (const int state : {18, 23, 24, 27}) {
    SingleProductSession* session = open(ZV_INSTALL_WORKFLOW, row);
    session->zvState = static_cast<ZVProductSessionState>(state);
    session->pimSessionId = "P";
    notify("CANCEL_ZV_PRODUCT_OPERATION", session);
    EXPECT_TRUE(serveUntilClosed(session)) << state;
  }
}

}  // namespace
}  // namespace velto::ProductsPanel
