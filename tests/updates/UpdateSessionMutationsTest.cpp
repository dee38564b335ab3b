#include <gtest/gtest.h>

#include <algorithm>
#include <map>
#include <string>
#include <utility>
#include <vector>

#include "core/workflow/BLDataHandlerCommand.h"
#include "tests/support/Mutations.h"
#include "tests/updates/UpdatingPanel.h"
#include "yelmutils/StringUtils.h"

namespace velto::ProductsPanel {
namespace {

// Each line is a name, and the document that comes under it.
using Lines = std::vector<std::pair<std::string, std::string>>;
Lines linesOf(const std::string& text) {
  std::vector<std::string> lines;
  StringUtils::SplitStrings(lines, text, "\n");
  Lines read;
  for (const std::string& line : lines) {
    const std::size_t end = std::min(line.find(' '), line.size());
    read.emplace_back(line.substr(0, end), line.substr(end));
  }
  return read;
}

// What an update asks, what its processes are, and what the updater offers.
const std::string kReplies =
    "updates <Updates>" + test::update("DRAW/1", {"DRAW"}) + test::update("DRAW/2", {"DRAW"}) +
    "</Updates>\ngetApplicableVeltoCodes " + test::channelReply("DRAW") +
    "\ncreateSession <output><SessionKey>7</SessionKey></output>\n"
    "LaunchLumoraHelper <output><result>success</result></output>\n"
    "conflicts <ConflictingProcessResponse><Build><BuildId><SAPCode>DRAW</SAPCode>"
    "<Version>1.0</Version></BuildId><ConflictingProcess headless='true' forceKillAllowed='true' "
    "veltoOwned='true'><RegularExpression>^help</RegularExpression><RelativePath>/Help"
    "</RelativePath></ConflictingProcess><ConflictingProcess><RegularExpression>draw"
    "</RegularExpression></ConflictingProcess></Build></ConflictingProcessResponse>\n"
    "GetRunningProcessesRequest <output><result>success</result><runningProcesses><runningProcess>"
    "<executableName>helper</executableName><processPath>/Help/helper</processPath>"
    "</runningProcess><runningProcess><executableName>draw</executableName><friendlyName>Draw"
    "</friendlyName></runningProcess></runningProcesses></output>";

std::string result(const std::string& name, const std::string& content = "") {
  return name + " <output><SessionKey>KEY</SessionKey>" + content + "</output>\n";
}
const std::string kDownloads = result("UpdateDownloadProgress",
                                      "<result>success</result><bytesDownloaded>9"
                                      "</bytesDownloaded>") +
                               result("UpdateDownloadProgress", test::kDownloaded) +
                               result("UpdateDownloadProgress", test::kDownloaded) +
                               result("DeploymentLockUpdate");
const std::string kInstalled = result(
    "UpdateInstallProgress", "<result>success</result><installComplete>true</installComplete>");
const std::string kFailures =
    result("UpdateDownloadError",
           "<errorType>GenericHttpFailure</errorType><gdeErrorCode>503</gdeErrorCode>") +
    kDownloads +
    result("UpdaterInstallError", "<errorType>DiskFullError</errorType><errorCode>7</errorCode>");
const std::string kResults =
    kDownloads +
    result("UpdaterInstallError",
           "<errorType>ConflictingProcessError</errorType>"
           "<conflicting_process>block:Draw{|}warn:Film</conflicting_process>") +
    result("UpdateInstallProgress", "<result>success</result><percentage>50</percentage>") +
    kInstalled + kInstalled + result("CloseSessionResult");

class UpdateSessionMutations : public testing::Test {
 protected:
  UpdateSessionMutations() {
    FacadeWrapper::getInstance()->registerCommand("BL_DATAHANDLER", &dispatch);
    panel.manager.commandLine["anonymousMode"] = "true";
    auto& global = panel.session.globalSessionData;
    for (SessionInfo* session : {&global.ffcSessionInfo, &global.iconSessionInfo,
                                 &global.updatesSessionInfo, &global.generalSessionInfo}) {
      *session = {"global", panel.machine / ""};
    }
    for (const char* name : {"getApplicableVeltoCodes", "createSession", "LaunchLumoraHelper",
                             "GetRunningProcessesRequest"}) {
      panel.host.answer(name, [=, this](const auto&) { return replies[name]; });
    }
    panel.host.answer("PerformSessionJob", [this](const MessageObject& message) {
      const std::string file = JobReply(message.xmlData).value("/dlmargs/localFileName");
      if (!file.empty()) panel.machine.write(file, replies["conflicts"]);
      return "";
    });
    panel.host.answer("any.vorq.app.ProductDeploymentEvent", [this](const auto&) {
      ++updates;
      return "";
    });
  }

