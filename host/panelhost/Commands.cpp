#include "host/panelhost/Commands.h"

#include <iostream>

#include "host/Desktop.h"
#include "host/panelhost/ProductTable.h"

namespace {

using Arguments = std::vector<std::string>;

std::string list(host::Desktop& desktop, const Arguments&) {
  std::cout << productTable(desktop.state.products.rows());
  return "";
}

std::string notBuilt(host::Desktop&, const Arguments&) {
  return "This command isn't built yet.";
}

constexpr Command kCommands[] = {
    {"list", 0, 0, list},           {"install", 1, 2, notBuilt},   {"update", 1, 1, notBuilt},
    {"update-all", 0, 0, notBuilt}, {"uninstall", 1, 2, notBuilt}, {"launch", 1, 1, notBuilt},
};

}  // namespace

const Command* findCommand(const std::string& name, std::size_t argumentCount) {
  for (const Command& command : kCommands) {
    if (name == command.name && argumentCount >= command.fewestArguments &&
        argumentCount <= command.mostArguments) {
      return &command;
    }
  }
  return nullptr;
}
