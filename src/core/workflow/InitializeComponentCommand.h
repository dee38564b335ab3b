#pragma once

#include <memory>
#include <vector>

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Starts the interface layer, and makes all commands that the start-up didn't need. It runs once,
// when the first launch arguments have come, and owns these commands.
class InitializeComponentCommand : public BaseCommand {
 public:
  InitializeComponentCommand();

 private:
  void run();

  std::vector<std::unique_ptr<BaseCommand>> ownedCommands;
};

// Asks the interface layer about the machine, such as its operating system: not every product fits
// it. Stores the answer in `GlobalDataProxy::systemInfo`. Runs at the start-up, and again in a run
// that finds no answer there. A failure stops the run, and the panel shows an error.
class PopulateSystemInfoCommand : public BaseCommand {
 public:
  PopulateSystemInfoCommand();

 private:
  void run();
};

}  // namespace velto::ProductsPanel
