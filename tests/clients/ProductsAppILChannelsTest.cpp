#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "clients/CommunicationManager.h"
#include "tests/support/FakeManager.h"
#include "tests/support/LogCapture.h"
#include "tests/support/Markup.h"
#include "tests/support/ScriptedHost.h"

namespace velto::ProductsPanel {
namespace {

using test::markup;
using testing::ElementsAre;
using testing::IsEmpty;

constexpr char kFailed[] = "<output><result>failed</result></output>";

class ProductsAppILChannelsTest : public testing::Test {
 protected:
  test::LogCapture log;
  test::ScriptedHost host;
  test::FakeManager manager;
  ProductsAppIL& layer = *CommunicationManager::getInstance()->getInterfaceLayer();
};

TEST_F(ProductsAppILChannelsTest, FindsTheChannelOfAProduct) {
  host.answer("getChannelIDFromVeltoCode", "<output><ChannelID>ALPHA</ChannelID></output>");
  EXPECT_EQ(layer.getRecommendingChannelForProduct("{A}"), "ALPHA");
  EXPECT_EQ(host.lastDocument(), "<dlmargs><veltoCode>{A}</veltoCode></dlmargs>");

  host.answer("getChannelIDFromVeltoCode", "<output><result>success</result></output>");
  EXPECT_EQ(layer.getRecommendingChannelForProduct("{A}"), "");
  EXPECT_TRUE(log.has(40, "Could not get channelID for veltoCode = {A}"));
  host.answer("getChannelIDFromVeltoCode", kFailed);
  EXPECT_EQ(layer.getRecommendingChannelForProduct("{A}"), "");
  EXPECT_TRUE(log.has(40, "Error in output xml of getChannelIDFromVeltoCode()"));
}

TEST_F(ProductsAppILChannelsTest, AddsChannelsToTheUpdaterPreferences) {
  manager.updatesSessionKey = "U";
  EXPECT_TRUE(layer.addQZMProductsInUpdaterPref({"ALPHA", "B&B"}));
  const MessageObject message = host.messages().back();
  EXPECT_EQ(message.message, "PerformSessionJob");
  EXPECT_EQ(markup(message.xmlData),
            "<dlmargs><SessionKey>U</SessionKey><operation>addQZMUpdatePreferences</operation>"
            "<preferenceXml><QZMChannels><ChannelID>ALPHA</ChannelID><ChannelID>B&amp;B</ChannelID>"
            "</QZMChannels></preferenceXml></dlmargs>");
  EXPECT_TRUE(log.has(10, "B&B"));

  host.answer("PerformSessionJob", kFailed);
  EXPECT_FALSE(layer.addQZMProductsInUpdaterPref({}));
  EXPECT_EQ(host.lastDocument(),
            "<dlmargs><SessionKey>U</SessionKey><operation>addQZMUpdatePreferences</operation>"
            "<preferenceXml><QZMChannels/></preferenceXml></dlmargs>");
}

TEST_F(ProductsAppILChannelsTest, AddsNoChannelsWithoutASession) {
  EXPECT_FALSE(layer.addQZMProductsInUpdaterPref({"ALPHA"}));
  EXPECT_THAT(host.messages(), IsEmpty());
}

TEST_F(ProductsAppILChannelsTest, ListsTheProductsOfAChannel) {
  host.answer("getVeltoCodesFromChannelID",
              "<output><veltoCodes><veltoCode>{B}</veltoCode><veltoCode>{A}</veltoCode>"
              "</veltoCodes></output>");
  EXPECT_THAT(layer.getVeltoCodesFromChannelId("ALPHA"), ElementsAre("{B}", "{A}"));
  EXPECT_EQ(host.lastDocument(), "<dlmargs><ChannelID>ALPHA</ChannelID></dlmargs>");

  for (const char* reply : {"<output><veltoCodes/></output>", "<output/>", ""}) {
    const test::LogCapture log;
    host.answer("getVeltoCodesFromChannelID", reply);
    EXPECT_THAT(layer.getVeltoCodesFromChannelId("ALPHA"), IsEmpty());
    EXPECT_TRUE(
        log.has(40, "No veltoCodes nodes in result of getVeltoCodeFromChannelID() message!"))
        << reply;
  }
  const test::LogCapture log;
  host.answer("getVeltoCodesFromChannelID", kFailed);
  EXPECT_THAT(layer.getVeltoCodesFromChannelId("ALPHA"), IsEmpty());
  EXPECT_TRUE(log.has(40, std::string("getVeltoCodeFromChannelID returned error - ") + kFailed));
}

TEST_F(ProductsAppILChannelsTest, HandsOverTheProxyCredentials) {
  EXPECT_TRUE(layer.setProxyCredentials("me", "<secret>"));
  EXPECT_EQ(host.messages().back().message, "setProxyCredentials");
  EXPECT_EQ(host.lastDocument(),
            "<dlmargs><proxyUserName>me</proxyUserName><password>&lt;secret&gt;</password>"
            "</dlmargs>");

  host.answer("setProxyCredentials", kFailed);
  EXPECT_FALSE(layer.setProxyCredentials("me", "secret"));
  EXPECT_TRUE(log.has(50, "Failed to set proxy username and password to IL"));
}

}  // namespace
}  // namespace velto::ProductsPanel
