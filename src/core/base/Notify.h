#pragma once

#include <string>

#include "core/base/FacadeWrapper.h"
#include "core/base/NotificationNames.h"
#include "panelmvc/Interfaces.h"

namespace velto::ProductsPanel {

// Runs whoever answers the name, and returns when all are done. Set your own state first, send
// last, and touch nothing afterwards that a receiver may have deleted.
inline void notify(const char* name, const void* body = nullptr) {
  FacadeWrapper::getInstance()->sendNotification(name, body, "");
}

// What the sender passed. Sender and receivers agree on the type, as the name's comment tells it.
template <typename Body>
Body* bodyAs(const PanelMVC::Interfaces::INotification& notification) {
  return static_cast<Body*>(const_cast<void*>(notification.getBody()));
}

// The proxy of that class, null while it isn't registered.
template <typename Proxy>
Proxy* findProxy() {
  return dynamic_cast<Proxy*>(FacadeWrapper::getInstance()->retrieveProxyIfExists(Proxy::NAME));
}

}  // namespace velto::ProductsPanel
