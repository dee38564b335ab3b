#pragma once

#include <sys/types.h>

#include <map>
#include <string>
#include <vector>

#include "platform/Replaceable.h"

namespace platform {

// A running process.
struct Process {
  pid_t id = 0;
  uid_t user = 0;  // the user whose rights the process has (its effective user id)
  // The path where the process's executable file is now, or was before somebody replaced or deleted
  // the file. Never empty: `processTable` leaves out a process whose path the system doesn't tell.
  std::string path;
  // The name of its program, cut after `kShortNameLimit` characters.
  std::string shortName;
};

// How many characters the system keeps of a process's name.
inline constexpr std::size_t kShortNameLimit = 15;

// Returns the running processes, this one included. Unless this process is root's, those of other
// users are missing.
extern Replaceable<std::vector<Process>()> processTable;

// Finds the processes that have this file open or mapped into memory, or any file below this
// folder. The keys are the paths of the files in use. The panel doesn't call this.
extern Replaceable<std::multimap<std::string, Process>(const std::string& path)> processesUsing;

}  // namespace platform
