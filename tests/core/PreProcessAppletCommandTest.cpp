#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "clients/JobDocument.h"
#include "core/workflow/PreProcessAppletCommand.h"
#include "global/PrefsManagerWrapper.h"
#include "global/ProductsAppConfiguration.h"
#include "tests/support/Panel.h"
#include "tests/support/Participants.h"
#include "ui/GlobalErrorCommands.h"

namespace velto::ProductsPanel {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::Not;
using testing::SizeIs;
using testing::UnorderedElementsAreArray;

constexpr char kSupport[] = "Library/Application Support/Velto/";

class PreProcessAppletCommandTest : public testing::Test {
 protected:
  PreProcessAppletCommandTest() {
    FacadeWrapper::getInstance()->registerCommand("PREPROCESS_APPLET", &command);
    ProductsAppConfiguration::FFC_MASTER_XML_URL = "catalogue";
    ProductsAppConfiguration::PRODS_ICON_FILE_URL = "icons";
    panel.host.answer("createSession", [&](const MessageObject&) {
      opened.push_back("K" + std::to_string(opened.size()));
      return "<output><result>success</result><SessionKey>" + opened.back() +
             "</SessionKey></output>";
    });
    panel.host.answer("closeSessionSync", [&](const MessageObject& message) {
      const std::string key = JobReply(message.xmlData).value("/dlmargs/SessionKey");
      if (!key.empty()) closed.push_back(key);
      return "";
    });
  }
  void run(GlobalStateMachineVo::WorkflowType workflowType) {
    panel.session.currentRequest.workflowType = workflowType;
    notify(notifications::PreProcessAppletCommand::PREPROCESS_APPLET);
  }

