#include "updates/SingleUpdateSession.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "tests/support/LogCapture.h"
#include "tests/support/Markup.h"
#include "tests/support/PanelState.h"
#include "tests/support/TemporaryFolder.h"
#include "tests/support/Updates.h"

namespace velto::ProductsPanel {
namespace {

using test::markup;
using testing::ElementsAre;
using testing::StartsWith;

class SingleUpdateSessionTest : public testing::Test {
 protected:
  void offer(const std::string& refID, const std::string& size = "") {
    test::offerUpdate(panel, *row, refID,
                      "<InstallFiles><File><Size>" + size + "</Size></File></InstallFiles>");
  }

  static std::vector<std::string> order(const SingleUpdateSession& session) {
    std::vector<std::string> refIDs;
    for (const UpdateInfo& update : session.updates) refIDs.push_back(update.refID);
    return refIDs;
  }

  test::PanelState panel;
  ProductSessionData* const row = panel.addRow("AAAA", "1.0");
};

TEST_F(SingleUpdateSessionTest, InstallsTheLowestVersionOfEachPrefixFirst) {
  const struct {
    std::vector<std::string> offered;
    std::vector<std::string> installed;
  } cases[] = {
      {{"P/10.0", "P/9.1", "Q/1.0"}, {"P/9.1", "P/10.0", "Q/1.0"}},
      {{"P/2.0", "P/2.0.1"}, {"P/2.0", "P/2.0.1"}},
      {{"P/1", "P/10", "P/2", "P/9"}, {"P/1", "P/2", "P/9", "P/10"}},
      // The order goes by the prefix, so the versions of another one don't count.
      {{"P/10", "P/9", "Q/10", "Q/1", "Q/9"}, {"P/9", "P/10", "Q/1", "Q/9", "Q/10"}},
      {{"P", "P/1/2", "P/10", "P/9"}, {"P", "P/1/2", "P/9", "P/10"}},
  };
  for (const auto& [offered, installed] : cases) {
    row->updateData.applicableRefIDs.clear();
    for (const std::string& refID : offered) offer(refID);
    EXPECT_EQ(order(SingleUpdateSession(row)), installed);
  }
}

TEST_F(SingleUpdateSessionTest, LogsUpdatesThatHaveNoOrder) {
  const test::LogCapture log;
  offer("P/1/2");
  offer("P/2");
  const SingleUpdateSession session(row);
  EXPECT_TRUE(log.has(40, "Looks like an invalid update refID: P/1/2"));
}

TEST_F(SingleUpdateSessionTest, LeavesOutWhatIsNoLongerOffered) {
  row->updateData.applicableRefIDs = {"P/1", "P/3"};
  offer("P/2", "100");
  SingleUpdateSession session(row);
  EXPECT_THAT(order(session), ElementsAre("P/2"));
  EXPECT_EQ(session.updateCount, 1);

  row->updateData.applicableRefIDs.erase("P/2");
  session.initUpdatesInfo();
  EXPECT_EQ(session.updateCount, 0);
  EXPECT_EQ(session.totalUpdatesSize, 0);
  EXPECT_EQ(session.progressData.totalBytes, 0);
}

TEST_F(SingleUpdateSessionTest, GoesThroughTheUpdates) {
  offer("P/1");
  offer("P/2");
  SingleUpdateSession session(row);
  EXPECT_EQ(session.GetCurrentSingleUpdateForDownload(), "P/1");
  session.MovetoNextSingleUpdateForDownload();
  EXPECT_EQ(session.GetCurrentSingleUpdateForDownload(), "P/2");
  EXPECT_EQ(session.GetCurrentSingleUpdateInfoForDownload()->refID, "P/2");
  EXPECT_FALSE(session.AreAllUpdatesDownloaded());
  for (int i = 0; i < 2; ++i) {
    session.MovetoNextSingleUpdateForDownload();
    EXPECT_TRUE(session.AreAllUpdatesDownloaded());
    EXPECT_EQ(session.GetCurrentSingleUpdateForDownload(), "ALL_UPDATES_DONE");
    EXPECT_EQ(session.GetCurrentSingleUpdateInfoForDownload(), nullptr);
  }

  EXPECT_EQ(session.GetCurrentSingleUpdateForInstall(), "P/1") << "has a cursor of its own";
  EXPECT_FALSE(session.IsLastUpdateInstalling());
  session.MovetoNextSingleUpdateForInstall();
  EXPECT_EQ(session.GetCurrentSingleUpdateInfoForInstall()->refID, "P/2");
  EXPECT_TRUE(session.IsLastUpdateInstalling());
  for (int i = 0; i < 2; ++i) {
    session.MovetoNextSingleUpdateForInstall();
    EXPECT_TRUE(session.AreAllUpdatesInstalled());
    EXPECT_EQ(session.GetCurrentSingleUpdateForInstall(), "ALL_UPDATES_DONE");
  }
}

// Another product's install brings an updates run while this session is at work.
TEST_F(SingleUpdateSessionTest, GoesOnWhenTheUpdaterIsAskedAnew) {
  offer("P/1", "400");
  offer("P/2", "600");
  SingleUpdateSession session(row);
  session.MovetoNextSingleUpdateForDownload();
  test::replaceUpdates(panel, "");
  EXPECT_EQ(session.GetCurrentSingleUpdateForDownload(), "P/2");
  EXPECT_EQ(session.GetNormalizedDownloadProgressData(600)->percent, 50);
  EXPECT_EQ(session.GetCurrentSingleUpdateInfoForInstall()->refID, "P/1");
}

TEST_F(SingleUpdateSessionTest, TheDownloadFillsTheFirstHalfOfTheBar) {
  offer("P/1", "400");
  offer("P/2", "600");
  const struct {
    int index;
    std::uint64_t bytes;
    std::int64_t done;
    int percent;
  } cases[] = {
      {0, 0, 0, 0}, {0, 200, 200, 10}, {1, 600, 1000, 50}, {1, 610, 1010, 50}, {1, 800, 1200, 49},
  };
  SingleUpdateSession session(row);
  for (const auto& [index, bytes, done, percent] : cases) {
    session.downloadIndex = index;
    const ProgressDataVo* progress = session.GetNormalizedDownloadProgressData(bytes);
    EXPECT_EQ(progress, &session.progressData);
    EXPECT_EQ(progress->percent, percent) << done;
    EXPECT_EQ(progress->bytesDone, done);
    EXPECT_EQ(progress->totalBytes, 1000);
  }
}

TEST_F(SingleUpdateSessionTest, TheInstallFillsTheSecondHalfOfTheBar) {
  offer("P/1", "400");
  offer("P/2", "600");
  const struct {
    int index;
    int percentOfCurrent;
    int percent;
  } cases[] = {{0, 0, 50}, {0, 100, 70}, {1, 50, 85}, {1, 100, 100}, {1, 104, 99}, {2, 50, 100}};
  SingleUpdateSession session(row);
  for (const auto& [index, percentOfCurrent, percent] : cases) {
    session.installIndex = index;
    EXPECT_EQ(session.GetNormalizedInstallProgressData(percentOfCurrent), percent)
        << index << ", " << percentOfCurrent;
  }
}

TEST_F(SingleUpdateSessionTest, UpdatesWithoutASizeShowNoProgress) {
  offer("P/1");
  SingleUpdateSession session(row);
  EXPECT_EQ(session.GetNormalizedDownloadProgressData(700)->percent, 0);
  EXPECT_EQ(session.GetNormalizedInstallProgressData(70), 50);
}

TEST_F(SingleUpdateSessionTest, StartsAgainWithTheSameUpdates) {
  offer("P/1", "400");
  offer("P/2", "600");
  SingleUpdateSession session(row);
  session.SetUpdateSessionState(SingleUpdateSession::START_INSTALL,
                                SingleUpdateSession::UPDATE_ERROR_FAILED);
  session.userAction = SessionUserAction::CANCEL;
  session.MovetoNextSingleUpdateForDownload();
  session.MovetoNextSingleUpdateForInstall();
  session.GetNormalizedDownloadProgressData(300);
  session.networkRetryCount = 2;
  session.conflictingProcessList = "Alpha";
  row->updateData.applicableRefIDs.clear();

  session.ResetUpdateSession();
  EXPECT_EQ(session.state, SingleUpdateSession::ACQUIRE_ELEVATION);
  EXPECT_EQ(session.errorState, SingleUpdateSession::UPDATE_ERROR_NONE);
  EXPECT_EQ(session.userAction, SessionUserAction::RUN);
  EXPECT_EQ(session.GetCurrentSingleUpdateForDownload(), "P/1");
  EXPECT_EQ(session.GetCurrentSingleUpdateForInstall(), "P/1");
  EXPECT_EQ(session.progressData.percent, 0);
  EXPECT_EQ(session.progressData.bytesDone, 0);
  EXPECT_EQ(session.progressData.totalBytes, 1000);
  EXPECT_EQ(session.networkRetryCount, 0);
  EXPECT_EQ(session.conflictingProcessList, "NA");
}

TEST_F(SingleUpdateSessionTest, WritesTheDocumentOfEachJob) {
  offer("P/1");
  offer("P/2");
  SingleUpdateSession session(row);
  session.sessionKey = "K";
  session.MovetoNextSingleUpdateForDownload();
  const std::string cancel =
      "<dlmargs><SessionKey>K</SessionKey><operation>userAction</operation>"
      "<userAction>cancel</userAction></dlmargs>";
  EXPECT_EQ(markup(session.getStartUpdateDownloadNativeArguments()),
            "<dlmargs><SessionKey>K</SessionKey><operation>downloadUpdates</operation>"
            "<updates><refid>P/2</refid></updates></dlmargs>");
  EXPECT_EQ(markup(session.getStartUpdateInstallNativeArguments()),
            "<dlmargs><SessionKey>K</SessionKey><operation>installUpdates</operation>"
            "<updates><refid>P/1</refid></updates></dlmargs>");
  EXPECT_EQ(markup(session.getContinueUpdateInstallNativeArguments()),
            "<dlmargs><SessionKey>K</SessionKey><operation>userAction</operation>"
            "<userAction>continue</userAction></dlmargs>");
  EXPECT_EQ(markup(session.getCancelUpdateDownloadNativeArguments()), cancel);
  EXPECT_EQ(markup(session.getCancelUpdateInstallNativeArguments()), cancel);
}

TEST_F(SingleUpdateSessionTest, NamesTheConflictingProcessesOfItsProductInAFile) {
  const test::TemporaryFolder folder;
  SingleUpdateSession session(row);
  session.tempLocation = folder.path;
  auto& conflicts = session.conflictingProcessVo.conflictsByApp;
  const auto addApp = [&](const char* sapCode, const char* version) -> auto& {
    auto& entry = conflicts.emplace_back();
    entry.first.sapCode = sapCode;
    entry.first.version = version;
    return entry.second;
  };
  addApp("AAAA", "2.0");
  addApp("BBBB", "1.0");
  EXPECT_EQ(session.getConflicingProcessInstallParamValue(), "");
  EXPECT_TRUE(std::filesystem::is_empty(folder.path));

  addApp("AAAA", "1.0") = {{true, false, false, "", "", "^A<$", "", ""},
                           {false, true, true, "^P$", "Parent", "^B$", "Beta", "*"}};
  addApp("AAAA", "1.0") = {{false, false, false, "", "", "of a second entry", "", ""}};
  const std::string file = session.getConflicingProcessInstallParamValue();
  EXPECT_THAT(file, StartsWith(folder.path + "/"));
  EXPECT_EQ(markup(test::contentOf(file)),
            "<ConflictingProcesses>"
            "<ConflictingProcess headless=\"true\" forceKillAllowed=\"false\" veltoOwned=\"false\">"
            "<RegularExpression>^A&lt;$</RegularExpression><ProcessDisplayName/>"
            "</ConflictingProcess>"
            "<ConflictingProcess headless=\"false\" forceKillAllowed=\"true\" veltoOwned=\"true\">"
            "<RegularExpression>^B$</RegularExpression>"
            "<ProcessDisplayName>Beta</ProcessDisplayName>"
            "<ParentRegularExpression>^P$</ParentRegularExpression>"
            "<ParentDisplayName>Parent</ParentDisplayName><RelativePath>*</RelativePath>"
            "</ConflictingProcess></ConflictingProcesses>");

  conflicts[2].second.clear();
  const std::string emptyFile = session.getConflicingProcessInstallParamValue();
  EXPECT_NE(emptyFile, file);
  EXPECT_EQ(markup(test::contentOf(emptyFile)), "<ConflictingProcesses/>");
}

}  // namespace
}  // namespace velto::ProductsPanel
