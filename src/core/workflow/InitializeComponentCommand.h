#pragma once

#include <memory>
#include <vector>

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Starts the interface layer, and makes and registers the commands that the start-up left out. It
// runs once, and owns them.
class InitializeComponentCommand : public BaseCommand {
 public:
  InitializeComponentCommand();

 private:
  void run();

  std::vector<std::unique_ptr<BaseCommand>> ownedCommands;
};

// Asks the interface layer what machine this is.
class PopulateSystemInfoCommand : public BaseCommand {
 public:
  PopulateSystemInfoCommand();

 private:
  void run();
};

}  // namespace velto::ProductsPanel
