/*
 * Runs a served panel through one fixed round of work while the documents it is fed are damaged
 * one at a time, and checks that the damage leaves no trace. Two tables hold valid documents by
 * message name, and the fixture puts each where the panel gets it from: a file, a kept text or the
 * scripted host. A round with valid documents sets the standard, then come the rounds with
 * mutations, with the valid text put back after each document's turn. What the panel says in
 * damaged rounds is not looked at; the final valid round must say the same as the standard.
 */
#include <map>

#include "tests/core/ServedPanel.h"
#include "tests/support/Mutations.h"
#include "yelmutils/StringUtils.h"

namespace velto::ProductsPanel {
namespace {

// By the name of the message that asks for it, or that brings it. FOLDER stands for the machine's.
using Documents = std::map<std::string, std::string>;

// What the panel is told about the machine and its user.
const Documents kSettings = {
    {"config.xml",
     R"(<K7Config><config><namespace name="vorq.panel.apps">
     <property name="ffcXmlUrl">https://shop.test/products/all?channel=qzm&amp;a=b</property>
     <property name="simulateDECode">-1</property><property name="useValidator">true</property>
     </namespace></config><redirections><hostRedirections>
     <link><from>https://shop.test</from><to>https://mirror.test</to></link>
     <link><from>services.invalid</from><to>mirror.test:8080</to></link>
     </hostRedirections></redirections></K7Config>)"},
    {"GetValue",
     "<qzmPreferences><globalPref><wasUpdateAllHidden>0</wasUpdateAllHidden>"
     "<lastVisitedCreativeField>Web</lastVisitedCreativeField></globalPref><prodPref>"
     "<installLanguage>en_US</installLanguage><installLocation>FOLDER/Apps</installLocation>"
     "<removeOldVersions>true</removeOldVersions></prodPref></qzmPreferences>"},
    {"UserContextData",
     R"(<feature-response><feature-entry id="com.velto.yelm.dxv.v1.uninstall" state="ON"/>
     <feature-entry id="com.velto.yelm.dxv.v1.apps.showNewAppsUnapplicableBanner" state="ON">
     <data>&lt;versions&gt;&lt;mac&gt;10.12&lt;/mac&gt;&lt;/versions&gt;</data></feature-entry>
     <feature-entry id="com.velto.yelm.dxv.v1.conflictingProcess.quitTimeOutSec" state="ON">
     <data>3</data></feature-entry>
     <feature-entry id="com.velto.yelm.dxv.v1.conflictingProcess.killTimeOutSec" state="ON">
     <data>2</data></feature-entry></feature-response>)"},
    {"GetUserProfileXml", test::profile("1@user", "token")},
    {"getSystemStatistics",
     "<result><os_version><os_is64>1</os_is64></os_version>"
     "<os_versionstring>10.11.6</os_versionstring><sys_drive>/</sys_drive>"
     "<system_ram>8192</system_ram></result>"},
};

// What it learns about products and processes, and how its requests end.
const Documents kAnswers = {
    {"sortLanguageListAccordingToOs",
     "<output><result>success</result><languages><language>en_US</language>"
     "<language>de_DE</language></languages></output>"},
    {"readGlobalQZMPref",
     "<output><proxyUserName>user</proxyUserName><proxyPassword>secret</proxyPassword></output>"},
    {"getIfNonZorbProdInstalled",
     "<result><installed>false</installed><installDir>FOLDER/Apps</installDir>"
     "<installLocation>FOLDER/Apps/Draw.app</installLocation></result>"},
    {"getLaunchPathForZORBProductCodes",
     "<output><launchPath>FOLDER/Apps/Film.app/Contents/MacOS/Film</launchPath></output>"},
    {"getMediaSignatureOfInstalledPayload",
     "<output><mediaSignature>{FILM}</mediaSignature></output>"},
    {"isPatchApplied", "<result><patchApplied>false</patchApplied></result>"},
    {"getChannelIDFromVeltoCode", "<output><ChannelID>F</ChannelID></output>"},
    {"getApplicableVeltoCodes", test::channelReply("{FILM}")},
    {"checkErrorInInstallLoc", "<result><browseErrorCode>0</browseErrorCode></result>"},
    {"getQWSClientID", "client"},
    {"isKPSServiceEnabled", "true"},
    {"SetValue", "Success"},
    {"GetLocalConfigXmlPath", "<output>FOLDER/config.xml</output>"},
    {"LaunchLumoraHelper", "<output><result>success</result></output>"},
    {"GetRunningProcessesRequest",
     "<output><result>success</result><runningProcesses><runningProcess>"
     "<executableName>helper</executableName><friendlyName>Helper</friendlyName>"
     "<processID>100</processID><processPath>/Helper.app/helper</processPath></runningProcess>"
     "</runningProcesses></output>"},
};

class RepliesMutations : public test::ServedPanel {
 protected:
  // Both tables are put in place before any test, so a test that damages one of them still runs
  // against valid documents from the other.
  RepliesMutations() {
    for (const Documents* documents : {&kSettings, &kAnswers}) {
      for (const auto& [name, document] : *documents) reply(name, document);
    }
  }

