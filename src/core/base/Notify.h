#pragma once

#include <cstddef>
#include <type_traits>

#include "core/base/FacadeWrapper.h"
#include "core/base/NotificationNames.h"
#include "core/base/Signal.h"
#include "panelmvc/Interfaces.h"

namespace velto::ProductsPanel {

// Runs whoever answers the signal, and returns when all are done. Set your own state first, send
// last, and touch nothing afterwards that a receiver may have deleted.
inline void notify(Signal<void> signal) {
  FacadeWrapper::getInstance()->sendNotification(signal.name, nullptr, signal.type);
}
template <typename Body>
void notify(Signal<Body> signal, std::type_identity_t<Body>* body) {
  FacadeWrapper::getInstance()->sendNotification(signal.name, body, signal.type);
}
template <typename Body>
void notify(Signal<Body> signal, std::nullptr_t) = delete;
template <>
void notify(Signal<void> signal, void* body) = delete;
template <typename Body>
void notify(OptionalSignal<Body> signal) {
  FacadeWrapper::getInstance()->sendNotification(signal.name, nullptr, signal.type);
}
// Does nothing when it is empty.
inline void notify(const PendingNotification& notification) {
  if (notification.empty()) return;
  FacadeWrapper::getInstance()->sendNotification(notification.name(), notification.body(),
                                                 notification.type());
}

// What the sender of the signal passed.
template <typename Body>
Body* bodyOf(Signal<Body>, const PanelMVC::Interfaces::INotification& notification) {
  return static_cast<Body*>(const_cast<void*>(notification.getBody()));
}

// The proxy of that class, null while it isn't registered.
template <typename Proxy>
Proxy* findProxy() {
  return dynamic_cast<Proxy*>(FacadeWrapper::getInstance()->retrieveProxyIfExists(Proxy::NAME));
}

}  // namespace velto::ProductsPanel
