/*
 * Plays whole runs of the panel and spoils one answer of the interface layer at a time, by
 * changing it, repeating it or putting others behind it. The hook beforeResult sees each answer
 * before the panel does, and play() uses it to strike at the answer with a given number. Callers
 * raise that number until a run has no such answer, so every step of the run gets its turn.
 * Afterwards the tests look at the state, the errors shown and the end reported to whoever asked
 * for the run.
 */
#include "core/base/GlobalStateMachineVo.h"
#include "tests/core/ServedPanel.h"
#include "tests/support/Participants.h"

namespace velto::ProductsPanel {
namespace {

using Workflow = GlobalStateMachineVo::WorkflowType;

// Whatever the interface layer answers to a question of a run, nobody waits for ever, and an answer
// counts once.
class GlobalRunAnswers : public test::ServedPanel {
 protected:
  // Changes the answer, or adds others that come right behind it.
  using Trouble = std::function<void(Result& answer)>;

  static Result withContent(const Result& answer, const std::string& name,
                            const std::string& content) {
    // The key of the real answer is taken over, so the made-up one belongs to the same request.
    const std::string key = JobReply(answer.messageData).value("//SessionKey");
    return {name, "<output><SessionKey>" + key + "</SessionKey>" + content + "</output>"};
  }
  static Result error(const Result& answer, const std::string& name = "DownloadError") {
    return withContent(answer, name, "<errorType>ServerUnresponsive</errorType>");
  }

  // A whole run, whose answer of that number has the trouble. False when it has fewer.
  bool play(Workflow workflow, int number, const Trouble& trouble) {
    // The hook is off during the restart, so the answers that belong to it are neither counted nor
    // spoiled.
    beforeResult = {};
    restart();
    takeMessages();
    int count = 0;
    beforeResult = [&](Result& answer) {
      // Numbers begin at 0, and counting goes on after the trouble, to the end of the run.
      if (count++ == number) trouble(answer);
    };
    if (workflow == GlobalStateMachineVo::FULL_RUN) {
      tell("DoFullRefresh", "Manual");
    } else {
      panel.data.icons = IconsState::MISSING;
      // This run is started at the session, not by a message, so its results have to be delivered
      // by hand. It has a completion signal, which the full run lacks.
      panel.session.startUpdatesRun({.completion = Signal<void>{"updatesRunEnded"},
                                     .workflowType = GlobalStateMachineVo::UPDATES_RUN});
      deliverResults();
    }
    beforeResult = {};
    return count > number;
  }
  // How often the panel-wide error was shown since the last call.
  std::size_t takeErrors() {
    return std::ranges::count_if(takeMessages(), [](const Message& message) {
      return message.message == "PropertyChange" &&
             message.xmlData.find("productsAppErrorGlobal") != std::string::npos;
    });
  }
  bool isListShown() const {
    // Judged by the state that the session is waiting in, not by a list that was sent.
    return panel.session.isAwaiting(GlobalSessionProxy::DOWNLOADING_STATE);
  }
  void retry() {
    tell("UserAction",
         userAction("productsAppErrorGlobalUserAction", "<isRecoverable>true</isRecoverable>"));
  }

