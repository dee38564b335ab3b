#include "panelmvc/MacroCommand.h"

namespace PanelMVC::Patterns {

MacroCommand::MacroCommand() : MacroCommand(std::list<Interfaces::ICommand*>()) {}

MacroCommand::MacroCommand(const std::list<Interfaces::ICommand*>& subCommands)
    : subCommands(subCommands) {
  initializeMacroCommand();
}

void MacroCommand::initializeMacroCommand() {}

void MacroCommand::addSubCommand(Interfaces::ICommand* command) {
  if (command != nullptr) subCommands.push_back(command);
}

void MacroCommand::execute(const Interfaces::INotification& notification) {
  while (!subCommands.empty()) {
    Interfaces::ICommand* const command = subCommands.front();
    command->initializeNotifier(getMultitonKey());
    command->execute(notification);
    subCommands.pop_front();
  }
}

}  // namespace PanelMVC::Patterns
