#pragma once

#include <memory>
#include <vector>

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Starts the interface layer, and makes all commands that the start-up didn't need. It runs once,
// and owns these commands.
class InitializeComponentCommand : public BaseCommand {
 public:
  InitializeComponentCommand();

 private:
  void run();

  std::vector<std::unique_ptr<BaseCommand>> ownedCommands;
};

// Asks the interface layer about the machine, such as its operating system: not every product fits
// it.
class PopulateSystemInfoCommand : public BaseCommand {
 public:
  PopulateSystemInfoCommand();

 private:
  void run();
};

}  // namespace velto::ProductsPanel
