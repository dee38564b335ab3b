#pragma once

#include <map>
#include <string>

#include "panelmvc/Interfaces.h"
#include "panelmvc/Mutex.h"

namespace PanelMVC::Core {

// The commands of a core, each under the name of the notification that runs it. The view calls it
// through one observer for each name.
class Controller : public virtual Interfaces::IController {
 public:
  static constexpr char MULTITON_MSG[] =
      "Controller instance for this Multiton key already constructed!";
  static constexpr char DEFAULT_KEY[] = "PanelMVC";

  // Throws when the key has a controller.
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

  // The key's controller, made when there is none.
  static Interfaces::IController* getInstance(const std::string& key);
  static void removeController(const std::string& key);
  static Interfaces::IController* find(const std::string& key);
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
