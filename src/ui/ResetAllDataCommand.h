#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Resets all data: forgets everything that the last run has loaded, and ends all sessions and
// dialogs. The panel shows a spinner instead of the list. This comes before a full run that
// replaces an earlier one, after a sign-out, and at the plug-in's end.
class ResetAllDataCommand : public BaseCommand {
 public:
  ResetAllDataCommand();

 private:
  void run();
};

// Accepts the notification that the panel's window is to be shown, and does nothing: the window
// shows itself when it is ready.
class ViewRelatedCommand : public BaseCommand {
 public:
  ViewRelatedCommand();
};

}  // namespace velto::ProductsPanel
