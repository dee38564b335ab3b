#include <gmock/gmock.h>

#include "tests/sessions/SetupSession.h"
#include "tests/support/InstalledProducts.h"
#include "tests/support/SilentSetup.h"

namespace velto::ProductsPanel {
namespace {

using testing::AllOf;
using testing::Contains;
using testing::HasSubstr;
using testing::Not;

class ZVSetupRequestsTest : public SetupSession {
 protected:
  ZVSetupRequestsTest() {
    isDriving = true;
    panel.host.answer("getQWSClientID", "client");
    panel.session.globalPreference.proxyUserName.set("ann");
    panel.session.globalPreference.proxyPassword.set("secret");
  }

  // Its "Setup" runs.
  SingleProductSession* openConnected(ZVProductWorkflow workflow) {
    SingleProductSession* session = open(workflow, ZV_DEFAULT_STATE);
    session->packageServiceUrl = "https://packages.test";
    ProductSessionData* row = session->row();
    row->baseProduct->productVersion = "1.0.0.7";
    row->sessionPreferences->installLanguage.set("en_US");
    row->sessionPreferences->installLocation.set("/Apps");
    EXPECT_EQ(session->setupExecInterface.initialize("Setup", session->number),
              ZVSetupExecInterface::SUCCESS);
    return session;
  }

  std::string requestIn(SingleProductSession* session, ZVProductSessionState state) {
    session->zvState = state;
    notify(notifications::ZVProductSessionStateManager::EXECUTE_ZV_PRODUCT_STATE_MACHINE_COMMAND,
           session);
    return setup.nextRequest();
  }

  static std::string request(const std::string& name, const std::string& data) {
    return "<ZVSetupMsg><MsgName>" + name + "</MsgName><MsgData><sessionID>1</sessionID>" + data +
           "</MsgData></ZVSetupMsg>";
  }
  std::string productRequest(const std::string& name, const std::string& product,
                             const std::string& info) const {
    return "<ZVSetupMsg><MsgData><sessionID>1</sessionID><DeployInfo><DriverInfo><ProductInfo>"
           "<SAPCode>BBBB</SAPCode><CodexVersion>1.0</CodexVersion><Platform>OSX10-64</Platform>" +
           product + "</ProductInfo><RequestInfo><ClientWorkingDirectory>" + panel.machine / "1.0" +
           "</ClientWorkingDirectory>" + info +
           "</RequestInfo></DriverInfo></DeployInfo></MsgData><MsgName>" + name +
           "</MsgName></ZVSetupMsg>";
  }

