#include "sessions/DownloadableFile.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "global/ProductsAppConfiguration.h"
#include "tests/support/Markup.h"
#include "tests/support/Panel.h"
#include "tests/support/Profile.h"

namespace velto::ProductsPanel {
namespace {

using test::markup;
using testing::HasSubstr;
using testing::MatchesRegex;
using testing::Not;

TEST(DownloadableFile, AsksForEachStepOfItsSessionsDownload) {
  DLMSessionData session;
  session.setSessionId("S<1>");
  DownloadableFile file(&session);
  file.setServerFilePath("https://host/a.zip?x=1&y=2");
  file.setLocalFolderPath("/tmp/dl");
  file.setLocalFileName("a.zip");
  file.setValidationFilePath("/tmp/dl/a.sig");
  file.setProxyFilePath("/tmp/dl/a.proxy");

  EXPECT_EQ(markup(file.getStartDownloadXmlData()),
            "<dlmargs><SessionKey>S&lt;1&gt;</SessionKey><operation>startDownload</operation>"
            "</dlmargs>");
  EXPECT_EQ(markup(file.getResumeDownloadXmlData()),
            "<dlmargs><SessionKey>S&lt;1&gt;</SessionKey>"
            "<operation>resumeCurrentDownload</operation></dlmargs>");
  EXPECT_EQ(markup(file.getCancelDownloadXmlData("other")),
            "<dlmargs><SessionKey>other</SessionKey>"
            "<operation>cancelCurrentDownload</operation></dlmargs>");

  const std::string beginning =
      "<dlmargs><SessionKey>S&lt;1&gt;</SessionKey><proxyUserName/><proxyPassword/>"
      "<operation>prepareNewDownload</operation>"
      "<serverFilePath>https://host/a.zip?x=1&amp;y=2</serverFilePath>"
      "<localFilePath>/tmp/dl</localFilePath><localFileName>a.zip</localFileName>";
  ProductsAppConfiguration::shouldUseValidators = true;
  EXPECT_EQ(markup(file.getPrepareDownloadXmlData()),
            beginning + "<validationFilePath>/tmp/dl/a.sig</validationFilePath></dlmargs>");
  ProductsAppConfiguration::shouldUseValidators = false;
  file.AddHeader("b", "2");
  EXPECT_EQ(markup(file.getPrepareDownloadXmlData()),
            beginning + "<headerData><b>2</b></headerData></dlmargs>");
}

TEST(DownloadableFile, AsksForAWholeFile) {
  DownloadableFile file("/tmp/dl", "https://host/a.xml", "a.xml");
  EXPECT_EQ(markup(file.getCompleteDownloadXmlData("K", {.synchronous = true})),
            "<dlmargs><SessionKey>K</SessionKey><proxyUserName/><proxyPassword/>"
            "<operation>downloadCompleteFileSync</operation>"
            "<noRetryRequired>false</noRetryRequired>"
            "<serverFilePath>https://host/a.xml</serverFilePath>"
            "<localFilePath>/tmp/dl</localFilePath><localFileName>a.xml</localFileName>"
            "<skipHeadCall>true</skipHeadCall><validationFilePath/></dlmargs>");

  for (const char* name : {"x-api-key", "b", "Authorization"}) file.AddHeader(name, name);
  file.AddHeader("b", nullptr);
  file.AddHeader("neverSet", nullptr);
  EXPECT_EQ(markup(file.getCompleteDownloadXmlData(
                "K", {.noRetryRequired = true, .skipHeadCall = false})),
            "<dlmargs><SessionKey>K</SessionKey><proxyUserName/><proxyPassword/>"
            "<operation>downloadCompleteFile</operation>"
            "<noRetryRequired>true</noRetryRequired>"
            "<serverFilePath>https://host/a.xml</serverFilePath>"
            "<localFilePath>/tmp/dl</localFilePath><localFileName>a.xml</localFileName>"
            "<skipHeadCall>false</skipHeadCall><validationFilePath/>"
            "<headerData><Authorization>Authorization</Authorization>"
            "<x-api-key>x-api-key</x-api-key></headerData></dlmargs>");
}

TEST(DownloadableFile, NamesAFileThatCameWithoutAName) {
  const DownloadableFile file("/tmp", "https://host/a", "");
  EXPECT_THAT(file.getLocalFileName(), MatchesRegex("[0-9A-F-]{36}"));
}

TEST(DownloadableFile, TakesTheNameOfAPreparedDownload) {
  const struct {
    const char* result;
    bool isPrepared;
    const char* name;
  } cases[] = {
      {"<output><fileSize>5</fileSize><localFileName>b</localFileName></output>", true, "b"},
      {"<output><fileSize>5</fileSize><localFileName/></output>", true, "a"},
      {"<output><fileSize/><localFileName>b</localFileName></output>", false, "a"},
      {"no markup", false, "a"},
  };
  for (const auto& [result, isPrepared, name] : cases) {
    DownloadableFile file("/tmp", "https://host/a", "a");
    EXPECT_EQ(file.processPrepareDownloadResult(result), isPrepared) << result;
    EXPECT_EQ(file.getLocalFileName(), name) << result;
  }
}

TEST(DownloadableFile, TakesTheFileNameOfAnAddress) {
  EXPECT_EQ(QZMGlobalCommonUtils::getDownloadFileNameFromURL("https://a.test/b/c.xml?d=1"),
            "c.xml?d=1");
  EXPECT_EQ(QZMGlobalCommonUtils::getDownloadFileNameFromURL("a/"), "");
  EXPECT_EQ(QZMGlobalCommonUtils::getDownloadFileNameFromURL("c.xml"), "");
}

class CatalogueHeaders : public testing::Test {
 protected:
  CatalogueHeaders() { panel.data.currentUser.setProfileData(test::profile("1@user", "secret")); }

