#pragma once

#include <pthread.h>

#include <map>
#include <set>
#include <string>
#include <vector>

#include "host/Desktop.h"
#include "platform/Launch.h"
#include "platform/Processes.h"
#include "platform/Uuid.h"
#include "platform/Volumes.h"
#include "tests/lives/Turns.h"

namespace test {

struct Program;

// A list of actions that another program's request may name. It has the panel open the application.
inline constexpr char kOpening[] = "opening";

// The desktop client in one process and in a time of its own: the plug-in is linked in, and "Setup"
// runs on a thread instead of a process. Everything is kept below PANEL_PLATFORM_ROOT, where the
// next client finds it.
class Client {
 public:
  explicit Client(std::int64_t startMs);

  // Has the machine sleep for more than a day.
  void sleep() { turns.sleep(25 * 60 * 60 * 1000); }

  // Kills each "Setup" that runs. False when there is none.
  bool endSetups();

  // Starts a program that may be in the way of an installer.
  void start(const Program& program);
  // Closes the program with this name. False when it doesn't run.
  bool close(const std::string& program);

 private:
  // Ends the programs that were told to quit, once they have had the time for it.
  void finishQuits();
  platform::RunResult run(const std::string& program, const std::vector<std::string>& arguments);

  Turns turns;
  const decltype(platform::run)::Replacement programs;
  const decltype(platform::openApplication)::Replacement applications;
  const decltype(platform::processTable)::Replacement processes;
  const decltype(platform::volumeOf)::Replacement volumes;
  const decltype(platform::newUuid)::Replacement uuids;
  std::vector<pthread_t> setups;
  std::map<std::string, std::set<std::string>> ignored;  // signals, by the program's name
  std::map<std::string, std::int64_t> quitting;          // when each ends that was told to quit

 public:
  std::string opened;           // the application that was started last
  std::string openedSince;      // all that were started since the laws have looked
  host::ProductList toldToAll;  // the panel's list, whether its window is open or not
  std::vector<platform::Process> running;
  std::string headerBar;       // its text about the product that is worked on
  std::string headerBarTexts;  // all its texts, one after the other
  host::Desktop desktop;       // the last member, since it uses the others
};

}  // namespace test
