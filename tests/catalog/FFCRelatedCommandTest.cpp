/*
 * Drives the command that gets the catalogue, from the request to the rows, by sending its two
 * notifications to a test panel. A fetch works out the address, may take the catalogue that the
 * host has, and otherwise asks for a download. Then receive writes the file that the download
 * would bring and sends the second notification. Success ends in PRODUCTS_INFO_PARSED, failure in
 * GLOBAL_ERROR_HANDLER with the old rows kept. A fetch must come before receive, which uses the
 * name of the file that the fetch has set up.
 */
#include "catalog/FFCRelatedCommand.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <filesystem>

#include "global/PrefsManagerWrapper.h"
#include "global/ProductsAppConfiguration.h"
#include "sessions/DownloadableFile.h"
#include "tests/catalog/Catalogue.h"
#include "tests/catalog/Rows.h"
#include "tests/support/LocalConfiguration.h"
#include "tests/support/Markup.h"
#include "tests/support/Panel.h"
#include "tests/support/Participants.h"
#include "tests/support/Profile.h"

namespace velto::ProductsPanel {
namespace {

using testing::AllOf;
using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Not;
using testing::SizeIs;
using Configuration = ProductsAppConfiguration;

// The id comes back as personGuid in the address, and the second argument as the bearer token in
// the headers of the job.
const std::string kProfile = test::profile("0001@user", "token");

std::string catalogue(const std::string& channels) {
  return "<channels>" + channels + "</channels>";
}

class FFCRelatedCommandTest : public testing::Test {
 protected:
  FFCRelatedCommandTest() {
    // Runs before each test, because the tests overwrite these static settings, which outlast a
    // single test.
    Configuration::initGlobalConfigurations();
    panel.data.systemInfo.is64Bit = true;
    panel.data.systemInfo.osVersionString = "10.11.6";
    panel.data.currentUser.setProfileData(kProfile);
    // Both values come back in the job, as SessionKey and localFilePath.
    sessions.ffcSessionInfo = {"K", panel.machine.path};
    // One command answers to both names: the first starts a fetch, the second reads what has come.
    for (const char* name : {"FETCH_AVAILABLE_PRODUCTS", "PARSE_AVAILABLE_PRODUCTS"}) {
      FacadeWrapper::getInstance()->registerCommand(name, &command);
    }
  }

  // The jobs that the interface layer got since the last time.
  std::vector<std::string> newJobs() {
    std::vector<std::string> jobs;
    const auto messages = panel.host.messages();
    // The position is kept between calls, so a message is looked at once, whatever its name. A
    // call whose result is ignored therefore drops the jobs sent so far.
    for (; seenMessages < messages.size(); ++seenMessages) {
      const MessageObject& message = messages[seenMessages];
      if (message.message == "PerformSessionJob") jobs.push_back(test::markup(message.xmlData));
    }
    return jobs;
  }
  // Lets the download end with that file.
  void receive(const std::string& content) {
    panel.machine.write(sessions.getFFCDownloadableFile()->getLocalFileName(), content);
    notify(notifications::FFCRelatedCommand::PARSE_AVAILABLE_PRODUCTS_COMMAND);
  }
  std::vector<std::string> rows() const {
    return test::names(panel.session.productsContainer->getAllRows());
  }

