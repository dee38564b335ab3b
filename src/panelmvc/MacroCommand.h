#pragma once

#include <list>

#include "panelmvc/Interfaces.h"
#include "panelmvc/Notifier.h"

namespace PanelMVC::Patterns {

// Runs other commands, which it doesn't own, one after the other. Each run uses its list up: a
// second run does nothing unless commands were added again.
class MacroCommand : public virtual Interfaces::ICommand, public Notifier {
 public:
  MacroCommand();
  explicit MacroCommand(const std::list<Interfaces::ICommand*>& subCommands);

  // The constructors call it, always in this class's version, which does nothing. A subclass adds
  // its commands in its own constructor.
  virtual void initializeMacroCommand();
  // Ignores null.
  virtual void addSubCommand(Interfaces::ICommand* command);
  // If a command throws, it and those after it stay in the list.
  void execute(const Interfaces::INotification& notification) override;

 private:
  std::list<Interfaces::ICommand*> subCommands;
};

}  // namespace PanelMVC::Patterns
