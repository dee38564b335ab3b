#pragma once

#include <list>

#include "panelmvc/Interfaces.h"
#include "panelmvc/Notifier.h"

namespace PanelMVC::Patterns {

// Runs other commands one after the other. It doesn't own them. Each command leaves the list when
// it has run: a second call of execute() does nothing unless commands were added again. The panel
// doesn't use this class.
class MacroCommand : public virtual Interfaces::ICommand, public Notifier {
 public:
  MacroCommand();
  explicit MacroCommand(const std::list<Interfaces::ICommand*>& subCommands);

  // Does nothing, and overriding it has no effect: the constructors call only this version. A
  // subclass has to add its commands in its own constructor.
  virtual void initializeMacroCommand();
  // Adds the command at the end of the list. The caller still owns it. Ignores null.
  virtual void addSubCommand(Interfaces::ICommand* command);
  // Runs the commands in the list, and removes each one that has run. If one throws, it and those
  // after it stay in the list.
  void execute(const Interfaces::INotification& notification) override;

 private:
  std::list<Interfaces::ICommand*> subCommands;
};

}  // namespace PanelMVC::Patterns
