#include "panelmvc/SimpleCommand.h"

namespace PanelMVC::Patterns {

void SimpleCommand::execute(const Interfaces::INotification&) {}

}  // namespace PanelMVC::Patterns
