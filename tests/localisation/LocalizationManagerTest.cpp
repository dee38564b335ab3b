#include "localisation/LocalizationManager.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <atomic>
#include <barrier>
#include <string>
#include <thread>
#include <vector>

#include "core/host/ProcessMessageManager.h"
#include "tests/localisation/EnglishService.h"
#include "tests/support/ScriptedHost.h"

namespace velto::ProductsPanel {
namespace {

using testing::ElementsAre;

constexpr char kStartup[] =
    "<CommandLineArguments><appletID>Apps</appletID><appletVersion>2.0</appletVersion>"
    "<appletDIR>/applets/Apps</appletDIR></CommandLineArguments>";

class LocalizationManagerTest : public testing::Test {
 protected:
  LocalizationManagerTest() {
    messageManager.initialize(kStartup, &host.record);
    texts.SetKeyPrefix("$$$/VORQ/AppsPanel/");
  }

  // The key of each request so far.
  std::vector<std::string> requestedKeys() const {
    std::vector<std::string> keys;
    for (const MessageObject& message : host.messages()) {
      for (const std::string& key : test::textsToLocalize(message)) keys.push_back(key);
    }
    return keys;
  }

  test::ScriptedHost host;
  ProcessMessageManager messageManager;
  LocalizationManager texts{&messageManager};
};

TEST_F(LocalizationManagerTest, TellsTheKeyFromTheEnglishText) {
  const struct {
    const char* text;
    const char* requestedKey;  // null: nothing is asked
    const char* result;
  } cases[] = {
      {"", nullptr, ""},
      {"  ", nullptr, "  "},
      {"  =Text", nullptr, "  =Text"},
      {"PreferenceErrors/GenericErr", "$$$/VORQ/AppsPanel/PreferenceErrors/GenericErr",
       "Unable to install at this location."},
      {"$$$/VORQ/AppsPanel/ErrorMoreInfoLink", "$$$/VORQ/AppsPanel/ErrorMoreInfoLink", "Get help"},
      {"ConflictProc", "$$$/VORQ/AppsPanel/ConflictProc", "ConflictProc"},
      {"Done=Done now", "$$$/VORQ/AppsPanel/Done", "Done now"},
      {"Sum=1 + 1 = 2", "$$$/VORQ/AppsPanel/Sum", "1 + 1 = 2"},
      {"Nothing=", "$$$/VORQ/AppsPanel/Nothing", ""},
      {"=A b", "$$$/VORQ/AppsPanel/=Ab", "=A b"},
      {"$$$/VORQ/AppsPanel/AllApps/Text =Other apps", "$$$/VORQ/AppsPanel/AllApps/Text",
       "Other apps"},
      {"$$$/VORQ/Other/Key=Text", "$$$/VORQ/AppsPanel/$$$/VORQ/Other/Key", "Text"},
      {"See {|a=b}", nullptr, "See {|a=b}"},
      {"Marked={|a=b}", "$$$/VORQ/AppsPanel/Marked", "{|a=b}"},
      {"{|a}=b", "$$$/VORQ/AppsPanel/{|a}", "b"},
      {"{|c=d", "$$$/VORQ/AppsPanel/{|c", "d"},
  };
  std::vector<std::string> expectedKeys;
  for (const auto& [text, requestedKey, result] : cases) {
    const std::string argument = text;
    if (requestedKey != nullptr) expectedKeys.push_back(requestedKey);
    EXPECT_EQ(texts.LocalizeString(argument), result);
    EXPECT_EQ(texts.LocalizeString(argument), result) << "the second time";
    EXPECT_EQ(requestedKeys(), expectedKeys) << text;
  }
}

TEST_F(LocalizationManagerTest, AsksTheHostOnceForEachKey) {
  host.answer("LocalizeData", "<localizedData><data>Fertig</data></localizedData>");
  EXPECT_EQ(texts.LocalizeString("Done=Done"), "Fertig");
  EXPECT_EQ(texts.LocalizeString("Done=Another text"), "Fertig");
  ASSERT_EQ(host.messages().size(), 1u);
  const MessageObject request = host.messages().front();
  EXPECT_THAT((std::vector{request.targetType, request.targetID, request.targetVersion}),
              ElementsAre("Applet", "LocManager_CoreExt", "1.0"));
  EXPECT_FALSE(request.isAsync);
  EXPECT_EQ(request.xmlData,
            "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n"
            "<localize>\n"
            "  <appletID>Apps</appletID>\n"
            "  <appletVersion>2.0</appletVersion>\n"
            "  <path>/applets/Apps/resource/Dictionary</path>\n"
            "  <localizeData>\n"
            "    <data>$$$/VORQ/AppsPanel/Done</data>\n"
            "  </localizeData>\n"
            "</localize>\n");

  texts.Reset();
  texts.LocalizeString("Done=Done");
  EXPECT_EQ(host.messages().size(), 2u);
}

TEST_F(LocalizationManagerTest, FallsBackToTheEnglishText) {
  int number = 0;
  for (const char* reply : {"", "MethodNotFoundError", "<localizedData/>", "<data>Other</data>",
                            "<localizedData><data/></localizedData>"}) {
    host.answer("LocalizeData", reply);
    const std::string key = "Key" + std::to_string(number++);
    EXPECT_EQ(texts.LocalizeString(key + "=Text"), "Text") << reply;
  }
  LocalizationManager withoutHost(nullptr);
  const std::string text = "Done=Done";
  EXPECT_EQ(withoutHost.LocalizeString(text), "Done=Done");
  EXPECT_EQ(withoutHost.getLocalizedString("Done", "/Dictionary"), "");
}

TEST_F(LocalizationManagerTest, TakesPrefixAndFolderFromTheAppletUnlessSet) {
  LocalizationManager own(&messageManager);
  own.LocalizeString("Done=Done");
  own.SetDictionaryFolderPath("/Texts");
  own.LocalizeString("Close=Close");
  EXPECT_THAT(requestedKeys(), ElementsAre("$$$/VORQ/Apps/Done", "$$$/VORQ/Apps/Close"));
  EXPECT_THAT(host.messages().back().xmlData,
              testing::HasSubstr("<path>/applets/Apps/resource/Texts</path>"));
}

TEST_F(LocalizationManagerTest, FillsPlaceholders) {
  const char* const none = nullptr;
  EXPECT_EQ(texts.LocalizeString("A={0} and {1}, {0} and {2}", "x", "y", nullptr),
            "x and y, x and {2}");
  EXPECT_EQ(texts.LocalizeString("B=Updating {0}", none, nullptr), "Updating {0}");
  EXPECT_EQ(texts.LocalizeString("C={0}{1}", "{0}{1}", "y", nullptr), "{0}yy");
  EXPECT_EQ(LocalizationManager::replacePlaceholderInString("{0} {1} {10} {1}", "x", 1),
            "{0} x {10} x");
}

using LocalizationManagerThreads = LocalizationManagerTest;

// Both requests are on their way at once, so the cache can't be locked meanwhile. The first answer
// to be stored is the text from then on, for both.
TEST_F(LocalizationManagerThreads, LookUpTheSameNewKey) {
  std::barrier bothAsk(2);
  std::atomic<int> requests = 0;
  host.answer("LocalizeData", [&](const MessageObject&) {
    const std::string number = std::to_string(++requests);
    bothAsk.arrive_and_wait();
    return "<localizedData><data>Text " + number + "</data></localizedData>";
  });
  const std::string key = "Done";
  const std::string* other = nullptr;
  std::thread thread([&] { other = &texts.LocalizeString(key); });
  const std::string* const own = &texts.LocalizeString(key);
  const std::string text = *own;
  thread.join();
  EXPECT_EQ(own, other);
  EXPECT_EQ(*own, text);
  EXPECT_THAT(text, testing::StartsWith("Text "));
  EXPECT_EQ(requests, 2);
}

TEST_F(LocalizationManagerThreads, LookUpDifferentNewKeys) {
  constexpr int kKeys = 200;
  const auto lookUp = [&](const std::string& thread) {
    std::vector<const std::string*> found;
    for (int i = 0; i < kKeys; ++i) {
      found.push_back(&texts.LocalizeString(thread + std::to_string(i) + "=" + thread));
    }
    for (const std::string* text : found) EXPECT_EQ(*text, thread);
  };
  std::thread other(lookUp, "other");
  lookUp("own");
  other.join();
}

}  // namespace
}  // namespace velto::ProductsPanel