  test::Panel panel;
  PreProcessAppletCommand command;
  std::vector<std::string> opened;
  std::vector<std::string> closed;
};

TEST_F(PreProcessAppletCommandTest, ClosesEachSessionOnce) {
  run(GlobalStateMachineVo::FULL_RUN);
  const GlobalSessionData& sessions = panel.session.globalSessionData;
  const std::string icons = sessions.iconSessionInfo.sessionKey;
  run(GlobalStateMachineVo::UPDATES_RUN);
  run(GlobalStateMachineVo::UPDATES_RUN);
  EXPECT_THAT(opened, SizeIs(7));
  EXPECT_EQ(sessions.iconSessionInfo.sessionKey, icons);
  EXPECT_THAT(closed, SizeIs(4));

  panel.session.resetProxyData();  // as a full refresh begins
  run(GlobalStateMachineVo::FULL_RUN);
  panel.session.resetProxyData();
  EXPECT_THAT(opened, SizeIs(10));
  EXPECT_THAT(closed, UnorderedElementsAreArray(opened));
}

// Nobody waits for it. A full run tries them all, and shows the error.
TEST_F(PreProcessAppletCommandTest, AnUpdatesRunEndsWithTheFirstSessionThatFails) {
  GlobalErrorHandler errorHandler;
  int completions = 0;
  test::Command requester([&](const auto&) { ++completions; });
  FacadeWrapper::getInstance()->registerCommand("GLOBAL_ERROR_HANDLER", &errorHandler);
  FacadeWrapper::getInstance()->registerCommand("updatesRunEnded", &requester);
  run(GlobalStateMachineVo::FULL_RUN);
  int attempts = 0;
  panel.host.answer("createSession", [&](const MessageObject&) {
    ++attempts;
    return "<output><result>failed</result></output>";
  });

  panel.session.currentGlobalState = GlobalSessionProxy::PREPROCESS_APPLET_STATE;
  panel.session.currentRequest.completion = Signal<void>{"updatesRunEnded"};
  run(GlobalStateMachineVo::UPDATES_RUN);
  EXPECT_EQ(attempts, 1);
  EXPECT_EQ(completions, 1);
  EXPECT_EQ(panel.session.currentGlobalState, GlobalSessionProxy::DOWNLOADING_STATE);
  EXPECT_THAT(panel.manager.propertyChanges, IsEmpty()) << "nobody asked for that run";
  EXPECT_EQ(panel.session.globalSessionData.ffcSessionInfo.sessionKey, "") << "it was closed";

  panel.session.currentGlobalState = GlobalSessionProxy::PREPROCESS_APPLET_STATE;
  run(GlobalStateMachineVo::FULL_RUN);
  EXPECT_EQ(attempts, 3) << "the icons still have theirs";
  EXPECT_EQ(panel.session.currentStateStatus, GlobalSessionProxy::FAILED);
  EXPECT_THAT(panel.manager.propertyChanges, Not(IsEmpty()));
}

TEST_F(PreProcessAppletCommandTest, OffersLanguagesInTheOrderOfTheSystem) {
  panel.host.answer("sortLanguageListAccordingToOs",
                    "<output><result>success</result><languages><language>de_DE</language>"
                    "<language>en_US</language></languages></output>");
  notify(notifications::PreProcessAppletCommand::PREPROCESS_APPLET);
  EXPECT_THAT(panel.data.installLanguages, ElementsAre("de_DE", "en_US"));
  EXPECT_EQ(panel.session.getCurrentOSLocale(), "de_DE");
  panel.host.answer("sortLanguageListAccordingToOs", "");
  notify(notifications::PreProcessAppletCommand::PREPROCESS_APPLET);
  EXPECT_THAT(panel.data.installLanguages, IsEmpty());
  EXPECT_EQ(panel.session.getCurrentOSLocale(), "de_DE");
}

TEST_F(PreProcessAppletCommandTest, TheAdministratorHasTheLastWord) {
  panel.host.answer(
      "GetLocalConfigXmlPath",
      "<output>" +
          panel.machine.write("config.xml",
                              "<K7Config><config><namespace name='vorq.panel.apps'>"
                              "<property name='ffcXmlUrl'>https://host/c</property>"
                              "<property name='prodsIconFileUrl'>https://host/i</property>"
                              "</namespace></config><redirections><hostRedirections><link>"
                              "<from>https://a.test</from><to>https://b.test</to></link>"
                              "</hostRedirections></redirections></K7Config>") +
          "</output>");
  panel.machine.write(std::string(kSupport) + "RUVUpdater/1.0/VeltoUpdater.Overrides",
                      "<Overrides><Application appID='FFCIcons'><Domain>http://own.test</Domain>"
                      "<URL>/i</URL></Application></Overrides>");
  notify(notifications::PreProcessAppletCommand::PREPROCESS_APPLET);
  EXPECT_EQ(ProductsAppConfiguration::FFC_MASTER_XML_URL, "https://host/c");
  EXPECT_EQ(ProductsAppConfiguration::PRODS_ICON_FILE_URL, "http://own.test/i");
  EXPECT_EQ(panel.data.getRedirectionUrl("https://a.test/x"), "https://b.test/x");
  panel.host.answer("GetLocalConfigXmlPath", "");
  notify(notifications::PreProcessAppletCommand::PREPROCESS_APPLET);
  EXPECT_EQ(panel.data.getRedirectionUrl("https://a.test/x"), "https://a.test/x");
}

TEST_F(PreProcessAppletCommandTest, RedirectsDownloads) {
  const struct {
    const char* entries;
    const char* catalogue;
    const char* icons;
  } cases[] = {
      {"<Application appID='FFCProducts'><Domain>own.test</Domain><Port>8443</Port>"
       "<URL>/all?a=1&amp;b=2</URL></Application>",
       "https://own.test:8443/all?a=1&b=2", "icons"},
      {"<Application appID='FFCIcons'><URL>/1</URL><Domain>http://own.test</Domain></Application>"
       "<Application appID='FFCIcons'><Domain>http://own.test</Domain><URL>/2</URL></Application>"
       "<Application appID='FFCIcons'><Domain/><Port/></Application>",
       "catalogue", "http://own.test/2"},
      {"<Application><Domain>own.test</Domain></Application><Application appID='ffcicons'>"
       "<Domain>own.test</Domain></Application><Group><Application appID='FFCIcons'>"
       "<Domain>own.test</Domain></Application></Group>",
       "catalogue", "icons"},
      {"<Application appID='FFCIcons'>", "catalogue", "icons"},  // not well-formed
  };
  for (const auto& [entries, catalogue, icons] : cases) {
    SCOPED_TRACE(entries);
    ProductsAppConfiguration::FFC_MASTER_XML_URL = "catalogue";
    ProductsAppConfiguration::PRODS_ICON_FILE_URL = "icons";
    panel.machine.write(std::string(kSupport) + "RUVUpdater/1.0/VeltoUpdater.Overrides",
                        std::string("<Overrides>") + entries + "</Overrides>");
    notify(notifications::PreProcessAppletCommand::PREPROCESS_APPLET);
    EXPECT_EQ(ProductsAppConfiguration::FFC_MASTER_XML_URL, catalogue);
    EXPECT_EQ(ProductsAppConfiguration::PRODS_ICON_FILE_URL, icons);
  }
}

TEST_F(PreProcessAppletCommandTest, SuppressesUpdates) {
  const std::string file =
      std::string(kSupport) + "RUVUpdaterInventory/1.0/VeltoUpdaterAdminPrefs.dat";
  const test::LogCapture log;
  notify(notifications::PreProcessAppletCommand::PREPROCESS_APPLET);
  for (const char* text : {"<Preferences><Suppressed>true</Suppressed></Preferences>",
                           "<Preferences/>", "<Preferences><Suppressed>1</Suppressed>"}) {
    panel.machine.write(file, text);
    notify(notifications::PreProcessAppletCommand::PREPROCESS_APPLET);
    EXPECT_FALSE(panel.data.areZVUpdatesSuppressed()) << text;
  }
  EXPECT_TRUE(
      log.has(40, "Invalid XML in Updates Admin preferences file at " + panel.machine / file));
  panel.machine.write(file, "<Preferences><Suppressed>1</Suppressed></Preferences>");
  notify(notifications::PreProcessAppletCommand::PREPROCESS_APPLET);
  EXPECT_TRUE(panel.data.areZVUpdatesSuppressed());
}

}  // namespace
}  // namespace velto::ProductsPanel
