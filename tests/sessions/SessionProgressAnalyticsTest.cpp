/*
 * Checks which analytics events go out as a session's download, its install and its packages move
 * on. The tests hand over either bare percentages or a whole setup message, and a command
 * registered for SEND_ANALYTICS_COMMAND collects the names of the events in the order they come.
 * The session remembers the last percentages and the packages between messages, so the calls
 * within a test build on one another and can't be reordered.
 */
#include "sessions/SessionProgressAnalytics.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <string>
#include <utility>
#include <vector>

#include "clients/Analytics.h"
#include "sessions/SingleProductSession.h"
#include "tests/support/Panel.h"
#include "tests/support/Participants.h"

namespace velto::ProductsPanel {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pair;
using Names = std::vector<std::string>;

class SessionProgressAnalyticsTest : public testing::Test {
 protected:
  SessionProgressAnalyticsTest() {
    FacadeWrapper::getInstance()->registerCommand("SEND_ANALYTICS_COMMAND", &analytics);
  }

  // The events of a message of "Setup".
  Names sentFor(int downloaded, int installed, const std::string& packages = "") {
    sendProgressAnalytics(
        &session, "<ZVSetupMsg><MsgData><downloadPercentage>" + std::to_string(downloaded) +
                      "</downloadPercentage><installPercentage>" + std::to_string(installed) +
                      "</installPercentage><packages>" + packages +
                      "</packages></MsgData></ZVSetupMsg>");
    // Emptying the list here means that a call returns the events of its own message alone. The
    // attributes stay, for a look at the last event.
    return std::exchange(sent, {});
  }

