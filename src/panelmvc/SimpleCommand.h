#pragma once

#include "panelmvc/Interfaces.h"
#include "panelmvc/Notifier.h"

namespace PanelMVC::Patterns {

// The base of a command: override execute(), which runs for each notification of a name that the
// command is registered for. One object serves all of them, also nested and on several threads.
class SimpleCommand : public virtual Interfaces::ICommand, public Notifier {
 public:
  void execute(const Interfaces::INotification& notification) override;
};

}  // namespace PanelMVC::Patterns
