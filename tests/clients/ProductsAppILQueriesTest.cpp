#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <functional>

#include "clients/CommunicationManager.h"
#include "tests/support/LogCapture.h"
#include "tests/support/Markup.h"
#include "tests/support/ScriptedHost.h"

namespace velto::ProductsPanel {
namespace {

using test::markup;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pair;

class ProductsAppILQueriesTest : public testing::Test {
 protected:
  test::ScriptedHost host;
  ProductsAppIL& layer = *CommunicationManager::getInstance()->getInterfaceLayer();
  bool installed = false;
  std::string text;
};

TEST_F(ProductsAppILQueriesTest, SendsEachQuestion) {
  const struct {
    std::function<void()> ask;
    const char* message;
    const char* document;
  } cases[] = {
      {[&] { layer.getFreeDiskSpace("/a & b"); }, "getFreeDiskSpace",
       "<dlmargs><installpath>/a &amp; b</installpath></dlmargs>"},
      {[&] { layer.isProdInstalledInLang("{A}", "de_DE"); }, "getIfProdInstalledInLang",
       "<dlmargs><veltoCode>{A}</veltoCode><langCode>de_DE</langCode></dlmargs>"},
      {[&] { layer.isProdInstalled("{A}"); }, "getIfProdInstalled",
       "<dlmargs><veltoCode>{A}</veltoCode></dlmargs>"},
      {[&] { layer.isProdPartiallyInstalled("{A}"); }, "getIfProdPartiallyInstalled",
       "<dlmargs><veltoCode>{A}</veltoCode></dlmargs>"},
      {[&] { layer.isNonZorbProdInstalled(installed, text, "M", "b.id", "1.0", "app"); },
       "getIfNonZorbProdInstalled",
       "<dlmargs><msiProductCode>M</msiProductCode><bundleID>b.id</bundleID>"
       "<bundleVersion>1.0</bundleVersion><bundleExt>app</bundleExt></dlmargs>"},
      {[&] { layer.isNonZorbProdInstalled(installed, text, "", "", "", ""); },
       "getIfNonZorbProdInstalled", "<dlmargs/>"},
      {[&] {
         layer.getInstalledPayloads({"{A}", "{B}"}, true);
       },
       "getInstalledPayloads",
       "<dlmargs><includeUninstallState>true</includeUninstallState><veltoCode>{A}</veltoCode>"
       "<veltoCode>{B}</veltoCode></dlmargs>"},
      {[&] { layer.getInstalledPayloads({}, false); }, "getInstalledPayloads",
       "<dlmargs><includeUninstallState>false</includeUninstallState></dlmargs>"},
      {[&] { layer.isPatchAppliedOnProduct("{A}"); }, "isPatchApplied",
       "<dlmargs><driverVeltoCode>{A}</driverVeltoCode></dlmargs>"},
      {[&] { layer.getProductInstalledDirectoryForProduct("{A}"); },
       "getProductInstalledDirectoryForProduct", "<dlmargs><veltoCode>{A}</veltoCode></dlmargs>"},
      {[&] { layer.checkErrorInInstallLoc("/P", text); }, "checkErrorInInstallLoc",
       "<dlmargs><path>/P</path></dlmargs>"},
      {[&] { layer.getMediaSignatureOfInstalledProduct("{A}"); },
       "getMediaSignatureOfInstalledPayload", "<dlmargs><veltoCode>{A}</veltoCode></dlmargs>"},
  };
  for (const auto& [ask, name, document] : cases) {
    ask();
    const MessageObject message = host.messages().back();
    EXPECT_EQ(message.message, name);
    EXPECT_EQ(markup(message.xmlData), document);
    EXPECT_FALSE(message.isAsync) << name;
  }
}

TEST_F(ProductsAppILQueriesTest, AnswersYesOnlyToExactlyTrue) {
  const struct {
    std::function<bool()> ask;
    const char* message;
    const char* failureLine;
    bool isErrorTested;
  } queries[] = {
      {[&] { return layer.isProdInstalledInLang("{A}", "de_DE"); }, "getIfProdInstalledInLang",
       "isProdInstalledInLang returned error", true},
      {[&] { return layer.isProdInstalled("{A}"); }, "getIfProdInstalled",
       "isProdInstalled returned error", true},
      {[&] { return layer.isProdPartiallyInstalled("{A}"); }, "getIfProdPartiallyInstalled",
       "isProdPartiallyInstalled returned error", true},
      {[&] { return layer.isPatchAppliedOnProduct("{A}"); }, "isPatchApplied",
       "isPatchApplied returned error", false},
  };
  const struct {
    const char* reply;
    bool answer;
    bool isLogged;
  } replies[] = {
      {"<result><installed>true</installed><patchApplied>true</patchApplied></result>", true,
       false},
      {"<result><installed>TRUE</installed><patchApplied>TRUE</patchApplied></result>", false,
       false},
      {"<output><result>success</result></output>", false, true},
      {"", false, true},
      {"no markup", false, true},
  };
  for (const auto& [ask, message, failureLine, isErrorTested] : queries) {
    for (const auto& [reply, answer, isLogged] : replies) {
      const test::LogCapture log;
      host.answer(message, reply);
      EXPECT_EQ(ask(), answer) << message << " " << reply;
      EXPECT_EQ(log.has(50, failureLine), isLogged) << message << " " << reply;
    }
    const test::LogCapture log;
    host.answer(message, "<output><result>failed</result></output>");
    EXPECT_FALSE(ask()) << message;
    EXPECT_NE(log.has(50, failureLine), isErrorTested) << message;
  }
}

TEST_F(ProductsAppILQueriesTest, ReadsTheFreeDiskSpace) {
  const struct {
    const char* reply;
    std::int64_t space;
  } cases[] = {
      {"<result><disk_space>1024</disk_space></result>", 1024},
      {"<result><disk_space>8796093022208</disk_space></result>", 8796093022208},
      {"<result><disk_space/></result>", -1},
      {"<output><result>failed<disk_space>1</disk_space></result></output>", -1},
      {"", -1},
  };
  for (const auto& [reply, space] : cases) {
    host.answer("getFreeDiskSpace", reply);
    EXPECT_EQ(layer.getFreeDiskSpace("/"), space) << reply;
  }
}

TEST_F(ProductsAppILQueriesTest, TellsAllAboutAProductOfAnotherInstaller) {
  host.answer("getIfNonZorbProdInstalled",
              "<result><installed>true</installed><installDir>/D</installDir>"
              "<version>2</version><version>3</version></result>");
  std::map<std::string, std::string> fields = {{"version", "old"}, {"mine", "kept"}};
  EXPECT_TRUE(layer.isNonZorbProdInstalled(installed, text, "M", "", "", "", &fields));
  EXPECT_TRUE(installed);
  EXPECT_EQ(text, "/D");
  EXPECT_THAT(fields, ElementsAre(Pair("installDir", "/D"), Pair("installed", "true"),
                                  Pair("mine", "kept"), Pair("version", "2")));

  host.answer("getIfNonZorbProdInstalled", "<result/>");
  EXPECT_TRUE(layer.isNonZorbProdInstalled(installed, text, "M", "", "", ""));
  EXPECT_FALSE(installed);
  EXPECT_EQ(text, "/D") << "no folder was named";

  installed = true;
  for (const char* reply : {"<output><result>failed</result></output>", "no markup"}) {
    host.answer("getIfNonZorbProdInstalled", reply);
    EXPECT_FALSE(layer.isNonZorbProdInstalled(installed, text, "M", "", "", "", &fields)) << reply;
    EXPECT_TRUE(installed);
    EXPECT_EQ(fields.size(), 4u);
  }
}

TEST_F(ProductsAppILQueriesTest, ListsTheInstalledPayloads) {
  host.answer("getInstalledPayloads",
              "<result><installedVeltoCode>{B}</installedVeltoCode>"
              "<installedVeltoCode>{A}</installedVeltoCode></result>");
  EXPECT_THAT(layer.getInstalledPayloads({"{A}", "{B}", "{C}"}, true),
              ElementsAre(Pair("{A}", "1"), Pair("{B}", "1")));

  const test::LogCapture log;
  host.answer("getInstalledPayloads", "<output/>");
  EXPECT_THAT(layer.getInstalledPayloads({"{A}"}, true), IsEmpty());
  EXPECT_TRUE(log.has(50, "getInstalledPayloads returned error"));
}

TEST_F(ProductsAppILQueriesTest, NamesTheInstallFolder) {
  host.answer("getProductInstalledDirectoryForProduct",
              "<result><installDir>/D</installDir></result>");
  EXPECT_EQ(layer.getProductInstalledDirectoryForProduct("{A}"), "/D");

  const test::LogCapture log;
  host.answer("getProductInstalledDirectoryForProduct", "<result/>");
  EXPECT_EQ(layer.getProductInstalledDirectoryForProduct("{A}"), "");
  EXPECT_FALSE(log.has(50, "getProductInstalledDirectoryForProduct returned error"));
  host.answer("getProductInstalledDirectoryForProduct", "");
  EXPECT_EQ(layer.getProductInstalledDirectoryForProduct("{A}"), "");
  EXPECT_TRUE(log.has(50, "getProductInstalledDirectoryForProduct returned error"));
}

TEST_F(ProductsAppILQueriesTest, HandsOnWhatIsWrongWithAnInstallLocation) {
  const std::string reply = "<result><browseErrorCode>3</browseErrorCode></result>";
  host.answer("checkErrorInInstallLoc", reply);
  EXPECT_TRUE(layer.checkErrorInInstallLoc("/P", text));
  EXPECT_EQ(text, reply);

  const test::LogCapture log;
  host.answer("checkErrorInInstallLoc", "");
  EXPECT_FALSE(layer.checkErrorInInstallLoc("/P", text));
  EXPECT_EQ(text, reply);
  EXPECT_TRUE(log.has(50, "browseForPreferenceInstallLocation returned error"));
}

TEST_F(ProductsAppILQueriesTest, NamesTheMediaSignature) {
  const test::LogCapture log;
  const struct {
    const char* reply;
    const char* signature;
    bool isLogged;
  } cases[] = {
      {"<output><mediaSignature>{S}</mediaSignature></output>", "{S}", false},
      {"<output/>", "", false},
      {"", "", false},
      {"<output><result>failed</result><mediaSignature>{S}</mediaSignature></output>", "", true},
  };
  for (const auto& [reply, signature, isLogged] : cases) {
    host.answer("getMediaSignatureOfInstalledPayload", reply);
    EXPECT_EQ(layer.getMediaSignatureOfInstalledProduct("{A}"), signature) << reply;
    EXPECT_EQ(log.has(40, std::string("GetMediaSignatureOfInstalledProduct returned ") + reply),
              isLogged)
        << reply;
  }
}

}  // namespace
}  // namespace velto::ProductsPanel
