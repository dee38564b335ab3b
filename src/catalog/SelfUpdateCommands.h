#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Has the interface layer find out whether there is a newer version of the desktop client.
class CheckForRUVUpdateCommand : public BaseCommand {
 public:
  CheckForRUVUpdateCommand();

 private:
  void run();
};

// Has the client update itself. What the panel was asked to install goes on after that.
class TriggerRUVUpdateCommand : public BaseCommand {
 public:
  TriggerRUVUpdateCommand();

 private:
  void run();
};

}  // namespace velto::ProductsPanel
