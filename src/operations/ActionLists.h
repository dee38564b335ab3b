#pragma once

#include <map>
#include <string>
#include <utility>

namespace velto::ProductsPanel {

// What the request for an install wants done before or after it. The container keeps these lists.

using Action = std::pair<std::string, std::string>;  // name and value
// By sequence, which is a text: 10 comes before 2.
using Actions = std::map<std::string, Action>;

// Those for after the install, or for before it.
Actions fetchActions(const std::string& actionList, bool isInstalled);
// Opens the installed product.
bool isLaunch(const Action& action);

}  // namespace velto::ProductsPanel
