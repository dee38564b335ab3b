#pragma once

#include <cstddef>
#include <type_traits>

#include "core/base/FacadeWrapper.h"
#include "core/base/NotificationNames.h"
#include "core/base/Signal.h"
#include "panelmvc/Interfaces.h"

namespace velto::ProductsPanel {

// Sends the notification: runs the command that answers it, and returns when that is done. Set your
// own state before, and use nothing afterwards that the command may have deleted.
inline void notify(Signal<void> signal) {
  FacadeWrapper::getInstance()->sendNotification(signal.name, nullptr, signal.type);
}
// Sends the notification with its body: runs the command that answers it, and returns when that is
// done. Set your own state before, and use nothing afterwards that the command may have deleted.
template <typename Body>
void notify(Signal<Body> signal, std::type_identity_t<Body>* body) {
  FacadeWrapper::getInstance()->sendNotification(signal.name, body, signal.type);
}
// Keeps you from sending a notification with null for its body. Only an `OptionalSignal` may be
// sent without one.
template <typename Body>
void notify(Signal<Body> signal, std::nullptr_t) = delete;
// Keeps you from sending a notification with a body when its signal has none.
template <>
void notify(Signal<void> signal, void* body) = delete;
// Sends the notification without its body, so that its receivers get null.
template <typename Body>
void notify(OptionalSignal<Body> signal) {
  FacadeWrapper::getInstance()->sendNotification(signal.name, nullptr, signal.type);
}
// Sends the notification that was kept for later. Does nothing when it is empty. If its body was a
// session that has ended since, the receivers get null.
inline void notify(const PendingNotification& notification) {
  if (notification.empty()) return;
  FacadeWrapper::getInstance()->sendNotification(notification.name(), notification.body(),
                                                 notification.type());
}

// Returns the notification's body, as the sender of the signal has passed it.
template <typename Body>
Body* bodyOf(Signal<Body>, const PanelMVC::Interfaces::INotification& notification) {
  return static_cast<Body*>(const_cast<void*>(notification.getBody()));
}

// Returns the proxy of this class, an object with data that commands share. Null while none is
// registered. Whoever has registered the proxy owns it.
template <typename Proxy>
Proxy* findProxy() {
  return dynamic_cast<Proxy*>(FacadeWrapper::getInstance()->retrieveProxyIfExists(Proxy::NAME));
}

}  // namespace velto::ProductsPanel
