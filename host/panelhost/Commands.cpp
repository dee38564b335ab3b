#include "host/panelhost/Commands.h"

#include <algorithm>
#include <iostream>
#include <iterator>

#include "host/Desktop.h"
#include "host/panelhost/Operations.h"
#include "host/panelhost/Products.h"

namespace {

std::string list(host::Desktop& desktop, const Options&) {
  std::cout << productTable(allProducts(desktop));
  return "";
}

constexpr char kCode[] = "CODE";
constexpr char kCodeAndVersion[] = "CODE [VERSION]";

constexpr Command kCommands[] = {
    {"list", "", 0, 0, list},
    {"install", kCodeAndVersion, 1, 2, install},
    {"update", kCode, 1, 1, update},
    {"update-all", "", 0, 0, updateAll},
    {"uninstall", kCodeAndVersion, 1, 2, uninstall},
    {"launch", kCodeAndVersion, 1, 2, launch},
};

}  // namespace

const Command* findCommand(const std::string& name) {
  const Command* const found = std::ranges::find(kCommands, name, &Command::name);
  return found == std::end(kCommands) ? nullptr : found;
}
