#include "stores/XJInstallerMedia.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <filesystem>
#include <functional>
#include <optional>

#include "tests/stores/Medium.h"
#include "tests/support/LogCapture.h"

namespace velto::ProductsPanel {
namespace {

using test::Medium;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;
using testing::SizeIs;

class XJInstallerMediaTest : public testing::Test {
 protected:
  XJInstallerMediaTest() { systemInfo.is64Bit = true; }

  XJInstallerMedia::MediaErrorCode read() {
    media.emplace(medium.path, &preferences, &systemInfo);
    return media->fetchMediaInfo();
  }
  // The medium's deployment document.
  std::string deployment(const std::string& language, const std::string& folder = {}) {
    EXPECT_EQ(read(), XJInstallerMedia::SUCCESS);
    std::string document;
    EXPECT_TRUE(media->generateDeploymentFileForLang(language, folder, document));
    return document;
  }

  Medium medium;
  XJInstallerMediaPreferences preferences{false, true, true};
  SystemInformation systemInfo;
  std::optional<XJInstallerMedia> media;
};

// A product with all that may hang from one, and two products beside it.
class SuiteMediumTest : public XJInstallerMediaTest {
 protected:
  SuiteMediumTest() {
    medium.writeManifest(
        "<PayloadsOverrideInfo><DefaultSelectionInfo>"
        "<Payload name='Extras' family='Suite' selectionState='deselected'/>"
        "</DefaultSelectionInfo></PayloadsOverrideInfo>");
    medium.add("Viewer", "normal", std::string(Medium::kAnyLanguage) + Medium::k64Bit);
    medium.add("App", "normal", Medium::kEnglish);
    medium.add("Core", "normal", Medium::kAnyLanguage);
    medium.add("Extras", "normal", Medium::kAnyLanguage);
    medium.add("Fonts", "normal", Medium::kAnyLanguage);
    medium.add("German", "langPack", Medium::kGerman);
    medium.add("Fix", "patch", Medium::kAnyLanguage);
    medium.add("Samples", "normal", Medium::kEnglish);
    medium.add("Codec", "normal", Medium::kAnyLanguage);
    medium.relate("App", "required", "Core");
    medium.relate("App", "recommended", "Extras");
    medium.relate("App", "recommended", "Fonts");
    medium.relate("German", "langPack", "App");
    medium.relateToCode("Fix", "patch", "{App}");
    medium.relate("Viewer", "required", "Codec");
  }
};

TEST_F(SuiteMediumTest, WritesTheDeploymentDocument) {
  using Actions = std::vector<std::pair<const char*, const char*>>;
  const struct {
    const char* what;
    const char* language;
    bool is64Bit;
    Actions actions;
  } cases[] = {
      {"what comes with the product isn't mentioned, unless it is left out", "en_US", true,
       Actions{{"App", "install"},
               {"Extras", "donotinstall"},
               {"Fix", "install"},
               {"Samples", "install"},
               {"Viewer", "install"}}},
      {"the language pack makes the product German, the samples have none", "de_DE", true,
       Actions{{"App", "install"},
               {"Extras", "donotinstall"},
               {"Fix", "install"},
               {"Viewer", "install"}}},
      {"the viewer can't run, and nobody else needs its codec", "en_US", false,
       Actions{{"App", "install"},
               {"Extras", "donotinstall"},
               {"Fix", "install"},
               {"Samples", "install"}}},
  };
  for (const auto& [what, language, is64Bit, actions] : cases) {
    std::string payloads;
    for (const auto& [name, action] : actions) {
      payloads += std::string("    <Payload veltoCode=\"{") + name + "}\">\n      <Action>" +
                  action + "</Action>\n    </Payload>\n";
    }
    systemInfo.is64Bit = is64Bit;
    EXPECT_EQ(deployment(language, "/Applications/R&D"),
              std::string("<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n"
                          "<Deployment>\n"
                          "  <Properties>\n"
                          "    <Property name=\"INSTALLDIR\">/Applications/R&amp;D</Property>\n"
                          "    <Property name=\"installLanguage\">") +
                  language +
                  "</Property>\n"
                  "    <Property name=\"installSourcePath\">" +
                  medium.path +
                  "</Property>\n"
                  "  </Properties>\n"
                  "  <Payloads>\n" +
                  payloads +
                  "  </Payloads>\n"
                  "</Deployment>\n")
        << what;
  }
}

// One reader may write for several languages.
TEST_F(SuiteMediumTest, AnotherLanguageStartsAfresh) {
  const std::string english = deployment("en_US");
  std::string document;
  EXPECT_TRUE(media->generateDeploymentFileForLang("de_DE", "", document));
  EXPECT_THAT(document, Not(HasSubstr("Samples")));
  EXPECT_TRUE(media->generateDeploymentFileForLang("en_US", "", document));
  EXPECT_EQ(document, english);
  EXPECT_THAT(document, Not(HasSubstr("INSTALLDIR")));
}

// Each fault is met before those that were there already.
TEST_F(SuiteMediumTest, EveryFaultHasItsCode) {
  using Media = XJInstallerMedia;
  const std::string database = medium / "payloads/Media_db.db";
  const struct {
    Media::MediaErrorCode error;
    std::function<void()> damage;
  } cases[] = {
      {Media::DEPENDENCY_NOT_MAPPED, [&] { medium.relate("App", "recommended", "Nothing"); }},
      {Media::NO_DRIVER_PAYLOAD,
       [&] { medium.run("DELETE FROM SuitePayloads WHERE PayloadID = '{App}'"); }},
      {Media::NO_PAYLOAD_INFO, [&] { medium.run("UPDATE PayloadData SET value = '<open>'"); }},
      {Media::NO_PAYLOAD_INFO, [&] { medium.run("DELETE FROM PayloadData"); }},
      {Media::DEPENDENCIES_NOT_READ, [&] { medium.run("DROP TABLE DependencyData"); }},
      {Media::PAYLOAD_LIST_NOT_READ, [&] { medium.run("DROP TABLE Payloads"); }},
      {Media::NO_MEDIA_SIGNATURE, [&] { medium.run("INSERT INTO Suites (ProductID) VALUES (1)"); }},
      {Media::NO_MEDIA_SIGNATURE, [&] { std::filesystem::remove(database); }},
      {Media::DATABASE_NOT_OPENED,
       [&] {
         media.reset();
         std::filesystem::remove(database);
         std::filesystem::create_directory(database);
       }},
      {Media::SETUP_MANIFEST_NOT_READ,
       [&] { std::filesystem::remove(medium / "payloads/Setup.xml"); }},
      {Media::UNINSTALL_MODE, [&] { preferences.uninstallMode = true; }},
  };
  EXPECT_EQ(read(), Media::SUCCESS);
  for (const auto& [error, damage] : cases) {
    damage();
    EXPECT_EQ(read(), error);
  }
}

TEST_F(XJInstallerMediaTest, ANeedForAHeldBackPayload) {
  const struct {
    const char* type;
    XJInstallerMedia::MediaErrorCode result;
    int level;
  } cases[] = {
      {"critical", XJInstallerMedia::DEPENDENCY_NOT_MAPPED, 60},
      {"required", XJInstallerMedia::SUCCESS, 50},
      {"recommended", XJInstallerMedia::SUCCESS, 50},
  };
  systemInfo.is64Bit = false;
  medium.add("App", "normal", Medium::kEnglish);
  medium.add("Core", "normal", std::string(Medium::kEnglish) + Medium::k64Bit);
  medium.relate("App", "", "Core");
  for (const auto& [type, result, level] : cases) {
    medium.run(std::string("UPDATE DependencyData SET type = '") + type + "'");
    test::LogCapture log;
    EXPECT_EQ(read(), result) << type;
    EXPECT_TRUE(log.has(level, "Payload found in x64Exceptions list for payload Core")) << type;
  }
  EXPECT_THAT(deployment("en_US"), HasSubstr("{App}"));
}

// A companion that can't run here needs the product.
TEST_F(XJInstallerMediaTest, TheProductIsNeverHeldBack) {
  systemInfo.is64Bit = false;
  medium.add("App", "normal", Medium::kEnglish);
  medium.add("Samples", "normal", Medium::kEnglish);
  medium.add("Viewer", "normal", std::string(Medium::kEnglish) + Medium::k64Bit);
  medium.relate("Viewer", "required", "App");
  medium.relate("Viewer", "required", "Samples");
  const std::string document = deployment("en_US");
  EXPECT_THAT(document, HasSubstr("<Payload veltoCode=\"{App}\">"));
  EXPECT_THAT(document, Not(HasSubstr("{Samples}")));
}

TEST_F(XJInstallerMediaTest, PayloadsMayNeedEachOtherInCircles) {
  medium.add("App", "normal", Medium::kEnglish);
  medium.add("Core", "normal", Medium::kEnglish);
  medium.add("Codec", "normal",
             std::string(Medium::kEnglish) +
                 "<UIParent><UIParentProductInfo><ProductName>Core"
                 "</ProductName><Family>Suite</Family></UIParentProductInfo></UIParent>");
  medium.add("English", "langPack", Medium::kEnglish);
  medium.relate("App", "required", "Core");
  medium.relate("Core", "required", "Codec");
  medium.relate("Codec", "critical", "Core");
  medium.relate("English", "langPack", "English");
  const std::string document = deployment("en_US");
  EXPECT_THAT(document, HasSubstr("<Payload veltoCode=\"{App}\">"));
  EXPECT_THAT(document, Not(HasSubstr("{Co")));
}

// Two components in each layer need both of the next, which makes 2^40 paths. On each of them a
// German one that isn't installed undoes the selection of the patch that it shares.
TEST_F(XJInstallerMediaTest, ComponentsMayBeNeededOnCountlessPaths) {
  medium.add("App", "normal", Medium::kEnglish);
  medium.add("Fix", "patch", Medium::kAnyLanguage);
  std::vector<std::string> layer{"App"};
  for (int i = 0; i < 40; ++i) {
    const std::string number = std::to_string(i), german = "German" + number;
    const std::vector<std::string> next{"A" + number, "B" + number};
    medium.add(german, "normal", Medium::kGerman);
    medium.relateToCode("Fix", "patch", "{" + german + "}");
    medium.relateToCode("Fix", "patch", "{" + next.front() + "}");
    for (const std::string& name : next) medium.add(name, "normal", Medium::kEnglish);
    for (const std::string& dependent : layer) {
      for (const std::string& name : next) medium.relate(dependent, "required", name);
      medium.relate(dependent, "recommended", german);
    }
    layer = next;
  }
  EXPECT_THAT(deployment("en_US"), HasSubstr("{App}"));
}

TEST_F(XJInstallerMediaTest, LanguagesComeFromTheManifestElseFromTheProducts) {
  medium.add("App", "normal", Medium::kEnglish);
  medium.add("German", "langPack", Medium::kGerman);
  // Without a family it is the language pack's own.
  medium.run("INSERT INTO DependencyData VALUES ('{German}', '', 'langPack', '', 'App', '')");
  medium.writeManifest("<Languages><Language>fr_FR</Language></Languages>");
  ASSERT_EQ(read(), XJInstallerMedia::SUCCESS);
  EXPECT_THAT(media->languageList, ElementsAre("fr_FR"));

  medium.writeManifest("");
  ASSERT_EQ(read(), XJInstallerMedia::SUCCESS);
  EXPECT_THAT(media->languageList, ElementsAre("de_DE", "en_US"));

  medium.run("UPDATE PayloadData SET value = '<PayloadInfo/>'");
  ASSERT_EQ(read(), XJInstallerMedia::SUCCESS);
  EXPECT_THAT(media->languageList, SizeIs(38));
}

TEST_F(XJInstallerMediaTest, OnlyProductsHaveConflicts) {
  medium.add("App", "normal", Medium::kEnglish);
  medium.add("Core", "normal", Medium::kEnglish);
  medium.relate("App", "required", "Core");
  medium.relateToCode("App", "conflict", "{Beta}");
  medium.relateToCode("App", "upgrade", "{Old}");
  medium.relateToCode("Core", "conflict", "{OldCore}");
  ASSERT_EQ(read(), XJInstallerMedia::SUCCESS);
  EXPECT_THAT(media->conflictingIds, ElementsAre("{Beta}"));
  preferences.includeConflicts = false;
  ASSERT_EQ(read(), XJInstallerMedia::SUCCESS);
  EXPECT_THAT(media->conflictingIds, IsEmpty());
}

TEST_F(XJInstallerMediaTest, LaunchesTheProductItselfElseTheFirstThatCanBe) {
  medium.add("App", "normal", Medium::kEnglish);
  medium.add("Core", "normal", "<AppLaunch path='core'/>");
  medium.relate("App", "required", "Core");
  LaunchablePayloadInfo info{"unchanged", 7, "unchanged"};
  ASSERT_EQ(read(), XJInstallerMedia::SUCCESS);
  EXPECT_FALSE(media->getLaunchablePayload(info));
  EXPECT_EQ(info.launchPath, "unchanged");

  medium.add("Bridge", "normal", "<ThirdPartyComponent/><AppLaunch path='bridge'/>");
  medium.add("Viewer", "normal", "<AppLaunch path='viewer'/>");
  ASSERT_EQ(read(), XJInstallerMedia::SUCCESS);
  EXPECT_TRUE(media->getLaunchablePayload(info));
  EXPECT_EQ(info.payloadId, "{Bridge}");

  medium.run(std::string("UPDATE PayloadData SET value = '<PayloadInfo>") +
             "<AppLaunch path=\"app\"/><BuildInfo><Property name=\"ProcessorFamily\">x64</Property>"
             "</BuildInfo></PayloadInfo>' WHERE PayloadID = '{App}'");
  ASSERT_EQ(read(), XJInstallerMedia::SUCCESS);
  EXPECT_TRUE(media->getLaunchablePayload(info));
  EXPECT_EQ(info.launchPath, "app");
  EXPECT_EQ(info.is64Bit, 1);
  EXPECT_EQ(info.payloadId, "{App}");
}

TEST_F(XJInstallerMediaTest, CollectsTheArgumentsOfSelectedComponentsOfOtherMakers) {
  const auto component = [](const std::string& language, const std::string& arguments) {
    return language +
           "<ThirdPartyComponent/><UICustomization><Property name='ZORBEngineInstallArgs'>" +
           arguments + "</Property></UICustomization>";
  };
  medium.add("App", "normal", Medium::kEnglish);
  medium.add("Bridge", "normal",
             component(Medium::kEnglish,
                       "<arg key='mode' value='1'/><arg key='mode' value='2'/>"
                       "<arg key='empty'/><arg value='nameless'/>"));
  medium.add("Steg", "normal", component(Medium::kGerman, "<arg key='mode' value='3'/>"));
  deployment("en_US");
  media->createDEArgsXML();
  EXPECT_THAT(media->deploymentArguments.getArgumentsXML(false),
              HasSubstr("<deployArgs>\n  <arg>mode=2</arg>\n</deployArgs>"));
}

}  // namespace
}  // namespace velto::ProductsPanel
