#include <gmock/gmock.h>

#include <atomic>
#include <thread>

#include "sessions/SingleProductSession.h"
#include "tests/core/HostedManager.h"
#include "tests/support/InstalledProducts.h"
#include "tests/support/Markup.h"
#include "ui/BaseProdViewMode.h"

namespace velto::ProductsPanel {
namespace {

using testing::AnyOf;
using testing::HasSubstr;

constexpr char kQuestion[] = "<productInfo><sapCode>DRAW</sapCode></productInfo>";

std::string noProductInfo(const std::string& reason) {
  return "<output><status>failed</status><reason>" + reason + "</reason></output>";
}

class BLManagerHostMessagesTest : public test::AnsweringManager {
 protected:
  std::string productInfo(const std::string& question = kQuestion) {
    return test::markup(ask("GetProductInfo", question));
  }
};

TEST_F(BLManagerHostMessagesTest, TellsWhereAProductIsInstalled) {
  EXPECT_EQ(productInfo("no XML"), noProductInfo("InvalidInput"));
  EXPECT_EQ(productInfo(), noProductInfo("NotInitalized")) << "there is no catalogue yet";
  panel.addRow("NOTE", "1.0");
  EXPECT_EQ(productInfo(), noProductInfo("NoProductFound"));
  EXPECT_EQ(productInfo("<productInfo/>"), noProductInfo("NoProductFound"));

  std::string versions;
  for (const char* version : {"1.0", "2.0"}) {
    panel.addRow("DRAW", version, DeploymentType::ZV_PACKAGE);
    const std::string folder =
        test::installProduct(machine, "DRAW", version,
                             {{ProductMetaInfoKey::Platform, "OSX10-64"},
                              {ProductMetaInfoKey::AppLaunch, "[installdir]/Draw.app"}});
    versions += "<appInfo><displayName>DRAW " + std::string(version) + "</displayName><version>" +
                version + "</version><appLaunchPath>" + folder + "/Draw.app</appLaunchPath>";
    if (version == std::string("2.0")) versions += "<isActive>1</isActive>";
    versions += "</appInfo>";
  }
  test::keepBusy(*panel.session.productsContainer->findRow({"DRAW", "2.0"}));
  EXPECT_EQ(productInfo(), "<output><status>success</status><sapCode>DRAW</sapCode><appInfoList>" +
                               versions + "</appInfoList></output>");

  manager.exchangeQuitEnabled(false);
  EXPECT_EQ(productInfo(), noProductInfo("NotInitalized")) << "the panel is busy";
}

TEST_F(BLManagerHostMessagesTest, FetchesAFreshToken) {
  host.answer("GetUserProfileXml", "<profileData><AccessToken>new</AccessToken></profileData>");
  EXPECT_EQ(ask("UpdateAccessToken", ""), "0");
  EXPECT_TRUE(log.has(10, "sendNotification: FETCH_ACCESS_TOKEN"));
}

TEST_F(BLManagerHostMessagesTest, OffersToRefreshAListAtRest) {
  using enum GlobalSessionProxy::GlobalState;
  host.answer("LocalizeData", "<localizedData><data>Neu laden</data></localizedData>");
  ProductSessionData* const row = panel.addRow("DRAW", "2.0");
  const struct {
    GlobalSessionProxy::GlobalState state;
    bool isRefreshPending;
    bool isBusy;
    const char* isOnline;
    const char* enabled;
  } cases[] = {
      {DOWNLOADING_STATE, false, false, "true", "true"},
      {PROCESS_DOWNLOAD_REQUESTS_STATE, false, false, "true", "false"},
      {DOWNLOADING_STATE, true, false, "true", "false"},
      {DOWNLOADING_STATE, false, true, "true", "false"},
      {DOWNLOADING_STATE, false, false, "false", "false"},
      {DOWNLOADING_STATE, false, false, "", "false"},
  };
  for (const auto& [state, isRefreshPending, isBusy, isOnline, enabled] : cases) {
    panel.session.currentGlobalState = state;
    panel.data.refreshes.take();
    if (isRefreshPending) panel.data.refreshes.add({RefreshScope::ALL});
    panel.productSessions.removeSessionWithSessionId("K");
    if (isBusy) {
      panel.productSessions.addProductSessionAndProductProxy(
          "K", std::make_unique<SingleProductSession>(row, ZV_INSTALL_WORKFLOW));
    }
    host.answer("IsOnline", isOnline);
    EXPECT_EQ(test::markup(ask("GetMenuList", "")),
              "<menuItemList><menuitem><context>AppsRefresh</context><enabled>" +
                  std::string(enabled) +
                  "</enabled><displayText>Neu laden</displayText><order>20</order></menuitem>"
                  "</menuItemList>");
  }
}

// The test plays the worker, which lists the products again and again.
class BLManagerHostMessagesThreads : public BLManagerHostMessagesTest {
 protected:
  void listProducts() {
    panel.session.productsContainer->resetProductData();
    ProductSessionData* const row = panel.addRow("DRAW", "2.0");
    row->currentView = std::make_unique<ProdInstalledMode>();
    panel.session.productsContainer->addProdSessionInViewList(row);
    YELMUtils::XmlBuilder list("<objects/>");
    row->getProductRowUIXml("newapp", false, list.root());
    const RowClaim install(row->workers, RowWork::INSTALL);
    row->updateDownloadingVo(10, {.updateHeaderBar = false});
  }
};

TEST_F(BLManagerHostMessagesThreads, AnswerWhileTheWorkerChangesWhatTheyTell) {
  constexpr int kEnough = 50;
  std::atomic<int> answers = 0;
  std::thread hostThread([&] {
    while (answers < kEnough) {
      const std::string info = productInfo();
      EXPECT_THAT(info, AnyOf(noProductInfo("NotInitalized"), noProductInfo("NoProductFound"),
                              HasSubstr("<displayName>DRAW 2.0</displayName>")));
      if (info.find("success") != std::string::npos) ++answers;
      EXPECT_EQ(ask("ErrorDescriptionLinkClick", "DRAW_2.0"), "");
      EXPECT_EQ(ask("OnSkimErrorCloseCancel", ""), "");
      EXPECT_EQ(ask("CreatePrefsView", ""), "Success");
    }
  });
  for (bool isEnabled = true; answers < kEnough; isEnabled = !isEnabled) {
    listProducts();
    manager.updatePreferences("<prefData><installLocation>/Apps</installLocation></prefData>");
    manager.updatePreferenceEnable(isEnabled);
  }
  hostThread.join();
}

}  // namespace
}  // namespace velto::ProductsPanel