  test::SilentSetup setup{panel.host};
};

TEST_F(ZVSetupRequestsTest, AsksForAnInstallOrUpdate) {
  SingleProductSession* session = openConnected(ZV_INSTALL_WORKFLOW);
  EXPECT_EQ(
      requestIn(session, ZV_START_PRODUCT_OPERATIONS_STATE),
      productRequest(
          "zvpimInstallProduct", "<BuildVersion>1.0.0.7</BuildVersion>",
          "<InstallLanguage>en_US</InstallLanguage><InstallDir>/Apps</InstallDir>"
          "<PackageServiceURL>https://packages.test</PackageServiceURL><x-api-key>client"
          "</x-api-key><ProxyUserName>ann</ProxyUserName><ProxyPassword>secret</ProxyPassword>"
          "<prefMigration>FALSE</prefMigration><PreserveInstallData>true</PreserveInstallData>"));

  session->request.presetOptions = {{DialogOption::IMPORT_PREFERENCES, true}};
  session->row()->baseProduct->productVersion = "";
  panel.host.answer("getQWSClientID", "MethodNotFoundError");
  session->conflictingProcessData.conflictsByApp = {
      {ConflictingProcessVO::_singleAppData(session->row()), {}}};
  EXPECT_THAT(requestIn(session, ZV_START_PRODUCT_OPERATIONS_STATE),
              AllOf(HasSubstr("<prefMigration>TRUE</prefMigration>"), HasSubstr("<x-api-key/>"),
                    HasSubstr("<ConflictXML>" + panel.machine / "1.0/"),
                    Not(HasSubstr("BuildVersion")), Not(HasSubstr("DeleteUserPreferences"))));

  session->zvWorkflow = ZV_UPDATE_WORKFLOW;
  EXPECT_THAT(
      requestIn(session, ZV_START_PRODUCT_OPERATIONS_STATE),
      HasSubstr(
          "</ConflictXML><DeleteUserPreferences>false</DeleteUserPreferences></RequestInfo>"));
}

TEST_F(ZVSetupRequestsTest, NamesWhatTheProductDependsOn) {
  SingleProductSession* session = openConnected(ZV_INSTALL_WORKFLOW);
  panel.addRow("FONT", "1.0")->baseProduct->productVersion = "1.0.1";
  panel.addRow("PLAN", "3.0");
  session->row()->localizedProduct->dependencies = {{"PLAN", "3.0"}, {"FONT", "1.0"}};
  session->row()->dependencies = {{"PLAN", "3.0"}, {"FONT", "1.0"}};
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
  for (const auto& [found, line] : cases) {
    SingleProductSession* session = openConnected(ZV_INSTALL_WORKFLOW);
    session->row()->localizedProduct->dependencies = {{"FONT", "1.0"}};
    session->row()->dependencies = found;
    events.clear();
    const test::LogCapture log;
    EXPECT_EQ(requestIn(session, ZV_START_PRODUCT_OPERATIONS_STATE),
              request("zvpimTerminateSession", ""));
    EXPECT_TRUE(log.has(50, line));
    EXPECT_EQ(session->errorState, ProductSessionErrorState::FATAL);
    EXPECT_THAT(eventNames(), Contains("VORQ_APPS_COUNT_QZM_INSTALLS"));
  }
}

TEST_F(ZVSetupRequestsTest, AsksForARemoval) {
  SingleProductSession* session = openConnected(ZV_UNINSTALL_WORKFLOW);
  for (const char* isRemoved : {"true", "false"}) {
    session->keepUserPreferences = isRemoved == std::string("false");
    EXPECT_EQ(requestIn(session, ZV_START_PRODUCT_OPERATIONS_STATE),
              productRequest(
                  "zvpimUnInstallProduct", "",
                  std::string("<DeleteUserPreferences>") + isRemoved + "</DeleteUserPreferences>"));
  }

  // A row with an update stands for an earlier patch.
  test::installProduct(
      panel.machine, "BBBB", "1.0.1",
      {{ProductMetaInfoKey::Platform, "OSX10-64"}, {ProductMetaInfoKey::InstallLang, "en_US"}});
  session->row()->productMode = ProductMode::UPDATE;
  session->row()->baseProduct->version = "1.0.2";
  EXPECT_THAT(requestIn(session, ZV_START_PRODUCT_OPERATIONS_STATE),
              HasSubstr("<CodexVersion>1.0.1</CodexVersion>"));
}

TEST_F(ZVSetupRequestsTest, ControlsWhatRuns) {
  const auto control = [](const std::string& action, const std::string& info) {
    return request("zvpimControlProgress",
                   "<progressAction>" + action + "</progressAction>" + info);
  };
  SingleProductSession* session = openConnected(ZV_INSTALL_WORKFLOW);
  EXPECT_EQ(
      requestIn(session, ZV_RETRY_PRODUCT_OPERATIONS_STATE),
      control("ZVPIM_DO_RETRY",
              "<DeployInfo><DriverInfo><RequestInfo><ProxyUserName>ann</ProxyUserName>"
              "<ProxyPassword>secret</ProxyPassword></RequestInfo></DriverInfo></DeployInfo>"));
  EXPECT_EQ(session->zvState, ZV_PERFORMING_PRODUCT_OPERATIONS_STATE);
  session->zvWorkflow = ZV_UNINSTALL_WORKFLOW;
  EXPECT_EQ(requestIn(session, ZV_RETRY_PRODUCT_OPERATIONS_STATE),
            control("ZVPIM_DO_RETRY",
                    "<DeployInfo><DriverInfo><RequestInfo/></DriverInfo></DeployInfo>"));
  notify(notifications::ZVProductSessionStateManager::CANCEL_ZV_PRODUCT_OPERATION_COMMAND, session);
  EXPECT_EQ(setup.nextRequest(), control("ZVPIM_DO_CANCEL", ""));
  EXPECT_EQ(session->zvState, ZV_PRODUCT_OPERATIONS_CANCELING_STATE);
}

TEST_F(ZVSetupRequestsTest, RepairsWhatIsInstalled) {
  SingleProductSession* session = openConnected(ZV_INSTALL_WORKFLOW);
  EXPECT_EQ(requestIn(session, ZV_CREATE_PIM_SESSION_STATE_FOR_REPAIR),
            "<ZVSetupMsg><MsgName>zvpimCreateSession</MsgName></ZVSetupMsg>");
  EXPECT_EQ(requestIn(session, session->zvState),
            request("zvpimRepairProduct",
                    "<DeployInfo><DriverInfo><ProductInfo><SAPCode>BBBB</SAPCode><CodexVersion>1.0"
                    "</CodexVersion><Platform>OSX10-64</Platform></ProductInfo><RequestInfo>"
                    "<InstallLanguage>en_US</InstallLanguage></RequestInfo></DriverInfo>"
                    "</DeployInfo>"));
  EXPECT_EQ(session->zvState, ZV_PRODUCT_INSTALL_REPAIR_STATE);
  EXPECT_EQ(requestIn(session, ZV_TERMINATE_PIM_SESSION_STATE_FOR_REPAIR),
            request("zvpimTerminateSession", ""));
  EXPECT_EQ(requestIn(session, session->zvState),
            "<ZVSetupMsg><MsgName>Quit</MsgName></ZVSetupMsg>");
  EXPECT_EQ(session->zvState, ZV_CLOSING_PRODUCT_SESSION_STATE);
}

}  // namespace
}  // namespace velto::ProductsPanel