  // Has no effect until a test moves it into panel.data.localConfig; in the other tests requests
  // still go to catalogue.test.
  PrefsManagerWrapper redirection =
      test::redirection("https://catalogue.test", "https://mirror.test");
  // Must stay before sessions and cache, which are made from it: members are initialised in the
  // order of their declaration.
  test::Panel panel;
  GlobalSessionData& sessions = panel.session.globalSessionData;
  const std::string cache = panel.machine / "Users/Shared/Velto/YELM/ffc";
  FFCRelatedCommand command;
  std::size_t seenMessages = 0;
};

TEST_F(FFCRelatedCommandTest, AsksForWhatMachineScreenAndUserNeed) {
  const std::string standard =
      "https://services.invalid/velto-ffc-external/core/v4/products/all?channel=qzm&channel=sti";
  // The primary channel is the first one named: qzm from two channel parameters, sti from the list
  // "sti,qzm", and none if the base has no channel. A 64-bit machine also asks for the 32-bit
  // platform, after its own. Without the extra parameters only payload and, for high DPI, hidpi
  // are added; a base without a query gets a question mark first, hence the "?&" in the fifth
  // case.
  const struct {
    std::string base;
    bool hasParameters;
    bool isWindows;
    bool is64Bit;
    bool isHighDPI;
    bool isSignedIn;
    std::string address;
    std::string primaryChannel;
  } cases[] = {
      {standard, true, false, true, true, true,
       standard + "&platform=osx10-64,osx10&_type=xml&productType=Desktop&personGuid=0001@user"
                  "&payload=true&hidpi=true",
       "qzm"},
      {standard, true, false, false, false, false,
       standard + "&platform=osx10&_type=xml&productType=Desktop&personGuid=&payload=true", "qzm"},
      {standard, true, true, true, false, false,
       standard + "&platform=win64,win32&_type=xml&productType=Desktop&personGuid=&payload=true",
       "qzm"},
      {standard, true, true, false, false, false,
       standard + "&platform=win32&_type=xml&productType=Desktop&personGuid=&payload=true", "qzm"},
      {"https://catalogue.test/all", false, false, true, false, true,
       "https://mirror.test/all?&payload=true", ""},
      {"https://catalogue.test/all?a=b&channel=sti,qzm", false, false, true, true, true,
       "https://mirror.test/all?a=b&channel=sti,qzm&payload=true&hidpi=true", "sti"},
  };
  panel.data.localConfig = std::make_unique<PrefsManagerWrapper>(std::move(redirection));
  // Three cases have nobody signed in and still expect an address, with an empty personGuid.
  // Without this mode such a fetch ends in an error, as in NothingIsAskedInTheNameOfNobody.
  panel.manager.commandLine["anonymousMode"] = "true";
  for (const auto& [base, hasParameters, isWindows, is64Bit, isHighDPI, isSignedIn, address,
                    primaryChannel] : cases) {
    Configuration::FFC_MASTER_XML_URL = base;
    Configuration::sendExtraParamToFFC = hasParameters;
    panel.data.systemInfo.isWindowsOS = isWindows;
    panel.data.systemInfo.is64Bit = is64Bit;
    panel.screen.setDPIType(isHighDPI);
    panel.data.currentUser.resetProfileData();
    if (isSignedIn) panel.data.currentUser.setProfileData(kProfile);
    // Otherwise the fifth case, whose base has no channel, could still show the qzm of the fourth.
    panel.session.primaryFFCChannel.clear();
    notify(notifications::FFCRelatedCommand::FETCH_AVAILABLE_PRODUCTS_COMMAND);
    EXPECT_EQ(sessions.getFFCDownloadableFile()->getServerFilePath(), address);
    EXPECT_EQ(panel.session.catalogueRequestUrl, address);
    EXPECT_EQ(panel.session.primaryFFCChannel, primaryChannel) << base;
  }
}

TEST_F(FFCRelatedCommandTest, HasTheCatalogueDownloaded) {
  Configuration::FFC_MASTER_XML_URL = "https://catalogue.test/all?channel=qzm";
  Configuration::sendExtraParamToFFC = false;
  panel.screen.setDPIType(false);
  panel.host.answer("getQWSClientID", "client");
  for (const RefreshSource source : {RefreshSource::PERIODIC, RefreshSource::MANUAL}) {
    // The refresh must be running before the fetch, as its source decides about another try: a
    // periodic one gives noRetryRequired true, a manual one false.
    panel.data.refreshes.add({RefreshScope::ALL, source});
    panel.data.refreshes.beginFullRun();
    notify(notifications::FFCRelatedCommand::FETCH_AVAILABLE_PRODUCTS_COMMAND);
    const std::string isLastTry = source == RefreshSource::PERIODIC ? "true" : "false";
    // Also checks that each fetch sends just one job. The ampersand of the address is escaped
    // because it is inside markup.
    EXPECT_THAT(
        newJobs(),
        ElementsAre(
            "<dlmargs><SessionKey>K</SessionKey><proxyUserName/><proxyPassword/>"
            "<operation>downloadCompleteFile</operation><noRetryRequired>" +
            isLastTry +
            "</noRetryRequired>"
            "<serverFilePath>https://catalogue.test/all?channel=qzm&amp;payload=true"
            "</serverFilePath><localFilePath>" +
            panel.machine.path + "</localFilePath><localFileName>" +
            sessions.getFFCDownloadableFile()->getLocalFileName() +
            "</localFileName><skipHeadCall>true</skipHeadCall><validationFilePath/><headerData>"
            "<Authorization>Bearer token</Authorization><x-api-key>client</x-api-key>"
            "<x-velto-app-id>vorq-apps-panel-desktop</x-velto-app-id>"
            "<x-velto-app-version>3.7.0.270</x-velto-app-version></headerData></dlmargs>"));
  }
}

TEST_F(FFCRelatedCommandTest, TakesTheCatalogueThatTheHostHas) {
  Configuration::FFC_MASTER_XML_URL = "https://catalogue.test/all?channel=qzm";
  const std::string whole = catalogue(test::channel("qzm", test::product("DRAW", "15.0")));
  // A reply that isn't XML or has another root leads to a download. An empty channels element
  // counts as an answer and gives no rows, while the same text as a download is an error. With
  // needsNewCatalogue the host isn't asked, even though it has a whole catalogue.
  const struct {
    std::string reply;
    bool isTriggered;
    bool isTaken;
    std::size_t rowCount;
  } cases[] = {
      {"", false, false, 0},
      {"MethodNotFoundError", false, false, 0},
      {whole.substr(0, whole.size() / 2), false, false, 0},
      {"<output><result>failed</result></output>", false, false, 0},
      {"<channels/>", false, true, 0},
      {whole, true, false, 0},
      {whole, false, true, 1},
  };
  for (const auto& [reply, isTriggered, isTaken, rowCount] : cases) {
    panel.host.answer("getDataforService", reply);
    // The qzm is expected in each case, also when the host's catalogue is taken, so the channel
    // has to be set without a download.
    panel.session.primaryFFCChannel.clear();
    // Ends the run of the case before, so that the wish for a new catalogue in the sixth case
    // doesn't count in the seventh, which must ask the host again.
    panel.data.refreshes.completeFullRun();
    panel.data.refreshes.add({.needsNewCatalogue = isTriggered});
    panel.data.refreshes.beginFullRun();
    // The index of the first message that the fetch will send; in the triggered case this is
    // something other than the question to the host.
    const std::size_t asked = panel.host.messages().size();
    const test::SentNotifications sent;
    notify(notifications::FFCRelatedCommand::FETCH_AVAILABLE_PRODUCTS_COMMAND);

    const auto question = panel.host.messages().at(asked);
    EXPECT_EQ(question.message == "getDataforService", !isTriggered);
    if (!isTriggered) {
      EXPECT_EQ(question.xmlData, "<Service><name>product</name></Service>");
    }
    EXPECT_EQ(panel.session.primaryFFCChannel, "qzm") << reply;
    EXPECT_THAT(newJobs(), SizeIs(isTaken ? 0 : 1)) << reply;
    EXPECT_EQ(sent.names().back(), isTaken ? "PRODUCTS_INFO_PARSED" : "FETCH_ACCESS_TOKEN")
        << reply;
    EXPECT_THAT(rows(), SizeIs(rowCount)) << reply;
  }
  // What the host gave isn't cached; only a download is.
  EXPECT_FALSE(std::filesystem::exists(cache));
}

// The rest of the run happens inside the notification, and the file may be another one by then.
TEST_F(FFCRelatedCommandTest, ReadsTheDownloadAndKeepsACopy) {
  test::Command nextStates([&](const auto&) {
    // All rows are there before the notification goes out. Overwriting and dropping the file after
    // that must change neither them nor the cached copy.
    EXPECT_THAT(rows(), SizeIs(6));
    panel.machine.write(sessions.getFFCDownloadableFile()->getLocalFileName(), "private");
    sessions.setFFCDownloadableFile(nullptr);
  });
  FacadeWrapper::getInstance()->registerCommand("PRODUCTS_INFO_PARSED", &nextStates);
  notify(notifications::FFCRelatedCommand::FETCH_AVAILABLE_PRODUCTS_COMMAND);
  receive(test::kFullCatalogue);
  EXPECT_THAT(rows(), ElementsAre("Core", "Draw & paint", "Film", "Font", "Note", "Plan"));
  EXPECT_EQ(test::contentOf(cache), test::kFullCatalogue);

  // A cache that can't be written spoils nothing.
  std::filesystem::remove_all(panel.machine / "Users/Shared/Velto");
  // A plain file where a folder must be, so that the folder for the cache can't be made below it.
  panel.machine.write("Users/Shared/Velto", "no folder");
  panel.session.productsContainer->resetProductData();
  const test::SentNotifications sent;
  notify(notifications::FFCRelatedCommand::FETCH_AVAILABLE_PRODUCTS_COMMAND);
  receive(test::kFullCatalogue);
  EXPECT_THAT(sent.names(), Contains("PRODUCTS_INFO_PARSED"));
  EXPECT_THAT(sent.names(), Not(Contains("GLOBAL_ERROR_HANDLER")));
  EXPECT_TRUE(sent.log.has(30, "failed to cache ffc xml"));
}

TEST_F(FFCRelatedCommandTest, AChannelThatComesTwiceGivesItsProductsEachTime) {
  const auto part = [](const char* server, const char* sapCode) {
    return "<channel name=\"qzm\"><cdn><secure>" + std::string(server) +
           "</secure></cdn><products>" + test::product(sapCode, "1.0") + "</products></channel>";
  };
  notify(notifications::FFCRelatedCommand::FETCH_AVAILABLE_PRODUCTS_COMMAND);
  receive(catalogue(part("https://a.test", "DRAW") + part("https://b.test", "FILM")));
  std::vector<std::string> servers;
  for (const auto* row : panel.session.productsContainer->getAllRows()) {
    // Each language set points to the channel it was read with, so DRAW keeps the first server
    // although the session's map holds only the last channel of that name. Updating one shared
    // object would give both rows the second server.
    servers.push_back(row->baseProduct->languageSets[0]->channelInfo->secureCdn);
  }
  EXPECT_THAT(servers, ElementsAre("https://a.test", "https://b.test"));
  EXPECT_THAT(panel.session.catalogueChannels, SizeIs(1));
  EXPECT_EQ(panel.session.catalogueChannels.at("qzm").secureCdn, "https://b.test");
}

// The retry after an error fetches the catalogue anew.
TEST_F(FFCRelatedCommandTest, WhatCannotBeReadIsAnErrorAndIsFetchedAgain) {
  // Its last two closing tags take 10 and 11 characters, so the truncated case, which cuts 20,
  // leaves just an opening bracket of them.
  const std::string good = catalogue(test::channel("qzm", test::product("DRAW", "15.0")));
  // Where isXml is false the parser refuses the text, including the two that declare entities. The
  // others are well-formed but give no product, and only they log the empty list.
  const struct {
    const char* what;
    std::string content;
    bool isXml;
  } cases[] = {
      {"empty", "", false},
      {"not XML", "<html><p>Service unavailable</html>", false},
      {"truncated", good.substr(0, good.size() - 20), false},
      {"without channels", "<channels/>", true},
      {"without products", catalogue("<channel name=\"qzm\"><products/></channel>"), true},
      {"another document", "<feed>" + good + "</feed>", true},
      {"entities that grow",
       "<!DOCTYPE channels [<!ENTITY a 'aaaaaaaa'><!ENTITY b '&a;&a;&a;'>]>" + good, false},
      {"an entity that reads a file",
       "<!DOCTYPE channels [<!ENTITY a SYSTEM 'file:///etc/passwd'>]>" + good, false},
  };
  test::readCatalogue(panel, test::channel("old", test::product("OLD", "1.0")));
  for (const auto& [what, content, isXml] : cases) {
    notify(notifications::FFCRelatedCommand::FETCH_AVAILABLE_PRODUCTS_COMMAND);
    const auto firstRequest = newJobs();
    const test::SentNotifications sent;
    receive(content);
    EXPECT_THAT(sent.names(), ElementsAre("PARSE_AVAILABLE_PRODUCTS", "GLOBAL_ERROR_HANDLER"))
        << what;
    EXPECT_EQ(sent.log.has(50, "Product List is empty"), isXml) << what;
    EXPECT_TRUE(sent.log.has(50, "The FFC xml is invalid, Call Global Error Handler")) << what;
    EXPECT_THAT(rows(), ElementsAre("OLD 1.0")) << what;
    EXPECT_TRUE(panel.session.catalogueChannels.contains("old")) << what;
    EXPECT_FALSE(std::filesystem::exists(cache)) << what;

    notify(notifications::FFCRelatedCommand::FETCH_AVAILABLE_PRODUCTS_COMMAND);
    // The retry sends one job, and its text differs from the first, so it isn't a mere repeat of
    // the failed request.
    EXPECT_THAT(newJobs(), AllOf(SizeIs(1), Not(firstRequest))) << what;
  }
  receive(good);
  // Reading adds to the rows that are there, so OLD remains beside DRAW.
  EXPECT_THAT(rows(), ElementsAre("DRAW 15.0", "OLD 1.0"));
}

TEST_F(FFCRelatedCommandTest, AMissingDownloadIsAnError) {
  notify(notifications::FFCRelatedCommand::FETCH_AVAILABLE_PRODUCTS_COMMAND);
  const std::string path = sessions.getFFCDownloadableFile()->localPath();
  // First the file object exists but nothing was written; then the object is gone too, so the
  // logged path is empty.
  for (const std::string& missing : {path, std::string()}) {
    const test::SentNotifications sent;
    notify(notifications::FFCRelatedCommand::PARSE_AVAILABLE_PRODUCTS_COMMAND);
    EXPECT_THAT(sent.names(), ElementsAre("PARSE_AVAILABLE_PRODUCTS", "GLOBAL_ERROR_HANDLER"));
    EXPECT_TRUE(sent.log.has(30, "FFC Path does not exist " + missing));
    // As after a reset.
    sessions.setFFCDownloadableFile(nullptr);
  }
}

TEST_F(FFCRelatedCommandTest, NothingIsAskedInTheNameOfNobody) {
  notify(notifications::FFCRelatedCommand::FETCH_AVAILABLE_PRODUCTS_COMMAND);
  const DownloadableFile* before = sessions.getFFCDownloadableFile();
  newJobs();
  panel.data.currentUser.resetProfileData();
  const test::SentNotifications sent;
  notify(notifications::FFCRelatedCommand::FETCH_AVAILABLE_PRODUCTS_COMMAND);
  EXPECT_EQ(sent.names().back(), "GLOBAL_ERROR_HANDLER");
  EXPECT_TRUE(sent.log.has(50, "Unable to add auth headers"));
  // Still the same object: a refused fetch must not replace the file of an earlier one.
  EXPECT_EQ(sessions.getFFCDownloadableFile(), before);
  EXPECT_THAT(newJobs(), IsEmpty());

  // The refusal leaves nothing behind that blocks the next fetch, once there is a user again.
  panel.data.currentUser.setProfileData(kProfile);
  notify(notifications::FFCRelatedCommand::FETCH_AVAILABLE_PRODUCTS_COMMAND);
  EXPECT_THAT(newJobs(), SizeIs(1));
}

}  // namespace
}  // namespace velto::ProductsPanel
