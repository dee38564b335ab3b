#include "panelmvc/Controller.h"

#include <mutex>
#include <stdexcept>

#include "panelmvc/NameList.h"
#include "panelmvc/Observer.h"
#include "panelmvc/Registries.h"
#include "panelmvc/ThrowException.h"
#include "panelmvc/View.h"

namespace PanelMVC::Core {

using Interfaces::ICommand;
using Interfaces::IController;

// Registers the controller last, so that nobody finds it half made, or after a failure. A second
// one is refused before it makes a `View`.
Controller::Controller(const std::string& key) : multitonKey(key) {
  if (find(key) == nullptr) initializeController();
  if (!insert(key, this)) throw std::runtime_error(MULTITON_MSG);
}

Controller::~Controller() {
  panelmvc_controller_instance_map.remove(multitonKey, this);
}

void Controller::initializeController() {
  if (view == nullptr) view = View::getInstance(multitonKey);
}

void Controller::registerCommand(const std::string& notificationName, ICommand* command) {
  const std::lock_guard lock(mapLock);
  if (!commandMap.contains(notificationName)) {
    if (view == nullptr) {
      throwException("Cannot register command [%s]. View is null.", notificationName.c_str());
    }
    Patterns::observe(*view, notificationName, &Controller::executeCommand, this);
  }
  command->initializeNotifier(multitonKey);
  commandMap[notificationName] = command;
}

ICommand* Controller::findCommand(const std::string& notificationName) const {
  const std::lock_guard lock(mapLock);
  return findIn(commandMap, notificationName);
}

void Controller::executeCommand(const Interfaces::INotification& notification) {
  if (ICommand* command = findCommand(notification.getName())) command->execute(notification);
}

ICommand* Controller::retrieveCommand(const std::string& notificationName) const {
  if (ICommand* command = findCommand(notificationName)) return command;
  throwException("Cannot find any command with notification name: [%s].", notificationName.c_str());
}

ICommand* Controller::removeCommand(const std::string& notificationName) {
  ICommand* command = nullptr;
  {
    const std::lock_guard lock(mapLock);
    command = takeFrom(commandMap, notificationName);
  }
  if (command == nullptr) return nullptr;
  if (view == nullptr) {
    throwException("Cannot remove command with notification name: [%s]. View is null.",
                   notificationName.c_str());
  }
  view->removeObserver(notificationName, this);
  return command;
}

bool Controller::hasCommand(const std::string& notificationName) const {
  return findCommand(notificationName) != nullptr;
}

Interfaces::NameList Controller::listNotificationNames() const {
  return Patterns::listKeys(commandMap);
}

IController* Controller::getInstance(const std::string& key) {
  if (IController* controller = find(key)) return controller;
  return std::make_unique<Controller>(key).release();  // the constructor has registered it
}

void Controller::removeController(const std::string& key) {
  panelmvc_controller_instance_map.remove(key);
}

IController* Controller::find(const std::string& key) {
  return panelmvc_controller_instance_map.find(key);
}

bool Controller::insert(const std::string& key, IController* controller) {
  return panelmvc_controller_instance_map.insert(key, controller);
}

}  // namespace PanelMVC::Core
