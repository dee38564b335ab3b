#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <string>
#include <vector>

#include "global/ProductsAppConfiguration.h"
#include "tests/sessions/InstallFixture.h"
#include "tests/support/Participants.h"
#include "ui/BaseProdViewMode.h"

namespace velto::ProductsPanel {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

constexpr char kName[] = "INSTALL_PROGRESS_NOTIFICATION";

class InstallProgressTest : public test::InstallFixture {
 protected:
  using Names = std::vector<std::string>;

  static std::string result(const std::string& content) {
    return "<output><SessionKey>1.0</SessionKey>" + content + "</output>";
  }
  // What the end of a run leads to.
  static Names endRun(const std::string& exitCode) {
    return followersOf(
        kName,
        result("<isComplete>true</isComplete><exitCode>" + exitCode + "</exitCode>").c_str());
  }
  // What the row shows after the report.
  int report(const std::string& percent) const {
    test::send(kName, result("<installationPercent>" + percent + "</installationPercent>").c_str());
    return dynamic_cast<const ProdProgressMode&>(*row->currentView).percent;
  }
  // Another run, whose bar is empty.
  void begin(ProductSessionState state, int removals, int current) {
    session->uninstallData.resetUninstallData();
    for (int i = 0; i < removals; ++i) session->uninstallData.addUninstallXmlToList("<a/>");
    for (int i = 0; i < current; ++i) session->uninstallData.getUninstallXML(true);
    session->dlmState = state;
    session->installPercent = 0;
    row->updateInstallProgress(0);
  }
};

TEST_F(InstallProgressTest, RemovalsAndInstallShareTheBar) {
  const struct {
    ProductSessionState state;
    int removals;
    int current;  // counts from 1
    bool isUpdate;
    const char* reported;
    int shown;
  } cases[] = {
      {PRODUCT_UNINSTALLING_STATE, 1, 1, false, "50", 52},
      {PRODUCT_UNINSTALLING_STATE, 2, 2, false, "50", 57},
      {PRODUCT_INSTALLING_STATE, 1, 1, false, "50", 73},
      {PRODUCT_INSTALLING_STATE, 1, 1, false, "99", 84},
      {PRODUCT_INSTALLING_STATE, 0, 0, false, "75.9", 73},
      {PRODUCT_INSTALLING_STATE, 0, 0, true, "75", 60},
      {PRODUCT_INSTALLING_STATE, 0, 0, false, "0.5", 0},
      {PRODUCT_INSTALLING_STATE, 0, 0, false, "100", 0},
      {PRODUCT_INSTALLING_STATE, 0, 0, false, "", 0},
      {PRODUCT_INSTALLING_STATE, 1, 1, false, "2147483647", 0},
      {START_INSTALL_STATE, 0, 0, false, "50", 0},
  };
  for (const auto& [state, removals, current, isUpdate, reported, shown] : cases) {
    SCOPED_TRACE(std::to_string(state) + " " + reported);
    row->isAppUpdate = isUpdate;
    begin(state, removals, current);
    EXPECT_EQ(report(reported), shown);
    EXPECT_EQ(session->installPercent, shown);
    const auto& view = dynamic_cast<const ProdProgressMode&>(*row->currentView);
    EXPECT_EQ(view.isCancelEnabled, state != PRODUCT_UNINSTALLING_STATE);
  }
}

TEST_F(InstallProgressTest, ReportsEachQuarterOnce) {
  begin(PRODUCT_INSTALLING_STATE, 0, 0);
  const test::SentNotifications sent;
  const auto events = [&] { return std::ranges::count(sent.names(), "SEND_ANALYTICS_COMMAND"); };
  report("30");
  EXPECT_EQ(events(), 1);
  report("40");
  EXPECT_EQ(events(), 1);
  EXPECT_THAT(endRun("0"), ElementsAre("SEND_ANALYTICS_COMMAND", "SEND_ANALYTICS_COMMAND",
                                       "INSTALL_COMPLETE_NOTIFICATION"));
}

TEST_F(InstallProgressTest, TheBarNeverGoesBack) {
  begin(PRODUCT_INSTALLING_STATE, 0, 0);
  EXPECT_EQ(report("75"), 73);
  const test::LogCapture log;
  EXPECT_EQ(report("40"), 73);
  EXPECT_TRUE(log.has(40, "Reverse progress received. Ignoring."));
  EXPECT_EQ(report("50"), 73);
  EXPECT_EQ(session->installPercent, 63);
}

TEST_F(InstallProgressTest, AnErrorOrAnotherWorkflowStopsTheBar) {
  begin(PRODUCT_INSTALLING_STATE, 0, 0);
  session->errorState = ProductSessionErrorState::FATAL;
  EXPECT_EQ(report("50"), 0);
  session->errorState = ProductSessionErrorState::NONE;
  session->dlmWorkflow = MANIFEST_HANDLING_WORKFLOW;
  EXPECT_EQ(report("50"), 0);
}

TEST_F(InstallProgressTest, TheEndOfAnInstallIsASuccessOrAnError) {
  session->dlmState = PRODUCT_INSTALLING_STATE;
  const struct {
    const char* exitCode;
    const char* follower;
    int installPercent;
  } cases[] = {
      {"0", "INSTALL_COMPLETE_NOTIFICATION", 85}, {"", "INSTALL_COMPLETE_NOTIFICATION", 85},
      {"6", "PRODUCT_INSTALL_ERROR_HANDLE", 85},  {"30", "PRODUCT_INSTALL_ERROR_HANDLE", 85},
      {"33", "PRODUCT_INSTALL_ERROR_HANDLE", 0},  {"14", "PRODUCT_INSTALL_ERROR_HANDLE", 0},
  };
  for (const auto& [exitCode, follower, installPercent] : cases) {
    session->installPercent = 0;
    session->installAnalyticsPercent = 100;
    EXPECT_EQ(endRun(exitCode).back(), follower) << exitCode;
    EXPECT_EQ(session->installPercent, installPercent) << exitCode;
  }
  row->isAppUpdate = true;
  endRun("0");
  EXPECT_EQ(session->installPercent, 70);

  ProductsAppConfiguration::simulatedDECode = 14;
  EXPECT_THAT(endRun("0"), ElementsAre("PRODUCT_INSTALL_ERROR_HANDLE"));
}

// What stands in the way of an install must go; an older product only should. An open application
// holds either up.
TEST_F(InstallProgressTest, AFailedRemovalMayEndTheInstall) {
  const Names goOn = {"UNINSTALL_COMPLETE_NOTIFICATION"};
  const Names fail = {"RELEASE_DEPLOYEMENT_LOCK", "HANDLE_ERROR_NOTIFICATION"};
  const Names ask = {"PRODUCT_INSTALL_ERROR_HANDLE"};
  const struct {
    UninstallPayloadType type;
    const char* exitCode;
    Names followers;
  } cases[] = {
      {CONFLICTING_PAYLOAD, "0", goOn}, {CONFLICTING_PAYLOAD, "33", goOn},
      {CONFLICTING_PAYLOAD, "6", fail}, {UPGRADE_PAYLOAD, "14", fail},
      {PRODUCT_PAYLOAD, "14", goOn},    {UPGRADE_PAYLOAD, "19", ask},
      {PRODUCT_PAYLOAD, "19", ask},
  };
  session->dlmState = PRODUCT_UNINSTALLING_STATE;
  ProductUninstallData& data = session->uninstallData;
  for (const auto& [type, exitCode, followers] : cases) {
    data.resetUninstallData();
    data.addUninstallData(UninstallPayloadInfo(type), "{M}");
    data.generateUninstallXMLs(false);
    data.getUninstallXML(true);
    EXPECT_EQ(endRun(exitCode), followers) << type << " " << exitCode;
  }
}

TEST_F(InstallProgressTest, ResultsOfARemovalGoToItsOwnManager) {
  openSession(panel, "1.0", DeploymentType::ZORB, ZV_UNINSTALL_WORKFLOW);
  EXPECT_THAT(endRun("0"), ElementsAre("HANDLE_UNINSTALL_PROGRESS"));
}

TEST_F(InstallProgressTest, LateResultsOfACancelledInstallAreDropped) {
  session->dlmState = PRODUCT_INSTALLING_STATE;
  EXPECT_THAT(endRun("14"), ElementsAre("PRODUCT_INSTALL_ERROR_HANDLE"));
  session->dlmState = CLOSING_QZM_SESSION_STATE;
  EXPECT_THAT(endRun("14"), IsEmpty());
  session->dlmState = PRODUCT_INSTALLING_STATE;
  session->rowClaim.giveBack();
  EXPECT_THAT(endRun("14"), IsEmpty());

  for (const char* text : {"<output><SessionKey>2.0</SessionKey></output>", "no markup", ""}) {
    EXPECT_THAT(followersOf(kName, text), IsEmpty()) << text;
  }
}

}  // namespace
}  // namespace velto::ProductsPanel