  // Damages each of the documents. With the valid ones the panel then says the same as before.
  void damageEach(const Documents& documents, int count) {
    // The result of this first round is dropped. The final round runs on a panel that has already
    // been used, so the standard it is compared with has to come from a used panel too.
    use();
    const std::vector<std::string> said = use();
    EXPECT_THAT(said, testing::Contains(testing::HasSubstr("<updatesInfoText>FILM/1.1: Fixes<")));
    EXPECT_THAT(said, testing::Contains(testing::StartsWith("https://mirror.test/products/all?")));
    for (const auto& [name, document] : documents) {
      SCOPED_TRACE(name);
      // A damaged document may rightly change what the panel says, so the result of use() is
      // ignored here and the round only has to come to its end.
      test::forEachMutation(document, count, [&](const std::string& damaged) {
        reply(name, damaged);
        use();
      });
      // Each document is damaged alone. If it were not put back, the next ones would be tried
      // beside a broken neighbour and the final comparison would fail.
      reply(name, document);
    }
    EXPECT_EQ(use(), said);
  }

 private:
  // Takes the document by value because the replacement works in place and the tables are shared
  // constants. Damaged texts pass through here as well: one that still contains FOLDER/Apps gets
  // the path of this machine, one whose FOLDER was hit keeps the broken word.
  void reply(const std::string& name, std::string document) {
    StringUtils::Replace(document, "FOLDER", machine.path);
    if (name == "config.xml") {
      machine.write(name, document);
    } else if (name == "UserContextData") {
      // The host is not asked for this one. It is kept until use() tells it to the panel.
      features = document;
    } else {
      host.answer(name, document);
    }
  }

  // The names of the messages, the documents for the view, and the addresses of downloads.
  std::vector<std::string> use() {
    takeSent();
    notify(notifications::PopulateSystemInfoCommand::POPULATE_SYSTEM_INFO);
    // Told anew in each round, which is also how a damaged version reaches the panel.
    tell("UserContextData", features);
    restart();
    tell("UserAction",
         userAction("userActionUpdatePref", "<currentInstallPath>/Apps</currentInstallPath>"));
    tell("UserAction", clickIn("DRAW_1.0", "download"));
    tell("UserAction", clickIn("DRAW_1.0", "cancel"));
    std::vector<std::string> said;
    for (const Message& message : takeMessages()) {
      said.push_back(message.message);
      // Of the other messages only the name and a download address are compared, so a difference
      // elsewhere in their documents goes unnoticed. The order counts, as the lists are compared
      // element by element.
      if (message.message == "UpdateUI") said.push_back(message.xmlData);
      const std::string address = JobReply(message.xmlData).value("//serverFilePath");
      if (!address.empty()) said.push_back(address);
    }
    return said;
  }

  // The latest user context, valid or damaged, for the next use().
  std::string features;
};

TEST_F(RepliesMutations, DamagedSettingsLeaveNothingBehind) {
  // The number applies to each document, not to the table, so every new entry in the table adds
  // its own set of full rounds.
  damageEach(kSettings, 6);
}

TEST_F(RepliesMutations, DamagedAnswersLeaveNothingBehind) {
  // With 15 documents here and 5 among the settings, both tests ask for the same total: 15 times 2
  // and 5 times 6.
  damageEach(kAnswers, 2);
}

}  // namespace
}  // namespace velto::ProductsPanel
