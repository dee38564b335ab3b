#pragma once

#include <functional>

struct sqlite3_vfs;

namespace test {

// As long as this object exists, the SQL engine's waits for a lock pass at once. Their times are
// added up. When they reach a given time, something can happen, such as the end of the lock.
class EngineClock {
 public:
  EngineClock();
  ~EngineClock();
  EngineClock(const EngineClock&) = delete;
  EngineClock& operator=(const EngineClock&) = delete;

  // Returns how long the SQL engine believes it has waited.
  int waitedMs() const { return waitedMicroseconds / 1000; }
  // Runs the action once, when the SQL engine has waited that long.
  void at(int milliseconds, std::function<void()> action);

 private:
  static int sleep(sqlite3_vfs*, int microseconds);

  static EngineClock* current;
  int (*const realSleep)(sqlite3_vfs*, int);
  int waitedMicroseconds = 0;
  int actionTime = 0;
  std::function<void()> action;
};

}  // namespace test
