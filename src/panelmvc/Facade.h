#pragma once

#include <memory>
#include <string>

#include "panelmvc/Interfaces.h"
#include "panelmvc/Notifier.h"

namespace PanelMVC::Patterns {

// A core's entry, and the owner of its controller, model and view.
//
// A facade registers itself under its key, and destructPanelMVC() deletes it. Its first user has to
// make it before a second thread can ask for it.
class Facade : public virtual Interfaces::IFacade, public Notifier {
 public:
  static constexpr char MULTITON_MSG[] =
      "Facade instance for this Multiton key already constructed!";
  static constexpr char DEFAULT_KEY[] = "PanelMVC";

  // Throws when the key has a facade.
  explicit Facade(const std::string& key);
  // For subclasses, which pass themselves. While the base is built, its own versions of the virtual
  // functions run.
  template <typename T>
  Facade(T*, const std::string& key) : Facade(key) {}
  ~Facade() override;
  Facade(const Facade&) = delete;
  Facade& operator=(const Facade&) = delete;

  void sendNotification(const std::string& notificationName, const void* body,
                        const std::string& type) override;

  // Without their controller, model or view these throw a std::runtime_error.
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

  // The key's facade, made when there is none.
  static Interfaces::IFacade* getInstance(const std::string& key);
  static bool hasCore(const std::string& key);
  // Takes the core out of the registries. Its facade then belongs to the caller, who deletes it
  // before destructPanelMVC(), which ends its observers.
  static void removeCore(const std::string& key);
  static Interfaces::NameList listCores();
  // Sends to every core.
  static void broadcastNotification(const Interfaces::INotification& notification);
  static void broadcastNotification(const std::string& notificationName, const void* body,
                                    const std::string& type);

  static Interfaces::IFacade* find(const std::string& key);
  static bool insert(const std::string& key, Interfaces::IFacade* facade);

 protected:
  virtual void initializeFacade();
  // Each does nothing when its object is there already.
  virtual void initializeController();
  virtual void initializeModel();
  virtual void initializeView();

  std::unique_ptr<Interfaces::IController> controller;
  std::unique_ptr<Interfaces::IModel> model;
  std::unique_ptr<Interfaces::IView> view;

 private:
  Facade() = default;
};

}  // namespace PanelMVC::Patterns
