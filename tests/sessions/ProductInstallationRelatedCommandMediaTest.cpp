#include <filesystem>
#include <functional>
#include <set>
#include <string>
#include <vector>

#include "clients/JobDocument.h"
#include "tests/sessions/InstallFixture.h"
#include "tests/stores/Medium.h"
#include "tests/support/Participants.h"

namespace velto::ProductsPanel {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

constexpr char kParsed[] = "MEDIA_INFORMATION_PARSED_NOTIFICATION";
constexpr char kError[] = "HANDLE_ERROR_NOTIFICATION";

// The medium of "{App}", which doesn't go together with "{Beta}".
class InstallMediaTest : public test::InstallFixture {
 protected:
  InstallMediaTest() {
    medium.writeManifest(test::Medium::kEnglish);
    medium.add("App", "normal",
               std::string(test::Medium::kEnglish) + "<AppLaunch path='[INSTALLDIR]/App'/>");
    medium.relateToCode("App", "conflict", "{Beta}");
    row->localizedProduct->productCode = "{App}";
    FacadeWrapper::getInstance()->registerCommand(kParsed, &receiver);
    FacadeWrapper::getInstance()->registerCommand(kError, &receiver);
    FacadeWrapper::getInstance()->registerCommand("RELEASE_DEPLOYEMENT_LOCK", &receiver);
    panel.host.answer("PerformSessionJob", [this](const auto&) {
      return "<output><result>success</result><mediaPayloadPath>" + medium.path +
             "</mediaPayloadPath></output>";
    });
    panel.host.answer("getInstalledPayloads", [this](const auto&) {
      std::string codes;
      for (const std::string& code : installed) {
        codes += "<installedVeltoCode>" + code + "</installedVeltoCode>";
      }
      return "<result>" + codes + "</result>";
    });
    panel.host.answer("getMediaSignatureOfInstalledPayload", [this](const auto&) {
      return "<output><mediaSignature>" + signature + "</mediaSignature></output>";
    });
  }

  // What the session goes on with: a notification, or the type of the error after the lock is free.
  std::vector<std::string> prepare() {
    received.clear();
    notify(notifications::ProductInstallationRelatedCommand::FETCH_MEDIA_INFORMATION_COMMAND,
           session);
    return received;
  }

