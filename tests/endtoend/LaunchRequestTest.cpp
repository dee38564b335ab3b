#include <filesystem>

#include "host/companions/SessionWork.h"
#include "tests/endtoend/UsedPanel.h"
#include "yelmutils/StringUtils.h"
#include "yelmutils/XmlBuilder.h"

namespace {

// Another program asks for an install or a removal. The host starts the panel with that request, or
// hands it to the running panel.
class LaunchRequest : public test::UsedPanel {
 protected:
  std::string requestFile(const std::string& product) const {
    return machine.write(
        "request.xml",
        YELMUtils::buildXml("productInfo", {{"SAPCode", product}, {"productVersion", "1.0"}}));
  }
  void relaunch(const std::string& action, const std::string& product) {
    desktop.deliver("ProcessCommandLine",
                    "<args relaunch=\"true\"><appMode>" + action + "</appMode><sapCode>" + product +
                        "</sapCode><productVersion>1.0</productVersion></args>");
  }
};

TEST_F(LaunchRequest, InstallsAndRemoves) {
  relaunch("Install", "DDDD");
  ASSERT_TRUE(waitForMode("DDDD_1.0", "uptodate")) << story();
  ASSERT_TRUE(waitForRest());
  relaunch("Uninstall", "DDDD");
  ASSERT_TRUE(waitForMode("DDDD_1.0", "install")) << story();
  EXPECT_TRUE(waitForRest());
}

TEST_F(LaunchRequest, ComesInAFileThatIsUsedUp) {
  const std::string file = requestFile("DDDD");
  desktop.deliver("ProcessCommandLine",
                  "<args relaunch=\"true\"><inputXmlPath>" + file + "</inputXmlPath></args>");
  ASSERT_TRUE(waitForMode("DDDD_1.0", "uptodate")) << story();
  EXPECT_TRUE(waitForRest());
  EXPECT_FALSE(std::filesystem::exists(file));
}

TEST_F(LaunchRequest, WaitsUntilThePanelIsFree) {
  desktop.deliver("freezePanel", "");
  relaunch("Install", "DDDD");
  ASSERT_TRUE(waitUntil([&] {
    return !logged("Panel is in freeze state so input will be processed later").empty();
  })) << story();
  EXPECT_EQ(shown("DDDD_1.0", "mode"), "install");
  desktop.deliver("unFreezePanel", "");
  ASSERT_TRUE(waitForMode("DDDD_1.0", "uptodate")) << story();
  EXPECT_TRUE(waitForRest());
}

// The client updates itself. The updated client takes over the requests that wait.
TEST_F(LaunchRequest, IsHandedOverToTheNextClient) {
  desktop.deliver("ProcessCommandLine", "<args relaunch=\"true\"><inputXmlPath>" +
                                            requestFile("DDDD") + "</inputXmlPath></args>");
  ASSERT_TRUE(waitForMode("DDDD_1.0", "uptodate")) << story();
  ASSERT_TRUE(waitForRest());
  desktop.deliver("freezePanel", "");
  relaunch("Install", "CCCC");
  desktop.deliver("SelfUpdate", "<output><selfUpdate>yes</selfUpdate></output>");
  const auto update = [this] {
    std::string data;
    for (const host::Message& message : desktop.received()) {
      if (message.name == "DoSelfUpdate") data = message.data;
    }
    return data;
  };
  ASSERT_TRUE(waitUntil([&] { return !update().empty(); })) << story();
  const std::string file = host::textAt(update(), "//argument[key='inputXmlPath']/value");
  const std::string request = test::contentOf(file);
  std::filesystem::remove(file);
  EXPECT_EQ(host::textAt(request, "/productInfo/SAPCode"), "CCCC") << request;
  EXPECT_EQ(host::textAt(request, "/productInfo/productVersion"), "1.0") << request;

  desktop.deliver("unFreezePanel", "");
  relaunch("Uninstall", "DDDD");
  ASSERT_TRUE(waitForMode("DDDD_1.0", "install")) << story();
  EXPECT_EQ(shown("CCCC_1.0", "mode"), "install") << "only one client does it";
}

// The maker has brought the product out since the panel loaded its list.
class NewProductRequest : public LaunchRequest {
 protected:
  void SetUp() override {
    desktop.state.catalogue = StringUtils::StringFindAndReplace(offered, "DDDD", "EEEE");
    UsedPanel::SetUp();
    desktop.state.catalogue = offered;
  }
  const std::string offered = desktop.state.catalogue.text();
};

TEST_F(NewProductRequest, IsTriedAgainWithANewList) {
  relaunch("Install", "DDDD");
  ASSERT_TRUE(waitForMode("DDDD_1.0", "uptodate")) << story();
  EXPECT_TRUE(waitForRest());
}

// Requests for other products don't wait for the new list.
TEST_F(NewProductRequest, IsTriedAgainAfterAnInstall) {
  desktop.replaceAnswer("startDownload", [this](const host::Message& request) {
    desktop.replaceAnswer("startDownload", {});
    relaunch("Install", "DDDD");
    relaunch("Install", "CCCC");
    return desktop.answer(request);
  });
  click("AAAA_1.0", "download");
  for (const char* row : {"AAAA_1.0", "CCCC_1.0", "DDDD_1.0"}) {
    EXPECT_TRUE(waitForMode(row, "uptodate")) << story();
  }
  EXPECT_TRUE(waitForRest());
}

TEST_F(NewProductRequest, TakesNoOtherWithIt) {
  desktop.deliver("freezePanel", "");
  relaunch("Install", "DDDD");
  relaunch("Install", "CCCC");
  desktop.deliver("unFreezePanel", "");
  for (const char* row : {"CCCC_1.0", "DDDD_1.0"}) {
    EXPECT_TRUE(waitForMode(row, "uptodate")) << story();
  }
  EXPECT_TRUE(waitForRest());
}

TEST_F(NewProductRequest, IsTriedAgainThoughTheClientHasAnOldCopy) {
  desktop.state.catalogueCopy.set(StringUtils::StringFindAndReplace(offered, "DDDD", "EEEE"));
  relaunch("Install", "DDDD");
  ASSERT_TRUE(waitForMode("DDDD_1.0", "uptodate")) << story();
  ASSERT_TRUE(waitForRest());
  const std::size_t runs = logged("Apps Loaded.").size();
  desktop.deliver("DoFullRefresh", "Manual");
  ASSERT_TRUE(waitForRuns(runs + 1)) << story();
  EXPECT_EQ(shown("DDDD_1.0", "mode"), "uptodate");
}

// The client is started with the request.
class FirstLaunch : public LaunchRequest {
 protected:
  void SetUp() override {}
  void start(const std::string& product, const std::string& mode) {
    const std::string arguments =
        YELMUtils::buildXml("args", {{"mode", mode}, {"inputXmlPath", requestFile(product)}});
    desktop.replaceAnswer("RegisterProperties", [this, arguments](const host::Message&) {
      desktop.ask("ProcessCommandLine", arguments);
      return std::string();
    });
    RunningPanel::SetUp();
    desktop.openView();
    desktop.signIn();
  }
};

// The plug-in also gets arguments when it starts, but these have no request.
TEST_F(FirstLaunch, InstallsTheProductOnceTheListIsThere) {
  start("DDDD", "");
  ASSERT_TRUE(waitForMode("DDDD_1.0", "uptodate")) << story();
  EXPECT_TRUE(waitForRest());
  EXPECT_EQ(logged("The launch time input xml is").size(), 1);
}

TEST_F(FirstLaunch, AsTheInstallerOfOneProduct) {
  start("DDDD", "wamProductInstall");
  ASSERT_TRUE(waitForMode("DDDD_1.0", "uptodate")) << story();
  EXPECT_TRUE(waitForRest());
}

TEST_F(FirstLaunch, AsAnInstallerWhoseUserIsThereAlready) {
  desktop.replaceAnswer("getSystemStatistics", [this](const host::Message& request) {
    desktop.replaceAnswer("getSystemStatistics", {});
    desktop.signIn();
    return desktop.answer(request);
  });
  start("DDDD", "wamProductInstall");
  ASSERT_TRUE(waitForMode("DDDD_1.0", "uptodate")) << story();
  EXPECT_TRUE(waitForRest());
  const std::size_t runs = logged("Apps Loaded.").size();
  desktop.deliver("DoFullRefresh", "Manual");
  EXPECT_TRUE(waitForRuns(runs + 1)) << story();
  expectQuit();
}

TEST_F(FirstLaunch, AsAnInstallerWhoseWindowIsOpenedAnew) {
  start("DDDD", "wamProductInstall");
  ASSERT_TRUE(waitForMode("DDDD_1.0", "uptodate")) << story();
  ASSERT_TRUE(waitForRest());
  desktop.closeView();
  ASSERT_TRUE(waitForRest());
  const auto lists = [this] {
    return std::ranges::count_if(sentTo("Container"), [](const host::Message& message) {
      return !host::textAt(message.data, "//object[context='DDDD_1.0']").empty();
    });
  };
  const auto before = lists();
  desktop.openView();
  desktop.ask("ShowView", "<data><isvisible>1</isvisible></data>");
  EXPECT_TRUE(waitUntil([&] { return lists() > before; })) << story();
}

// The proxy's error stands in place of the product, but only until the user has answered.
TEST_F(FirstLaunch, AsAnInstallerBehindAProxy) {
  std::string errorMeanwhile = "no download";
  desktop.replaceAnswer("startDownload", [&](const host::Message& job) {
    desktop.replaceAnswer("startDownload", [&](const host::Message& secondTry) {
      errorMeanwhile = desktop.state.globalError.get();
      desktop.replaceAnswer("startDownload", {});
      return desktop.answer(secondTry);
    });
    host::report(desktop, host::sessionOf(job), "DownloadError",
                 {{"errorType", "ProxyAuthenticationFailure"}});
    return "";
  });
  start("AAAA", "wamProductInstall");
  ASSERT_TRUE(waitUntil([&] { return desktop.state.isProxyDialogShown.load(); })) << story();
  EXPECT_EQ(host::textAt(desktop.state.globalError.get(), "//errCode"), "124");
  host::answerProxyDialog(desktop, true);
  ASSERT_TRUE(waitForMode("AAAA_1.0", "uptodate")) << story();
  EXPECT_TRUE(waitForRest());
  EXPECT_EQ(errorMeanwhile, "");
}

TEST_F(FirstLaunch, AsTheInstallerOfAnUnknownProduct) {
  start("EEEE", "wamProductInstall");
  ASSERT_TRUE(waitUntil([&] { return !desktop.state.globalError.get().empty(); })) << story();
  EXPECT_EQ(host::textAt(desktop.state.globalError.get(), "//errCode"), "205");
}

}  // namespace
