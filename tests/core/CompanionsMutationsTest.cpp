#include "tests/core/ServedPanel.h"
#include "tests/support/Mutations.h"

namespace velto::ProductsPanel {
namespace {

class CompanionsMutations : public test::ServedPanel {
 protected:
  // Whatever the panel asks the interface layer for. Answers what it sent meanwhile.
  std::vector<std::string> useEverything() {
    takeSent();
    restart();
    tell("UserAction", clickIn("DRAW_1.0", "download"));
    tell("UserAction", clickIn("DRAW_1.0", "Uninstall"));
    confirmDialog();
    tell("UserAction", clickIn("FILM_1.0", "update"));
    return takeSent();
  }

  const std::string configuration = machine.write(
      "config.xml",
      "<K7Config><config><namespace name=\"vorq.panel.apps\"><property name=\"useValidator\">"
      "true</property></namespace></config><redirections><hostRedirections><link>"
      "<from>https://a.test</from><to>https://b.test</to></link></hostRedirections></redirections>"
      "</K7Config>");
};

// Damaged copies come before two of the results: the work is done, or fails, and the next succeeds.
TEST_F(CompanionsMutations, ReportStrangeResults) {
  useEverything();
  int count = 0;
  beforeResult = [&](const Result&) { ++count; };
  const std::vector<std::string> sent = useEverything();
  const int half = (count + 1) / 2;
  for (int chosen = 0; chosen < half; ++chosen) {
    int number = 0;
    beforeResult = [&](const Result& result) {
      if (number++ % half != chosen) return;
      SCOPED_TRACE(result.messageName);
      test::forEachMutation(result.messageData, 12, [&](const std::string& damaged) {
        handle(result.messageName, damaged);
      });
    };
    useEverything();
    for (const char* row : {"DRAW_1.0", "FILM_1.0"}) tell("UserAction", clickIn(row, "cancel"));
    EXPECT_EQ(ask("canQuit", ""), "<response><canQuit>1</canQuit></response>") << chosen;
  }
  beforeResult = {};
  EXPECT_EQ(useEverything(), sent);
}

TEST_F(CompanionsMutations, GiveStrangeReplies) {
  const std::pair<const char*, std::string> replies[] = {
      {"getSystemStatistics",
       "<result><os_version><os_name>macOS</os_name><os_major_version>10</os_major_version>"
       "<os_minor_version>11</os_minor_version><os_is64>1</os_is64></os_version>"
       "<os_versionstring>10.11.6</os_versionstring><system_ram>8192</system_ram></result>"},
      {"sortLanguageListAccordingToOs",
       "<output><result>success</result><languages><language>de_DE</language>"
       "<language>en_US</language></languages></output>"},
      {"GetLocalConfigXmlPath", "<output>" + configuration + "</output>"},
      {"GetUserProfileXml", test::profile("1@user", "token")},
      {"readGlobalQZMPref",
       "<output><proxyUserName>u</proxyUserName><proxyPassword>p</proxyPassword></output>"},
      {"GetValue",
       "<qzmPreferences><globalPref><lastVisitedCreativeField>Web</lastVisitedCreativeField>"
       "</globalPref><prodPref><installLanguage>de_DE</installLanguage><installLocation>/Apps"
       "</installLocation><removeOldVersions>true</removeOldVersions></prodPref>"
       "</qzmPreferences>"},
      {"getIfNonZorbProdInstalled",
       "<result><installed>true</installed><installDir>/Apps</installDir><installLocation>"
       "/Apps/Draw.app</installLocation></result>"},
      {"getApplicableVeltoCodes", test::channelReply("{FILM}")},
  };
  const auto begin = [this] {
    notify("POPULATE_SYSTEM_INFO");
    restart();
    return takeSent();
  };
  for (const auto& [name, reply] : replies) host.answer(name, reply);
  begin();
  const std::vector<std::string> sent = begin();
  for (const auto& [name, reply] : replies) {
    SCOPED_TRACE(name);
    test::forEachMutation(reply, 5, [&](const std::string& damaged) {
      host.answer(name, damaged);
      begin();
    });
    host.answer(name, reply);
  }
  EXPECT_EQ(begin(), sent);
}

}  // namespace
}  // namespace velto::ProductsPanel
