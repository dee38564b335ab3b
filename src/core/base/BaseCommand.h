#pragma once

#include <functional>
#include <map>
#include <string>
#include <type_traits>
#include <utility>

#include "core/base/Notify.h"
#include "panelmvc/SimpleCommand.h"

namespace velto::ProductsPanel {

// The base class of all commands. One object answers several notifications, and may get one while
// it still answers another. So what belongs to one call is kept in local variables, never in
// members.
//
// The constructor of a command says which notifications the command answers, and with which
// handler. A handler takes the signal's body, or nothing:
//
//   PopupManager::PopupManager() {
//     using namespace notifications::PopupManager;
//     on(SHOW_POPUP_DIALOG, &PopupManager::handOver);
//     …
//   }
class BaseCommand : public PanelMVC::Patterns::SimpleCommand {
 public:
  using INotification = PanelMVC::Interfaces::INotification;
  // What ENUM_FROM_COMMAND() returns for a notification that the command doesn't answer.
  static constexpr int UNKNOWN_COMMAND = 10000;

  // Calls the handler for the notification's name and its `type`, a text that is nearly always
  // empty. Logs a warning when there is none.
  void execute(const INotification& notification) override;
  // Registers the command with the facade, for each notification that it answers. A notification
  // goes to one command only: the one that was registered for it last.
  virtual void registerCommands(PanelMVC::Interfaces::IFacade* facade);

  // Makes the command answer the notifications of this name. A command that uses on() doesn't need
  // this. It is for commands that override execute() and tell the notifications apart by numbers:
  // ENUM_FROM_COMMAND() returns `number` for the name. A name that was added before keeps its
  // number.
  void addCommandNameToMap(const std::string& name, int number) { numbers.emplace(name, number); }

  // Returns the number that addCommandNameToMap() was given for the notification of this name, or
  // UNKNOWN_COMMAND. The panel doesn't call this.
  int ENUM_FROM_COMMAND(const std::string& name) const;

 protected:
  // Makes `handle` the handler for the notifications of the signal. Throws a std::runtime_error
  // when this command already has one. No second command can answer notifications of this name:
  // only the one that was registered last gets them.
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
  // Makes this member function the handler for the notifications of the signal. Throws a
  // std::runtime_error when this command already has one. No second command can answer
  // notifications of this name: only the one that was registered last gets them.
  template <typename Body, typename Command, typename... Argument>
  void on(Signal<Body> signal, void (Command::*handle)(Argument...)) {
    auto* command = static_cast<Command*>(this);
    on(signal, [command, handle](Argument... body) { (command->*handle)(body...); });
  }

 private:
  using AnyHandler = std::function<void(const INotification&)>;
  void addHandler(const char* name, const char* type, AnyHandler handler);

  // The names of the notifications that this command answers. Each has the number that
  // ENUM_FROM_COMMAND() returns for it. The panel has no use for the numbers.
  std::map<std::string, int> numbers;
  // The handlers by the notification's name and its `type`, a text that is nearly always empty.
  // on() throws instead of replacing one.
  std::map<std::pair<std::string, std::string>, AnyHandler> handlers;
};

}  // namespace velto::ProductsPanel
