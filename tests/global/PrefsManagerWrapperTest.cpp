#include "global/PrefsManagerWrapper.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <functional>

#include "core/host/ProcessMessageManager.h"
#include "tests/support/LocalConfiguration.h"
#include "tests/support/Markup.h"

namespace velto::ProductsPanel {
namespace {

using test::markup;
using testing::ElementsAre;

class PrefsManagerWrapperTest : public testing::Test {
 protected:
  test::ScriptedHost host;
  PrefsManagerWrapper client{
      GetMessageManager()->getExternalGateway(),
      {"AppdAvuve_DE", "1.0", "7", "K7Prefs_CoreExt", "2.0", "com.velto.vorq.apps", false}};
};

TEST_F(PrefsManagerWrapperTest, SendsEachRequest) {
  std::string value;
  const struct {
    std::function<void()> request;
    const char* message;
    const char* document;
  } cases[] = {
      {[&] { client.getValue("K", "<a b=\"1\"/>", value); }, "GetValue",
       "<k7prefs><appID>com.velto.vorq.apps</appID><key>K</key>"
       "<default>&lt;a b=\"1\"/&gt;</default><encrypted>false</encrypted></k7prefs>"},
      {[&] { client.getValue("K", "", value, true); }, "GetValue",
       "<k7prefs><appID>com.velto.vorq.apps</appID><key>K</key><default/>"
       "<encrypted>false</encrypted><global>true</global></k7prefs>"},
      {[&] { return client.setValue("K", "V", true); }, "SetValue",
       "<k7prefs><appID>com.velto.vorq.apps</appID><key>K</key><value>V</value>"
       "<encrypted>false</encrypted><persist>true</persist></k7prefs>"},
      {[&] { return client.setValue("K", "V", false, true); }, "SetValue",
       "<k7prefs><appID>com.velto.vorq.apps</appID><key>K</key><value>V</value>"
       "<encrypted>false</encrypted><persist>false</persist><global>true</global></k7prefs>"},
      {[&] { return client.save(); }, "Save",
       "<k7prefs><appID>com.velto.vorq.apps</appID></k7prefs>"},
      {[&] { client.clearPrefCache(); }, "ClearPrefCache",
       "<k7prefs><appID>com.velto.vorq.apps</appID><encrypted>false</encrypted></k7prefs>"},
      {[&] { client.getVORQConfigXmlPath(value); }, "GetLocalConfigXmlPath",
       "<k7prefs><appID>com.velto.vorq.apps</appID></k7prefs>"},
  };
  for (const auto& [request, name, document] : cases) {
    request();
    const MessageObject message = host.messages().back();
    EXPECT_THAT((std::vector{message.targetType, message.targetID, message.targetVersion,
                             message.targetInstanceID, message.sourceID, message.sourceVersion,
                             message.sourceInstanceID, message.message, markup(message.xmlData)}),
                ElementsAre("Applet", "K7Prefs_CoreExt", "2.0", "", "AppdAvuve_DE", "1.0", "7",
                            name, document));
    EXPECT_FALSE(message.isAsync) << name;
  }
}

TEST_F(PrefsManagerWrapperTest, HandsOnTheValueAsItIs) {
  std::string value = "old";
  EXPECT_TRUE(client.getValue("K", "default", value));
  EXPECT_EQ(value, "") << "without a reply";
  host.answer("GetValue", " <qzmPreferences/>\n");
  EXPECT_TRUE(client.getValue("K", "default", value));
  EXPECT_EQ(value, " <qzmPreferences/>\n");
}

TEST_F(PrefsManagerWrapperTest, OnlyTheExactWordMeansThatItWasStored) {
  const std::pair<const char*, bool> cases[] = {
      {"Success", true}, {"success", false}, {"Success ", false}, {"", false}};
  for (const auto& [reply, isStored] : cases) {
    host.answer("SetValue", reply);
    host.answer("Save", reply);
    EXPECT_EQ(client.setValue("K", "V", true), isStored) << reply;
    EXPECT_EQ(client.save(), isStored) << reply;
  }
}

TEST_F(PrefsManagerWrapperTest, WithoutAReadableConfigurationNothingIsLoaded) {
  const test::TemporaryFolder folder;
  const std::string replies[] = {
      "",
      "no markup",
      "<output/>",
      "<output>" + folder / "missing.xml" + "</output>",
      "<output>" + folder.write("broken.xml", "<K7Config>") + "</output>",
  };
  for (const std::string& reply : replies) {
    host.answer("GetLocalConfigXmlPath", reply);
    EXPECT_FALSE(client.initLocalConfig()) << reply;
    EXPECT_EQ(client.getNamespaceProperty("a", "b", "default"), "default");
    EXPECT_EQ(client.getRedirectionUrl("https://a.test/b"), "https://a.test/b");
  }
}

TEST(LocalConfiguration, HoldsThePropertiesOfEachNamespace) {
  const PrefsManagerWrapper configuration = test::localConfiguration(
      "<config>"
      "<namespace><property name=\"p\">of no namespace</property></namespace>"
      "<namespace name=\"a\">"
      "  <!-- a comment -->"
      "  <property name=\"empty\"/>"
      "  <property name=\"p\"><!-- a comment -->one</property>"
      "  <property name=\"p\">two</property>"
      "  <property name=\"url\">x?a=1&amp;b=2</property>"
      "  <property name=\"xml\"><b c=\"d\">e</b></property>"
      "</namespace>"
      "<namespace name=\"b\"><property name=\"p\">of b</property></namespace>"
      "<namespace name=\"a\"><property name=\"p\">three</property>"
      "<property name=\"q\">four</property></namespace>"
      "</config>");
  const struct {
    const char* namespaceName;
    const char* property;
    const char* value;
  } cases[] = {
      {"a", "p", "one"},
      {"a", "q", "four"},
      {"a", "empty", "default"},
      {"a", "url", "x?a=1&amp;b=2"},
      {"a", "xml", "<b c=\"d\">e</b>"},
      {"b", "p", "of b"},
      {"b", "q", "default"},
      {"c", "p", "default"},
      {"", "p", "default"},
  };
  for (const auto& [namespaceName, property, value] : cases) {
    EXPECT_EQ(configuration.getNamespaceProperty(namespaceName, property, "default"), value)
        << namespaceName << " " << property;
  }
}

TEST(LocalConfiguration, SendsAddressesToOtherServers) {
  const PrefsManagerWrapper configuration = test::localConfiguration(
      "<redirections><hostRedirections>"
      "<link><from>https://a.test/whole</from><to>https://b.test/other</to></link>"
      "<link><from>https://a.test:81</from><to/></link>"
      "<link><from>https://a.test:81</from><to>http://b.test</to></link>"
      "<link><from>https://a.test:81</from><to>http://c.test</to></link>"
      "<link><to>http://c.test</to></link>"
      "<link><from>host.test</from><to>host.test.mirror</to></link>"
      "<link><from>http://bare.test</from><to>http://c.test</to></link>"
      "<link><from>bare.test</from><to>c.test</to></link>"
      "</hostRedirections></redirections>");
  const std::pair<const char*, const char*> cases[] = {
      {"", ""},
      {"https://a.test/whole", "https://b.test/other"},
      {"https://a.test/whole?q=1?r", "https://b.test/other?q=1?r"},
      {"https://a.test/whole/more", "https://a.test/whole/more"},
      {"https://a.test:81/x?from=https://a.test:81/y", "http://b.test/x?from=http://b.test/y"},
      {"http://a.test:81/x", "http://a.test:81/x"},
      {"ftp://host.test/x", "ftp://host.test.mirror/x"},
      {"host.test", "host.test.mirror"},
      {"host.test:80/x", "host.test:80/x"},
      // It counts as "http://bare.test", which doesn't occur in it.
      {"bare.test/x", "bare.test/x"},
  };
  for (const auto& [url, redirected] : cases) {
    EXPECT_EQ(configuration.getRedirectionUrl(url), redirected) << url;
  }
}

}  // namespace
}  // namespace velto::ProductsPanel
