#include "sessions/ProductInstallationRelatedCommand.h"

#include <filesystem>
#include <string>
#include <vector>

#include "clients/JobDocument.h"
#include "tests/sessions/InstallFixture.h"
#include "tests/support/Participants.h"
#include "ui/BaseProdViewMode.h"

namespace velto::ProductsPanel {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class ProductInstallationRelatedCommandTest : public test::InstallFixture {
 protected:
  JobReply lastJob() const { return JobReply(panel.host.messages().back().xmlData); }
};

TEST_F(ProductInstallationRelatedCommandTest, StartsAnInstallOrARemoval) {
  using Names = std::vector<std::string>;
  const Names install = {"SEND_ANALYTICS_COMMAND"};
  const struct {
    ProductSessionState state;
    UninstallStep uninstallStep;
    Names followers;
    const char* mode;
  } cases[] = {
      {START_INSTALL_STATE, UninstallStep::BEGIN, install, ""},
      {START_UNINSTALL_STATE, UninstallStep::BEGIN, {}, "Uninstall"},
      {INIT_DOWNLOAD_STATE, UninstallStep::START_NEXT_DOCUMENT, {}, "Uninstall"},
  };
  for (const auto& [state, uninstallStep, followers, mode] : cases) {
    SCOPED_TRACE(std::to_string(state) + " " + std::to_string(static_cast<int>(uninstallStep)));
    session->dlmState = state;
    session->uninstallStep = uninstallStep;
    EXPECT_EQ(followersOf("START_INSTALL_NOTIFICATION", session), followers);
    EXPECT_EQ(lastJob().value("//operation"), "startInstallation");
    EXPECT_EQ(lastJob().value("//mode"), mode);
  }
}

// The installer writes into them, and doesn't create them.
TEST_F(ProductInstallationRelatedCommandTest, EachStartHasItsFiles) {
  const std::string summary = panel.machine.write("Summary.htm", "of the last run");
  notify(notifications::ProductInstallationRelatedCommand::START_INSTALL_NOTIFICATION_COMMAND,
         session);
  const std::string first = session->analyticsFilePath;
  notify(notifications::ProductInstallationRelatedCommand::START_INSTALL_NOTIFICATION_COMMAND,
         session);
  EXPECT_NE(session->analyticsFilePath, first);
  for (const std::string& file : {summary, first, session->analyticsFilePath}) {
    EXPECT_EQ(std::filesystem::path(file).parent_path(), panel.machine.path);
    EXPECT_TRUE(std::filesystem::is_empty(file)) << file;
  }

  session->getCurrSessionData()->setTempLocation(panel.machine / "missing");
  const test::LogCapture log;
  notify(notifications::ProductInstallationRelatedCommand::START_INSTALL_NOTIFICATION_COMMAND,
         session);
  EXPECT_TRUE(log.has(50, "could not create Summary File or file for sub error codes!"));
  EXPECT_EQ(lastJob().value("//operation"), "startInstallation") << "it can do without them";
}

TEST_F(ProductInstallationRelatedCommandTest, AHeldRunIsResumedOrGivenUp) {
  std::string error;
  test::Command errors{
      [&](const auto& notification) { error = test::bodyAs<const char>(notification); }};
  FacadeWrapper::getInstance()->registerCommand("HANDLE_ERROR_NOTIFICATION", &errors);
  for (const char* reply : {"<output><result>success</result></output>", "<output/>", ""}) {
    panel.host.answer("PerformSessionJob", reply);
    notify(notifications::ProductInstallationRelatedCommand::RESUME_INSTALL_NOTIFICATION_COMMAND,
           session);
    EXPECT_EQ(error, "") << reply;
  }
  EXPECT_EQ(panel.host.lastDocument(),
            "<dlmargs><SessionKey>1.0</SessionKey><operation>resumeCurrentInstallation</operation>"
            "</dlmargs>");
  panel.host.answer("PerformSessionJob", "<output><result>failed</result></output>");
  notify(notifications::ProductInstallationRelatedCommand::RESUME_INSTALL_NOTIFICATION_COMMAND,
         session);
  EXPECT_EQ(test::markup(error),
            "<output><result>failed</result><SessionKey>1.0</SessionKey></output>");

  notify(notifications::ProductInstallationRelatedCommand::CANCEL_CURRENT_INSTALL_FILE_COMMAND,
         session->getCurrentAsset());
  EXPECT_EQ(panel.host.lastDocument(),
            "<dlmargs><SessionKey>1.0</SessionKey><operation>abortCurrentInstallation</operation>"
            "</dlmargs>");
}

TEST_F(ProductInstallationRelatedCommandTest, UpdatesAfterAnInstallFillTheLastTenth) {
  const struct {
    const char* name;
    int percent;
    int shown;
  } cases[] = {
      {"UPDATE_AFTER_INSTALL_DL_PROGRESS_NOTIFICATION", 0, 90},
      {"UPDATE_AFTER_INSTALL_DL_PROGRESS_NOTIFICATION", 50, 92},
      {"UPDATE_AFTER_INSTALL_IL_PROGRESS_NOTIFICATION", 0, 95},
      {"UPDATE_AFTER_INSTALL_IL_PROGRESS_NOTIFICATION", 100, 100},
  };
  for (const bool isUpdate : {false, true}) {
    row->isAppUpdate = isUpdate;
    row->updateInstallProgress(0);
    for (const auto& [name, percent, shown] : cases) {
      const UpdateAfterInstallProgressVo progress{row, percent};
      test::send(name, &progress);
      const auto& view = dynamic_cast<const ProdProgressMode&>(*row->currentView);
      EXPECT_EQ(view.percent, shown) << name;
      EXPECT_EQ(view.isCancelEnabled, !isUpdate);
    }
  }
}

TEST_F(ProductInstallationRelatedCommandTest, DescribesPackagesOfOtherInstallers) {
  const std::string language = "<Property name=\"installLanguage\">en_US</Property>";
  const std::string source =
      "<Property name=\"installSourcePath\">" + panel.machine / "draw" + "</Property>";
  const struct {
    const char* location;
    const char* proxyFile;
    std::string properties;
  } cases[] = {
      {"", "", language + source},
      {"/R&D", "/p.xml",
       "<Property name=\"INSTALLDIR\">/R&amp;D</Property>" + language + source +
           "<Property name=\"proxyFile\">/p.xml</Property>"
           "<Property name=\"proxyBackupPath\">/backup.xml</Property>"},
  };
  row->setNonZorbProxyFilePath("/backup.xml");
  for (const auto& [location, proxyFile, properties] : cases) {
    row->sessionPreferences->installLocation.set(location);
    asset().setProxyFilePath(proxyFile);
    EXPECT_THAT(followersOf("GENERATE_DEPLOYMENT_FILE_NON_ZORB", session),
                ElementsAre("MEDIA_INFORMATION_PARSED_NOTIFICATION"));
    EXPECT_EQ(test::markup(asset().deploymentXml),
              "<Deployment><Properties>" + properties +
                  "</Properties><Payloads><Payload veltoCode=\"\"><Action>install</Action>"
                  "</Payload></Payloads></Deployment>");
  }
  row->sessionPreferences->installLanguage.set("");
  EXPECT_THAT(followersOf("GENERATE_DEPLOYMENT_FILE_NON_ZORB", session),
              ElementsAre("RELEASE_DEPLOYEMENT_LOCK", "HANDLE_ERROR_NOTIFICATION"));
}

// Answers of dialogs and jobs in the queue outlive it.
TEST_F(ProductInstallationRelatedCommandTest, DoesNothingForASessionThatHasEnded) {
  const void* ended = session;
  panel.productSessions.removeSessionWithSessionId("1.0");
  const std::size_t messages = panel.host.messages().size();
  for (const char* name :
       {"FETCH_MEDIA_INFORMATION", "PARSE_MEDIA_INFORMATION", "START_INSTALL_NOTIFICATION",
        "GENERATE_DEPLOYMENT_FILE_NON_ZORB", "RESUME_INSTALL_NOTIFICATION"}) {
    for (const void* body : {ended, static_cast<const void*>(nullptr)}) {
      EXPECT_THAT(followersOf(name, body), IsEmpty()) << name;
    }
  }
  EXPECT_EQ(panel.host.messages().size(), messages);
}

}  // namespace
}  // namespace velto::ProductsPanel
