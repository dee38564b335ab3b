#include <chrono>
#include <cstdlib>
#include <semaphore>

#include "tests/endtoend/LoadedPlugin.h"

// A companion of the plug-in falls silent, and answers only while the host's process exits.
namespace {

constexpr int kStatus = 7;  // the host's own; no sanitizer uses it

std::binary_semaphore isAsked(0);
std::binary_semaphore isExiting(0);
std::binary_semaphore isRunOver(0);
std::binary_semaphore never(0);

struct Silence {
  const char* request;
  // The host ends the plug-in before it exits. The configuration has the plug-in wait for nothing.
  bool finalizes;
};

// Runs during the exit, after everything that the plug-in might destroy: the plug-in was loaded
// after this function was registered. The worker then does the rest of its start-up run.
void answerAtLast() {
  isExiting.release();
  if (!isRunOver.try_acquire_for(std::chrono::minutes(1))) std::_Exit(1);
}

[[noreturn]] void exitDuring(const Silence& silence, const std::string& configuration) {
  std::atexit(answerAtLast);
  auto& desktop = *new host::Desktop;  // never deleted, since it answers to the end
  desktop.replaceAnswer("GetLocalConfigXmlPath", [&](const host::Message&) {
    return "<output>" + configuration + "</output>";
  });
  desktop.replaceAnswer(silence.request, [&](const host::Message& message) {
    isAsked.release();
    isExiting.acquire();
    desktop.replaceAnswer(silence.request, {});
    return desktop.answer(message);
  });
  // This is the last request of the run. The worker stays in it, so that it doesn't disturb the
  // rest of the exit.
  desktop.replaceAnswer("closeUpdaterCore", [](const host::Message&) {
    isRunOver.release();
    never.acquire();
    return "";
  });
  if (!desktop.start().empty()) std::_Exit(1);
  desktop.openView();
  desktop.signIn();
  isAsked.acquire();
  if (silence.finalizes) desktop.quit();
  std::exit(kStatus);
}

class ExitThreads : public testing::TestWithParam<Silence> {};

TEST_P(ExitThreads, LeaveTheWorkerWhatItUses) {
  const test::Machine machine;
  const std::string configuration =
      machine.write("Configuration.xml",
                    "<K7Config><config><namespace name=\"vorq.panel.apps\">"
                    "<property name=\"shutdownWaitSeconds\">0</property>"
                    "</namespace></config></K7Config>");
  EXPECT_EXIT(exitDuring(GetParam(), configuration), testing::ExitedWithCode(kStatus), "");
}

INSTANTIATE_TEST_SUITE_P(, ExitThreads,
                         testing::Values(Silence{"sortLanguageListAccordingToOs", false},
                                         Silence{"getApplicableVeltoCodes", true}),
                         [](const auto& info) { return std::string(info.param.request); });

}  // namespace
