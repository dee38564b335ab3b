#pragma once

#include <sys/types.h>

#include <map>
#include <string>
#include <vector>

#include "platform/Replaceable.h"

namespace platform {

struct Process {
  pid_t id = 0;
  uid_t user = 0;         // the effective one
  std::string path;       // of the executable, also when its file was replaced meanwhile
  std::string shortName;  // cut at kShortNameLimit
};

inline constexpr std::size_t kShortNameLimit = 15;

// All processes that this one may look at.
extern Replaceable<std::vector<Process>()> processTable;

// Who has the file, or a file anywhere below the folder, open or mapped; by the file's path.
extern Replaceable<std::multimap<std::string, Process>(const std::string& path)> processesUsing;

}  // namespace platform
