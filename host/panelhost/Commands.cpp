#include "host/panelhost/Commands.h"

#include <iostream>

#include "host/Desktop.h"

namespace {

using Arguments = std::vector<std::string>;

std::string list(host::Desktop& desktop, const Arguments&) {
  for (host::ProductList::Row& row : desktop.state.products.rows()) {
    std::cout << row["context"] << '\t' << row["mode"] << '\t' << row["productName"] << ' '
              << row["productVersion"] << '\n';
  }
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
