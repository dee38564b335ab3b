#include "host/panelhost/Commands.h"

#include <iostream>

#include "host/Desktop.h"
#include "host/panelhost/Operations.h"
#include "host/panelhost/ProductTable.h"

namespace {

std::string list(host::Desktop& desktop, const Options&) {
  std::cout << productTable(desktop.state.products.rows());
  return "";
}

constexpr Command kCommands[] = {
    {"list", 0, 0, list},           {"install", 1, 2, install},
    {"update", 1, 1, update},       {"update-all", 0, 0, updateAll},
    {"uninstall", 1, 2, uninstall}, {"launch", 1, 1, launch},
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
