#pragma once

#include <memory>
#include <vector>

#include "core/base/BaseCommand.h"
#include "panelmvc/Proxy.h"

namespace velto::ProductsPanel {

// The first command that runs. It registers the proxies, and the commands that the start-up needs;
// one of those makes all others. It owns what it registers, and outlives the facade.
class ApplicationStartupCommand : public BaseCommand {
 public:
  ApplicationStartupCommand();

 private:
  void run();

  std::vector<std::unique_ptr<PanelMVC::Patterns::Proxy>> proxies;
  std::vector<std::unique_ptr<BaseCommand>> commands;
};

}  // namespace velto::ProductsPanel
