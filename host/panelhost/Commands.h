#pragma once

#include <cstddef>
#include <string>

struct Options;

namespace host {
class Desktop;
}

// A command of panelhost, which runs when the panel shows its products. What it prints about a
// product comes only from the plug-in's documents.
struct Command {
  const char* name;
  const char* arguments;  // as in "CODE [VERSION]"
  std::size_t fewestArguments;
  std::size_t mostArguments;
  // Runs the command. Returns why it failed, or an empty text.
  std::string (*run)(host::Desktop& desktop, const Options& options);
};

// Returns the command with this name. Null when there is none.
const Command* findCommand(const std::string& name);
