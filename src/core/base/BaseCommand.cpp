#include "core/base/BaseCommand.h"

#include <cstddef>
#include <utility>

namespace velto::ProductsPanel {

void BaseCommand::execute(const INotification& notification) {
  const auto number = static_cast<std::size_t>(ENUM_FROM_COMMAND(notification.getName()));
  if (number < handlers.size()) handlers[number](notification);
}

void BaseCommand::registerCommands(PanelMVC::Interfaces::IFacade* facade) {
  for (const auto& [name, number] : numbers) facade->registerCommand(name, this);
}

int BaseCommand::ENUM_FROM_COMMAND(const std::string& name) const {
  const auto found = numbers.find(name);
  return found == numbers.end() ? UNKNOWN_COMMAND : found->second;
}

void BaseCommand::addHandler(const char* name, AnyHandler handler) {
  addCommandNameToMap(name, static_cast<int>(handlers.size()));
  handlers.push_back(std::move(handler));
}

}  // namespace velto::ProductsPanel
