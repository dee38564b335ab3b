#include "catalog/SelfUpdateCommands.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

#include "clients/JobDocument.h"
#include "core/host/ProcessMessageManager.h"
#include "global/PrefsManagerWrapper.h"
#include "global/ProductsAppConfiguration.h"
#include "tests/support/Features.h"
#include "tests/support/FileSizeLimit.h"
#include "tests/support/LocalConfiguration.h"
#include "tests/support/Markup.h"
#include "tests/support/Panel.h"
#include "tests/support/Participants.h"
#include "tests/support/TemporaryFolder.h"

namespace velto::ProductsPanel {
namespace {

using testing::ElementsAre;
using testing::MatchesRegex;
using Configuration = ProductsAppConfiguration;

class SelfUpdateCommandsTest : public testing::Test {
 protected:
  SelfUpdateCommandsTest() {
    Configuration::initGlobalConfigurations();
    panel.session.globalSessionData.generalSessionInfo.sessionKey = "G";
    panel.manager.containerBL = &container;
    FacadeWrapper::getInstance()->registerCommand("CHECK_FOR_RUV_UPDATE_COMMAND ", &check);
    FacadeWrapper::getInstance()->registerCommand("TRIGGER_RUV_UPDATE_COMMAND", &trigger);
    FacadeWrapper::getInstance()->registerCommand("RUV_UPDATE_CHECK_RESULT_COMMAND", &result);
  }