  std::string header(const char* name) const {
    const char* value = file.GetHeader(name);
    return value == nullptr ? "none" : value;
  }

  test::Panel panel;
  DownloadableFile file{"/tmp", "https://host/a", "a"};
};

TEST_F(CatalogueHeaders, TellWhoAsks) {
  panel.host.answer("getQWSClientID", "client");
  EXPECT_TRUE(file.AddFFCHeaders());
  EXPECT_EQ(header("x-velto-app-id"), "vorq-apps-panel-desktop");
  EXPECT_EQ(header("x-velto-app-version"), "3.7.0.270");
  EXPECT_EQ(header("x-api-key"), "client");
  EXPECT_EQ(header("Authorization"), "Bearer secret");
}

TEST_F(CatalogueHeaders, NameTheApplicationByItsLaunch) {
  const struct {
    std::map<std::string, std::string> launchArguments;
    bool isWindows;
    bool is64Bit;
    const char* id;
  } cases[] = {
      {{{"mode", "other"}}, true, true, "vorq-apps-panel-desktop"},
      {{{"mode", "wamProductInstall"}}, false, true, "LumoraInstaller"},
      {{{"mode", "wamProductInstall"}}, true, false, "LumoraInstaller"},
      {{{"mode", "wamProductInstall"}}, true, true, "LumoraInstaller_win64"},
      {{{"mode", "wamProductInstall"}, {"ffcAppId", "mine"}}, true, true, "mine"},
  };
  for (const auto& [launchArguments, isWindows, is64Bit, id] : cases) {
    panel.manager.commandLine = launchArguments;
    panel.data.systemInfo.isWindowsOS = isWindows;
    panel.data.systemInfo.is64Bit = is64Bit;
    EXPECT_TRUE(file.AddFFCHeaders());
    EXPECT_EQ(header("x-velto-app-id"), id);
  }
}

TEST_F(CatalogueHeaders, LeaveOutWhatNobodyKnows) {
  panel.data.currentUser.resetProfileData();
  panel.host.answer("getQWSClientID", "MethodNotFoundError");
  EXPECT_FALSE(file.AddFFCHeaders());
  EXPECT_EQ(header("x-api-key"), "none");
  EXPECT_EQ(header("Authorization"), "none");
  EXPECT_EQ(header("x-velto-app-id"), "vorq-apps-panel-desktop");

  panel.manager.commandLine["anonymousMode"] = "true";
  EXPECT_TRUE(file.AddFFCHeaders()) << "nobody needs a token then";
  EXPECT_EQ(header("Authorization"), "none");
}

TEST_F(CatalogueHeaders, TravelWithAWholeFileButNeverIntoTheLog) {
  panel.session.globalSessionData.getSessionInfoForFFC().sessionKey = "FFC";
  const test::LogCapture log;
  panel.host.answer("getQWSClientID", "client");
  EXPECT_TRUE(file.AddFFCHeaders());
  const DownloadOptions downloads[] = {{.synchronous = true}, {.noRetryRequired = true}};
  for (const DownloadOptions& options : downloads) downloadWholeFile(file, options);

  const auto messages = panel.host.messages();
  ASSERT_EQ(messages.size(), 3u);
  for (const int i : {0, 1}) {
    const auto& message = messages[i + 1];
    EXPECT_EQ(message.message, "PerformSessionJob");
    EXPECT_EQ(message.isAsync, !downloads[i].synchronous);
    EXPECT_EQ(markup(message.xmlData),
              markup(file.getCompleteDownloadXmlData("FFC", downloads[i])));
    EXPECT_THAT(message.xmlData, HasSubstr("Bearer secret"));
  }
  EXPECT_THAT(log.texts(), testing::Each(Not(HasSubstr("secret"))));
}

}  // namespace
}  // namespace velto::ProductsPanel