  // From the click on. The user closes what is in the way, and tries again what has failed.
  void update(const std::string& answers, const std::string& results) {
    replies.clear();
    for (const auto& [name, document] : linesOf(answers)) replies[name] = document;
    UpdatesContainer& container = *panel.session.updatesContainer;
    container.forgetInstalledUpdates();
    container.getXJUTracker() = replies["updates"];
    notify(notifications::UpdatesRelatedCommand::PARSE_AVAILABLE_UPDATES);
    row->installedCodes = {"DRAW"};
    row->productMode = ProductMode::INSTALLED;
    QZMGlobalCommonUtils::resolveUpdatesForActiveSession(row);
    handleUpdateClickAction(row);
    replies["GetRunningProcessesRequest"].clear();
    panel.answerDialog("primary");
    play(results);
  }
  void play(const std::string& results) {
    for (const auto& [name, document] : linesOf(results)) {
      const SingleUpdateSession* session =
          panel.updateSessions.getAppropriateSessionProxyForViewVo(row->viewContext);
      const std::string key = session ? YELMUtils::escapeXml(session->sessionKey) : "ended";
      NotificationDataVO message{name, StringUtils::StringFindAndReplace(document, "KEY", key)};
      notify(notifications::BLDataHandlerCommand::BL_DATAHANDLER, &message);
      panel.answerDialog("primary");
      if (row->isErrorShown()) handleRetryClickAction(row);
    }
  }

  void expectTheNextToSucceed() {
    handleCancelClickAction(row);
    play(result("cancelComplete") + result("CloseSessionResult"));
    expectEnded();
    const int updatesBefore = updates;
    update(kReplies, kResults);
    EXPECT_EQ(updates, updatesBefore + 1);
    expectEnded();
  }
  void expectEnded() {
    EXPECT_FALSE(row->isWorkflowActive());
    EXPECT_TRUE(panel.allSessions.areAllSessionsClosed());
    EXPECT_EQ(panel.dialog(), nullptr);
    for (auto* sent : {&panel.manager.propertyChanges, &panel.manager.messagesToUI}) {
      for (const auto& [name, document] : *sent) {
        YELMUtils::XMLParser parser;
        EXPECT_TRUE(document.empty() || parser.initWithXMLString(document)) << name << document;
      }
      sent->clear();
    }
  }

  test::UpdatingPanel panel;
  BLDataHandlerCommand dispatch;
  ProductSessionData* row = panel.addRow("DRAW", "1.0");
  std::map<std::string, std::string> replies;
  int updates = 0;  // those that were announced
};

TEST_F(UpdateSessionMutations, ResultsLeaveTheNextUpdateAlone) {
  update(kReplies, kFailures + kResults);
  EXPECT_EQ(updates, 1);
  test::forEachMutation(kFailures + kResults, 40, [this](const std::string& damaged) {
    update(kReplies, damaged);
    expectTheNextToSucceed();
  });
}

TEST_F(UpdateSessionMutations, RepliesLeaveTheNextUpdateAlone) {
  test::forEachMutation(kReplies, 60, [this](const std::string& damaged) {
    update(damaged, kResults);
    expectTheNextToSucceed();
  });
}

}  // namespace
}  // namespace velto::ProductsPanel
