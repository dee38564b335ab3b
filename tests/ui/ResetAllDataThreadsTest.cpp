#include <gtest/gtest.h>

#include <atomic>
#include <thread>

#include "tests/support/Panel.h"
#include "tests/support/Sessions.h"
#include "ui/ResetAllDataCommand.h"

namespace velto::ProductsPanel {
namespace {

// The host asks whether it may quit, and so reads the rows of open sessions.
TEST(ResetAllDataThreads, KeepTheRowsOfOpenSessions) {
  test::Panel panel;
  ResetAllDataCommand command;
  FacadeWrapper::getInstance()->registerCommand("RESET_ALL_DATA_COMMAND", &command);
  std::atomic<bool> isDone = false;
  std::atomic<int> openSessionsSeen = 0;
  std::thread host([&] {
    while (!isDone) openSessionsSeen += panel.allSessions.anyNonErrorSessionOpen();
  });
  while (openSessionsSeen < 500) {
    test::openSession(panel, "1.0");
    test::openUpdateSession(panel, "2.0");
    notify(notifications::ResetAllDataCommand::RESET_ALL_DATA_COMMAND);
  }
  isDone = true;
  host.join();
}

}  // namespace
}  // namespace velto::ProductsPanel
