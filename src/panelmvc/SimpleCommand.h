#pragma once

#include "panelmvc/Interfaces.h"
#include "panelmvc/Notifier.h"

namespace PanelMVC::Patterns {

// The base class of commands. A subclass overrides execute(), which runs for each notification that
// the command is registered for. One object answers all of them: execute() may run again before it
// has returned, in the same thread or in another one.
class SimpleCommand : public virtual Interfaces::ICommand, public Notifier {
 public:
  void execute(const Interfaces::INotification& notification) override;
};

}  // namespace PanelMVC::Patterns
