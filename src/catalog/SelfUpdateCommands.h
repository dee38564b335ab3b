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

// Has the client update itself. If requests for installs are waiting, only the last one is handed
// over to the updated client.
class TriggerRUVUpdateCommand : public BaseCommand {
 public:
  TriggerRUVUpdateCommand();

 private:
  void run();
};

}  // namespace velto::ProductsPanel
