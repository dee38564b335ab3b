/*
 * Sends XML requests straight to the desktop's components, addressed by receiver and message name,
 * and reads the replies by XPath. The components share desktop.state, so what one request stores,
 * such as a preference or a session, is seen by the next and can be checked there directly. Two
 * tests also open a second host::State on the same folder, to prove that the data was written to
 * disk. Only the test about the installer uses the plug-in's own driver, which reaches the
 * components through a scripted host.
 */
#include <libxml/xmlmemory.h>

#include <cstdlib>
#include <cstring>
#include <filesystem>

#include "clients/ZVSetupExecInterface.h"
#include "host/Documents.h"
#include "tests/catalog/Catalogue.h"
#include "tests/endtoend/LoadedPlugin.h"
#include "tests/support/ScriptedHost.h"

namespace {

// The client without the plug-in: how its components answer.
class Companions : public testing::Test {
 protected:
  // The reply is the return value, so these tests have nothing to wait for.
  std::string ask(const std::string& receiver, const std::string& name, const std::string& data) {
    return desktop.answer({.name = name, .data = data, .receiver = receiver});
  }

  // Declared before the desktop, so it is constructed first and destroyed last.
  const test::Machine machine;
  host::Desktop desktop;
};

TEST_F(Companions, TranslateByDictionaryAndLiteral) {
  // The literals are put into the request unescaped, so they must be valid XML here. Only the
  // first "=" separates key and text, and the trailing space belongs to the text. A key with
  // neither a translation nor a text, such as A/B, is answered with the last part of its path.
  constexpr std::pair<const char*, const char*> kTexts[] = {
      {"$$$/VORQ/AppsPanel/MenuRefresh", "Refresh"},                // from the dictionary
      {"$$$/VORQ/AppsPanel/OKButton=Yes", "OK"},                    // the dictionary comes first
      {"$$$/VORQ/AppsPanel/PIITitle=Notice", ""},                   // even when it is empty
      {"$$$/VORQ/AppsPanel/Own=a = &quot;b&quot; ", "a = \"b\" "},  // from the request
      {"$$$/VORQ/AppsPanel/UpToDate", "Up to date"},                // one of the panel's own texts
      {"$$$/VORQ/AppsPanel/A/B", "B"},
      {"$$$/VORQ/AppsPanel/Subheading_year", "{0}"},
  };
  for (const auto& [literal, text] : kTexts) {
    const std::string reply = ask("LocManager_CoreExt", "LocalizeData",
                                  std::string("<localize><localizeData><data>") + literal +
                                      "</data></localizeData></localize>");
    EXPECT_EQ(host::textAt(reply, "/localizedData/data"), text) << literal;
  }
}

TEST_F(Companions, KeepPreferences) {
  const std::string key = "<appID>a</appID><key>b</key>";
  // The default is escaped markup that ends in a space. It must come back unescaped and with that
  // space, and it is only used as long as no value has been set.
  const std::string question = "<k7prefs>" + key + "<default>&lt;none/&gt; </default></k7prefs>";
  EXPECT_EQ(ask("K7Prefs_CoreExt", "GetValue", question), "<none/> ");
  EXPECT_EQ(ask("K7Prefs_CoreExt", "SetValue",
                "<k7prefs>" + key + "<value>&lt;x&gt;\n 1&lt;/x&gt;</value></k7prefs>"),
            "Success");
  // Reads the same folder anew, so the value must have been saved and not just kept in memory. Its
  // key joins appID and key to "a/b".
  const host::State later(desktop.state.folder);
  EXPECT_EQ(later.user().preferences.get("a/b"), "<x>\n 1</x>");
  EXPECT_EQ(ask("K7Prefs_CoreExt", "GetValue", question), "<x>\n 1</x>");
}

TEST_F(Companions, RememberWhatIsInstalled) {
  for (const char* name : {"Alpha", "Beta", "Gamma"}) test::addInstalled(desktop, name, name);
  const std::string applications = machine / "Applications/";
  // The record of Beta stays while its folder is gone. It has to count as not installed, exactly
  // like Delta, which was never there.
  std::filesystem::remove_all(applications + "Beta");  // by hand
  const struct {
    const char* name;
    const char* argument;
    const char* installed;
    std::string folder;
  } kCases[] = {
      {"getIfProdInstalled", "<veltoCode>Alpha</veltoCode>", "true", applications + "Alpha"},
      {"getIfProdInstalled", "<veltoCode>Beta</veltoCode>", "false", ""},
      {"getIfProdInstalled", "<veltoCode>Delta</veltoCode>", "false", ""},
      {"getIfNonZorbProdInstalled", "<bundleID>Gamma</bundleID>", "true", applications + "Gamma"},
      {"getIfNonZorbProdInstalled", "", "false", ""},
  };
  for (const auto& [name, argument, installed, folder] : kCases) {
    const std::string reply =
        ask("AppsPanel_IL", name, std::string("<dlmargs>") + argument + "</dlmargs>");
    EXPECT_EQ(host::textAt(reply, "/result/installed"), installed) << name << argument;
    EXPECT_EQ(host::textAt(reply, "/result/installDir"), folder) << name << argument;
  }
  // Beta is missing here too, so the list checks the disk just as the single questions do.
  EXPECT_THAT(host::textsAt(ask("AppsPanel_IL", "getInstalledPayloads", "<dlmargs/>"),
                            "/result/installedVeltoCode"),
              testing::ElementsAre("Alpha", "Gamma"));
  // Beta can be removed from the records although its files are gone already. The second State
  // then finds only Alpha, with the path of its application; installDir above is the folder around
  // that.
  ASSERT_TRUE(desktop.state.installed.remove({"Beta", "Gamma"}));
  EXPECT_THAT(host::State(desktop.state.folder).installed.all(),
              testing::ElementsAre(testing::Pair("Alpha", applications + "Alpha/Alpha.app")));
}

// The plug-in asks about each product, and there may be thousands.
TEST_F(Companions, ReadTheCatalogueOnce) {
  std::string products;
  for (int i = 0; i < 100; ++i) products += test::product("DRAW", std::to_string(i));
  desktop.state.catalogue = test::channel("qzm", products);
  // Static, so that the lambda can use it without a capture; only a lambda without captures
  // converts to the function pointer that libxml2 takes.
  static int allocations = 0;
  const auto allocate = [](std::size_t size) {
    ++allocations;
    return std::malloc(size);
  };
  ::xmlMemSetup(std::free, allocate, std::realloc, ::strdup);
  // The allocations of both questions are counted. The last of the 100 products is asked for, and
  // a single new reading of the catalogue would already exceed the limit.
  const std::string channel = ask("AppsPanel_IL", "getChannelIDFromVeltoCode",
                                  "<dlmargs><veltoCode>{DRAW-99}</veltoCode></dlmargs>");
  ask("AppsPanel_IL", "getApplicableVeltoCodes",
      "<dlmargs><recommendingChannel>DRAW-99</recommendingChannel></dlmargs>");
  ::xmlMemSetup(std::free, std::malloc, std::realloc, ::strdup);
  // Checked only after the usual allocator is back, so the checks add nothing to the count. Memory
  // may cross the switch, as both allocators use malloc and the same free.
  EXPECT_EQ(channel, "<output><ChannelID>DRAW-99</ChannelID></output>");
  EXPECT_LT(allocations, 1000) << "reading 100 products takes several thousand";
}

TEST_F(Companions, SayForWhichInstalledProductsAnUpdateIs) {
  const std::string code = "{A0000000-0000-0000-0000-000000000001}";
  EXPECT_EQ(host::textAt(ask("AppsPanel_IL", "getChannelIDFromVeltoCode",
                             "<dlmargs><veltoCode>" + code + "</veltoCode></dlmargs>"),
                         "/output/ChannelID"),
            "AAAA-1.0");
  // Asked twice with the same channel: the code is in the catalogue both times, but it applies
  // only once the product is installed.
  const auto codes = [this] {
    return host::textsAt(
        ask("AppsPanel_IL", "getApplicableVeltoCodes",
            "<dlmargs><recommendingChannel>AAAA-1.0</recommendingChannel></dlmargs>"),
        "/output/topLevelVeltoCodes/veltoCode");
  };
  EXPECT_THAT(codes(), testing::IsEmpty());
  test::addInstalled(desktop, code, "Alpha");
  EXPECT_THAT(codes(), testing::ElementsAre(code));
}

TEST_F(Companions, GiveEachSessionAKeyAndAFolder) {
  const std::string request = "<dlmargs><sessionType>UpdateSession</sessionType></dlmargs>";
  const std::string first = ask("AppsPanel_IL", "createSession", request);
  const std::string second = ask("AppsPanel_IL", "createSession", request);
  const std::string key = host::textAt(first, "/output/SessionKey");
  const std::string folder = host::textAt(first, "/output/tempPath");
  EXPECT_NE(key, "");
  EXPECT_NE(key, host::textAt(second, "/output/SessionKey"));
  EXPECT_TRUE(std::filesystem::is_directory(folder)) << folder;
  EXPECT_EQ(desktop.state.sessions.all().at(key).type, "UpdateSession");

  // An empty key must close nothing. Otherwise one session too many would be gone, and the count
  // at the end would be 0 instead of 1.
  ask("AppsPanel_IL", "closeSessionSync", "<dlmargs><SessionKey/></dlmargs>");
  ask("AppsPanel_IL", "closeSessionSync",
      "<dlmargs><SessionKey>" + key + "</SessionKey></dlmargs>");
  EXPECT_FALSE(std::filesystem::exists(folder));
  EXPECT_EQ(desktop.state.sessions.all().size(), 1u);
}

TEST_F(Companions, TellWhetherAProgramStarted) {
  // Returns the word in the reply, since a program that can't be started is an ordinary answer and
  // not an error of the request.
  const auto start = [this](const std::string& program) {
    return host::textAt(ask("ElevationManager_CoreExt", "ElevatedTaskRequest",
                            "<message><action><actionArgs><execPath>" + program +
                                "</execPath></actionArgs></action></message>"),
                        "/output/result");
  };
  EXPECT_EQ(start("/bin/true"), "success");
  EXPECT_EQ(start(machine / "missing"), "failed");
}

TEST_F(Companions, StartTheInstallerThatLiesFourFoldersAboveThePlugin) {
  using velto::ProductsPanel::MessageObject;
  ASSERT_EQ(desktop.start(), "");
  // The four steps up lead from AppsPanel over 1.0, Apps and Panels to the desktop's folder, so
  // the path ends at ZVCore/Setup there. The folders on the way must exist for the system to
  // resolve it.
  const std::string path = "/Panels/Apps/1.0/AppsPanel/../../../../ZVCore/Setup";
  test::ScriptedHost manager;
  // Passes the driver's request on to the desktop's component, so the result tells whether the
  // program really started.
  manager.answer("ElevatedTaskRequest", [this](const MessageObject& message) {
    return ask(message.targetID, message.message, message.xmlData);
  });
  velto::ProductsPanel::ZVSetupExecInterface driver;
  EXPECT_EQ(
      driver.initialize(desktop.state.folder + path, velto::ProductsPanel::newSessionNumber()), 0);
}

// This is the list that panelhost prints.
TEST_F(Companions, ReadTheProductListFromTheDocumentsOfThePlugin) {
  // Sends one document and returns the whole list afterwards as "name:mode " for each row, which
  // shows what the document left untouched.
  const auto update = [this](const std::string& action, const std::string& rows) {
    ask("AppsPanel_UI", "UpdateUI",
        "<xmldata><propertyChange><propertyID>productsAppListChanged</propertyID><data>"
        "<productsInfo><databaseInfo/><actionDetails><" +
            action + "/></actionDetails><objects>" + rows +
            "</objects></productsInfo></data></propertyChange></xmldata>");
    std::string list;
    for (host::ProductList::Row& row : desktop.state.products.rows()) {
      list += row["productName"] + ":" + row["mode"] + " ";
    }
    return list;
  };
  const auto row = [](const std::string& code, const std::string& mode, const std::string& more) {
    return "<object><context>" + code + "</context><mode>" + mode + "</mode>" + more + "</object>";
  };
  const std::string alpha = row("A_1", "install", "<productName>Alpha</productName>");
  const std::string beta = row("B_1", "uptodate", "<productName>Beta</productName>");
  EXPECT_EQ(update("RefreshAll", alpha + beta), "Alpha:install Beta:uptodate ");
  // This row has no name. An update has to merge it into the known one, so Alpha keeps its name
  // and only the mode changes.
  EXPECT_EQ(update("UpdateProducts", row("A_1", "progress", "")), "Alpha:progress Beta:uptodate ");
  EXPECT_EQ(update("ShowSpinner", ""), "Alpha:progress Beta:uptodate ");
  // RefreshAll replaces the list instead of merging, so Alpha, which isn't in it, disappears.
  EXPECT_EQ(update("RefreshAll", beta), "Beta:uptodate ");
}

}  // namespace
