#pragma once

#include <map>
#include <string>

#include "panelmvc/Interfaces.h"
#include "panelmvc/Mutex.h"

namespace PanelMVC::Core {

// Holds the commands of a core, each under the name of the notification that it answers. For each
// name it registers one observer with the core's `View`, which calls executeCommand().
class Controller : public virtual Interfaces::IController {
 public:
  static constexpr char MULTITON_MSG[] =
      "Controller instance for this Multiton key already constructed!";
  static constexpr char DEFAULT_KEY[] = "PanelMVC";

  // Makes the controller of the core with this key, and registers it. Throws a std::runtime_error
  // when the core already has one.
  explicit Controller(const std::string& key);
  ~Controller() override;
  Controller(const Controller&) = delete;
  Controller& operator=(const Controller&) = delete;

  void registerCommand(const std::string& notificationName, Interfaces::ICommand* command) override;
  void executeCommand(const Interfaces::INotification& notification) override;
  Interfaces::ICommand* retrieveCommand(const std::string& notificationName) const override;
  Interfaces::ICommand* removeCommand(const std::string& notificationName) override;
  bool hasCommand(const std::string& notificationName) const override;
  Interfaces::NameList listNotificationNames() const override;

  // Returns the controller of the core with this key, and makes it when there is none. The core's
  // facade owns it.
  static Interfaces::IController* getInstance(const std::string& key);
  // Takes the controller out of the registry. It still belongs to the core's facade, which deletes
  // it. The panel doesn't call this.
  static void removeController(const std::string& key);
  // Returns the controller of the core with this key. Null when there is none.
  static Interfaces::IController* find(const std::string& key);
  // Registers the controller under the key of its core, as the constructor does. Returns false, and
  // changes nothing, when the key already has one.
  static bool insert(const std::string& key, Interfaces::IController* controller);

 protected:
  virtual void initializeController();

  const std::string multitonKey;
  Interfaces::IView* view = nullptr;

 private:
  Interfaces::ICommand* findCommand(const std::string& notificationName) const;

  std::map<std::string, Interfaces::ICommand*> commandMap;
  mutable FastMutex mapLock;
};

}  // namespace PanelMVC::Core
