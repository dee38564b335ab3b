#pragma once

#include <memory>
#include <string>

#include "panelmvc/Interfaces.h"
#include "panelmvc/Notifier.h"

namespace PanelMVC::Patterns {

// The one entry to a core, and the owner of its controller, model and `View`.
//
// A facade registers itself under its key, and destructPanelMVC() deletes it. Two threads must not
// make the same one: call getInstance() once before the second thread starts.
class Facade : public virtual Interfaces::IFacade, public Notifier {
 public:
  static constexpr char MULTITON_MSG[] =
      "Facade instance for this Multiton key already constructed!";
  static constexpr char DEFAULT_KEY[] = "PanelMVC";

  // Makes a core, and registers its facade under the key. Throws a std::runtime_error when the key
  // already has one.
  explicit Facade(const std::string& key);
  // Makes a core, as Facade(key) does. Subclasses pass `this` as the pointer. It has no effect, and
  // is only there because the client's components have agreed on this interface. The constructor
  // ignores the subclass's overrides, such as one of initializeFacade().
  template <typename T>
  Facade(T*, const std::string& key) : Facade(key) {}

  ~Facade() override;
  Facade(const Facade&) = delete;
  Facade& operator=(const Facade&) = delete;

  void sendNotification(const std::string& notificationName, const void* body,
                        const std::string& type) override;

  // A function that registers, removes or looks for something throws a std::runtime_error when the
  // facade has no controller, model or `View` to ask.

  void registerCommand(const std::string& notificationName, Interfaces::ICommand* command) override;
  Interfaces::ICommand* removeCommand(const std::string& notificationName) override;
  Interfaces::ICommand* retrieveCommand(const std::string& notificationName) const override;
  bool hasCommand(const std::string& notificationName) const override;
  void registerProxy(Interfaces::IProxy* proxy) override;
  Interfaces::IProxy* retrieveProxy(const std::string& proxyName) const override;
  Interfaces::IProxy* removeProxy(const std::string& proxyName) override;
  bool hasProxy(const std::string& proxyName) const override;
  void registerMediator(Interfaces::IMediator* mediator) override;
  Interfaces::IMediator* retrieveMediator(const std::string& mediatorName) const override;
  Interfaces::IMediator* removeMediator(const std::string& mediatorName) override;
  bool hasMediator(const std::string& mediatorName) const override;

  void notifyObservers(const Interfaces::INotification& notification) override;

  // Returns the facade of the core with this key. When there is no such core, makes it first. Don't
  // delete the facade: destructPanelMVC() does.
  static Interfaces::IFacade* getInstance(const std::string& key);
  // Whether there is a core with this key. The panel doesn't call this.
  static bool hasCore(const std::string& key);
  // Takes the core out of the registries, but doesn't delete it. Whoever calls this has to delete
  // the core's facade afterwards, which deletes the whole core:
  //
  //   Interfaces::IFacade* facade = Facade::find(key);
  //   Facade::removeCore(key);
  //   delete facade;
  //
  // Don't call destructPanelMVC() in between: it deletes observers that the core still uses. The
  // panel doesn't call this.
  static void removeCore(const std::string& key);
  // Returns the keys of all cores. The panel doesn't call this.
  static Interfaces::NameList listCores();
  // Sends the notification to every core. The panel doesn't call this.
  static void broadcastNotification(const Interfaces::INotification& notification);
  // Sends a notification with this name, body and type to every core. The panel doesn't call this.
  static void broadcastNotification(const std::string& notificationName, const void* body,
                                    const std::string& type);

  // Returns the facade of the core with this key. Null when there is no such core.
  static Interfaces::IFacade* find(const std::string& key);
  // Registers the facade under the key, as the constructor does. Returns false, and changes
  // nothing, when the key already has one.
  static bool insert(const std::string& key, Interfaces::IFacade* facade);

 protected:
  virtual void initializeFacade();
  // Gives the facade its controller, unless it has one. The constructor ignores overrides.
  virtual void initializeController();
  // Gives the facade its model, unless it has one. The constructor ignores overrides.
  virtual void initializeModel();
  // Gives the facade its `View`, unless it has one. The constructor ignores overrides.
  virtual void initializeView();

  std::unique_ptr<Interfaces::IController> controller;
  std::unique_ptr<Interfaces::IModel> model;
  std::unique_ptr<Interfaces::IView> view;

 private:
  Facade() = default;
};

}  // namespace PanelMVC::Patterns
