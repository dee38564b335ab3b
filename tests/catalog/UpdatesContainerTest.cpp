#include "catalog/UpdatesContainer.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cstring>

#include "catalog/RecommendingProductsInfo.h"
#include "catalog/UpdateInfo.h"
#include "catalog/UpdatesPreference.h"
#include "tests/support/InterfaceLayer.h"
#include "tests/support/Markup.h"
#include "tests/support/Mutations.h"
#include "tests/support/Panel.h"
#include "tests/support/Updates.h"

namespace velto::ProductsPanel {
namespace {

using test::channelReply;
using test::update;
using testing::ElementsAre;
using testing::IsEmpty;

// An update with everything that the panel reads.
constexpr char kUpdate[] = R"(
<UpdateRef RefID="DRAW/15.0.1" Hide="0" WaitingForNewChannel="0" WaitingForProductEvent="0">
  <DisplayName default="en_US"><en_US>Draw 15.0.1</en_US><de_DE>Zeichnen</de_DE></DisplayName>
  <Description default="en_US"><en_US>Fixes &amp; more</en_US><de_DE/></Description>
  <InstallFiles>
    <File><Size>100</Size></File><File><Size>0xFA</Size></File><File><Size/></File><File/>
  </InstallFiles>
  <Restart><NeedsReboot>1</NeedsReboot></Restart>
  <RecommendationList>
    <Recommendation><ChannelID>DRAW</ChannelID></Recommendation>
    <Recommendation><ChannelID/></Recommendation>
    <Recommendation/>
    <Recommendation><ChannelID>ALL</ChannelID></Recommendation>
    <Recommendation><ChannelID>DRAW</ChannelID></Recommendation>
  </RecommendationList>
</UpdateRef>)";

class UpdatesContainerTest : public testing::Test {
 protected:
  void read(const std::string& markup) { test::replaceUpdates(panel, markup); }
  const RecommendingProductsInfo& channel(const std::string& id) const {
    return *updates.getRecommendingProductsMap().at(id);
  }
  std::vector<std::string> channelIDs() const {
    std::vector<std::string> ids;
    for (const auto& [id, channel] : updates.getRecommendingProductsMap()) ids.push_back(id);
    return ids;
  }