  test::Medium medium;
  std::set<std::string> installed;
  std::string signature;
  std::vector<std::string> received;
  test::Command receiver{[this](const auto& notification) {
    received.push_back(notification.getName());
    if (received.back() != kError) return;
    const auto* error = test::bodyAs<const char>(notification);
    EXPECT_EQ(findSessionOfResult(error), session);
    received.back() = JobReply(error).value("//errorType");
  }};
};

TEST_F(InstallMediaTest, ReadsWhatToInstall) {
  row->sessionPreferences->installLocation.set("/Elsewhere");
  EXPECT_THAT(prepare(), ElementsAre(kParsed));
  EXPECT_EQ(test::markup(asset().deploymentXml),
            "<Deployment><Properties><Property name=\"INSTALLDIR\">/Elsewhere</Property>"
            "<Property name=\"installLanguage\">en_US</Property>"
            "<Property name=\"installSourcePath\">" +
                medium.path +
                "</Property></Properties><Payloads><Payload veltoCode=\"{App}\"><Action>install"
                "</Action></Payload></Payloads></Deployment>");
  EXPECT_EQ(test::markup(asset().deployArgsXml), "<deployArgs/>");
  EXPECT_EQ(session->launchPath, "[INSTALLDIR]/App");
  EXPECT_EQ(row->launchPath, "[INSTALLDIR]/App");
}

TEST_F(InstallMediaTest, MakesWayOrRefuses) {
  const std::vector<std::string> refused = {"RELEASE_DEPLOYEMENT_LOCK", "betaVersionInstalled"};
  const std::vector<std::string> parsed = {kParsed};
  const struct {
    const char* description;
    std::set<std::string> installed;
    bool removeConflicts;
    bool upgradesOlderVersion;
    const char* signature;
    std::vector<std::string> result;
    // By document: the medium's code, then the others.
    std::vector<std::vector<std::string>> removed;
  } cases[] = {
      {"nothing in the way", {"{Other}", "{Old}", "{APP}"}, false, false, "", parsed, {}},
      {"a beta version", {"{Beta}", "{Old}"}, false, true, "", refused, {}},
      {"one that may go", {"{Beta}", "{Old}"}, true, false, "{M}", parsed, {{"{M}", "{Beta}"}}},
      {"older versions",
       {"{app}", "{Old}", "{Older}"},
       false,
       true,
       "{M}",
       parsed,
       {{"{M}", "{Old}", "{Older}"}}},
      {"of unknown media", {"{Beta}", "{Old}"}, true, true, "", parsed, {{"{Beta}"}, {"{Old}"}}},
  };
  medium.relateToCode("App", "conflict", "{APP}");
  row->localizedProduct->upgradeProductCodes = {"{Old}", "{app}", "{Older}"};
  for (const auto& [description, codes, removeConflicts, upgradesOlderVersion, media, result,
                    removed] : cases) {
    SCOPED_TRACE(description);
    installed = codes;
    signature = media;
    row->baseProduct->removeConflicts = removeConflicts;
    row->baseProduct->upgradesOlderVersion = upgradesOlderVersion;
    EXPECT_EQ(prepare(), result);
    std::vector<std::vector<std::string>> found;
    for (const std::string& document : session->uninstallData.uninstallXmls) {
      JobReply removal(document);
      found.push_back(removal.values("//Payload/@veltoCode"));
      EXPECT_EQ(removal.value("//Property[@name='removeUserPrefs']"), "0")
          << "the new version may take them over";
    }
    EXPECT_EQ(found, removed);
  }
}

TEST_F(InstallMediaTest, ARetryRepeatsNoRemoval) {
  installed = {"{Beta}"};
  row->baseProduct->removeConflicts = true;
  prepare();
  EXPECT_NE(session->uninstallData.getUninstallXML(true), "");
  installed = {"{Other}"};
  EXPECT_THAT(prepare(), ElementsAre(kParsed));
  EXPECT_EQ(session->uninstallData.getUninstallXML(false), "");
}

// Another install can begin while the error is shown.
TEST_F(InstallMediaTest, WithoutAMediumTheLockIsFree) {
  const std::function<void()> faults[] = {
      [this] { row->sessionPreferences->installLanguage.set(""); },
      [this] { std::filesystem::remove(medium / "payloads/Media_db.db"); },
      [this] {
        panel.host.answer("PerformSessionJob",
                          "<output><result>failed</result><errorType>mediaCorrupt</errorType>"
                          "</output>");
      },
  };
  for (const auto& breakIt : faults) {
    breakIt();
    EXPECT_THAT(prepare(), ElementsAre("RELEASE_DEPLOYEMENT_LOCK", "mediaCorrupt"));
  }
}

TEST_F(InstallMediaTest, AProductForManyLanguagesTakesTheBestOfTheMedium) {
  medium.writeManifest(
      "<Languages><Language>de_DE</Language><Language>en_GB</Language>"
      "</Languages>");
  medium.run(
      "UPDATE PayloadData SET value = "
      "'<PayloadInfo><Languages languageIndependent=\"1\"/></PayloadInfo>'");
  row->baseProduct->languageSetsByLocale = {{"mul", row->localizedProduct}};
  const struct {
    const char* preferred;
    const char* installed;
  } cases[] = {{"de_DE", "de_DE"}, {"de_AT", "de_DE"}, {"en_US", "en_GB"}, {"ja_JP", "ja_JP"}};
  for (const auto& [preferred, language] : cases) {
    row->sessionPreferences->installLanguage.set(preferred);
    EXPECT_THAT(prepare(), ElementsAre(kParsed));
    EXPECT_EQ(row->installLanguage(), language);
    EXPECT_THAT(asset().deploymentXml,
                HasSubstr("installLanguage\">" + std::string(language) + "<"));
  }
}

}  // namespace
}  // namespace velto::ProductsPanel