  test::Panel panel;
  SingleProductSession session{panel.addRow("PLAN", "1.0", DeploymentType::ZV_PACKAGE),
                               ZV_INSTALL_WORKFLOW};
  Names sent;
  std::map<std::string, std::string> attributes;  // of the last event
  test::Command analytics{[this](const auto& notification) {
    const auto* event = test::bodyAs<const ETSInfoVO>(notification);
    EXPECT_EQ(event->productSession, &session);
    sent.push_back(event->eventName);
    attributes = event->extraAttributes;
  }};
};

TEST_F(SessionProgressAnalyticsTest, AnnouncesEachQuarterThatWasPassed) {
  // A quarter counts when it lies above the previous value and not above the new one: 24 to 25
  // passes 25, but 25 to 49 passes nothing. 100 is no quarter, so 75 to 100 is silent, and so is a
  // fall from 60 to 40.
  const struct {
    int previous;
    int percent;
    Names quarters;
  } cases[] = {
      {10, 80, {"25", "50", "75"}},
      {24, 25, {"25"}},
      {25, 49, {}},
      {49, 51, {"50"}},
      {75, 100, {}},
      {60, 40, {}},
      {40, 60, {"50"}},
  };
  for (const auto& [previous, percent, quarters] : cases) {
    // Both fields are set anew, so a case doesn't depend on what the one before it left in the
    // session.
    session.lastDownloadPercent = session.installAnalyticsPercent = previous;
    for (const auto& [send, prefix] : {std::pair(&sendDownloadProgressAnalytics, "VORQ_DL_"),
                                       std::pair(&sendInstallProgressAnalytics, "VORQ_INSTALL_")}) {
      Names expected;
      for (const std::string& quarter : quarters) {
        expected.push_back(prefix + quarter + "_PERCENT");
      }
      send(&session, percent);
      EXPECT_EQ(std::exchange(sent, {}), expected) << previous << " to " << percent;
    }
  }
}

TEST_F(SessionProgressAnalyticsTest, FollowsSetupThroughAnInstall) {
  EXPECT_THAT(sentFor(10, 0), IsEmpty());
  EXPECT_THAT(sentFor(50, 0), ElementsAre("VORQ_DL_25_PERCENT", "VORQ_DL_50_PERCENT"));
  // The download goes from 50 to 100, which passes 75 and ends it. The install goes from 0 to 30
  // in the same message, and its events follow those of the download.
  EXPECT_THAT(sentFor(100, 30), ElementsAre("VORQ_DL_75_PERCENT", "VORQ_DL_END",
                                            "VORQ_INSTALL_START", "VORQ_INSTALL_25_PERCENT"));
  // The download was at 100 already, so its end isn't told twice.
  EXPECT_THAT(sentFor(100, 100), ElementsAre("VORQ_INSTALL_50_PERCENT", "VORQ_INSTALL_75_PERCENT"));
  EXPECT_EQ(session.lastDownloadPercent, 100);
  EXPECT_EQ(session.installPercent, 100);
}

TEST_F(SessionProgressAnalyticsTest, SaysLessOfUpdatesAndNothingOfRemovals) {
  const std::string package = "<package><packageID>P</packageID></package>";
  session.zvWorkflow = ZV_UNINSTALL_WORKFLOW;
  EXPECT_THAT(sentFor(100, 100, package), IsEmpty());
  // A removal sends no events, but its percentage is still kept in the session.
  EXPECT_EQ(session.installPercent, 100);

  session.zvWorkflow = ZV_UPDATE_WORKFLOW;
  EXPECT_THAT(sentFor(99, 30), IsEmpty());
  // Updates get no quarters, just the package events and an end of the download under a name of
  // its own. The package gives no percentages, and that counts as begun in all three phases. The
  // removal above didn't use up its starts.
  EXPECT_THAT(sentFor(100, 60, package),
              ElementsAre("VORQ_ZV_PACKAGE_DL_START", "VORQ_ZV_PACKAGE_ET_START",
                          "VORQ_ZV_PACKAGE_INSTALL_START", "VORQ_APPS_UPDATE_DL_END"));
}

TEST_F(SessionProgressAnalyticsTest, TellsWhenAPackageBeginsAndEnds) {
  const auto package = [](const std::string& id, int downloaded, int extracted, int installed) {
    return "<package><packageID>" + id + "</packageID><packageName>Core</packageName>" +
           "<packageSize>1572864</packageSize><pkgDlPercent>" + std::to_string(downloaded) +
           "</pkgDlPercent><pkgExPercent>" + std::to_string(extracted) +
           "</pkgExPercent><pkgInPercent>" + std::to_string(installed) +
           "</pkgInPercent></package>";
  };
  // A percentage of -1 stands for a phase that hasn't begun. A is at 100 and so starts and ends at
  // once; B at 40 only starts.
  EXPECT_THAT(sentFor(0, 0, package("A", 100, -1, -1) + package("B", 40, -1, -1)),
              ElementsAre("VORQ_ZV_PACKAGE_DL_START", "VORQ_ZV_PACKAGE_DL_END",
                          "VORQ_ZV_PACKAGE_DL_START"));
  // These belong to B's start, the last event sent. The size is told in units of 1048576 bytes:
  // 1572864 gives 1.5.
  EXPECT_THAT(attributes, ElementsAre(Pair("VORQ_ZV_PACKAGE_ID_PVALUE", "B"),
                                      Pair("VORQ_ZV_PACKAGE_NAME_PVALUE", "Core"),
                                      Pair("VORQ_ZV_PACKAGE_SIZE", "1.500000"),
                                      Pair("VORQ_ZV_PACKAGE_TOTALCOUNT", "2")));
  // A's download was told before and isn't repeated.
  EXPECT_THAT(sentFor(0, 0, package("A", 100, 100, 20) + package("B", 100, -1, -1)),
              ElementsAre("VORQ_ZV_PACKAGE_ET_START", "VORQ_ZV_PACKAGE_ET_END",
                          "VORQ_ZV_PACKAGE_INSTALL_START", "VORQ_ZV_PACKAGE_DL_END"));
  session.resetSessionData();
  EXPECT_THAT(sentFor(0, 0, package("A", 100, 100, 100)),
              ElementsAre("VORQ_ZV_PACKAGE_INSTALL_END"))
      << "a retry doesn't begin anew";
}

TEST_F(SessionProgressAnalyticsTest, SaysThatAMessageCannotBeRead) {
  session.lastDownloadPercent = 40;
  const test::LogCapture log;
  sendProgressAnalytics(&session, "no markup");
  EXPECT_TRUE(log.has(40, "sendProgressAnalytics: Message data is not valid XML!"));
  // The old value stays, so the next readable message is measured from 40.
  EXPECT_EQ(session.lastDownloadPercent, 40);
}

}  // namespace
}  // namespace velto::ProductsPanel