  const test::LogCapture log;
  test::Panel panel;
  UpdatesContainer& updates = *panel.session.updatesContainer;
};

TEST_F(UpdatesContainerTest, ReadsAllOfAnUpdate) {
  read(kUpdate + update("FILM/3.1", {}));
  const UpdateInfo* draw = updates.getUpdateforRefID("DRAW/15.0.1");
  ASSERT_NE(draw, nullptr);
  EXPECT_EQ(draw->refID, "DRAW/15.0.1");
  EXPECT_EQ(draw->displayName, "Draw 15.0.1");
  EXPECT_EQ(draw->description, "Fixes & more");
  EXPECT_EQ(draw->totalInstallSize, 350);
  EXPECT_TRUE(draw->needsReboot);
  EXPECT_THAT(draw->recommendingChannelIDs, ElementsAre("ALL", "DRAW"));

  const UpdateInfo* film = updates.getUpdateforRefID("FILM/3.1");
  ASSERT_NE(film, nullptr);
  EXPECT_EQ(film->totalInstallSize, 0);
  EXPECT_FALSE(film->needsReboot);
  EXPECT_EQ(updates.getUpdateforRefID(""), nullptr);
}

TEST_F(UpdatesContainerTest, TakesTheTextsOfTheSystemsLanguage) {
  const struct {
    const char* locale;
    const char* name;
    const char* description;
  } cases[] = {{"de_DE", "Zeichnen", "Fixes & more"},
               {"fr_FR", "Draw 15.0.1", "Fixes & more"},
               {"", "Draw 15.0.1", "Fixes & more"}};
  for (const auto& [locale, name, description] : cases) {
    panel.session.setCurrentOSLocale(locale);
    read(kUpdate);
    const UpdateInfo* update = updates.getUpdateforRefID("DRAW/15.0.1");
    ASSERT_NE(update, nullptr) << locale;
    EXPECT_EQ(update->displayName, name);
    EXPECT_EQ(update->description, description);
  }
}

TEST_F(UpdatesContainerTest, LeavesOutWhatIsNotToBeOffered) {
  const std::string name = "<DisplayName default='en_US'><en_US>N</en_US></DisplayName>";
  const std::string description = "<Description default='en_US'><en_US>D</en_US></Description>";
  const struct {
    const char* attributes;
    std::string texts;
    const char* reason;
  } cases[] = {
      {"", name + description, "No RefId specified in XJUTracker for the update"},
      {"RefID=''", name + description, "No RefId specified in XJUTracker for the update"},
      {"RefID='A' Hide='1'", name + description, "RefID : A is set to hide in XJUTracker"},
      {"RefID='A' WaitingForNewChannel='1'", name + description,
       "A has WaitingForNewChannel attribute set in tracker xml. Quitting processing of this "
       "update."},
      {"RefID='A' WaitingForProductEvent='1'", name + description,
       "A  has WaitingForProductEvent attribute set in tracker xml. Quitting processing of this "
       "update."},
      {"RefID='A'", name, "Could not fetch name and description for update A"},
      {"RefID='A'", description, "Could not fetch name and description for update A"},
      {"RefID='A'", "<DisplayName><de_DE>N</de_DE></DisplayName>" + description,
       "Could not fetch name and description for update A"},
  };
  for (const auto& [attributes, texts, reason] : cases) {
    const test::LogCapture log;
    read("<UpdateRef " + std::string(attributes) + ">" + texts + "</UpdateRef>" + update("B", {}));
    EXPECT_EQ(updates.getUpdateforRefID("A"), nullptr) << attributes;
    EXPECT_NE(updates.getUpdateforRefID("B"), nullptr) << "the next one is still read";
    EXPECT_TRUE(log.has(40, reason)) << reason;
  }
}

TEST_F(UpdatesContainerTest, AsksOnceWhatAChannelIsFor) {
  panel.session.globalSessionData.getSessionInfoForIcon().tempPath = "/icons";
  panel.host.answer("getApplicableVeltoCodes",
                    "<output><result>success</result><hasLEIDorIcon>true</hasLEIDorIcon>"
                    "<topLevelVeltoCodes><veltoCode>{B}</veltoCode><veltoCode>{A}</veltoCode>"
                    "</topLevelVeltoCodes><payloadDisplayName>Draw</payloadDisplayName></output>");
  read(update("2", {"DRAW"}) + update("1", {"DRAW"}));
  const std::vector<MessageObject> requests = panel.host.messages();
  ASSERT_EQ(requests.size(), 1u);
  EXPECT_EQ(requests[0].message, "getApplicableVeltoCodes");
  EXPECT_EQ(test::markup(requests[0].xmlData),
            "<dlmargs><recommendingChannel>DRAW</recommendingChannel><tempPath>/icons</tempPath>"
            "<hiDPI>true</hiDPI></dlmargs>");

  ASSERT_THAT(channelIDs(), ElementsAre("DRAW"));
  EXPECT_EQ(channel("DRAW").channelID, "DRAW");
  EXPECT_EQ(channel("DRAW").channelDisplayName, "Draw");
  EXPECT_THAT(channel("DRAW").parentProductCodes, ElementsAre("{A}", "{B}"));
  EXPECT_THAT(channel("DRAW").updateRefIDs, ElementsAre("1", "2"));
  EXPECT_FALSE(channel("DRAW").isStandAloneRecommendingProduct());
}

TEST_F(UpdatesContainerTest, LeavesOutChannelsThatAreOfNoUse) {
  panel.host.answer("getApplicableVeltoCodes", [](const MessageObject& request) -> std::string {
    const auto isFor = [&](const char* id) { return test::asksAbout(request, id); };
    if (isFor("FAILED")) {
      return "<output><result>failed</result><hasLEIDorIcon>true</hasLEIDorIcon></output>";
    }
    if (isFor("BARE")) return "<output><hasLEIDorIcon>True</hasLEIDorIcon></output>";
    if (isFor("GARBLED")) return "<output><hasLEIDorIcon>true</hasLEIDorIcon>";
    if (isFor("SILENT")) return "";
    return channelReply("{A}", isFor("OWN") ? "STI" : "sti");
  });
  panel.session.updatesPreference->channelEnabled = {{"OFF", false}, {"ON", true}};
  for (const char* id : {"ALL", "BARE", "FAILED", "GARBLED", "OFF", "SILENT"}) {
    read(update("1", {id}) + update("2", {id, "OWN", "ON"}));
    EXPECT_THAT(channelIDs(), ElementsAre("ON", "OWN")) << id;
    EXPECT_NE(updates.getUpdateforRefID("1"), nullptr) << "though it reaches no product";
  }
  EXPECT_TRUE(channel("OWN").isStandAloneRecommendingProduct());
  EXPECT_FALSE(channel("ON").isStandAloneRecommendingProduct());
  EXPECT_TRUE(log.has(40, "recommending channel with type ALL is found"));
  EXPECT_TRUE(log.has(40, "updates preference says that channellID = OFF is spressed"));
  EXPECT_TRUE(log.has(50,
                      "Failed to get the applicable parent velto codes for the recommending "
                      "channel - FAILED"));
  EXPECT_TRUE(log.has(20, "The native xml  for channel [ SILENT ] is "));
}

TEST(RecommendingProductsInfo, MayBeForAllProducts) {
  RecommendingProductsInfo channel;
  EXPECT_FALSE(channel.isChannelIncludedInInputProduct({"{A}"}));
  channel.channelID = "ALL";
  EXPECT_TRUE(channel.isChannelIncludedInInputProduct({}));
}

TEST_F(UpdatesContainerTest, ALaterUpdateReplacesOneOfTheSameId) {
  panel.host.answer("getApplicableVeltoCodes", channelReply("{A}"));
  read(update("1", {"OLD"}) + update("1", {"NEW"}, "<NeedsReboot>1</NeedsReboot>"));
  EXPECT_TRUE(updates.getUpdateforRefID("1")->needsReboot);
  EXPECT_THAT(channel("OLD").updateRefIDs, ElementsAre("1"));
  EXPECT_THAT(channel("NEW").updateRefIDs, ElementsAre("1"));

  updates.getXJUTracker() = "<Updates/>";
  updates.resetUpdatesData();
  EXPECT_EQ(updates.getUpdateforRefID("1"), nullptr);
  EXPECT_THAT(channelIDs(), IsEmpty());
  EXPECT_EQ(updates.getXJUTracker(), "<Updates/>");
}

// The updater's document comes from outside.
TEST_F(UpdatesContainerTest, WhatIsNoEntryIsLeftOut) {
  std::vector<std::string> texts{"", "no markup", "<Updates/>", "<UpdateRef/>"};
  for (std::size_t size = 1; size < std::strlen(kUpdate); size += 10) {
    texts.emplace_back(kUpdate, size);
  }
  for (const std::string& text : texts) {
    YELMUtils::XMLParser document;
    document.initWithXMLString(text);
    updates.addUpdateInfo(YELMUtils::XmlNode(document), &panel.session);
    EXPECT_EQ(updates.getUpdateforRefID("DRAW/15.0.1"), nullptr) << text;
    EXPECT_EQ(updates.getUpdateforRefID(""), nullptr) << text;
  }
}

TEST_F(UpdatesContainerTest, ADamagedEntryCostsAnUpdateAtMost) {
  panel.host.answer("getApplicableVeltoCodes", channelReply("{A}"));
  const std::string next = update("FILM/3.1", {"FILM"});
  for (const char* text : {"", "%s%n<&{0}", "99999999999999999999", "9223372036854775807", "//*"}) {
    test::damageEachNode(kUpdate, text, [&](YELMUtils::XMLParser& entry) {
      void* root = nullptr;
      std::string markup;
      ASSERT_TRUE(entry.getRootNode(root) && entry.getXMLStringOfNode(root, markup));
      read(markup + next);
      EXPECT_NE(updates.getUpdateforRefID("FILM/3.1"), nullptr);
      EXPECT_EQ(updates.getUpdateforRefID(""), nullptr);
      EXPECT_EQ(updates.getRecommendingProductsMap().count(""), 0u);
    });
  }
}

}  // namespace
}  // namespace velto::ProductsPanel
