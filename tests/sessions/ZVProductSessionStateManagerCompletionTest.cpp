#include <gmock/gmock.h>

#include "catalog/CatalogueXml.h"
#include "core/base/NotificationBodies.h"
#include "global/FeatureSwitches.h"
#include "tests/sessions/ServedSessions.h"
#include "tests/support/Features.h"
#include "tests/support/InstalledProducts.h"
#include "tests/support/Participants.h"
#include "ui/BaseProdViewMode.h"
#include "updates/UpdateStateMachineVo.h"

namespace velto::ProductsPanel {
namespace {

using testing::ElementsAre;
using testing::ElementsAreArray;
using testing::HasSubstr;
using testing::IsEmpty;

constexpr auto kZV = DeploymentType::ZV_PACKAGE;
constexpr char kRefresh[] = "REFRESH_PRODUCTS_ARRAY_LIST_COMMAND";

class ZVSessionEndTest : public test::ServedSessions {
 protected:
  ZVSessionEndTest() {
    on("INSTALLATION_COMPLETE_COMMAND", [this](auto& notification) {
      const auto* body = test::bodyAs<const InstallCompleteNotificationBody>(notification);
      EXPECT_EQ(body->productSessionData, row);
      announcements.push_back(body->subType);
    });
    for (const char* name : {"INIT_DOWNLOAD_WORKFLOW", "INIT_UNINSTALL_WORKFLOW"}) {
      on(name, [this](auto& notification) {
        started.push_back(notification.getName() + " " +
                          test::bodyAs<const ProductSessionData>(notification)->viewContext);
        request = test::bodyAs<const ProductSessionData>(notification)->nextRequest;
      });
    }
    on("initQZMUpdateSessionSignal", [this](auto& notification) {
      const auto* request = test::bodyAs<const UpdateStateMachineVo>(notification);
      EXPECT_FALSE(request->isAfterInstallUpdate);
      started.push_back(notification.getName() + " " + request->productSessionData->viewContext);
    });
  }

  // The native session has closed.
  std::vector<std::string> end(SingleProductSession* session) {
    const std::size_t before = sent.names().size();
    session->setZVProductState(ZV_CLOSING_PRODUCT_SESSION_STATE);
    notify(notifications::ZVProductSessionStateManager::ZV_NATIVE_SESSION_CLOSED_COMMAND, session);
    EXPECT_EQ(findOpenSession(session), nullptr);
    EXPECT_FALSE(row->isWorkflowActive());
    std::vector<std::string> names = sent.names();
    names.erase(names.begin(), names.begin() + before);
    return names;
  }
  ProductViewMode view() const { return row->currentView->getCurrentProdViewMode(); }

