#pragma once

#include <memory>
#include <string>

// The framework on one page.
//
// A core is a facade with a controller, a model and a view, all found under one key. The program
// registers with the facade its commands, each under the name of the notification that it answers,
// its proxies, which hold data, and its mediators. All of them can then send notifications:
// sendNotification() runs whoever is registered for the name, on the calling thread, and returns
// when all have run.
//
// The framework never deletes a command, proxy or mediator. It calls them without holding a lock,
// so they may send, register and remove; only initializeNotifier() and the functions that tell a
// name are called under one.
//
// Implementations inherit their interfaces virtually. An address as void* therefore depends on the
// type that it was taken from.
namespace PanelMVC::Interfaces {

// Can send notifications, once it was registered with a core and so knows the core's key.
class INotifier {
 public:
  virtual void sendNotification(const std::string& notificationName, const void* body,
                                const std::string& type) = 0;
  virtual void initializeNotifier(const std::string& key) = 0;
  virtual const std::string& getMultitonKey() const = 0;
  virtual ~INotifier() = default;
};

// A named message, which lives until sendNotification() returns. Sender and receivers agree on what
// the body points to; nobody here owns it.
class INotification {
 public:
  virtual const std::string& getName() const = 0;
  virtual void setBody(const void* body) = 0;
  virtual const void* getBody() const = 0;
  virtual void setType(const std::string& type) = 0;
  virtual const std::string& getType() const = 0;
  virtual std::string toString() const = 0;
  virtual void toString(std::string& out) const = 0;
  virtual ~INotification() = default;
};

// Connects a view with the object that is called for a notification, its context.
class IObserver {
 public:
  virtual void notifyObserver(const INotification& notification) = 0;
  virtual bool compareNotifyContext(const void* object) const = 0;
  virtual ~IObserver() = default;
};

// Stands before the first element until moveNext().
template <typename T>
class IIterator {
 public:
  virtual const T& getCurrent() const = 0;
  virtual const T& operator*() const = 0;
  virtual bool moveNext() const = 0;
  virtual void reset() const = 0;
  virtual ~IIterator() = default;
};

template <typename T>
class IAggregate {
 public:
  virtual void setIterator(IIterator<T>& iterator) const = 0;
  virtual std::unique_ptr<IIterator<T>> getIterator() const = 0;
  virtual ~IAggregate() = default;
};

// The lists of a core and of all cores are in ascending order, and views of live data: nothing may
// be registered or removed while one is read, and none may outlive what it lists.
using NameList = std::unique_ptr<IAggregate<std::string>>;

class ICommand : public virtual INotifier {
 public:
  virtual void execute(const INotification& notification) = 0;
};

class IProxy : public virtual INotifier {
 public:
  virtual const std::string& getProxyName() const = 0;
  virtual void setData(const void* data) = 0;
  virtual const void* getData() const = 0;
  virtual void onRegister() = 0;
  virtual void onRemove() = 0;
};

class IMediator : public virtual INotifier {
 public:
  virtual const std::string& getMediatorName() const = 0;
  virtual const void* getViewComponent() const = 0;
  virtual void setViewComponent(const void* viewComponent) = 0;
  // The notifications that it wants to handle.
  virtual NameList listNotificationInterests() const = 0;
  virtual void handleNotification(const INotification& notification) = 0;
  virtual void onRegister() = 0;
  virtual void onRemove() = 0;
};

// In the cores and the facade, retrieving what isn't registered throws a std::runtime_error;
// removing it gives null.

// The commands of a core.
class IController {
 public:
  // A second command of the same name takes the first one's place.
  virtual void registerCommand(const std::string& notificationName, ICommand* command) = 0;
  virtual void executeCommand(const INotification& notification) = 0;
  virtual ICommand* retrieveCommand(const std::string& notificationName) const = 0;
  virtual ICommand* removeCommand(const std::string& notificationName) = 0;
  virtual bool hasCommand(const std::string& notificationName) const = 0;
  virtual NameList listNotificationNames() const = 0;
  virtual ~IController() = default;
};

// The proxies of a core.
class IModel {
 public:
  // A second proxy of the same name isn't kept, yet it gets the key and its onRegister() is called.
  virtual void registerProxy(IProxy* proxy) = 0;
  virtual IProxy* retrieveProxy(const std::string& proxyName) const = 0;
  virtual IProxy* removeProxy(const std::string& proxyName) = 0;
  virtual bool hasProxy(const std::string& proxyName) const = 0;
  virtual NameList listProxyNames() const = 0;
  virtual ~IModel() = default;
};

// The observers and mediators of a core. It delivers the notifications.
class IView {
 public:
  // Observers of one name are called in the order in which they were registered.
  virtual void registerObserver(const std::string& notificationName, IObserver* observer) = 0;
  // Removes the first observer of the name that has this context.
  virtual void removeObserver(const std::string& notificationName, const void* notifyContext) = 0;
  // An exception of an observer ends the delivery and reaches the sender.
  virtual void notifyObservers(const INotification& notification) = 0;
  // A second mediator of the same name is ignored.
  virtual void registerMediator(IMediator* mediator) = 0;
  virtual IMediator* retrieveMediator(const std::string& mediatorName) const = 0;
  virtual IMediator* removeMediator(const std::string& mediatorName) = 0;
  virtual bool hasMediator(const std::string& mediatorName) const = 0;
  virtual NameList listMediatorNames() const = 0;
  virtual ~IView() = default;
};

// The one entry to a core: forwards to its controller, model and view.
class IFacade : public virtual INotifier {
 public:
  virtual void registerProxy(IProxy* proxy) = 0;
  virtual IProxy* retrieveProxy(const std::string& proxyName) const = 0;
  virtual IProxy* removeProxy(const std::string& proxyName) = 0;
  virtual bool hasProxy(const std::string& proxyName) const = 0;
  virtual void registerCommand(const std::string& notificationName, ICommand* command) = 0;
  virtual ICommand* retrieveCommand(const std::string& notificationName) const = 0;
  virtual ICommand* removeCommand(const std::string& notificationName) = 0;
  virtual bool hasCommand(const std::string& notificationName) const = 0;
  virtual void registerMediator(IMediator* mediator) = 0;
  virtual IMediator* retrieveMediator(const std::string& mediatorName) const = 0;
  virtual IMediator* removeMediator(const std::string& mediatorName) = 0;
  virtual bool hasMediator(const std::string& mediatorName) const = 0;
  virtual void notifyObservers(const INotification& notification) = 0;
};

}  // namespace PanelMVC::Interfaces
