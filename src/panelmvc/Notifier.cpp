#include "panelmvc/Notifier.h"

#include <stdexcept>

#include "panelmvc/Facade.h"

namespace PanelMVC::Patterns {

void Notifier::sendNotification(const std::string& notificationName, const void* body,
                                const std::string& type) {
  getFacade()->sendNotification(notificationName, body, type);
}

// Never writes the same key again: a command may be registered for a further name while another
// thread sends a notification with it.
void Notifier::initializeNotifier(const std::string& key) {
  if (multitonKey != key) multitonKey = key;
}

const std::string& Notifier::getMultitonKey() const {
  return multitonKey;
}

Interfaces::IFacade* Notifier::getFacade() const {
  if (multitonKey.empty()) throw std::runtime_error(MULTITON_MSG);
  return Facade::getInstance(multitonKey);
}

}  // namespace PanelMVC::Patterns
