/*
 * Damages each message that a removal receives and checks that the session can still be ended and
 * the product removed afterwards. kMessages ties each message to the step at which it arrives.
 * serve() leads a session to that step with intact messages, and say() then delivers the damaged
 * ones. At the end one removal runs through with intact messages only, on the same row that took
 * all the damage.
 */
#include <gmock/gmock.h>

#include <algorithm>
#include <optional>
#include <ranges>

#include "core/base/NotificationDataVO.h"
#include "tests/operations/Removals.h"
#include "tests/support/Features.h"
#include "tests/support/Mutations.h"
#include "tests/support/Participants.h"
#include "yelmutils/StringUtils.h"

namespace velto::ProductsPanel {
namespace {

// What a removal is told at this step. "KEY" stands for its session, or for its dialog.
struct Message {
  UninstallStep step;
  const char* name;
  const char* text;
};

constexpr char kRunning[] =
    "<output><SessionKey>KEY</SessionKey><isComplete>false</isComplete>"
    "<installationPercent>50.5</installationPercent></output>";
constexpr char kFailed[] =
    "<output><SessionKey>KEY</SessionKey><isComplete>true</isComplete><errorType>DECode</errorType>"
    "<exitCode>14</exitCode></output>";
// The same error type as above, but with a list of processes in the way. The entries are parted by
// "{|}" and carry a word before the colon.
constexpr char kHeld[] =
    "<output><SessionKey>KEY</SessionKey><isComplete>true</isComplete><errorType>DECode</errorType>"
    "<exitCode>19</exitCode><conflicting_process>block:Alpha{|}warn:Beta</conflicting_process>"
    "</output>";
constexpr char kDone[] =
    "<output><SessionKey>KEY</SessionKey><isComplete>true</isComplete><exitCode>0</exitCode>"
    "</output>";

// The last one for a step leads on.
constexpr Message kMessages[] = {
    {UninstallStep::ELEVATION_GRANTED, "",
     "<propertyChange><data><applet><CommandLineArguments><context>KEY</context>"
     "<buttonClicked>primary</buttonClicked></CommandLineArguments></applet></data>"
     "</propertyChange>"},
    {UninstallStep::WAIT_DEPLOYMENT_LOCK, "DeploymentLockUpdate",
     "<output><SessionKey>KEY</SessionKey></output>"},
    {UninstallStep::DOCUMENT_RUNNING, "InstallProgress", kRunning},
    {UninstallStep::DOCUMENT_RUNNING, "InstallProgress", kFailed},
    {UninstallStep::DOCUMENT_RUNNING, "InstallProgress", kHeld},
    {UninstallStep::DOCUMENT_RUNNING, "InstallProgress", kDone},
    {UninstallStep::FINISHED, "CloseSessionResult",
     "<output><SessionKey>KEY</SessionKey></output>"},
};

class RemovalMutations : public Removals {
 protected:
  // The text is taken by value, because the key is written into it.
  void say(const Message& message, std::string text) {
    const bool isDialog = *message.name == '\0';
    // Sessions are numbered as they are opened, so the count is also the key of the newest one.
    // current() relies on the same rule.
    std::string key = std::to_string(panel.sessionCount);
    // A dialog has a key of its own. If none is open the number of the session stays in, and the
    // message is still sent.
    if (isDialog && panel.dialog() != nullptr) key = queues.popupsByContext.begin()->first;
    // One replacement is enough, as each text holds KEY once. If the damage hit KEY itself, the
    // message goes out without a valid key, which is one of the cases wanted here.
    StringUtils::ReplaceFirst(text, "KEY", key);
    const NotificationDataVO record{message.name, text};
    test::send(isDialog ? "receivePopupEventFromUISignal" : "HANDLE_PRODUCT_SESSION_NATIVE_DATA",
               &record);
  }
  SingleProductSession* current() const { return panel.find(std::to_string(panel.sessionCount)); }

  // Leads the session on as far as its own answers go, or up to that step.
  void serve(std::optional<UninstallStep> last = {}) {
    // Ends when the session is gone, when it has reached the wanted step, or when a round did not
    // change the step, which keeps a stuck session from looping forever. An empty optional differs
    // from every step, so without an argument the second condition never stops the loop, and the
    // first round is always allowed.
    for (std::optional<UninstallStep> before; current() != nullptr &&
                                              current()->uninstallStep != last &&
                                              current()->uninstallStep != before;) {
      before = current()->uninstallStep;
      // Searched from the back to find the last message of a step. For DOCUMENT_RUNNING that is
      // kDone, where a search from the front would find kRunning and get no further.
      const auto messages = std::views::reverse(kMessages);
      const auto answer = std::ranges::find(messages, *before, &Message::step);
      if (answer != messages.end()) say(*answer, answer->text);
    }
  }
};

TEST_F(RemovalMutations, LeaveASessionThatCanBeEndedAndRepeated) {
  test::setFeatures(panel.data, {{"dxv.v1.apps.serverConflictingProcess", "off"}});
  ProductSessionData* row = addProduct("DRAW");
  // Ends whatever session is left, from any step. The session has to outlive the cancel, since its
  // id is still needed to end the run and to deliver the closing result.
  const auto end = [&] {
    if (SingleProductSession* session = current()) {
      cancel(session);
      panel.endRun(session->sessionId(), 24);
      expectClosed(session);
    }
  };
  for (const Message& message : kMessages) {
    test::forEachMutation(message.text, 100, [&](const std::string& damaged) {
      SingleProductSession* session = current();
      // Many damaged messages are ignored, and then the same session takes the next one too. A new
      // removal is started only when the session has closed, has moved to another step or shows an
      // error.
      if (session == nullptr || session->uninstallStep != message.step || row->isErrorShown()) {
        end();
        notify(notifications::InitializeProductSessionCommand::INIT_UNINSTALL_WORKFLOW_COMMAND,
               row);
        serve(message.step);
        // A failed ASSERT leaves only this call of the lambda, so the remaining texts may still be
        // tried.
        ASSERT_NE(current(), nullptr);
        EXPECT_EQ(current()->uninstallStep, message.step);
      }
      say(message, damaged);
      // Whatever the damage was, the texts sent on to the interface have to stay readable.
      EXPECT_THAT(test::takeUnreadable(panel.manager.messagesToUI), testing::IsEmpty());
      EXPECT_THAT(test::takeUnreadable(panel.manager.propertyChanges), testing::IsEmpty());
    });
    // The next message may belong to another step, so it starts without a session left over from
    // this one.
    end();
  }
  notify(notifications::InitializeProductSessionCommand::INIT_UNINSTALL_WORKFLOW_COMMAND, row);
  // From here on the product counts as no longer installed, as after a real removal. The row can
  // then offer to install it again.
  installedCodes.clear();
  serve();
  EXPECT_EQ(current(), nullptr);
  EXPECT_EQ(row->productMode, ProductMode::INSTALL);
}

}  // namespace
}  // namespace velto::ProductsPanel
