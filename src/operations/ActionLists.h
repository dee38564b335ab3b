#pragma once

#include <map>
#include <string>
#include <utility>

namespace velto::ProductsPanel {

// What other applications want to be done before or after an install that they have asked for. The
// container keeps the lists.

using Action = std::pair<std::string, std::string>;  // name and value, such as {"Launch", "true"}
// A list of actions, sorted by their sequence numbers. These are texts: "10" comes before "2".
using Actions = std::map<std::string, Action>;

// Returns the actions in the container's action list with this name: those to do after the install
// if `isInstalled`, otherwise those to do before it. Empty when there are none.
Actions fetchActions(const std::string& actionList, bool isInstalled);
// Whether the action opens the installed product.
bool isLaunch(const Action& action);

}  // namespace velto::ProductsPanel
