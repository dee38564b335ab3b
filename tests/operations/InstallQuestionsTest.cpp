/*
 * Runs the questions that precede an install through the real state and workflow managers, for
 * both package types. A test opens a session, clicks its way through the dialogs and looks in sent
 * for the notification that ends the matter: a closed session after a refusal or a cancellation,
 * or a request for elevation after full consent. The package types part at the end, where one asks
 * through a notification and the other through a message to the host. A separate test clicks on a
 * row and expects the question about a previous version.
 */
#include <gmock/gmock.h>

#include <filesystem>
#include <set>
#include <string>

#include "catalog/CatalogueXml.h"
#include "clients/ElevationManagerClient.h"
#include "core/host/ProcessMessageManager.h"
#include "sessions/ProductSessionStateManager.h"
#include "sessions/ProductSessionWorkflowManager.h"
#include "sessions/ZVProductSessionStateManager.h"
#include "tests/operations/Prompts.h"
#include "tests/support/BusinessLayer.h"
#include "tests/support/Features.h"
#include "tests/support/InstalledProducts.h"
#include "tests/support/InterfaceLayer.h"
#include "ui/RowActions.h"
#include "yelmutils/FileUtils.h"

namespace velto::ProductsPanel {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pair;

// The questions before an install, as the real machines ask them.
class InstallQuestionsTest : public test::PromptTest {
 protected:
  InstallQuestionsTest() {
    panel.manager.elevationClient = &elevation;
    registerFor(downloadEvents, {"EXEUCTE_PRODUCT_DOWNLOAD_WORKFLOW", "PRODUCT_CANCEL_CLICKED"});
    registerFor(downloadDriver, {"EXECUTE_PRODUCT_SESSION_WORKFLOW"});
    registerFor(setup, {"EXECUTE_ZV_PRODUCT_STATE_MACHINE", "CANCEL_ZV_PRODUCT_OPERATION"});
    // The two outcomes that the tests look for in sent.
    listen({"ACQUIRE_ADMIN_ELEVATION", "CLOSE_DLM_SESSION_NOTIFICATION"});
    test::setFeatures(panel.data, {{"dxv.v1.apps.QZ2015UpdateWorkflow", "ENABLED"}});
  }

  // Of a product about which there is much to ask.
  SingleProductSession* open(DeploymentType packageType) {
    // Counted up before use, so the first session is of version 2 and each later one of a version
    // not used before. Sessions from earlier rounds of a loop can't be mistaken for it.
    SingleProductSession* opened = test::openSession(panel, std::to_string(++version), packageType);
    ProductSessionData* product = opened->row();
    product->baseProduct->customData["showNotice"] = {"true"};
    product->baseProduct->isInCurrentVersionGroup = true;
    product->isAppUpdate = product->isNewVersion = true;
    opened->resetSessionData();
    // Nobody has seen the notice yet.
    std::string folder;
    YELMUtils::FileUtils::GetDirectoryPath(YELMUtils::FileUtils::UserVelto, folder);
    std::filesystem::remove_all(folder);
    // The end of the previous round would otherwise still be there when a test expects nothing to
    // have been sent.
    sent.clear();
    notify(notifications::ProductUtilitiesCommand::HANDLE_PRE_INSTALL_WARNING_COMMAND, opened);
    return opened;
  }

