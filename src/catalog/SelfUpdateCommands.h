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

// Has the client update itself. If installs that the panel was asked for haven't begun, the last of
// them is handed over to the updated client.
class TriggerRUVUpdateCommand : public BaseCommand {
 public:
  TriggerRUVUpdateCommand();

 private:
  void run();
};

}  // namespace velto::ProductsPanel