  PrefsManagerWrapper redirection =
      test::redirection("https://services.invalid", "https://mirror.test");
  test::Panel panel;
  ContainerClientWrapper container{{"Apps", "2.0", "7", "K7Container_BL", "1.0"},
                                   GetMessageManager()->getExternalGateway()};
  CheckForRUVUpdateCommand check;
  TriggerRUVUpdateCommand trigger;
  std::vector<std::string> results;
  test::Command result{[this](const auto& notification) {
    // The rest of the run still sees how the panel was launched.
    results.push_back((*test::bodyAs<const bool>(notification) ? "update " : "none ") +
                      panel.commandLine.getCommandLineValForKey("mode"));
  }};
};

TEST_F(SelfUpdateCommandsTest, LooksForANewerClientUnlessToldNotTo) {
  const struct {
    const char* mode;
    bool isConfigured;
    const char* feature;
    bool isAsked;
    bool isDisabled;
  } cases[] = {
      {"", true, "", true, false},         {"other", true, "ON", true, false},
      {"other", true, "OFF", false, true}, {"LBS", true, "", false, false},
      {"other", false, "", false, false},  {"LBS", false, "OFF", false, true},
  };
  for (const auto& [mode, isConfigured, feature, isAsked, isDisabled] : cases) {
    SCOPED_TRACE(std::string(mode) + feature);
    panel.commandLine.parseCommandLine("<a><mode>" + std::string(mode) + "</mode></a>", true);
    Configuration::SHOULD_CHECK_RUV_VERSION = isConfigured;
    panel.data.featureContainer.ResetFeatureList();
    if (*feature != '\0') {
      test::setFeatures(panel.data, {{"zarvik.v1.selfupdate", feature}});
    }
    results.clear();
    const std::size_t before = panel.host.messages().size();
    const test::LogCapture log;
    notify(notifications::CheckForRUVUpdateCommand::CHECK_FOR_RUV_UPDATE_COMMAND);
    EXPECT_EQ(panel.host.messages().size() - before, isAsked ? 1 : 0);
    EXPECT_EQ(results, isAsked ? std::vector<std::string>()
                               : std::vector<std::string>{std::string("none ") + mode});
    EXPECT_EQ(panel.commandLine.getCommandLineValForKey("mode"), isAsked ? mode : "");
    EXPECT_EQ(log.has(10, "Auto update feature is disable via server"), isDisabled);
  }
}

TEST_F(SelfUpdateCommandsTest, NamesTheDocumentWithTheNewestVersion) {
  const struct {
    const char* configured;
    bool isWindows;
    const char* address;
  } cases[] = {
      {"", false, "https://mirror.test/VeltoProducts/RUV/1/osx10/RUVVersion.xml"},
      {"", true, "https://mirror.test/VeltoProducts/RUV/1/win32/RUVVersion.xml"},
      {"https://own.test/v.xml", true, "https://own.test/v.xml"},
  };
  panel.data.localConfig = std::make_unique<PrefsManagerWrapper>(std::move(redirection));
  for (const auto& [configured, isWindows, address] : cases) {
    Configuration::RUV_VERSION_CHECK_URL = configured;
    panel.data.systemInfo.isWindowsOS = isWindows;
    notify(notifications::CheckForRUVUpdateCommand::CHECK_FOR_RUV_UPDATE_COMMAND);
    EXPECT_EQ(panel.host.messages().back().message, "PerformSessionJob");
    EXPECT_EQ(panel.host.lastDocument(), "<dlmargs><ruvUrl>" + std::string(address) +
                                             "</ruvUrl><operation>shouldDownloadRUV</operation>"
                                             "<SessionKey>G</SessionKey></dlmargs>");
  }
}

TEST_F(SelfUpdateCommandsTest, HasTheClientUpdateItself) {
  notify(notifications::TriggerRUVUpdateCommand::TRIGGER_RUV_UPDATE_COMMAND);
  EXPECT_THAT(panel.host.messageNames(), ElementsAre("DoSelfUpdate"));
  EXPECT_EQ(panel.host.lastDocument(), "<SelfUpdateData><arguments/></SelfUpdateData>");
}

TEST_F(SelfUpdateCommandsTest, HandsTheLastWaitingProductOver) {
  auto& waiting = panel.session.globalSessionData.inputDownloadRequests;
  waiting.resize(3);  // the last one is to be removed
  waiting[0].document = "<products/>";
  waiting[1].document = "<products><product>Ö &amp; A</product></products>";
  notify(notifications::TriggerRUVUpdateCommand::TRIGGER_RUV_UPDATE_COMMAND);
  JobReply update(panel.host.messages().back().xmlData);
  EXPECT_EQ(update.values("//argument/key"), std::vector<std::string>{"inputXmlPath"});
  const std::string path = update.value("//argument/value");
  EXPECT_THAT(path, MatchesRegex("/tmp/[0-9A-F-]{36}"));
  EXPECT_EQ(test::markup(test::contentOf(path)), waiting[1].document);
  std::filesystem::remove(path);
}

TEST_F(SelfUpdateCommandsTest, KeepsWhatTheClientRefuses) {
  auto& waiting = panel.session.globalSessionData.inputDownloadRequests;
  waiting.resize(3);
  waiting[0].document = "<first/>";
  waiting[1].document = "<second/>";
  for (const auto& [reply, left] : {std::pair{"false", 3}, {"", 3}, {"true", 2}, {"true", 1}}) {
    panel.host.answer("DoSelfUpdate", reply);
    notify(notifications::TriggerRUVUpdateCommand::TRIGGER_RUV_UPDATE_COMMAND);
    std::filesystem::remove(
        JobReply(panel.host.messages().back().xmlData).value("//argument/value"));
    EXPECT_EQ(waiting.size(), left) << reply;
  }
  EXPECT_EQ(waiting.front().document, "") << "what can't be handed over stays";
}

// Its copy goes to the next client.
TEST_F(SelfUpdateCommandsTest, UsesUpTheFileOfTheRequestThatItHandsOver) {
  const test::TemporaryFolder folder;
  std::ofstream(folder / "request.xml") << "<product_info/>";
  QZMInputParams& request = panel.session.globalSessionData.inputDownloadRequests.emplace_back();
  request.document = "<product_info/>";
  request.inputXmlPath = folder / "request.xml";
  for (const auto& [reply, isKept] : {std::pair{"false", true}, {"true", false}}) {
    panel.host.answer("DoSelfUpdate", reply);
    notify(notifications::TriggerRUVUpdateCommand::TRIGGER_RUV_UPDATE_COMMAND);
    std::filesystem::remove(
        JobReply(panel.host.messages().back().xmlData).value("//argument/value"));
    EXPECT_EQ(std::filesystem::exists(folder / "request.xml"), isKept) << reply;
  }
}

TEST_F(SelfUpdateCommandsTest, HandsNothingOverThatWaitsForAnotherUser) {
  panel.data.currentUser.setUserGuid("Ben");
  QZMInputParams& request = panel.session.globalSessionData.inputDownloadRequests.emplace_back();
  request.document = "<products/>";
  for (const auto& [owner, isHandedOver] : {std::pair{"Ann", false}, {"Ben", true}}) {
    request.owner = owner;
    notify(notifications::TriggerRUVUpdateCommand::TRIGGER_RUV_UPDATE_COMMAND);
    JobReply update(panel.host.messages().back().xmlData);
    const std::string path = update.value("//argument/value");
    EXPECT_EQ(!path.empty(), isHandedOver) << owner;
    std::filesystem::remove(path);
  }
}

// He has come back, which only his profile can tell.
TEST_F(SelfUpdateCommandsTest, WaitsForTheProfileOfHimWhoseProductWaits) {
  test::Command profile{[this](const auto&) {
    panel.data.currentUser.setProfileData("<profileData><UserID>Ann@user</UserID></profileData>");
  }};
  FacadeWrapper::getInstance()->registerCommand("FETCH_ACCESS_TOKEN", &profile);
  QZMInputParams& request = panel.session.globalSessionData.inputDownloadRequests.emplace_back();
  request.document = "<products/>";
  request.owner = "Ann";
  notify(notifications::TriggerRUVUpdateCommand::TRIGGER_RUV_UPDATE_COMMAND);
  const std::string path = JobReply(panel.host.messages().back().xmlData).value("//argument/value");
  EXPECT_NE(path, "");
  std::filesystem::remove(path);
}

TEST_F(SelfUpdateCommandsTest, UpdatesAlsoWhenNothingCanBeHandedOver) {
  const std::string nothing = "<SelfUpdateData><arguments/></SelfUpdateData>";
  const test::LogCapture log;
  QZMInputParams& request = panel.session.globalSessionData.inputDownloadRequests.emplace_back();
  request.document = "<products>";
  notify(notifications::TriggerRUVUpdateCommand::TRIGGER_RUV_UPDATE_COMMAND);
  EXPECT_EQ(panel.host.lastDocument(), nothing);
  EXPECT_TRUE(log.has(40, "Failed to add argument to pass to LBS for ProductDownload request"));

  request.document = "<products/>";
  {
    const test::FileSizeLimit fullDisk(0);
    notify(notifications::TriggerRUVUpdateCommand::TRIGGER_RUV_UPDATE_COMMAND);
  }
  EXPECT_EQ(panel.host.lastDocument(), nothing);
  EXPECT_TRUE(log.has(40, "Could not make file with download request context"));
  EXPECT_THAT(panel.host.messageNames(), ElementsAre("DoSelfUpdate", "DoSelfUpdate"));
}

}  // namespace
}  // namespace velto::ProductsPanel