  int version = 1;
  ElevationManagerClient elevation{GetMessageManager()};
  ProductSessionStateManager downloadEvents;
  ProductSessionWorkflowManager downloadDriver;
  ZVProductSessionStateManager setup;
};

// The number declined is the index of the refused question, and 3, one past the last, means that
// none is refused. With 1, the notice gets "primary", the update confirmation gets "tertiary", and
// the third question must not appear.
TEST_F(InstallQuestionsTest, FollowEachOtherUntilOneIsDeclined) {
  // The button that refuses is not the same in each dialog, so it is listed along with the style.
  const std::pair<PopupVo::Style, const char*> questions[] = {
      {PopupVo::PRIVACY_NOTICE, "secondary"},
      {PopupVo::FULL_APP_UPDATE_CONFIRMATION, "tertiary"},
      {PopupVo::FULL_APP_UPDATE_CONFIRMATION_WITH_ADVANCED_OPTIONS, "secondary"}};
  for (const DeploymentType packageType : {kZorb, kZV}) {
    for (std::size_t declined = 0; declined <= std::size(questions); ++declined) {
      SCOPED_TRACE(testing::Message() << packageTypeName(packageType) << ", declined " << declined);
      SingleProductSession* opened = open(packageType);
      for (std::size_t i = 0; i <= declined && i < std::size(questions); ++i) {
        ASSERT_NE(dialog(), nullptr);
        EXPECT_EQ(dialog()->style, questions[i].first);
        // Nothing may be closed or elevated while a question is still open.
        EXPECT_THAT(sent, IsEmpty());
        click(i == declined ? questions[i].second : "primary");
      }
      EXPECT_EQ(dialog(), nullptr);
      if (declined < std::size(questions)) {
        EXPECT_THAT(sent, ElementsAre(Pair("CLOSE_DLM_SESSION_NOTIFICATION", opened)));
      } else if (packageType == kZorb) {
        EXPECT_THAT(sent, ElementsAre(Pair("ACQUIRE_ADMIN_ELEVATION", opened)));
      } else {
        // This package type asks for elevation in a message to the host, not through the
        // notification expected above.
        EXPECT_THAT(panel.host.messageNames(), testing::Contains("ElevatedTaskRequest"));
      }
    }
  }
}

// Its native session takes a while to close.
TEST_F(InstallQuestionsTest, NoAnswerRevivesACancelledInstall) {
  for (const DeploymentType packageType : {kZorb, kZV}) {
    // Stops at two answers, so that one of the three questions is still open when the cancellation
    // arrives.
    for (int answered = 0; answered < 3; ++answered) {
      SCOPED_TRACE(testing::Message() << packageTypeName(packageType) << ", answered " << answered);
      SingleProductSession* opened = open(packageType);
      for (int i = 0; i < answered; ++i) click("primary");
      // Each package type has its own notification for cancelling.
      test::send(packageType == kZV ? "CANCEL_ZV_PRODUCT_OPERATION" : "PRODUCT_CANCEL_CLICKED",
                 opened);
      EXPECT_THAT(sent, ElementsAre(Pair("CLOSE_DLM_SESSION_NOTIFICATION", opened)));
      // A click that comes too late. It must neither bring up the next question nor add a second
      // close or a request for elevation to the one notification already sent.
      click("primary");
      EXPECT_EQ(dialog(), nullptr);
      EXPECT_EQ(sent.size(), 1u);
    }
  }
}

// Another version that is being installed may have taken it off the list since the user's click.
TEST(PreviousVersionQuestionTest, ComesAlsoWhenTheListNoLongerOffersTheVersion) {
  for (const bool isOfSetup : {false, true}) {
    SCOPED_TRACE(isOfSetup);
    test::BusinessLayer panel;
    ProductSessionData* row =
        panel.addRow("DRAW", "1.0", isOfSetup ? DeploymentType::ZV_PACKAGE : DeploymentType::ZORB);
    const std::set<std::string> installedCodes{"{DRAW}"};
    test::answerInstalled(panel.host, installedCodes);
    if (isOfSetup) {  // for which a patch is a version of its own
      row->productMode = ProductMode::INSTALL;
      // The newer version gets a row of its own, tied to 1.0 by its base version, and is the one
      // installed on the machine.
      panel.addRow("DRAW", "1.1", DeploymentType::ZV_PACKAGE)->baseProduct->baseVersion = "1.0";
      test::installProduct(panel.machine, "DRAW", "1.1");
    } else {
      // Here the patch belongs to the row itself: it counts as installed and patched, and its code
      // is the one that the host reports as installed.
      row->productMode = ProductMode::INSTALLED;
      row->localizedProduct->productCode = "{DRAW}";
      row->isInstalled = row->isPatchApplied = true;
    }
    handleInstallClickAction(row);
    const PopupVo* dialog = panel.dialog();
    EXPECT_TRUE(dialog != nullptr && dialog->style == PopupVo::PREV_VERSION_CONFIRMATION);
  }
}

}  // namespace
}  // namespace velto::ProductsPanel
