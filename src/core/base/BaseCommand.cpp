#include "core/base/BaseCommand.h"

#include <utility>

#include "panelmvc/ThrowException.h"
#include "yelmutils/Log.h"

namespace velto::ProductsPanel {

void BaseCommand::execute(const INotification& notification) {
  const auto handler = handlers.find({notification.getName(), notification.getType()});
  if (handler != handlers.end()) {
    handler->second(notification);
  } else {
    PANEL_LOG(Warning, "BaseCommand", "No handler for %s [%s]", notification.getName().c_str(),
              notification.getType().c_str());
  }
}

void BaseCommand::registerCommands(PanelMVC::Interfaces::IFacade* facade) {
  for (const auto& [name, number] : numbers) facade->registerCommand(name, this);
}

int BaseCommand::ENUM_FROM_COMMAND(const std::string& name) const {
  const auto found = numbers.find(name);
  return found == numbers.end() ? UNKNOWN_COMMAND : found->second;
}

void BaseCommand::addHandler(const char* name, const char* type, AnyHandler handler) {
  addCommandNameToMap(name, static_cast<int>(handlers.size()));
  if (!handlers.try_emplace({name, type}, std::move(handler)).second) {
    PanelMVC::throwException("Cannot add a second handler for %s [%s].", name, type);
  }
}

}  // namespace velto::ProductsPanel
