#include <gmock/gmock.h>

#include <algorithm>
#include <clocale>
#include <cstdlib>
#include <filesystem>

#include "core/host/ProcessMessageManager.h"
#include "tests/sessions/SetupSession.h"
#include "tests/support/SilentSetup.h"
#include "yelmutils/FileUtils.h"

namespace velto::ProductsPanel {
namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Pair;
using testing::UnorderedElementsAre;

constexpr auto kInstall = ZV_INSTALL_WORKFLOW;
constexpr auto kUpdate = ZV_UPDATE_WORKFLOW;
constexpr auto kUninstall = ZV_UNINSTALL_WORKFLOW;

class SetupErrorDetailsTest : public SetupSession {
 protected:
  SingleProductSession* openAtWork(ZVProductWorkflow workflow) {
    return open(workflow, ZV_PERFORMING_PRODUCT_OPERATIONS_STATE);
  }
};

TEST_F(SetupErrorDetailsTest, TheUserReadsWhatFailed) {
  const std::string install = "InstallErrors/installFailed";
  const std::string download = "DownloadErrors/commonDownloadErrTitle";
  const std::string update = "ErrorUpdateFailed";
  const std::string uninstall = "UninstallErrors/uninstallFailed";
  const struct {
    int code;
    ZVProductWorkflow workflow;
    ZVProgressType progressType;
    std::string title;
    const char* description;
    const char* event;
    const char* errorType;
  } cases[] = {
      {104, kInstall, FAILED, install, "DownloadErrors/InvalidFile", "VORQ_ERROR",
       "InstallationError"},
      {105, kInstall, FAILED, install, "InstallErrors/InitializeFailed", "VORQ_ERROR",
       "InstallationError"},
      {105, kUninstall, FAILED, uninstall, "uninstallError", "", "GenericError"},
      {114, kInstall, FAILED_RETRYABLE, download, "ExtractionErrors/genericExtractionErr",
       "VORQ_ERROR", "ExtractionError"},
      {114, kUninstall, FAILED, uninstall, "ExtractionErrors/genericExtractionErr", "",
       "ExtractionError"},
      {118, kInstall, FAILED_RETRYABLE, download, "DownloadErrors/networkUnavailable",
       "VORQ_RESOURCE_ERROR", "DownloadError"},
      {118, kUpdate, FAILED, update, "DownloadErrors/networkUnavailable", "VORQ_RESOURCE_ERROR",
       "GenericError"},
      {132, kUpdate, FAILED, update, "InstallErrors/rootPathErr", "VORQ_APPS_UPDATE_FAIL",
       "GenericError"},
      {132, kUpdate, FAILED_RETRYABLE, update, "InstallErrors/rootPathErr",
       "VORQ_APPS_UPDATE_ERROR", "GenericError"},
      {190, kInstall, FAILED, install, "InstallErrors/InitializeFailed", "VORQ_ERROR",
       "InstallationError"},
      {190, kUpdate, FAILED, update, "UpdateErrors/genericInstallFailure", "VORQ_APPS_UPDATE_FAIL",
       "GenericError"},
      {190, kUninstall, FAILED, uninstall, "uninstallError", "", "GenericError"},
  };
  const std::map<ZVProductWorkflow, std::string> subtitles = {
      {kInstall, "ErrorInstalling"}, {kUpdate, "ErrorUpdating"}, {kUninstall, "ErrorUninstalling"}};
  for (const auto& [code, workflow, type, title, description, event, errorType] : cases) {
    SCOPED_TRACE(testing::Message() << code << " " << title);
    events.clear();
    SingleProductSession* session = openAtWork(workflow);
    sayProgress(session, type, errorCode(code));
    const BaseErrorVo& error = errorOf(session);
    EXPECT_EQ(error.errTitle, title);
    EXPECT_EQ(error.subTitleZstrID, subtitles.at(workflow));
    EXPECT_EQ(error.errDesc, description);
    EXPECT_EQ(error.errCode, std::to_string(code));
    EXPECT_EQ(error.errType, std::to_string(code));
    EXPECT_EQ(error.customerSupportLink, "$$$/VORQ/AppsPanel/Common/ZVErrorLink");
    ASSERT_FALSE(events.empty());
    EXPECT_EQ(events[0].eventName, event);
    EXPECT_EQ(events[0].errorType, errorType);
    EXPECT_EQ(events[0].errorCode, std::to_string(code));
    EXPECT_EQ(events[0].productSession, session);
  }
}

TEST_F(SetupErrorDetailsTest, AnInstallThatReplacesAnOlderVersionIsAnUpdate) {
  SingleProductSession* session = openAtWork(kInstall);
  session->isOlderVersionUninstall = true;
  sayProgress(session, FAILED_RETRYABLE, errorCode(104));
  EXPECT_EQ(errorOf(session).errTitle, "ErrorUpdateFailed");
  EXPECT_EQ(errorOf(session).subTitleZstrID, "ErrorUpdating");
  EXPECT_THAT(eventNames(), ElementsAre("VORQ_APPS_UPDATE_ERROR"));
}

TEST_F(SetupErrorDetailsTest, SaysMoreWhereItCan) {
  SingleProductSession* session = openAtWork(kInstall);
  auto channel = std::make_shared<channelSpecificInfo>();
  channel->secureCdn = "https://cdn.test";
  session->row()->localizedProduct->channelInfo = channel;
  const std::string summary = session->getCurrSessionData()->getTempLocation() + "/Summary.htm";
  std::filesystem::create_directories(session->getCurrSessionData()->getTempLocation());
  ASSERT_TRUE(YELMUtils::FileUtils::CreateFileWithContentAtPath(summary, "<html/>"));
  sayProgress(session, FAILED_RETRYABLE,
              errorCode(120) +
                  "<genericProgressMessage><!-- disk --><errorData><space>1</space></errorData>"
                  "</genericProgressMessage>");
  const BaseErrorVo& error = errorOf(session);
  EXPECT_EQ(error.errorLink.text, "MoreInformation");
  EXPECT_EQ(error.errorLink.target, summary);
  EXPECT_EQ(error.errorLink.linkType, linkParameter::FILE_PATH);
  std::string volume;
  YELMUtils::FileUtils::GetVolumeNameOfPath("/tmp", volume);
  ASSERT_EQ(error.errDescParameters.size(), 1u);
  EXPECT_EQ(error.errDescParameters[0].text, volume);
  EXPECT_EQ(session->lastErrorMessageXml, "<errorData><space>1</space></errorData>");
  EXPECT_THAT(events.at(0).extraAttributes,
              ElementsAre(Pair("Error_Subcode_Download_Detail", "https://cdn.test")));
}

TEST_F(SetupErrorDetailsTest, WithoutANetworkThePanelIsCovered) {
  sayProgress(openAtWork(kInstall), FAILED_RETRYABLE, errorCode(118));
  EXPECT_THAT(panel.manager.propertyChanges.back().second,
              HasSubstr("<showScrim>true</showScrim>"));
}

TEST_F(SetupErrorDetailsTest, TellsWhichPackagesFailed) {
  const auto package = [](const std::string& id, int code) {
    return "<package><packageID>" + id + "</packageID><packageName>Name</packageName>" +
           "<packageSize>1572864</packageSize>" + errorCode(code) +
           "<genericProgressMessage>full</genericProgressMessage></package>";
  };
  for (const int code : {104, 131}) {
    events.clear();
    sayProgress(openAtWork(kInstall), FAILED_RETRYABLE,
                errorCode(code) + "<packages>" + package("a", 0) + package("b", 131) +
                    package("c", 150) + "</packages>");
    std::erase_if(
        events, [](const ETSInfoVO& event) { return event.eventName != "VORQ_ZV_PACKAGE_ERROR"; });
    ASSERT_EQ(events.size(), 1u) << code;
    EXPECT_THAT(
        events[0].extraAttributes,
        UnorderedElementsAre(
            Pair("VORQ_ZV_PACKAGE_SIZE", "1.500000"), Pair("VORQ_ZV_PACKAGE_NAME_PVALUE", "Name"),
            Pair("VORQ_ZV_PACKAGE_ID_PVALUE", "c"), Pair("VORQ_ZV_PACKAGE_TOTALCOUNT", "3"),
            Pair("Error_Code", "150"), Pair("Error_Subcode_Details", "full")));
  }
}

// The host may have set a locale that writes numbers with a comma. Many machines have none, so this
// makes one from a locale with a point.
TEST_F(SetupErrorDetailsTest, PackageSizesHaveAPointInEveryLocale) {
  std::string numbers = test::contentOf("/usr/lib/locale/C.utf8/LC_NUMERIC");
  std::ranges::replace(numbers, '.', ',');
  panel.machine.write("comma/LC_NUMERIC", numbers);
  ::setenv("LOCPATH", panel.machine.path.c_str(), 1);
  std::setlocale(LC_NUMERIC, "comma");
  if (std::localeconv()->decimal_point != std::string(",")) {
    GTEST_SKIP() << "this machine lacks the locale C.utf8";
  }

  const std::string packages = "<packages><package><packageSize>1572864</packageSize>" +
                               errorCode(150) + "</package></packages>";
  SingleProductSession* session = openAtWork(kInstall);
  sayProgress(session, RUNNING, packages);
  sayProgress(session, FAILED, errorCode(104) + packages);
  std::setlocale(LC_NUMERIC, "C");
  std::map<std::string, std::string> sizes;
  for (ETSInfoVO& event : events) {
    sizes[event.eventName] = event.extraAttributes["VORQ_ZV_PACKAGE_SIZE"];
  }
  EXPECT_EQ(sizes["VORQ_ZV_PACKAGE_DL_START"], "1.500000");
  EXPECT_EQ(sizes["VORQ_ZV_PACKAGE_ERROR"], "1.500000");
}

TEST_F(SetupErrorDetailsTest, AProxyIsAskedForItsCredentials) {
  const struct {
    ZVProductWorkflow workflow;
    const char* event;
  } cases[] = {{kInstall, "VORQ_ERROR"}, {kUpdate, "VORQ_APPS_UPDATE_FAIL"}, {kUninstall, ""}};
  ContainerClientWrapper container({}, GetMessageManager()->getExternalGateway());
  panel.manager.containerBL = &container;
  auto& requests = panel.session.globalSessionData.proxyDialogue.requests;
  for (const auto& [workflow, event] : cases) {
    requests.clear();
    events.clear();
    runs.clear();
    SingleProductSession* session = openAtWork(workflow);
    sayProgress(session, FAILED_RETRYABLE, errorCode(124));
    EXPECT_THAT(eventNames(), ElementsAre(event));
    EXPECT_EQ(events[0].errorType, "DownloadError");
    EXPECT_EQ(events[0].productSession, nullptr);
    EXPECT_FALSE(session->row()->isErrorShown());
    EXPECT_THAT(panel.host.messageNames(), Contains("ShowProxyDialog"));
    ASSERT_EQ(requests.size(), 1u);
    EXPECT_EQ(requests[0].cancelNotification.body(), session);
    EXPECT_STREQ(requests[0].cancelNotification.name(), "CANCEL_ZV_PRODUCT_OPERATION");
    notify(requests[0].continueNotification);
    EXPECT_EQ(session->zvState, ZV_RETRY_PRODUCT_OPERATIONS_STATE) << "goes on";
  }
}

TEST_F(SetupErrorDetailsTest, TellsWhySetupDoesNotWork) {
  const struct {
    const char* launchError;
    ZVProductWorkflow workflow;
    const char* code;
    const char* title;
    const char* description;
    const char* linkTarget;
    std::vector<std::string> events;
  } cases[] = {
      {"RUVCorrupt",
       kInstall,
       "304",
       "InstallErrors/installFailed",
       "InstallErrors/dxvReinstallErr",
       "Common/ruvDownloadLink",
       {"VORQ_ERROR"}},
      {"other",
       kInstall,
       "301",
       "InstallErrors/installFailed",
       "InstallErrors/InitializeFailed",
       "",
       {"VORQ_ERROR"}},
      {"other",
       kUpdate,
       "301",
       "ErrorUpdateFailed",
       "UpdateErrors/genericInstallFailure",
       "",
       {"VORQ_APPS_UPDATE_ERROR"}},
      {"other",
       kUninstall,
       "301",
       "UninstallErrors/uninstallFailed",
       "UninstallErrors/criticalUninstallErr",
       "",
       {"VORQ_APPS_UNINSTALL_ERROR", ""}},
  };
  for (const auto& [launchError, workflow, code, title, description, target, reported] : cases) {
    SCOPED_TRACE(title);
    events.clear();
    panel.host.answer("ElevatedTaskRequest", "<output><result>failed</result><errorType>" +
                                                 std::string(launchError) +
                                                 "</errorType></output>");
    isDriving = true;
    SingleProductSession* session = open(workflow, ZV_INITIALIZE_SETUP);
    notify(notifications::ZVProductSessionStateManager::EXECUTE_ZV_PRODUCT_STATE_MACHINE_COMMAND,
           session);
    const BaseErrorVo& error = errorOf(session);
    EXPECT_EQ(error.errCode, code);
    EXPECT_EQ(error.errTitle, title);
    EXPECT_EQ(error.errDesc, description);
    EXPECT_EQ(error.errorLink.target, target);
    EXPECT_EQ(eventNames(), reported);
    EXPECT_EQ(events.back().errorType, "GenericError");

    isDriving = false;
    runs.clear();
    notify(notifications::ZVProductSessionStateManager::HANDLE_ERROR_RETRY_COMMAND, session);
    EXPECT_THAT(runs, ElementsAre(ZV_INITIALIZE_SETUP));
  }
}

TEST_F(SetupErrorDetailsTest, TellsWhatAnInstallNeeds) {
  isDriving = true;
  SingleProductSession* session = open(kInstall, ZV_CHECK_FOR_REQD_OS_COMPONENTS_STATE);
  session->row()->baseProduct->customData["CheckForOSComponents"] = {panel.machine / "missing.so"};
  notify(notifications::ZVProductSessionStateManager::EXECUTE_ZV_PRODUCT_STATE_MACHINE_COMMAND,
         session);
  EXPECT_EQ(errorOf(session).errCode, "404");
  EXPECT_EQ(errorOf(session).errDesc, "InstallErrors/OSComponentMissingError");
  EXPECT_EQ(errorOf(session).errorLink.target, "Common/OSComponentMissingErrorLink");
  EXPECT_THAT(eventNames(), ElementsAre("VORQ_RESOURCE_ERROR"));
  EXPECT_EQ(session->zvState, ZV_CHECK_FOR_REQD_OS_COMPONENTS_STATE);

  test::SilentSetup setup(panel.host);
  session = open(kInstall, ZV_START_PRODUCT_OPERATIONS_STATE);
  session->row()->localizedProduct->dependencies.resize(1);
  ASSERT_EQ(session->setupExecInterface.initialize("Setup", session->number),
            ZVSetupExecInterface::SUCCESS);
  notify(notifications::ZVProductSessionStateManager::EXECUTE_ZV_PRODUCT_STATE_MACHINE_COMMAND,
         session);
  EXPECT_EQ(errorOf(session).errCode, "403");
  EXPECT_EQ(errorOf(session).errDesc, "InstallErrors/ComponentMissingError");
  notify(notifications::ZVProductSessionStateManager::HANDLE_ERROR_RETRY_COMMAND, session);
  EXPECT_TRUE(session->retryAfterFatalError) << "this session can't go on";
}

}  // namespace
}  // namespace velto::ProductsPanel
