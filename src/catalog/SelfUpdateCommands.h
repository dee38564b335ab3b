#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Has the interface layer find out whether there is a newer version of the desktop client. The
// notification for this command is never sent.
class CheckForRUVUpdateCommand : public BaseCommand {
 public:
  CheckForRUVUpdateCommand();

 private:
  void run();
};

// Has the client update itself, since the host has said that it has to. Hands over the last of the
// waiting install requests to the updated client. The panel keeps the others, and may carry them
// out before the client quits.
class TriggerRUVUpdateCommand : public BaseCommand {
 public:
  TriggerRUVUpdateCommand();

 private:
  void run();
};

}  // namespace velto::ProductsPanel
