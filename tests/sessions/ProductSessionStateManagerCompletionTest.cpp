#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <string>
#include <vector>

#include "catalog/LocalizedProduct.h"
#include "platform/Clock.h"
#include "sessions/ProductSessionStateManager.h"
#include "tests/sessions/DownloadMachine.h"
#include "tests/support/Participants.h"
#include "tests/support/Sessions.h"
#include "ui/BaseProdViewMode.h"
#include "updates/SingleUpdateSession.h"

namespace velto::ProductsPanel {
namespace {

using test::resultFor;
using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Not;
using Names = std::vector<std::string>;

constexpr char kClosed[] = "closeSessionCompleteSignal";
constexpr char kList[] = "REFRESH_PRODUCTS_ARRAY_LIST_COMMAND";
constexpr char kAnnounce[] = "INSTALLATION_COMPLETE_COMMAND";

class ProductSessionCompletionTest : public testing::Test {
 protected:
  // A session that removes three older versions.
  SingleProductSession* openUpdate() {
    std::set<ProductKey> versions;
    for (const char* version : {"1.0", "2.0", "3.0"}) {
      older.push_back(panel.addRow("DRAW", version));
      older.back()->isInstalled = true;
      versions.emplace("DRAW", version);
    }
    return panel.open("4.0", {.olderVersions = versions});
  }

