/*
 * Feeds damaged answers to the dialogs that come before an install and checks that the panel never
 * gets stuck. One run starts with begin(), takes any number of calls to answer() and closes with
 * end(), which cancels what is left and expects no session, no dialog and a panel that can be
 * quit. Afterwards undamaged answers must still lead through all the dialogs in order.
 */
#include <gmock/gmock.h>

#include <filesystem>

#include "tests/support/BusinessLayer.h"
#include "tests/support/Features.h"
#include "tests/support/Mutations.h"
#include "ui/PopupVo.h"
#include "yelmutils/FileUtils.h"
#include "yelmutils/StringUtils.h"

namespace velto::ProductsPanel {
namespace {

// "KEY" stands for the dialog's own.
constexpr char kAnswer[] =
    "<propertyChange><data><applet><CommandLineArguments><context>KEY</context>"
    "<buttonClicked>primary</buttonClicked><optionsArr><data><option><index>0</index>"
    "<checked>1</checked></option><option index=\"1\" checked=\"0\"/></data></optionsArr>"
    "</CommandLineArguments></applet></data></propertyChange>";

// An install about which there is much to ask.
class DialogMutations : public testing::Test {
 protected:
  DialogMutations() {
    test::setFeatures(panel.data, {{"dxv.v1.apps.serverConflictingProcess", "off"},
                                   {"dxv.v1.apps.QZ2015UpdateWorkflow", "ENABLED"}});
    row->baseProduct->customData["showNotice"] = {"true"};
    row->baseProduct->isInCurrentVersionGroup = true;
  }

  void begin() {
    // Nobody has seen the notice yet.
    std::string folder;
    YELMUtils::FileUtils::GetDirectoryPath(YELMUtils::FileUtils::UserVelto, folder);
    std::filesystem::remove_all(folder);
    // Set again for every run, because one row serves them all and an earlier run may have changed
    // it.
    row->isInstalled = false;
    row->isAppUpdate = row->isNewVersion = true;
    notify("INIT_DOWNLOAD_WORKFLOW", row);
  }
  void answer(std::string text) {
    // Needs an open dialog, since the first entry of the map is read unchecked. The key is filled
    // in after the damage was done, so most damaged texts still reach the right dialog.
    StringUtils::ReplaceFirst(text, "KEY",
                              panel.session.globalSessionData.popupsByContext.begin()->first);
    const NotificationDataVO record{"", text};
    notify("receivePopupEventFromUISignal", &record);
  }
  void end() {
    // The running count serves as the key of the latest session. If that session has already gone,
    // only the checks below remain to be done.
    const std::string key = std::to_string(panel.sessionCount);
    if (SingleProductSession* session = panel.find(key)) {
      notify("PRODUCT_CANCEL_CLICKED", session);
      // The cancelled session is gone only after its close has been reported.
      panel.deliver(key, "CloseSessionResult");
    }
    EXPECT_EQ(panel.find(key), nullptr);
    EXPECT_EQ(panel.dialog(), nullptr);
    EXPECT_TRUE(panel.manager.isQuitEnabled);
  }

  test::BusinessLayer panel;
  ProductSessionData* row = panel.addRow("DRAW", "1.0");
};

TEST_F(DialogMutations, LeaveADialogThatCanBeAnswered) {
  begin();
  test::forEachMutation(kAnswer, 300, [this](const std::string& damaged) {
    // Some damaged texts still count as answers and can use up the last dialog. A new run then
    // starts, so that each text meets an open dialog.
    if (panel.dialog() == nullptr) {
      end();
      begin();
      ASSERT_NE(panel.dialog(), nullptr);
    }
    answer(damaged);
  });
  end();

  begin();
  std::vector<int> styles;
  // Ends when a primary click brings up no further dialog; the styles record the order in which
  // they came.
  while (const PopupVo* dialog = panel.dialog()) {
    styles.push_back(dialog->style);
    answer(kAnswer);
  }
  EXPECT_THAT(styles,
              testing::ElementsAre(PopupVo::PRIVACY_NOTICE, PopupVo::FULL_APP_UPDATE_CONFIRMATION,
                                   PopupVo::FULL_APP_UPDATE_CONFIRMATION_WITH_ADVANCED_OPTIONS));
  end();
}

}  // namespace
}  // namespace velto::ProductsPanel
