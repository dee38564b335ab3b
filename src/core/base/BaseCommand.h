#pragma once

#include <functional>
#include <map>
#include <string>
#include <type_traits>
#include <utility>

#include "core/base/Notify.h"
#include "panelmvc/SimpleCommand.h"

namespace velto::ProductsPanel {

// The base of every command. One object answers several notifications, also nested ones: what
// belongs to one call lives in locals, never in members.
//
// A command says in its constructor what it answers, and how. A handler takes the signal's body, or
// nothing:
//
//   PopupManager::PopupManager() {
//     using namespace notifications::PopupManager;
//     on(SHOW_POPUP_DIALOG, &PopupManager::handOver);
//     …
//   }
class BaseCommand : public PanelMVC::Patterns::SimpleCommand {
 public:
  using INotification = PanelMVC::Interfaces::INotification;
  static constexpr int UNKNOWN_COMMAND = 10000;

  // Runs the handler of the notification's name and type, and only logs when there is none.
  void execute(const INotification& notification) override;
  // Registers the command for each name that it answers.
  virtual void registerCommands(PanelMVC::Interfaces::IFacade* facade);

  // The first number recorded for a name stays. They are for commands with an `execute` of their
  // own; here a name is enough.
  void addCommandNameToMap(const std::string& name, int number) { numbers.emplace(name, number); }
  // UNKNOWN_COMMAND for a name that was never recorded.
  int ENUM_FROM_COMMAND(const std::string& name) const;

 protected:
  template <typename Body, typename Handler>
  void on(Signal<Body> signal, Handler handle) {
    addHandler(signal.name, signal.type, [=](const INotification& notification) {
      if constexpr (std::is_invocable_v<Handler>) {
        handle();
      } else {
        handle(bodyOf(signal, notification));
      }
    });
  }
  template <typename Body, typename Command, typename... Argument>
  void on(Signal<Body> signal, void (Command::*handle)(Argument...)) {
    auto* command = static_cast<Command*>(this);
    on(signal, [command, handle](Argument... body) { (command->*handle)(body...); });
  }

 private:
  using AnyHandler = std::function<void(const INotification&)>;
  void addHandler(const char* name, const char* type, AnyHandler handler);

  std::map<std::string, int> numbers;
  std::map<std::pair<std::string, std::string>, AnyHandler> handlers;  // by name and type
};

}  // namespace velto::ProductsPanel
