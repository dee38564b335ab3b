#include <gmock/gmock.h>

#include "tests/operations/Removals.h"
#include "tests/support/Mutations.h"

namespace velto::ProductsPanel {
namespace {

constexpr char kConflicts[] =
    "<ConflictingProcessResponse><Build><BuildId><SAPCode>DRAW</SAPCode><Version>1.0</Version>"
    "<Platform>OSX10-64</Platform><LanguageSet>en_US</LanguageSet><BuildType>ZORB</BuildType>"
    "</BuildId><ConflictingProcess headless=\"true\" forceKillAllowed=\"true\" veltoOwned=\"true\">"
    "<RegularExpression>^(help|aid).*</RegularExpression><ProcessDisplayName>Helper"
    "</ProcessDisplayName><ParentRegularExpression>^draw$</ParentRegularExpression>"
    "<ParentDisplayName>Draw</ParentDisplayName><RelativePath>[AppFolder]/Helper.app"
    "</RelativePath></ConflictingProcess><ConflictingProcess headless=\"false\">"
    "<RegularExpression>^draw$</RegularExpression><RelativePath>*</RelativePath>"
    "</ConflictingProcess></Build></ConflictingProcessResponse>";
constexpr char kProcesses[] =
    "<output><result>success</result><runningProcesses><runningProcess><executableName>draw"
    "</executableName><friendlyName>Draw</friendlyName><processPath>/Apps/Draw</processPath>"
    "<processID>7</processID></runningProcess><runningProcess><executableName>helper"
    "</executableName><processPath>/Apps/Helper.app/helper</processPath><processID>8</processID>"
    "</runningProcess></runningProcesses></output>";

// A removal that asks which processes are in its way.
class ConflictMutations : public Removals {
 protected:
  ConflictMutations() {
    panel.manager.commandLine["anonymousMode"] = "true";
    queues.getSessionInfoForFFC() = {"F", panel.machine / "F"};
    panel.host.answer("PerformSessionJob", [this](const MessageObject& message) {
      JobReply job(message.xmlData);
      const std::string name = job.value("/dlmargs/localFileName");
      if (!name.empty()) panel.machine.write("F/" + name, conflicts);
      return std::string();
    });
    panel.host.answer("GetRunningProcessesRequest",
                      [this](const MessageObject&) { return processes; });
  }

  // Whether the user has to close something. The removal is cancelled.
  bool ask() {
    SingleProductSession* session = uninstall(row);
    const bool isAsked = panel.dialog() != nullptr;
    panel.answerDialog("secondary");
    cancel(session);
    expectClosed(session);
    return isAsked;
  }

  ProductSessionData* row = addProduct("DRAW");
  std::string conflicts = kConflicts;
  std::string processes = kProcesses;
};

TEST_F(ConflictMutations, LeaveAQuestionOrTheWayFree) {
  for (std::string* answer : {&conflicts, &processes}) {
    const std::string valid = *answer;
    test::forEachMutation(valid, 100, [&](const std::string& damaged) {
      *answer = damaged;
      ask();
      EXPECT_THAT(test::takeUnreadable(panel.manager.messagesToUI), testing::IsEmpty());
      EXPECT_THAT(test::takeUnreadable(panel.manager.propertyChanges), testing::IsEmpty());
    });
    *answer = valid;
  }
  EXPECT_TRUE(ask());
}

}  // namespace
}  // namespace velto::ProductsPanel
