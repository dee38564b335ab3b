#pragma once

#include <cstddef>
#include <string>

struct Options;

namespace host {
class Desktop;
}

// What panelhost can do once the panel shows its products. What a command prints about a product
// comes from the plug-in's documents alone.
struct Command {
  const char* name;
  const char* arguments;  // as in "CODE [VERSION]"
  std::size_t fewestArguments;
  std::size_t mostArguments;
  // Empty, or why it failed.
  std::string (*run)(host::Desktop& desktop, const Options& options);
};

// Null when there is none of the name.
const Command* findCommand(const std::string& name);
