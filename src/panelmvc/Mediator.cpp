#include "panelmvc/Mediator.h"

#include "panelmvc/NameList.h"

namespace PanelMVC::Patterns {

Mediator::Mediator(const std::string& mediatorName, const void* viewComponent)
    : mediatorName(mediatorName), viewComponent(viewComponent) {}

Mediator& Mediator::operator=(const Mediator& other) {
  mediatorName = other.mediatorName;
  viewComponent = other.viewComponent;
  return *this;
}

const std::string& Mediator::getMediatorName() const {
  return mediatorName;
}

const void* Mediator::getViewComponent() const {
  return viewComponent;
}

void Mediator::setViewComponent(const void* newViewComponent) {
  viewComponent = newViewComponent;
}

Interfaces::NameList Mediator::listNotificationInterests() const {
  return std::make_unique<PlainNameList>();
}

void Mediator::handleNotification(const Interfaces::INotification&) {}

void Mediator::onRegister() {}

void Mediator::onRemove() {}

}  // namespace PanelMVC::Patterns