  int endedRuns = 0;
  test::Command requester{[this](const auto&) { ++endedRuns; }};
};

TEST_F(GlobalRunAnswers, CountOnce) {
  FacadeWrapper::getInstance()->registerCommand("updatesRunEnded", &requester);
  // Whatever comes behind a good answer must change nothing, not even a fatal error. It is a
  // failure when the first answer to arrive is an error or can't be read in full. What is pushed
  // to the front of the results comes next, right behind the answer in hand.
  const struct {
    const char* name;
    bool isFailure;
    Trouble trouble;
  } cases[] = {
      {"told twice", false, [&](Result& answer) { results.push_front(answer); }},
      {"an empty one behind it", false,
       [&](Result& answer) { results.push_front(withContent(answer, answer.messageName, "")); }},
      {"an error behind it", false, [&](Result& answer) { results.push_front(error(answer)); }},
      {"a fatal error behind it", false,
       [&](Result& answer) { results.push_front(error(answer, "GenericFatalError")); }},
      {"an error", true, [&](Result& answer) { answer = error(answer); }},
      {"a fatal error", true, [&](Result& answer) { answer = error(answer, "GenericFatalError"); }},
      {"an error, told twice", true,
       [&](Result& answer) { results.push_front(answer = error(answer)); }},
      {"an error before it", true,
       [&](Result& answer) { results.push_front(std::exchange(answer, error(answer))); }},
      {"cut off", true,
       [](Result& answer) { answer.messageData.resize(answer.messageData.size() / 2); }},
  };
  for (const Workflow workflow :
       {GlobalStateMachineVo::FULL_RUN, GlobalStateMachineVo::UPDATES_RUN}) {
    const bool isFullRun = workflow == GlobalStateMachineVo::FULL_RUN;
    for (const auto& [name, isFailure, trouble] : cases) {
      int number = 0;
      // The condition plays the run, so the counter is set back before each call of it.
      for (endedRuns = 0; play(workflow, number, trouble); ++number, endedRuns = 0) {
        SCOPED_TRACE((isFullRun ? "full run, answer " : "updates run, answer ") +
                     std::to_string(number) + ": " + name);
        // A failed full run leaves no list. An updates run shows the list even after a failure.
        EXPECT_EQ(isListShown(), !isFullRun || !isFailure);
        // One error for a full run that failed, none in the other cases.
        EXPECT_EQ(takeErrors(), isFullRun && isFailure);
        // The updates run reports its end once, whether it failed or not.
        EXPECT_EQ(endedRuns, !isFullRun);
        // From any outcome this leads back to the list, without another error.
        retry();
        EXPECT_TRUE(isListShown());
        EXPECT_EQ(takeErrors(), 0);
      }
      // The number of the first answer that was missing is also how many there are: 0 to 3 in a
      // full run, 0 to 2 in an updates run.
      EXPECT_EQ(number, isFullRun ? 4 : 3);
    }
  }
}

// The list that a run ends with takes the place of the error, so it is shown again.
TEST_F(GlobalRunAnswers, AreAwaitedWhateverTheUserChoosesMeanwhile) {
  FacadeWrapper::getInstance()->registerCommand("updatesRunEnded", &requester);
  const Trouble choose = [&](Result&) {
    // Saving fails just for this choice, which brings up the panel-wide error in the midst of the
    // run. Later choices succeed again.
    host.answer("SetValue", "Failure");
    handle("UserAction", userAction("userActionUpdatePref", "<showOnTimeLine>0</showOnTimeLine>"));
    host.answer("SetValue", "Success");
  };
  for (const Workflow workflow :
       {GlobalStateMachineVo::FULL_RUN, GlobalStateMachineVo::UPDATES_RUN}) {
    for (int number = 0; play(workflow, number, choose); ++number) {
      SCOPED_TRACE(std::to_string(workflow) + " " + std::to_string(number));
      EXPECT_TRUE(isListShown());
      // Once when the choice fails and once more at the end of the run.
      EXPECT_EQ(takeErrors(), 2);
      retry();
      tell("vorq.localapps.panel.refresh.updates", "");
      EXPECT_TRUE(isListShown());
      EXPECT_EQ(takeErrors(), 0);
    }
  }
  // The counter isn't set back here: three updates runs had an answer to meddle with, and the
  // fourth ended the loop. The full runs add nothing to it.
  EXPECT_EQ(endedRuns, 4) << "the last one had no such answer";
}

// Then there is nothing left to tell the user.
TEST_F(GlobalRunAnswers, BringNoErrorBackOnceTheChoiceIsSaved) {
  const auto choose = [&](const char* reply) {
    host.answer("SetValue", reply);
    tell("UserAction", userAction("userActionUpdatePref", "<showOnTimeLine>0</showOnTimeLine>"));
  };
  tell("DoFullRefresh", "Manual");
  takeMessages();
  choose("Failure");
  EXPECT_EQ(takeErrors(), 1);
  // The same choice now succeeds, which settles the error. The refresh below must therefore not
  // show it again, unlike the end of a run while the choice is still unsaved.
  choose("Success");
  EXPECT_TRUE(std::ranges::any_of(takeMessages(), [](const Message& message) {
    return message.xmlData.find("productsAppListChanged") != std::string::npos;
  })) << "the list takes the error's place";
  tell("vorq.localapps.panel.refresh.updates", "");
  EXPECT_TRUE(isListShown());
  EXPECT_EQ(takeErrors(), 0);
}

}  // namespace
}  // namespace velto::ProductsPanel
