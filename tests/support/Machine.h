#pragma once

#include <cstdlib>
#include <map>
#include <string>

#include "tests/support/TemporaryFolder.h"

namespace test {

// A folder that stands for the whole machine, for one test and the processes that it starts: all
// well-known folders lie in it.
class Machine : public TemporaryFolder {
 public:
  Machine() {
    ::setenv("PANEL_PLATFORM_ROOT", path.c_str(), 1);
    std::filesystem::permissions(path, std::filesystem::perms(0755));  // for all its users
  }
  ~Machine() { ::unsetenv("PANEL_PLATFORM_ROOT"); }

  // Makes a bundle with these entries in its information list, and returns its path.
  std::string writeBundle(const std::string& name,
                          const std::map<std::string, std::string>& entries) const {
    std::string list = "<plist><dict>";
    for (const auto& [key, value] : entries) {
      list += "<key>" + key + "</key><string>" + value + "</string>";
    }
    write(name + "/Contents/Info.plist", list + "</dict></plist>");
    return *this / name;
  }
};

}  // namespace test
