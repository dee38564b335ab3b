/*
 * Checks what a click on a product row sends: the names of the notifications, their order and the
 * body they carry. Each test builds rows and sessions in a panel, sets the fields that the click
 * handlers look at, then runs a handler while a recorder listens. Where the receiver matters, a
 * command registered with the facade keeps the body, so that a test can tell which row or session
 * was named. The last tests cover the click that installs several rows at once, which first asks
 * the host for rights.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <memory>
#include <string>
#include <vector>

#include "catalog/CatalogueXml.h"
#include "clients/ElevationManagerClient.h"
#include "core/host/ProcessMessageManager.h"
#include "sessions/SingleProductSession.h"
#include "tests/support/Panel.h"
#include "tests/support/Participants.h"
#include "ui/RowActions.h"
#include "updates/SingleUpdateSession.h"

namespace velto::ProductsPanel {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

constexpr auto kZorb = DeploymentType::ZORB;
constexpr auto kZV = DeploymentType::ZV_PACKAGE;
using Names = std::vector<std::string>;

class RowActionsTest : public testing::Test {
 protected:
  // Gives the row an open product session in two steps: the session is stored under a proxy name,
  // then the row's view context is tied to it. The "P" here and the "U" below keep the two names
  // apart when one row has both kinds of session. The panel takes ownership, so the returned
  // pointer is only for looking at the session.
  SingleProductSession* openProductSession(ProductSessionData* row, ZVProductWorkflow workflow) {
    auto* session = panel.productSessions.addProductSessionAndProductProxy(
        "P" + row->viewContext, std::make_unique<SingleProductSession>(row, workflow));
    panel.productSessions.addProductViewVoAndProductProxy(row->viewContext, session);
    return session;
  }
  SingleUpdateSession* openUpdateSession(ProductSessionData* row) {
    auto* session = panel.updateSessions.addUpdateSessionAndUpdateProxy(
        "U" + row->viewContext, std::make_unique<SingleUpdateSession>(row));
    panel.updateSessions.addProductViewVoAndUpdateProxy(row->viewContext, session);
    return session;
  }

  // The recorder lives only as long as the click, so notifications that a test causes before or
  // after it are left out. Names come in the order of sending.
  static Names sentBy(void (*click)(ProductSessionData*), ProductSessionData* row) {
    const test::SentNotifications sent;
    click(row);
    return sent.names();
  }

  // Keeps the body of each notification of that name.
  void listen(const char* name) { FacadeWrapper::getInstance()->registerCommand(name, &receiver); }

  test::Panel panel;
  // Holds addresses only. Tests compare them with the row or session they expect, and never read
  // through them.
  std::vector<const void*> bodies;
  test::Command receiver{
      [this](const auto& notification) { bodies.push_back(notification.getBody()); }};
};

// A row may answer both buttons, one or none. In UPDATE mode the install button sends nothing,
// unless the row is also offered as a previous version: then install starts a download and update
// starts an update session. For an application update or a new version in INSTALL mode, both
// buttons start the same download.
TEST_F(RowActionsTest, InstallAndUpdateStartWhatTheRowOffers) {
  const Names install = {"INIT_DOWNLOAD_WORKFLOW"};
  const Names update = {"initQZMUpdateSessionSignal"};
  const struct {
    const char* description;
    ProductMode mode;
    bool isAppUpdate;
    bool isNewVersion;
    bool isOfferedAsPreviousVersion;
    bool isInstalledInSession;
    Names byInstall;
    Names byUpdate;
  } cases[] = {
      {"not installed", ProductMode::INSTALL, false, false, false, false, install, {}},
      {"just installed", ProductMode::INSTALL, false, false, false, true, install, {}},
      {"installed", ProductMode::INSTALLED, false, false, false, false, install, {}},
      {"has updates", ProductMode::UPDATE, false, false, false, false, {}, update},
      {"previous, has updates", ProductMode::UPDATE, false, false, true, false, install, update},
      {"application update", ProductMode::INSTALL, true, false, false, false, install, install},
      {"new version", ProductMode::INSTALL, false, true, false, false, install, install},
      {"new, has updates", ProductMode::UPDATE, false, true, false, false, {}, update},
      {"new, just installed", ProductMode::INSTALLED, false, true, false, true, install, {}},
      {"not for this machine", ProductMode::NOT_APPLICABLE, false, false, false, false, {}, {}},
  };
  // One row serves all cases, so each case must set all five fields; one left out would keep its
  // value from the case before.
  ProductSessionData* row = panel.addRow("DRAW", "1.0");
  for (const auto& [description, mode, isAppUpdate, isNewVersion, isOffered, isInstalled, byInstall,
                    byUpdate] : cases) {
    SCOPED_TRACE(description);
    row->productMode = mode;
    row->isAppUpdate = isAppUpdate;
    row->isNewVersion = isNewVersion;
    row->isOfferedAsPreviousVersion = isOffered;
    row->isInstalledInSession = isInstalled;
    EXPECT_EQ(sentBy(handleInstallClickAction, row), byInstall);
    EXPECT_EQ(sentBy(handleUpdateClickAction, row), byUpdate);
  }
}

TEST_F(RowActionsTest, AnInstallNeedsALanguageSetAndIsThePanelsOwn) {
  // The same click on a row made with addRow, below, does start an install, so it is the kind of
  // row that stops this one.
  ProductSessionData* withoutLanguage = panel.addStandAloneRow("FONT", "1.0");
  EXPECT_THAT(sentBy(handleInstallClickAction, withoutLanguage), IsEmpty());

  ProductSessionData* row = panel.addRow("DRAW", "1.0");
  // Starts with a foreign value, so the check at the end proves that the click itself writes the
  // field.
  row->requestingClient = "another";
  listen("INIT_DOWNLOAD_WORKFLOW");
  handleInstallClickAction(row);
  EXPECT_THAT(bodies, ElementsAre(row));
  EXPECT_EQ(row->requestingClient, "VORQ");
}

TEST_F(RowActionsTest, AnUpdateNamesItsRow) {
  ProductSessionData* row = panel.addRow("DRAW", "1.0");
  row->productMode = ProductMode::UPDATE;
  UpdateStateMachineVo request;
  // Copies the request while it is being delivered, so the checks below do not need the body to
  // outlive the notification.
  test::Command updates([&](const auto& notification) {
    request = *test::bodyAs<const UpdateStateMachineVo>(notification);
  });
  FacadeWrapper::getInstance()->registerCommand("initQZMUpdateSessionSignal", &updates);
  handleUpdateClickAction(row);
  EXPECT_EQ(request.productSessionData, row);
  EXPECT_FALSE(request.isAfterInstallUpdate);
}

// For kZorb rows an uninstall workflow decides first, whatever the mode; otherwise INSTALL and
// INSTALLED lead to the product session, UPDATE and NOT_APPLICABLE to the update session. For kZV
// rows every case here leads to the product session, and the mode only matters in that
// NOT_APPLICABLE has no retry.
TEST_F(RowActionsTest, CancelAndRetryReachTheSessionThatWorks) {
  const std::string cancelUpdates = "updateSessionCancelSignal";
  const std::string retryUpdates = "handleUpdateErrorRetrySignal";
  const std::string retryInstall = "PRODUCT_RETRY_BUTTON_CLICKED";  // names the row, no session
  const struct {
    DeploymentType packageType;
    ProductMode mode;
    bool isUninstall;
    std::string byCancel;
    std::string byRetry;
  } cases[] = {
      {kZorb, ProductMode::INSTALL, false, "PRODUCT_CANCEL_CLICKED", retryInstall},
      {kZorb, ProductMode::INSTALLED, false, "PRODUCT_CANCEL_CLICKED", retryInstall},
      {kZorb, ProductMode::UPDATE, false, cancelUpdates, retryUpdates},
      {kZorb, ProductMode::NOT_APPLICABLE, false, cancelUpdates, ""},
      {kZorb, ProductMode::INSTALLED, true, "END_UNINSTALL_WORKFLOW", "HANDLE_RETRY_CLICKED"},
      {kZorb, ProductMode::UPDATE, true, "END_UNINSTALL_WORKFLOW", "HANDLE_RETRY_CLICKED"},
      {kZV, ProductMode::INSTALL, false, "CANCEL_ZV_PRODUCT_OPERATION", "HANDLE_ZV_ERROR_RETRY"},
      {kZV, ProductMode::UPDATE, false, "CANCEL_ZV_PRODUCT_OPERATION", "HANDLE_ZV_ERROR_RETRY"},
      {kZV, ProductMode::NOT_APPLICABLE, false, "CANCEL_ZV_PRODUCT_OPERATION", ""},
      {kZV, ProductMode::INSTALLED, true, "CANCEL_ZV_PRODUCT_OPERATION", "HANDLE_ZV_ERROR_RETRY"},
      {kZV, ProductMode::UPDATE, true, "CANCEL_ZV_PRODUCT_OPERATION", "HANDLE_ZV_ERROR_RETRY"},
  };
  // Bodies are kept only for names that have been registered, so this comes before the first
  // click. Several names repeat and are registered again with the same receiver, yet each click
  // must still yield one body.
  for (const auto& [packageType, mode, isUninstall, byCancel, byRetry] : cases) {
    for (const std::string& name : {byCancel, byRetry}) listen(name.c_str());
  }
  int version = 0;
  for (const auto& [packageType, mode, isUninstall, byCancel, byRetry] : cases) {
    SCOPED_TRACE(packageTypeName(packageType) + " " + std::to_string(static_cast<int>(mode)) + " " +
                 byCancel);
    // A new version each time, "1" to "11", gives every case its own row, free of the sessions of
    // earlier cases.
    ProductSessionData* row = panel.addRow("DRAW", std::to_string(++version), packageType);
    row->productMode = mode;
    // Both kinds of session are open on each row. The handler therefore cannot pass by taking the
    // only session there is; it has to choose by package type, mode and workflow.
    SingleProductSession* product =
        openProductSession(row, isUninstall ? ZV_UNINSTALL_WORKFLOW : ZV_INSTALL_WORKFLOW);
    SingleUpdateSession* updates = openUpdateSession(row);

    bodies.clear();
    EXPECT_THAT(sentBy(handleCancelClickAction, row), ElementsAre(byCancel));
    // Cancelling an update sends a body that the update session keeps in its own list, so one
    // entry is expected there and it must be the one received. Any other cancel leaves the list
    // empty and passes the product session itself. The size is asserted, not just expected,
    // because the first entry is read next.
    const auto& owned = updates->notificationBodies;
    ASSERT_EQ(owned.size(), byCancel == cancelUpdates);
    EXPECT_THAT(bodies, ElementsAre(owned.empty() ? product : static_cast<void*>(owned[0].get())));

    bodies.clear();
    EXPECT_EQ(sentBy(handleRetryClickAction, row), byRetry.empty() ? Names() : Names{byRetry});
    // With no retry there is no body to compare, and the install retry carries text instead of a
    // session.
    if (byRetry.empty() || byRetry == retryInstall) continue;
    EXPECT_THAT(bodies,
                ElementsAre(byRetry == retryUpdates ? updates : static_cast<void*>(product)));
  }
}

TEST_F(RowActionsTest, WithoutASessionThereIsNothingToCancelOrTryAgain) {
  for (const DeploymentType packageType : {kZorb, kZV}) {
    ProductSessionData* row = panel.addRow("DRAW", packageTypeName(packageType), packageType);
    for (const ProductMode mode : {ProductMode::INSTALL, ProductMode::UPDATE}) {
      row->productMode = mode;
      EXPECT_THAT(sentBy(handleCancelClickAction, row), IsEmpty());
      EXPECT_THAT(sentBy(handleRetryClickAction, row), IsEmpty());
    }
    // The row now counts as busy with a removal, in UPDATE mode from the loop above, but there is
    // still no session that could receive the retry.
    test::keepBusy(*row, RowWork::REMOVAL);
    EXPECT_THAT(sentBy(handleRetryClickAction, row), IsEmpty());
  }
}

// It may come from an alert about an error that is over.
TEST_F(RowActionsTest, ARetryAnswersNoDialog) {
  listen("HANDLE_ZV_ERROR_RETRY");
  ProductSessionData* row = panel.addRow("DRAW", "1.0", kZV);
  SingleProductSession* session = openProductSession(row, ZV_INSTALL_WORKFLOW);
  // The same session is tried twice, so only the flag can make the difference: one notification
  // while it is false, none once it is true.
  for (const bool isUserAsked : {false, true}) {
    session->isUserAsked = isUserAsked;
    EXPECT_THAT(sentBy(handleRetryClickAction, row), testing::SizeIs(isUserAsked ? 0 : 1));
  }
}

// The receiver may renew the list, and with it the row.
TEST_F(RowActionsTest, ARetryOutlivesItsRow) {
  ProductSessionData* row = panel.addRow("DRAW", "1.0");
  std::string context;
  // The list is renewed before the body is read. A body that pointed into the row's own text would
  // be stale by then, so the sender has to keep the text alive until the delivery is over.
  test::Command retry([&](const auto& notification) {
    panel.session.productsContainer->resetProductData();
    context = test::bodyAs<const char>(notification);
  });
  FacadeWrapper::getInstance()->registerCommand("PRODUCT_RETRY_BUTTON_CLICKED", &retry);
  openProductSession(row, ZV_INSTALL_WORKFLOW);
  handleRetryClickAction(row);
  EXPECT_EQ(context, "DRAW_1.0");
}

// The newer version's row offers to uninstall the version that it is to replace.
TEST_F(RowActionsTest, AnApplicationUpdateUninstallsTheHighestInstalledVersion) {
  panel.addRow("DRAW", "1.0");
  ProductSessionData* installed = panel.addRow("DRAW", "2.0");
  // Version 3.0 is in the uninstall set too, but its INSTALL mode means that it is not installed.
  // It is passed over, and 2.0 wins over 1.0.
  panel.addRow("DRAW", "3.0")->productMode = ProductMode::INSTALL;
  ProductSessionData* newer = panel.addRow("DRAW", "4.0");
  newer->productMode = ProductMode::INSTALL;
  newer->isAppUpdate = true;
  for (const char* version : {"1.0", "2.0", "3.0"}) {
    newer->uninstallSet.insert({{"DRAW", version}, true});
  }
  // Notes at each refresh whether the row to be removed shows a workflow. The receiver of the
  // start only records it, so the first refresh finds the row busy (true), the mark is then taken
  // back, and the second refresh finds it idle (false).
  std::vector<bool> wasListedAsBusy;
  test::Command list([&](const auto&) { wasListedAsBusy.push_back(installed->isWorkflowShown()); });
  FacadeWrapper::getInstance()->registerCommand("REFRESH_PRODUCTS_ARRAY_LIST_COMMAND", &list);
  listen("INIT_UNINSTALL_WORKFLOW");
  EXPECT_THAT(
      sentBy(handleUninstallClickAction, newer),
      ElementsAre("REFRESH_PRODUCTS_ARRAY_LIST_COMMAND", "INIT_UNINSTALL_WORKFLOW",
                  "RESOLVE_ALL_PRODUCTS_IN_LIST_COMMAND", "REFRESH_PRODUCTS_ARRAY_LIST_COMMAND"))
      << "nobody has begun, and the list is as before";
  EXPECT_THAT(wasListedAsBusy, ElementsAre(true, false));
  EXPECT_THAT(bodies, ElementsAre(installed));

  // This time the row has work of its own. It stays busy after the click, so the resolve and the
  // second refresh that would restore the list do not follow.
  test::keepBusy(*installed, RowWork::INSTALL);
  EXPECT_THAT(sentBy(handleUninstallClickAction, newer),
              ElementsAre("REFRESH_PRODUCTS_ARRAY_LIST_COMMAND", "INIT_UNINSTALL_WORKFLOW"));

  // Without versions in its set, the application update has nothing to uninstall and stays silent,
  // while an ordinary installed row names itself.
  newer->uninstallSet.clear();
  EXPECT_THAT(sentBy(handleUninstallClickAction, newer), IsEmpty());
  bodies.clear();
  handleUninstallClickAction(installed);
  EXPECT_THAT(bodies, ElementsAre(installed));
}

TEST_F(RowActionsTest, SayThatThereIsNoRow) {
  const struct {
    void (*click)(ProductSessionData*);
    const char* warning;
  } cases[] = {
      {handleInstallClickAction, "Ignoring install event as we could not get ProductSessionData"},
      {handleUpdateClickAction, "Ignoring update event as we could not get ProductSessionData"},
      {handleCancelClickAction, "Ignoring cancel event as we could not get ProductSessionData"},
      {handleRetryClickAction, "Ignoring retry event as we could not get ProductSessionData"},
      {handleLaunchAppClickAction,
       "Ignoring Launch App event as we could not get ProductSessionData"},
      {handleUninstallClickAction,
       "Ignoring uninstall event as we could not get ProductSessionData"},
  };
  // The recorder is made anew for each handler, so a warning logged by an earlier click cannot
  // satisfy a later case.
  for (const auto& [click, warning] : cases) {
    const test::SentNotifications sent;
    click(nullptr);
    EXPECT_TRUE(sent.log.has(40, warning)) << warning;
    EXPECT_THAT(sent.names(), IsEmpty());
  }
}

// Adds three new versions ready to install, each of another product. The rows are kept in the
// order they were added, which is also the order in which the tests expect installs to start.
class InstallAllTest : public RowActionsTest {
 protected:
  InstallAllTest() {
    panel.manager.elevationClient = &elevation;
    for (const char* sapCode : {"DRAW", "FILM", "FONT"}) {
      ProductSessionData* row = panel.addRow(sapCode, "1.0");
      row->productMode = ProductMode::INSTALL;
      row->isNewVersion = true;
      row->setCurrentProdViewMode(ProductViewMode::NEW_VERSION);
      panel.session.productsContainer->updateLatestVersionMapForProduct(sapCode);
      rows.push_back(row);
    }
  }

  ElevationManagerClient elevation{GetMessageManager()};
  std::vector<ProductSessionData*> rows;
};

// Only XML without a refusal counts as consent: a reply with no result element is granted, but a
// result element that is present and empty is not, nor is the bare word "success".
TEST_F(InstallAllTest, NeedsAdministratorRightsOnce) {
  const struct {
    const char* reply;
    bool isGranted;
  } cases[] = {
      {"<output><result>success</result></output>", true},
      {"<output/>", true},
      {"<output><result>failure</result></output>", false},
      {"<output><result/></output>", false},
      {"success", false},
      {"", false},
  };
  listen("INIT_DOWNLOAD_WORKFLOW");
  // The middle row must be skipped in every case, so a granted click starts the first and the
  // third.
  test::keepBusy(*rows[1]);
  for (const auto& [reply, isGranted] : cases) {
    SCOPED_TRACE(reply);
    bodies.clear();
    panel.host.answer("LaunchLumoraHelper", reply);
    // Messages add up over the cases, so the count is compared with the one before the click.
    // Exactly one more means that two installs share a single question. The receiver only records,
    // so the other rows are still free for the next case.
    const std::size_t asked = panel.host.messages().size();
    handleInstallAllClickAction();
    EXPECT_EQ(panel.host.messages().size(), asked + 1);
    if (isGranted) {
      EXPECT_THAT(bodies, ElementsAre(rows[0], rows[2]));
    } else {
      EXPECT_THAT(bodies, IsEmpty());
    }
  }
}

TEST_F(InstallAllTest, AsksForNoRightsWhileTheUserGoes) {
  panel.productSessions.isQuittingAll = true;
  handleInstallAllClickAction();
  EXPECT_THAT(panel.host.messages(), IsEmpty());
}

// The first install makes all rows busy while the click is still being handled. The second and
// third row must then be left out, so a row's state has to be looked at just before its own start,
// not once for all at the beginning.
TEST_F(InstallAllTest, LeavesOutWhatIsBusyByThen) {
  panel.host.answer("LaunchLumoraHelper", "<output/>");
  std::vector<const void*> started;
  test::Command install([&](const auto& notification) {
    started.push_back(notification.getBody());
    for (const ProductSessionData* row : rows) test::keepBusy(*row);
  });
  FacadeWrapper::getInstance()->registerCommand("INIT_DOWNLOAD_WORKFLOW", &install);
  handleInstallAllClickAction();
  EXPECT_THAT(started, ElementsAre(rows[0]));
  // Now no row is free, and the click does not even ask for rights: the host has still seen just
  // one message.
  handleInstallAllClickAction();
  EXPECT_THAT(started, ElementsAre(rows[0]));
  EXPECT_THAT(panel.host.messageNames(), ElementsAre("LaunchLumoraHelper"));
}

}  // namespace
}  // namespace velto::ProductsPanel
