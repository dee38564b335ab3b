/*
 * Follows the plug-in from its start to its end: what it sends to whom and in which order, how it
 * answers several threads at once, and whether it sleeps when nobody needs it. The tests with a
 * panel fixture find it started, while the thread tests make their own machine and desktop and
 * start it themselves.
 */
#include <sys/resource.h>

#include <algorithm>
#include <atomic>
#include <chrono>
#include <climits>
#include <cstdlib>
#include <thread>

#include "host/Documents.h"
#include "tests/endtoend/RunningPanel.h"

namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;

class StartAndStop : public test::LoadedPlugin {};

TEST_F(StartAndStop, TellTheClientWhatThePanelNeeds) {
  EXPECT_EQ(sentTo("LocManager_CoreExt").size(), 11u);
  EXPECT_THAT(namesOf(sentTo("Core")), Contains("RegisterProperties"));
  EXPECT_THAT(namesOf(sentTo("CmdCtr")), ElementsAre("VORQ.CmdCntr.registerMsg"));
  EXPECT_THAT(namesOf(sentTo("WNSClient_CoreExt")),
              ElementsAre("vorq.notifications", "vorq.notifications"));
  desktop.quit();
  EXPECT_EQ(sentTo("AppsPanel_IL").back().name, "closeApplet");
  EXPECT_EQ(sentTo("Core").back().name, "UnloadApplet");
}

TEST_F(StartAndStop, GiveAViewItsTextsAndThenWhatWaited) {
  // The request succeeds at once although no view is open. The spinner that it causes is held back
  // until openView.
  EXPECT_EQ(desktop.ask("SigningOut", "<xmlData/>"), "Success");
  EXPECT_THAT(namesOf(sentTo("AppsPanel_UI")), Not(Contains("UpdateUI")));
  desktop.openView();
  const std::vector<host::Message> messages = sentTo("AppsPanel_UI");
  const auto texts = std::ranges::find(messages, "INIT", &host::Message::name);
  const auto spinner = std::ranges::find(messages, "UpdateUI", &host::Message::name);
  ASSERT_LT(texts, spinner);
  // Needed besides the line above: without an "UpdateUI", spinner is the end of the list, and
  // texts would still come before it.
  ASSERT_NE(spinner, messages.end());
  EXPECT_EQ(host::textAt(texts->data, "//install"), "Install");
  EXPECT_EQ(host::textAt(texts->data, "//manageapplication"), "Manage");
  EXPECT_THAT(spinner->data, HasSubstr("<ShowSpinner/>"));
}

TEST_F(StartAndStop, HandInMessagesInTheirOrder) {
  constexpr std::size_t kCount = 100;
  // Each message carries its number, "0" to "99", so one that arrives twice or out of place
  // doesn't match the count below.
  for (std::size_t i = 0; i < kCount; ++i) desktop.deliver("SwitchViewMode", std::to_string(i));
  while (sentTo("K7Container_UINative").size() < kCount) std::this_thread::yield();
  for (std::size_t i = 0; const host::Message& message : sentTo("K7Container_UINative")) {
    EXPECT_EQ(message.data, std::to_string(i++));
  }
}

TEST_F(StartAndStop, HappenOnceInAProcess) {
  desktop.quit();
  EXPECT_NE(desktop.start(), "");
}

class PanelAtRest : public test::RunningPanel {};

TEST_F(PanelAtRest, UsesNoProcessorTime) {
  const auto wakeUps = [] {
    rusage usage{};
    ::getrusage(RUSAGE_SELF, &usage);
    // Counts how often any thread of the process has given up the processor to wait, so a thread
    // that polls shows up here.
    return usage.ru_nvcsw;
  };
  // The start-up run has stopped, and waits for a user.
  ASSERT_TRUE(waitUntil([this] { return !logged("!globalDataProxy->isSignedIn").empty(); }));
  long fewest = LONG_MAX;  // a busy machine is still at the start-up
  // Takes the quietest of up to 20 half seconds and stops at the first that is quiet enough: 40, 7
  // and 1 wake-ups end the loop after three rounds. Polling every 100 ms would cause about five in
  // each round and fail.
  for (int round = 0; round < 20 && fewest > 2; ++round) {
    const long before = wakeUps();
    std::this_thread::sleep_for(std::chrono::milliseconds(500));
    fewest = std::min(fewest, wakeUps() - before);
  }
  EXPECT_LE(fewest, 2) << "one is this test's own";
}

// Several threads of the host send messages at the same time, from the plug-in's first request to
// its end.
TEST(StartAndStopThreads, AnswerWhoeverAsksMeanwhile) {
  struct Question {
    const char* name;
    const char* answer;  // a regular expression
  };
  constexpr Question kQuestions[] = {
      {"drovelLaunched", "<response><drovelLaunched>0</drovelLaunched></response>"},
      {"canQuit", "<response><canQuit>[01]</canQuit></response>"},
      {"ShowView", ""},
      {"PeriodicRefresh", ""},
  };
  const test::Machine machine;
  host::Desktop desktop;
  std::atomic<bool> isOver = false;
  // Declared after the desktop and the flag, and so destroyed before them: a jthread joins in its
  // destructor, and until then the threads use both.
  std::vector<std::jthread> threads;
  const auto ask = [&](const Question& question) {
    while (!isOver) {
      EXPECT_THAT(desktop.ask(question.name, "<data/>"), testing::MatchesRegex(question.answer));
    }
  };
  desktop.replaceAnswer("LocalizeData", [&](const host::Message& message) {
    // Makes way for the usual answer, which is given below, and keeps the threads from being
    // started again.
    desktop.replaceAnswer("LocalizeData", {});
    for (const Question& question : kQuestions) threads.emplace_back(ask, question);
    return desktop.answer(message);
  });
  EXPECT_EQ(desktop.start(), "");
  desktop.openView();
  desktop.quit();
  // Ends the loops of the threads, without which the join would never return. Until here they go
  // on asking, even after the client has quit.
  isOver = true;
}

// Each start has a process of its own. Its exit status tells of a leak or an error that a sanitizer
// finds.
class StartAndStopThreadsLong : public testing::TestWithParam<int> {};

TEST_P(StartAndStopThreadsLong, LeaveNothingBehind) {
  const test::Machine machine;
  for (int i = 0; i < 25 && !HasFailure(); ++i) {
    EXPECT_EXIT(
        {
          host::Desktop desktop;
          if (!desktop.start().empty()) std::exit(2);
          desktop.openView();
          desktop.signIn();
          desktop.quit();
          std::exit(0);
        },
        testing::ExitedWithCode(0), "");
  }
}

// The 40 tests with 25 starts each make the thousand. The parameter only multiplies them, and the
// test doesn't read it.
INSTANTIATE_TEST_SUITE_P(AThousandInAll, StartAndStopThreadsLong, testing::Range(0, 40));

}  // namespace
