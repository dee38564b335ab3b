#pragma once

#include <memory>
#include <string>

// The interfaces of the framework.
//
// A core is a facade with a controller, a model and a `View`, all registered under one key. With
// the facade, the program registers its commands, each under the name of the notification that it
// answers, its proxies, which hold data, and its mediators. All of them can then send
// notifications: sendNotification() calls whoever is registered for the name, on the calling
// thread, and returns when all have returned.
//
// A core never deletes its commands, proxies and mediators. It holds no lock while it calls them,
// so they may send notifications, register and remove. There are three exceptions, which must do
// none of that: initializeNotifier(), getProxyName() and getMediatorName().
//
// Implementations inherit their interfaces virtually. So one object has several addresses as a
// void*: which one depends on the type of the pointer that was converted.
namespace PanelMVC::Interfaces {

// An object that can send notifications. It has to be registered with a core first.
class INotifier {
 public:
  // Calls everybody who is registered for notifications of this name, and returns when all are
  // done. `body` is what the notification is about. `type` may tell apart notifications with the
  // same name.
  virtual void sendNotification(const std::string& notificationName, const void* body,
                                const std::string& type) = 0;
  // Sets the key of the object's core. The framework calls this when the object is registered.
  virtual void initializeNotifier(const std::string& key) = 0;
  // Returns the key of the core with which the object is registered. Empty before that.
  virtual const std::string& getMultitonKey() const = 0;
  virtual ~INotifier() = default;
};

// A named message. It lives until sendNotification() returns. Sender and receivers agree on what
// the body points to; the notification doesn't own it.
class INotification {
 public:
  virtual const std::string& getName() const = 0;
  // Sets the address of what the notification is about. The panel doesn't call this.
  virtual void setBody(const void* body) = 0;
  virtual const void* getBody() const = 0;
  // Sets the text that tells apart notifications with the same name. The panel doesn't call this.
  virtual void setType(const std::string& type) = 0;
  virtual const std::string& getType() const = 0;
  // Returns a text with the notification's name and type. The panel doesn't call this.
  virtual std::string toString() const = 0;
  // Sets `out` to a text with the notification's name and type. The panel doesn't call this.
  virtual void toString(std::string& out) const = 0;
  virtual ~INotification() = default;
};

// Calls a function of one object when a notification is sent. An observer is registered with the
// `View`, under the notification's name.
class IObserver {
 public:
  virtual void notifyObserver(const INotification& notification) = 0;
  // Whether the observer calls a function of `object`.
  virtual bool compareNotifyContext(const void* object) const = 0;
  virtual ~IObserver() = default;
};

// Walks over the elements of a list. moveNext() has to be called before the first element is read;
// it returns false after the last one.
template <typename T>
class IIterator {
 public:
  virtual const T& getCurrent() const = 0;
  virtual const T& operator*() const = 0;
  // Moves the iterator to the next element of its list, and returns true. The first call leads to
  // the first element. Returns false when there is no further element.
  virtual bool moveNext() const = 0;
  // Has the iterator begin again: the next moveNext() leads to the first element of the list.
  virtual void reset() const = 0;
  virtual ~IIterator() = default;
};

// A list that is read with an iterator.
template <typename T>
class IAggregate {
 public:
  // Makes the iterator walk over this list. The iterator's next moveNext() leads to the first
  // element.
  virtual void setIterator(IIterator<T>& iterator) const = 0;
  virtual std::unique_ptr<IIterator<T>> getIterator() const = 0;
  virtual ~IAggregate() = default;
};

// A list of names, such as those of all proxies. When the framework returns one, it is in ascending
// order and no copy: while you read it, nothing may be registered or removed, and it must not
// outlive the object that it came from.
using NameList = std::unique_ptr<IAggregate<std::string>>;

// A command: its execute() is called for each notification whose name it is registered for.
class ICommand : public virtual INotifier {
 public:
  virtual void execute(const INotification& notification) = 0;
};

// An object with data that commands share. It is registered under its name.
class IProxy : public virtual INotifier {
 public:
  virtual const std::string& getProxyName() const = 0;
  // Sets the address of the data that the proxy holds, but doesn't own. The panel doesn't call
  // this.
  virtual void setData(const void* data) = 0;
  // Returns the address of the data that the proxy holds. The panel doesn't call this.
  virtual const void* getData() const = 0;
  // Called at the end of registerProxy().
  virtual void onRegister() = 0;
  // Called when the proxy has been removed.
  virtual void onRemove() = 0;
};

// Stands for a part of the user interface, its view component, and handles notifications for it. It
// is registered under its name. The panel has no mediators.
class IMediator : public virtual INotifier {
 public:
  virtual const std::string& getMediatorName() const = 0;
  // Returns the address of the part of the user interface for which the mediator stands. The panel
  // doesn't call this.
  virtual const void* getViewComponent() const = 0;
  // Sets the address of the part of the user interface for which the mediator stands. The mediator
  // doesn't own it. The panel doesn't call this.
  virtual void setViewComponent(const void* viewComponent) = 0;
  // Returns the names of the notifications that the mediator wants to handle. They must not change:
  // the `View` asks when it registers the mediator, and again when it removes it.
  virtual NameList listNotificationInterests() const = 0;
  virtual void handleNotification(const INotification& notification) = 0;
  // Called when the mediator has been registered.
  virtual void onRegister() = 0;
  // Called when the mediator has been removed.
  virtual void onRemove() = 0;
};

// Holds the commands of a core.
class IController {
 public:
  // Registers the command for the notifications of this name. It replaces the command that was
  // registered for them before. The core doesn't own it.
  virtual void registerCommand(const std::string& notificationName, ICommand* command) = 0;
  // Runs the command for the notification's name. Does nothing when there is none.
  virtual void executeCommand(const INotification& notification) = 0;
  // Returns the command for the notifications of this name. Throws a std::runtime_error when there
  // is none. The panel doesn't call this.
  virtual ICommand* retrieveCommand(const std::string& notificationName) const = 0;
  // Removes the command for the notifications of this name, and doesn't delete it. Returns it, or
  // null when there is none. The panel doesn't call this.
  virtual ICommand* removeCommand(const std::string& notificationName) = 0;
  // The panel doesn't call this.
  virtual bool hasCommand(const std::string& notificationName) const = 0;
  // Returns the names of all notifications that have a command. The list is no copy: register and
  // remove no command while you read it. The panel doesn't call this.
  virtual NameList listNotificationNames() const = 0;
  virtual ~IController() = default;
};

// Holds the proxies of a core.
class IModel {
 public:
  // Registers the proxy under its name, and calls its onRegister(). The core doesn't own it. If
  // another proxy has that name already, retrieveProxy() goes on returning the other one. The new
  // one doesn't notice: its onRegister() is called all the same.
  virtual void registerProxy(IProxy* proxy) = 0;
  // Returns the proxy with this name. Throws a std::runtime_error when there is none.
  virtual IProxy* retrieveProxy(const std::string& proxyName) const = 0;
  // Removes the proxy with this name, and doesn't delete it. Returns it, or null when there is
  // none. The panel doesn't call this.
  virtual IProxy* removeProxy(const std::string& proxyName) = 0;
  // The panel doesn't call this.
  virtual bool hasProxy(const std::string& proxyName) const = 0;
  // Returns the names of all registered proxies. The list is no copy: register and remove no proxy
  // while you read it. The panel doesn't call this.
  virtual NameList listProxyNames() const = 0;
  virtual ~IModel() = default;
};

// Holds the observers and mediators of a core, and delivers its notifications.
class IView {
 public:
  // Registers the observer for the notifications of this name. Observers are called in the order in
  // which they were registered. The caller still owns the observer, unless observe() has made it.
  virtual void registerObserver(const std::string& notificationName, IObserver* observer) = 0;
  // Removes an observer for the notifications of this name: the first one that calls the object
  // `notifyContext`. The panel doesn't call this.
  virtual void removeObserver(const std::string& notificationName, const void* notifyContext) = 0;
  // Calls the observers for the notification's name. If one throws, those after it aren't called,
  // and the exception reaches the sender.
  virtual void notifyObservers(const INotification& notification) = 0;
  // Registers the mediator under its name, and for the notifications that it lists. The core
  // doesn't own it. Does nothing when another mediator has that name. The panel doesn't call this.
  virtual void registerMediator(IMediator* mediator) = 0;
  // Returns the mediator with this name. Throws a std::runtime_error when there is none. The panel
  // doesn't call this.
  virtual IMediator* retrieveMediator(const std::string& mediatorName) const = 0;
  // Removes the mediator with this name, and doesn't delete it. Returns it, or null when there is
  // none. The panel doesn't call this.
  virtual IMediator* removeMediator(const std::string& mediatorName) = 0;
  // The panel doesn't call this.
  virtual bool hasMediator(const std::string& mediatorName) const = 0;
  // Returns the names of all registered mediators. The list is no copy: register and remove no
  // mediator while you read it. The panel doesn't call this.
  virtual NameList listMediatorNames() const = 0;
  virtual ~IView() = default;
};

// The one entry to a core. It forwards each call to the core's controller, model or `View`, where
// the functions are explained.
class IFacade : public virtual INotifier {
 public:
  virtual void registerProxy(IProxy* proxy) = 0;
  // Returns the proxy with this name. Throws a std::runtime_error when there is none.
  virtual IProxy* retrieveProxy(const std::string& proxyName) const = 0;
  // Removes the proxy with this name, and doesn't delete it. Returns it, or null when there is
  // none. The panel doesn't call this.
  virtual IProxy* removeProxy(const std::string& proxyName) = 0;
  // The panel doesn't call this.
  virtual bool hasProxy(const std::string& proxyName) const = 0;
  virtual void registerCommand(const std::string& notificationName, ICommand* command) = 0;
  // Returns the command for the notifications of this name. Throws a std::runtime_error when there
  // is none. The panel doesn't call this.
  virtual ICommand* retrieveCommand(const std::string& notificationName) const = 0;
  // Removes the command for the notifications of this name, and doesn't delete it. Returns it, or
  // null when there is none. The panel doesn't call this.
  virtual ICommand* removeCommand(const std::string& notificationName) = 0;
  // The panel doesn't call this.
  virtual bool hasCommand(const std::string& notificationName) const = 0;
  // The panel doesn't call this.
  virtual void registerMediator(IMediator* mediator) = 0;
  // Returns the mediator with this name. Throws a std::runtime_error when there is none. The panel
  // doesn't call this.
  virtual IMediator* retrieveMediator(const std::string& mediatorName) const = 0;
  // Removes the mediator with this name, and doesn't delete it. Returns it, or null when there is
  // none. The panel doesn't call this.
  virtual IMediator* removeMediator(const std::string& mediatorName) = 0;
  // The panel doesn't call this.
  virtual bool hasMediator(const std::string& mediatorName) const = 0;
  virtual void notifyObservers(const INotification& notification) = 0;
};

}  // namespace PanelMVC::Interfaces
