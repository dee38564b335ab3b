/*
 * Checks where a web address ends up: with the container, which is asked first and can sign the
 * user in, in the default browser, or nowhere. It also checks which page a product's row leads to
 * and what is reported about it. The fixture has the container decline with code 3, so an address
 * falls through to a browser that merely records it, and the row tests can read their result from
 * inBrowser. Analytics events are recorded in the same way.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "clients/Analytics.h"
#include "core/host/ProcessMessageManager.h"
#include "platform/Launch.h"
#include "tests/support/Markup.h"
#include "tests/support/Panel.h"
#include "tests/support/Participants.h"
#include "ui/WebLinks.h"

namespace velto::ProductsPanel {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class WebLinksTest : public testing::Test {
 protected:
  WebLinksTest() {
    // Members are constructed before this body runs, so the pointer already refers to a complete
    // object.
    panel.manager.containerBL = &container;
    panel.host.answer("OpenQWSJumpURL", "3");  // the container can't
    FacadeWrapper::getInstance()->registerCommand("SEND_ANALYTICS_COMMAND", &analytics);
  }

  test::Panel panel;
  ContainerClientWrapper container{{}, GetMessageManager()->getExternalGateway()};
  std::vector<std::string> inBrowser;
  // Declared after the list it writes to. It reports success, as a browser that opened the page
  // would.
  platform::Replaceable<bool(const std::string&)>::Replacement browser =
      platform::openDefault.replaceWith([this](const std::string& address) {
        inBrowser.push_back(address);
        return true;
      });
  std::vector<ETSInfoVO> events;
  // The event is copied, because the notification carries just a pointer to it.
  test::Command analytics{[this](const auto& notification) {
    events.push_back(*test::bodyAs<ETSInfoVO>(notification));
  }};
};

TEST_F(WebLinksTest, AskTheContainerToSignTheUserIn) {
  panel.session.globalPreference.proxyUserName.set("user");
  panel.session.globalPreference.proxyPassword.set("word");
  // Both replies count as success: after neither of them does the address go to the browser as
  // well.
  for (const char* reply : {"0", ""}) {
    panel.host.answer("OpenQWSJumpURL", reply);
    openURL("https://www.example.com/?a=1&b=2");
  }
  // This is the request of the last pass. The ampersand of the address has to be escaped, or the
  // document would not be valid XML; the proxy's name and password come from the preferences set
  // above.
  EXPECT_EQ(panel.host.lastDocument(),
            "<JumpUrlData><clientId>ItfvtnShriqgxiJnzlhxnkPuh2</clientId>"
            "<redirectURI>https://www.example.com/?a=1&amp;b=2</redirectURI>"
            "<scope>openid,lumora,read_organizations,additional_info.screen_name,"
            "additional_info.secondary_email</scope><responseType>code</responseType>"
            "<proxyUserName>user</proxyUserName><proxyPassword>word</proxyPassword>"
            "<errorHandlingEnabled/></JumpUrlData>");
  EXPECT_THAT(inBrowser, IsEmpty());
}

TEST_F(WebLinksTest, FallBackToTheBrowser) {
  const test::LogCapture log;
  // The scheme is recognised in any case, and the address is passed on as it was written.
  openURL("Http://www.example.com/a");
  EXPECT_TRUE(log.has(20, "Failed to open the QWS jump URL. The return code is 3"));
  // While the panel closes, the container is no longer asked: two addresses are opened, but one
  // message is sent.
  panel.manager.isClosing = true;
  openURL("https://www.example.com/b");
  EXPECT_THAT(panel.host.messageNames(), ElementsAre("OpenQWSJumpURL"));
  EXPECT_THAT(inBrowser, ElementsAre("Http://www.example.com/a", "https://www.example.com/b"));
}

TEST_F(WebLinksTest, OpenNothingButWebPages) {
  for (const char* address :
       {"", "file:///etc/hosts", "/etc/hosts", "javascript:alert(1)", "httpx://www.example.com/",
        " https://www.example.com/", "$$$/VORQ/AppsPanel/CurVersion/WhatsNew"}) {
    const test::LogCapture log;
    openURL(address);
    EXPECT_TRUE(log.has(40, "Url is empty so not opening anything")) << address;
  }
  EXPECT_THAT(panel.host.messageNames(), IsEmpty());
  EXPECT_THAT(inBrowser, IsEmpty());
}

TEST_F(WebLinksTest, ARowsPageFollowsFromItsState) {
  const std::string info = "https://www.example.com/info";
  const std::string news = "https://www.example.com/new";
  const std::string tutorials = "https://www.example.com/learn";
  // A product to install leads to its news if it is a new version or an application update and has
  // news, else to its information page. An installed one leads to its tutorial, unless there is
  // none or it was installed just now; then it is the information page again. With updates
  // pending, nothing opens unless it was just installed. An empty "opened" stands for no page at
  // all.
  const struct {
    const char* description;
    ProductMode mode;
    bool isNewVersion;
    bool isAppUpdate;
    bool isJustInstalled;
    std::string news;
    std::string tutorials;
    std::string opened;
  } cases[] = {
      {"not installed", ProductMode::INSTALL, false, false, false, news, tutorials, info},
      {"new version", ProductMode::INSTALL, true, false, false, news, tutorials, news},
      {"application update", ProductMode::INSTALL, false, true, false, news, tutorials, news},
      {"new version without news", ProductMode::INSTALL, true, false, false, "", tutorials, info},
      {"installed", ProductMode::INSTALLED, true, false, false, news, tutorials, tutorials},
      {"installed, no tutorials", ProductMode::INSTALLED, false, false, false, news, "", info},
      {"just installed", ProductMode::INSTALLED, false, false, true, news, tutorials, info},
      {"has updates", ProductMode::UPDATE, true, false, false, news, tutorials, ""},
      {"just installed, has updates", ProductMode::UPDATE, true, false, true, news, "", info},
      {"not for this machine", ProductMode::NOT_APPLICABLE, true, false, true, news, "", ""},
  };
  // One row serves all cases, so the loop sets each field that a case depends on, even where it is
  // false or empty.
  ProductSessionData* row = panel.addRow("DRAW", "1.0");
  panel.session.productsContainer->addProdSessionInViewList(row);
  row->sessionPreferences->installLanguage.set("de_DE");
  row->baseProduct->productInfoPage = info;
  for (const auto& [description, mode, isNewVersion, isAppUpdate, isJustInstalled, newsPage,
                    tutorialPage, opened] : cases) {
    SCOPED_TRACE(description);
    row->productMode = mode;
    row->isNewVersion = isNewVersion;
    row->isAppUpdate = isAppUpdate;
    row->isInstalledByDownloadManager = isJustInstalled;
    // Without news the entry is still there and holds an empty text, so the code has to look at
    // the text and not just for the key.
    row->baseProduct->customData["prodWhatsNewPage"] = {newsPage};
    row->baseProduct->tutorialPage = tutorialPage;
    inBrowser.clear();
    events.clear();
    invokeUrlFromSessionContext("DRAW_1.0");
    EXPECT_EQ(inBrowser, opened.empty() ? std::vector<std::string>() : std::vector{opened});
    // Compares with the constant address and not with the case's tutorialPage. In the last case
    // both tutorialPage and opened are empty, and comparing those would wrongly expect an event.
    ASSERT_EQ(events.size(), opened == tutorials ? 1 : 0);
    if (events.empty()) continue;
    EXPECT_EQ(events[0].eventName, "VORQ_LEARN_TUT");
    EXPECT_EQ(events[0].productId + events[0].productVersion + events[0].productLanguage,
              "DRAW1.0de_DE");
  }
}

// A row that the updater offers on its own has neither a language set nor preferences.
TEST_F(WebLinksTest, AStandAloneRowHasATutorialToo) {
  // The event for a tutorial names the row's language, as the test above shows. This row has no
  // preferences to take it from, and its page must open all the same.
  ProductSessionData* row = panel.addStandAloneRow("FONT", "1.0");
  panel.session.productsContainer->addProdSessionInViewList(row);
  row->baseProduct->tutorialPage = "https://www.example.com/learn";
  invokeUrlFromSessionContext("FONT_1.0");
  EXPECT_THAT(inBrowser, ElementsAre("https://www.example.com/learn"));
}

TEST_F(WebLinksTest, AProductsCodeStandsForItsLatestVersion) {
  // The address ends in the version, so it tells which of the two rows was chosen.
  for (const char* version : {"1.0", "2.0"}) {
    panel.addRow("DRAW", version)->baseProduct->productInfoPage =
        "https://www.example.com/" + std::string(version);
  }
  const test::LogCapture log;
  invokeUrlFromSessionContext("DRAW");
  invokeUrlFromSessionContext("NONE");
  EXPECT_THAT(inBrowser, ElementsAre("https://www.example.com/2.0"));
  EXPECT_TRUE(log.has(40, "Ignoring Open URL as we could not get ProductSessionData"));
}

TEST_F(WebLinksTest, ASearchGoesToTheMediaPanel) {
  for (const char* text : {"cats & dogs", ""}) {
    handleFotaraSearchTriggered(text);
    const MessageObject message = panel.host.messages().back();
    EXPECT_EQ(message.targetID + " " + message.targetVersion + " " + message.message,
              "FPanel_BL 1.0 HandleMessageFromUI");
    EXPECT_TRUE(message.isAsync);
    YELMUtils::XMLParser request;
    std::string query;
    // The text is read back through a parser, since "cats & dogs" is escaped in the document.
    ASSERT_TRUE(request.initWithXMLString(message.xmlData));
    request.stringValueForXQuery("/xmldata/queryData", query);
    EXPECT_EQ(query, text);
    EXPECT_EQ(events.back().eventName, "VORQ_APPS_PANEL_FOTARABANNER");
    EXPECT_EQ(events.back().searchText, text);
    EXPECT_EQ(events.back().searchAction, "GO");
  }
  // The last pass searched for an empty text, hence the empty queryData element.
  EXPECT_THAT(panel.host.lastDocument(),
              testing::MatchesRegex("<xmldata><message>openSearchURL</message><queryData/>"
                                    "<shouldFotaraHandleAnalytics>false"
                                    "</shouldFotaraHandleAnalytics>"
                                    "<targetURL>.*FotaraSearchURL.*</targetURL></xmldata>"));
}

}  // namespace
}  // namespace velto::ProductsPanel