  test::DownloadMachine panel;
  const platform::Replaceable<void(double)>::Replacement clock =
      platform::sleepMs.replaceWith([](double) {});
  std::vector<ProductSessionData*> older;
};

TEST_F(ProductSessionCompletionTest, OnlyARunningInstallCanEnd) {
  SingleProductSession* session = panel.open("1.0");
  session->dlmState = PRODUCT_UNINSTALLING_STATE;
  const test::SentNotifications sent;
  notify(notifications::ProductSessionStateManager::INSTALL_COMPLETE_NOTIFICATION_COMMAND,
         resultFor(session).c_str());
  EXPECT_THAT(sent.followers(), IsEmpty());
  EXPECT_EQ(session->dlmState, PRODUCT_UNINSTALLING_STATE);
}

TEST_F(ProductSessionCompletionTest, AnInstallWithAnErrorEndsTheSession) {
  SingleProductSession* session = openUpdate();
  session->dlmState = PRODUCT_INSTALLING_STATE;
  const test::SentNotifications sent;
  notify(notifications::ProductSessionStateManager::INSTALL_COMPLETE_NOTIFICATION_COMMAND,
         resultFor(session, "<exitCode>1</exitCode>").c_str());
  EXPECT_THAT(test::statesIn(sent.log),
              ElementsAre("PRODUCT_INSTALL_COMPLETE_STATE", "CLOSING_QZM_SESSION_STATE"));
  EXPECT_THAT(sent.names(), Not(Contains("INIT_UNINSTALL_WORKFLOW")));
}

TEST_F(ProductSessionCompletionTest, RemovesAllOlderVersionsBeforeItLooksForUpdates) {
  SingleProductSession* session = openUpdate();
  session->hidePreviousVersionProducts();
  std::vector<const ProductSessionData*> removed;
  test::Command uninstall([&](const auto& notification) {
    EXPECT_EQ(notification.getType(), "AppUpdate");
    const auto* request = test::bodyAs<const OlderVersionUninstallRequest>(notification);
    EXPECT_EQ(request->parentSessionId, "4.0");
    removed.push_back(request->productSessionData);
  });
  test::answer("INIT_UNINSTALL_WORKFLOW", uninstall);
  session->dlmState = PRODUCT_INSTALLING_STATE;
  notify(notifications::ProductSessionStateManager::INSTALL_COMPLETE_NOTIFICATION_COMMAND,
         resultFor(session).c_str());
  for (int i = 1; i <= 3; ++i) {
    EXPECT_EQ(removed.size(), i);
    EXPECT_EQ(session->dlmState, UNINSTALL_OLD_VERSIONS_STATE);
    EXPECT_TRUE(older[0]->isHiddenPreviousVersion());
    notify(notifications::ProductSessionStateManager::
               OLDER_VERSION_UNINSTALL_COMPLETE_NOTIFICATION_COMMAND,
           session);
  }
  EXPECT_EQ(removed.size(), 3u);
  EXPECT_EQ(session->dlmState, PRODUCT_CHECK_UPDATES_AFTER_INSTALL_STATE);
  EXPECT_FALSE(older[0]->isHiddenPreviousVersion());
}

TEST_F(ProductSessionCompletionTest, TellsHowTheUpdatesEnded) {
  const struct {
    const char* description;
    bool isDone;
    bool isIncomplete;
    bool isPreviousVersion;
    bool isShownAsComplete;
    bool isAnnounced;
  } cases[] = {
      {"all are installed", true, false, false, true, true},
      {"some are missing", true, true, false, false, true},
      {"they still go on", false, false, false, false, true},
      // It is announced when the session has closed.
      {"a previous version", true, false, true, true, false},
  };
  int version = 0;
  for (const auto& [description, isDone, isIncomplete, isPreviousVersion, isShownAsComplete,
                    isAnnounced] : cases) {
    SCOPED_TRACE(description);
    SingleProductSession* session = panel.open(std::to_string(++version));
    session->dlmState = PRODUCT_APPLY_UPDATES_AFTER_INSTALL_STATE;
    session->isPreviousVersionInstall = isPreviousVersion;
    ProductSessionData* row = session->row();
    row->isInstalledByDownloadManager = row->isAppUpdate = true;
    const UpdateAfterInstallCompleteVo updates{session, isDone, isIncomplete};
    const test::SentNotifications sent;
    notify(notifications::ProductSessionStateManager::APPLY_UPDATES_COMPLETE_NOTIFICATION_COMMAND,
           &updates);
    EXPECT_FALSE(row->isInstalledByDownloadManager);
    EXPECT_FALSE(row->isAppUpdate) << "a click would open the version before";
    EXPECT_EQ(row->currentView != nullptr &&
                  row->currentView->getCurrentProdViewMode() == ProductViewMode::INSTALL_COMPLETE,
              isShownAsComplete);
    EXPECT_EQ(std::ranges::count(sent.names(), kAnnounce), isAnnounced);
    EXPECT_EQ(session->dlmState, CLOSING_QZM_SESSION_STATE);
    EXPECT_THAT(panel.usageEvents, IsEmpty()) << "nothing was cancelled";
  }
}

TEST_F(ProductSessionCompletionTest, AnErrorIsNoCompletion) {
  SingleProductSession* session = panel.open("1.0");
  session->dlmState = PRODUCT_APPLY_UPDATES_AFTER_INSTALL_STATE;
  session->errorState = ProductSessionErrorState::RETRYABLE;
  const UpdateAfterInstallCompleteVo updates{.session = session, .isDone = true};
  const test::SentNotifications sent;
  notify(notifications::ProductSessionStateManager::APPLY_UPDATES_COMPLETE_NOTIFICATION_COMMAND,
         &updates);
  EXPECT_THAT(sent.followers(), IsEmpty());
}

TEST_F(ProductSessionCompletionTest, TheRowKnowsWhereItsApplicationIs) {
  panel.host.answer("getProductInstalledDirectoryForProduct", [](const MessageObject& question) {
    return question.xmlData.find(">payload<") == std::string::npos
               ? ""
               : "<result><installDir>/Applications/Draw</installDir></result>";
  });
  panel.host.answer("getIfNonZorbProdInstalled", [](const MessageObject& question) {
    return question.xmlData.find(">com.draw<") == std::string::npos
               ? ""
               : "<result><installed>true</installed><installDir>/Other</installDir></result>";
  });
  const struct {
    DeploymentType packageType;
    const char* payload;
    const char* bundleId;
    const char* path;
    const char* resolved;
  } cases[] = {
      {DeploymentType::ZORB, "payload", "", "[INSTALLDIR]/Draw.app", "/Applications/Draw/Draw.app"},
      {DeploymentType::ZORB, "payload", "", "/Elsewhere/Draw.app", "/Elsewhere/Draw.app"},
      {DeploymentType::ZORB, "payload", "", "", ""},
      {DeploymentType::ZORB, "", "com.draw", "[INSTALLDIR]/Draw.app", ""},
      {DeploymentType::ZORB, "other", "", "[INSTALLDIR]/Draw.app", ""},
      {DeploymentType::APPLICATION, "payload", "com.draw", "[INSTALLDIR]/Draw.app",
       "/Other/Draw.app"},
      {DeploymentType::APPLICATION, "payload", "com.other", "[INSTALLDIR]/Draw.app", ""},
  };
  int version = 0;
  for (const auto& [packageType, payload, bundleId, path, resolved] : cases) {
    SingleProductSession* session = panel.open(std::to_string(++version));
    SCOPED_TRACE(version);
    session->dlmState = PRODUCT_APPLY_UPDATES_AFTER_INSTALL_STATE;
    session->launchablePayload.payloadId = payload;
    session->launchPath = path;
    ProductSessionData* row = session->row();
    row->localizedProduct->packageType = packageType;
    row->localizedProduct->bundleId = bundleId;
    row->launchPath = "earlier";
    const UpdateAfterInstallCompleteVo updates{.session = session, .isDone = true};
    notify(notifications::ProductSessionStateManager::APPLY_UPDATES_COMPLETE_NOTIFICATION_COMMAND,
           &updates);
    EXPECT_EQ(row->launchPath, resolved);
    EXPECT_EQ(session->resolvedLaunchPath, resolved);
    EXPECT_EQ(static_cast<ProdInstallCompleteMode&>(*row->currentView).launchPath, resolved);
  }
}

TEST_F(ProductSessionCompletionTest, AClosedSessionLeavesTheRowAsItNowIs) {
  const char* const kResolveAll = "RESOLVE_ALL_PRODUCTS_IN_LIST_COMMAND";
  const char* const kActions = "PERFORM_POST_INSTALL_ACTIONS";
  const struct {
    const char* description;
    bool isInstalled;
    bool isPreviousVersion;
    bool hasActions;
    bool isQuitting;
    Names requests;
  } cases[] = {
      {"installed", true, false, false, false, {kResolveAll, kList}},
      {"installed for a request", true, false, true, false, {kResolveAll, kList, kActions}},
      {"a previous version", true, true, false, false, {kResolveAll, kList, kAnnounce}},
      {"cancelled", false, false, true, false, {kResolveAll, kList}},
      {"cancelled by the end",
       false,
       false,
       false,
       true,
       {"RESOLVE_INSTALL_LANGUAGE_FOR_SINGLE_PRODUCT_COMMAND", kList}},
  };
  int version = 0;
  for (const auto& [description, isInstalled, isPreviousVersion, hasActions, isQuitting, requests] :
       cases) {
    SCOPED_TRACE(description);
    SingleProductSession* session = panel.open(std::to_string(++version));
    if (hasActions) session->request.actionLists = {"actions"};
    ProductSessionData* row = session->row();
    row->productMode = isInstalled ? ProductMode::INSTALLED : ProductMode::INSTALL;
    row->isInstalledInSession = row->isInstalled = isInstalled;
    session->versionBefore.emplace();
    row->isNewVersion = row->isAppUpdate = isInstalled;
    session->isPreviousVersionInstall = isPreviousVersion;
    panel.productSessions.isQuittingAll = isQuitting;
    const std::size_t messages = panel.host.messages().size();
    const test::SentNotifications sent;
    test::send(kClosed, resultFor(session).c_str());

    Names expected = requests;
    for (const char* name : {"removeJobFromSessionQueueSignal", "removeFromHeaderBarQueueSignal",
                             "sessionStopSignal"}) {
      expected.push_back(name);
    }
    EXPECT_EQ(sent.followers(), expected);
    EXPECT_EQ(findOpenSession(session), nullptr);
    EXPECT_FALSE(row->isWorkflowActive());
    EXPECT_FALSE(row->isNewVersion || row->isAppUpdate);
    EXPECT_EQ(panel.host.messages().size() > messages, isInstalled) << "others are told";
  }
}

// A cancelled removal has let go of the row before it closes.
TEST_F(ProductSessionCompletionTest, AClosedSessionLeavesTheRowToTheUpdateThatCameMeanwhile) {
  SingleProductSession* removal =
      test::openSession(panel, "1.0", DeploymentType::ZORB, ZV_UNINSTALL_WORKFLOW);
  removal->rowClaim.giveBack();
  ProductSessionData* row = removal->row();
  SingleUpdateSession* update = panel.updateSessions.addUpdateSessionAndUpdateProxy(
      "U", std::make_unique<SingleUpdateSession>(row));
  panel.updateSessions.addProductViewVoAndUpdateProxy(row->viewContext, update);
  test::send(kClosed, resultFor(removal).c_str());
  EXPECT_TRUE(row->isWorkflowActive());
  EXPECT_EQ(findOpenSession(removal), nullptr);
}

// They would be missing in the list for good.
TEST_F(ProductSessionCompletionTest, ACancelledUpdateListsTheOlderVersionsAgain) {
  SingleProductSession* session = openUpdate();
  session->hidePreviousVersionProducts();
  session->dlmState = UNINSTALL_OLD_VERSIONS_STATE;
  session->row()->isInstalledInSession = true;
  notify(notifications::ProductSessionStateManager::PRODUCT_CANCEL_CLICKED_COMMAND, session);
  std::vector<bool> hidden;
  test::Command list([&](const auto&) {
    for (const auto* row : older) hidden.push_back(row->isHiddenPreviousVersion());
  });
  test::answer(kList, list);
  test::send(kClosed, resultFor(session).c_str());
  EXPECT_THAT(hidden, ElementsAre(false, false, false));
}

TEST_F(ProductSessionCompletionTest, ACancelledRemovalAllowsToQuitAgain) {
  for (const auto state : {START_UNINSTALL_STATE, PRODUCT_UNINSTALLING_STATE}) {
    SingleProductSession* session = panel.open(std::to_string(state));
    session->uninstallData.addUninstallXmlToList("<Deployment/>");
    notify(notifications::ProductSessionStateManager::MEDIA_INFORMATION_PARSED_NOTIFICATION_COMMAND,
           session);
    EXPECT_FALSE(panel.manager.isQuitEnabled);
    session->dlmState = state;
    notify(notifications::ProductSessionStateManager::PRODUCT_CANCEL_CLICKED_COMMAND, session);
    test::send(kClosed, resultFor(session).c_str());
    EXPECT_TRUE(panel.manager.isQuitEnabled);
  }
}

TEST_F(ProductSessionCompletionTest, OtherMachinesEndTheirSessionsThemselves) {
  SingleProductSession* removal =
      test::openSession(panel, "1.0", DeploymentType::ZORB, ZV_UNINSTALL_WORKFLOW);
  removal->uninstallStep = UninstallStep::FINISHED;
  SingleProductSession* ofSetup = test::openSession(panel, "2.0", DeploymentType::ZV_PACKAGE);
  for (const auto& [session, request] : {std::pair(removal, "UNINSTALL_DLM_SESSION_CLOSED_COMMAND"),
                                         std::pair(ofSetup, "ZV_NATIVE_SESSION_CLOSED")}) {
    const test::SentNotifications sent;
    test::send(kClosed, resultFor(session).c_str());
    EXPECT_THAT(sent.followers(), ElementsAre(request));
    EXPECT_EQ(findOpenSession(session), session);
  }
}

}  // namespace
}  // namespace velto::ProductsPanel
