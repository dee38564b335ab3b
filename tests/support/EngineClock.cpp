/*
 * Puts a function in place of the SQL engine's own sleep that adds up the requested times and
 * returns at once, and restores the real one on destruction.
 */
#include "tests/support/EngineClock.h"

#include <sqlite3.h>

#include <utility>

#include "dbcore/EngineFiles.h"

namespace test {

EngineClock* EngineClock::current = nullptr;

EngineClock::EngineClock() : realSleep(dbcore::engineFiles()->xSleep) {
  current = this;
  dbcore::engineFiles()->xSleep = sleep;
}

EngineClock::~EngineClock() {
  dbcore::engineFiles()->xSleep = realSleep;
  current = nullptr;
}

void EngineClock::at(int milliseconds, std::function<void()> newAction) {
  actionTime = milliseconds;
  action = std::move(newAction);
}

int EngineClock::sleep(sqlite3_vfs*, int microseconds) {
  current->waitedMicroseconds += microseconds;
  if (current->action && current->waitedMs() >= current->actionTime) {
    // Emptying the action before it runs keeps a wait inside it from starting it again.
    std::exchange(current->action, nullptr)();
  }
  return microseconds;
}

}  // namespace test
