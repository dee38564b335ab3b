#pragma once

#include <cstddef>
#include <map>
#include <string>

#include "core/base/Notify.h"
#include "panelmvc/SimpleCommand.h"

namespace velto::ProductsPanel {

// The base of every command. One object answers several notifications, also nested ones: what
// belongs to one call lives in locals, never in members.
//
// A command with several names keeps them in a table beside its handlers:
//
//   constexpr BaseCommand::Handler<PopupManager> kHandlers[] = {
//       {notifications::PopupManager::SHOW_POPUP, &PopupManager::showPopup},
//       …
//   };
//   PopupManager::PopupManager() { addHandlers(kHandlers); }
//   void PopupManager::execute(const INotification& notification) {
//     runHandler(*this, kHandlers, notification);
//   }
class BaseCommand : public PanelMVC::Patterns::SimpleCommand {
 public:
  using INotification = PanelMVC::Interfaces::INotification;
  static constexpr int UNKNOWN_COMMAND = 10000;

  template <typename Command>
  struct Handler {
    const char* name;
    void (Command::*handle)(const INotification& notification);
  };

  // For commands that know themselves what they are registered for.
  virtual void registerCommands(PanelMVC::Interfaces::IFacade*) {}

  // The first number recorded for a name stays.
  void addCommandNameToMap(const std::string& name, int number) { numbers.emplace(name, number); }
  // UNKNOWN_COMMAND for a name that was never recorded.
  int ENUM_FROM_COMMAND(const std::string& name) const;

 protected:
  // Any table will do whose rows have a `name`.
  template <typename Row, std::size_t count>
  void addHandlers(const Row (&table)[count]) {
    for (std::size_t i = 0; i < count; ++i) addCommandNameToMap(table[i].name, static_cast<int>(i));
  }
  // Its row for the notification, null when there is none.
  template <typename Row, std::size_t count>
  const Row* findHandler(const Row (&table)[count], const INotification& notification) const {
    const auto number = static_cast<std::size_t>(ENUM_FROM_COMMAND(notification.getName()));
    return number < count ? &table[number] : nullptr;
  }
  // Does nothing for a name that isn't in the table.
  template <typename Command, std::size_t count>
  void runHandler(Command& command, const Handler<Command> (&table)[count],
                  const INotification& notification) {
    if (const auto* row = findHandler(table, notification)) (command.*row->handle)(notification);
  }

 private:
  std::map<std::string, int> numbers;
};

}  // namespace velto::ProductsPanel