  ProductSessionData* row = panel.addRow("BBBB", "2.1", kZV);
  std::vector<std::string> announcements;
  std::vector<std::string> started;
  InstallRequest request;  // of the last install that was started
};

TEST_F(ZVSessionEndTest, ShowsAndAnnouncesWhatIsInstalled) {
  test::installProduct(panel.machine, "BBBB", "2.1");
  const struct {
    const char* description;
    ZVProductWorkflow workflow;
    const char* versionBefore;
    bool isPreviousVersionInstall;
    const char* announcement;
    const char* event;
  } cases[] = {
      {"install", ZV_INSTALL_WORKFLOW, "", false, "APP_INSTALL_NOTIFICATIONS", "Install"},
      {"patch", ZV_INSTALL_WORKFLOW, "2.0", false, "APP_INSTALL_NOTIFICATIONS", "Install"},
      {"update", ZV_UPDATE_WORKFLOW, "2.0", false, "UPDATE_INSTALL_NOTIFICATIONS", "Update"},
      {"new build", ZV_UPDATE_WORKFLOW, "2.1", false, "UPDATE_INSTALL_NOTIFICATIONS", "Update"},
      {"once more", ZV_INSTALL_WORKFLOW, "2.1", true, "APP_INSTALL_NOTIFICATIONS", "Install"},
  };
  std::string told;  // by the time of the list
  on(kRefresh, [&](auto&) {
    for (const auto& message : panel.host.messages()) {
      if (message.message == "any.vorq.app.ProductDeploymentEvent") told = message.xmlData;
    }
  });
  for (const auto& [description, workflow, before, isPrevious, announcement, event] : cases) {
    SCOPED_TRACE(description);
    SingleProductSession* session = open(workflow, row);
    session->isPreviousVersionInstall = isPrevious;
    session->versionBefore = before;
    session->isInstallComplete = true;
    row->isInstalledInSession = row->isNewVersion = row->isAppUpdate = row->isUpdateCompleted =
        true;
    announcements.clear();
    panel.manager.propertyChanges.clear();
    const std::vector<std::string> names = end(session);
    EXPECT_THAT(announcements, ElementsAre(announcement));
    const auto list = std::ranges::find(names, kRefresh);
    const auto announced = std::ranges::find(names, "INSTALLATION_COMPLETE_COMMAND");
    EXPECT_LT(list, announced) << "only then it is known what is there";
    EXPECT_EQ(panel.manager.propertyChanges.empty(), isPrevious);
    EXPECT_EQ(view(), ProductViewMode::INSTALL_COMPLETE);
    EXPECT_FALSE(row->isNewVersion || row->isAppUpdate);
    EXPECT_EQ(row->isUpdateCompleted, !isPrevious);
    EXPECT_THAT(told, HasSubstr(std::string("<eventType>") + event + "</eventType>"));
    EXPECT_EQ(names.back(), "sessionStopSignal");
  }
}

TEST_F(ZVSessionEndTest, TheInstalledProductCanBeLaunched) {
  const auto launchPath = [this] {
    SingleProductSession* session = open(ZV_INSTALL_WORKFLOW, row);
    row->isInstalledInSession = true;
    end(session);
    return static_cast<const ProdInstallCompleteMode&>(*row->currentView).launchPath;
  };
  EXPECT_EQ(launchPath(), "");
  const std::string folder =
      test::installProduct(panel.machine, "BBBB", "2.1",
                           {{ProductMetaInfoKey::Platform, "OSX10-64"},
                            {ProductMetaInfoKey::AppLaunch, "[InstallDir]/B"}});
  EXPECT_EQ(launchPath(), folder + "/B");
}

TEST_F(ZVSessionEndTest, WithoutAnInstallTheRowIsWhatItWas) {
  const struct {
    const char* description;
    ZVProductWorkflow workflow;
    bool hasFatalError;
    bool isQuitting;
    bool isRestored;
  } cases[] = {
      {"cancelled", ZV_INSTALL_WORKFLOW, false, false, true},
      {"failed", ZV_INSTALL_WORKFLOW, true, false, false},
      {"quitting", ZV_INSTALL_WORKFLOW, false, true, false},
      {"cancelled update", ZV_UPDATE_WORKFLOW, false, false, true},
      {"failed update", ZV_UPDATE_WORKFLOW, true, false, true},
  };
  for (const auto& [description, workflow, hasFatalError, isQuitting, isRestored] : cases) {
    SingleProductSession* session = open(workflow, row);
    row->updateWaitingVo({.send = false, .isCancelEnabled = false});
    session->hasFatalError = hasFatalError;
    panel.productSessions.isQuittingAll = isQuitting;
    const std::vector<std::string> names = end(session);
    EXPECT_EQ(view() != ProductViewMode::PROGRESS, isRestored) << description;
    EXPECT_EQ(std::ranges::count(names, kRefresh), isQuitting ? 0 : 1) << description;
    // "Setup" may have been done before it heard of the cancel.
    EXPECT_EQ(std::ranges::count(names, "RESOLVE_ALL_PRODUCTS_IN_LIST_COMMAND"),
              hasFatalError || isQuitting ? 0 : 1)
        << description;
  }
  EXPECT_THAT(announcements, IsEmpty());
}

TEST_F(ZVSessionEndTest, ARetryStartsTheSameOperationAgain) {
  const std::pair<ZVProductWorkflow, const char*> cases[] = {
      {ZV_INSTALL_WORKFLOW, "INIT_DOWNLOAD_WORKFLOW BBBB_2.1"},
      {ZV_UPDATE_WORKFLOW, "initQZMUpdateSessionSignal BBBB_2.1"},
      {ZV_UNINSTALL_WORKFLOW, "INIT_UNINSTALL_WORKFLOW BBBB_2.1"},
  };
  for (const auto& [workflow, start] : cases) {
    SingleProductSession* session = open(workflow, row);
    session->retryAfterFatalError = true;
    started.clear();
    end(session);
    EXPECT_THAT(started, ElementsAre(start));
  }
}

TEST_F(ZVSessionEndTest, ARetryMayTakeTheOlderBuild) {
  test::setFeatures(panel.data, {{"dxv.v1.zvApps.BBBB", "ENABLED"}});
  row->baseProduct->baseVersion = "2.0";
  const auto retry = [this] {
    SingleProductSession* session = open(ZV_INSTALL_WORKFLOW, row);
    session->retryAfterFatalError = session->fallbackOnRetry = true;
    started.clear();
    end(session);
  };
  retry();
  EXPECT_THAT(started, ElementsAre("INIT_DOWNLOAD_WORKFLOW BBBB_2.1")) << "there is no other";
  EXPECT_TRUE(sent.log.has(40, "BBBB 2.1: Could not fallback to ZORB on fatal error!"));
  EXPECT_FALSE(QZMGlobalCommonUtils::isZVFeatureDisabled("BBBB")) << "or it would vanish";

  ProductSessionData* older = panel.addRow("BBBB", "2.0", DeploymentType::ZORB);
  retry();
  EXPECT_THAT(started, ElementsAre("INIT_DOWNLOAD_WORKFLOW BBBB_2.1")) << "the other is there";

  older->productMode = ProductMode::INSTALL;
  {
    const RowClaim install(older->workers, RowWork::INSTALL);
    retry();
    EXPECT_THAT(started, ElementsAre("INIT_DOWNLOAD_WORKFLOW BBBB_2.1")) << "the other is busy";
    EXPECT_FALSE(QZMGlobalCommonUtils::isZVFeatureDisabled("BBBB"));
  }
  retry();
  EXPECT_THAT(started, ElementsAre("INIT_DOWNLOAD_WORKFLOW BBBB_2.0"));
  EXPECT_TRUE(QZMGlobalCommonUtils::isZVFeatureDisabled("BBBB"));
  EXPECT_TRUE(request.isFallback);
}

// Its install then removes no other version.
TEST_F(ZVSessionEndTest, ARemovedVersionIsStillOfferedAsAPreviousOne) {
  SingleProductSession* session = open(ZV_UNINSTALL_WORKFLOW, row);
  row->isOfferedAsPreviousVersion = true;
  end(session);
  EXPECT_TRUE(row->isOfferedAsPreviousVersion);
}

TEST_F(ZVSessionEndTest, AnOlderVersionsEndLetsTheInstallGoOn) {
  const void* told = nullptr;
  on("OLDER_VERSION_UNINSTALL_COMPLETE_NOTIFICATION",
     [&told](auto& notification) { told = notification.getBody(); });
  for (const DeploymentType packageType : {kZV, DeploymentType::ZORB}) {
    SingleProductSession* parent =
        open(ZV_INSTALL_WORKFLOW, panel.addRow("BBBB", packageTypeName(packageType), packageType));
    parent->zvState = ZV_UNINSTALLING_OLD_VERSIONS_STATE;
    parent->dlmState = UNINSTALL_OLD_VERSIONS_STATE;
    SingleProductSession* session = open(ZV_UNINSTALL_WORKFLOW, row);
    session->isOlderVersionUninstall = session->notifyParentSession = true;
    session->parentSessionId = parent->sessionId();
    end(session);
    EXPECT_EQ(parent->zvState == ZV_CLOSING_PRODUCT_SESSION_STATE, packageType == kZV);
    EXPECT_EQ(told == parent, packageType != kZV);
  }
}

TEST_F(ZVSessionEndTest, AnUpdateLeavesTheEndOfTheBarToTheOlderVersions) {
  for (const bool isUpdate : {false, true}) {
    SingleProductSession* session = open(ZV_INSTALL_WORKFLOW, row);
    row->isAppUpdate = isUpdate;
    panel.session.globalSessionData.headerBarSessionKey = row->viewContext;
    row->updateInstallingVo(85, {.isCancelEnabled = false, .updateHeaderBar = false});
    runFrom(session, ZV_PRODUCT_OPERATIONS_COMPLETE_STATE);
    EXPECT_EQ(static_cast<const ProdProgressMode&>(*row->currentView).percent, isUpdate ? 85 : 99);
    ASSERT_FALSE(panel.manager.messagesToUI.empty());
    EXPECT_THAT(panel.manager.messagesToUI.back().second, HasSubstr(isUpdate ? "85" : "99"));
    panel.manager.messagesToUI.clear();
    notify(notifications::ZVProductSessionStateManager::CANCEL_ZV_PRODUCT_OPERATION_COMMAND,
           session);
    ASSERT_TRUE(serveUntilClosed(session));
  }
}

TEST_F(ZVSessionEndTest, TellsAnalyticsThatTheWorkIsDone) {
  const struct {
    ZVProductWorkflow workflow;
    std::vector<std::string> events;
  } cases[] = {
      {ZV_INSTALL_WORKFLOW, {"VORQ_EXTRACT_END", "VORQ_INSTALL_END", "VORQ_APPS_INSTALL_COMPLETE"}},
      {ZV_UPDATE_WORKFLOW, {"VORQ_APPS_UPDATE_SUCCESS", "VORQ_APPS_INSTALL_COMPLETE"}},
      {ZV_UNINSTALL_WORKFLOW, {"VORQ_APPS_UNINSTALL_END"}},
  };
  for (const auto& [workflow, expected] : cases) {
    SingleProductSession* session = open(workflow, row);
    events.clear();
    runFrom(session, ZV_PRODUCT_OPERATIONS_COMPLETE_STATE);
    EXPECT_THAT(events, ElementsAreArray(expected));
    EXPECT_EQ(row->isInstalledInSession, workflow != ZV_UNINSTALL_WORKFLOW);
  }
}

}  // namespace
}  // namespace velto::ProductsPanel
