#pragma once

#include <memory>
#include <vector>

#include "core/base/BaseCommand.h"
#include "panelmvc/Proxy.h"

namespace velto::ProductsPanel {

// The first command that runs: it registers the process-wide proxies and the global commands, so
// that every later notification finds its receiver. It owns them all, and outlives the facade.
class ApplicationStartupCommand : public BaseCommand {
 public:
  ApplicationStartupCommand();

 private:
  void run();

  std::vector<std::unique_ptr<PanelMVC::Patterns::Proxy>> proxies;
  std::vector<std::unique_ptr<BaseCommand>> commands;
};

}  // namespace velto::ProductsPanel
