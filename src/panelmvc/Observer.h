#pragma once

#include <memory>
#include <stdexcept>
#include <string>

#include "panelmvc/Interfaces.h"
#include "panelmvc/Registries.h"

namespace PanelMVC::Patterns {

// Calls one member function of one object for each notification. `Context` is the class that has
// the function, such as `Controller`.
//
// compareNotifyContext() only recognises the object when it gets a `Context*`. A pointer to another
// of the object's classes may have another address.
template <typename Context>
class Observer : public Interfaces::IObserver {
 public:
  using Method = void (Context::*)(const Interfaces::INotification&);

  Observer(Method notifyMethod, Context* notifyContext)
      : notifyMethod(notifyMethod), notifyContext(notifyContext) {}

  void notifyObserver(const Interfaces::INotification& notification) override {
    if (notifyContext == nullptr) throw std::runtime_error("Notify context is null.");
    if (notifyMethod == nullptr) throw std::runtime_error("Notify method is null.");
    (notifyContext->*notifyMethod)(notification);
  }

  bool compareNotifyContext(const void* object) const override { return object == notifyContext; }

 private:
  const Method notifyMethod;
  Context* const notifyContext;
};

// Has a member function of `notifyContext`, which isn't owned, called for each notification of this
// name. The observer that does it belongs to the framework.
template <typename Context>
void observe(Interfaces::IView& view, const std::string& notificationName,
             typename Observer<Context>::Method notifyMethod, Context* notifyContext) {
  auto observer = std::make_unique<Observer<Context>>(notifyMethod, notifyContext);
  panelmvc_observer_instance_map.insert(observer.get());
  view.registerObserver(notificationName, observer.release());
}

}  // namespace PanelMVC::Patterns
