#include "panelmvc/Notification.h"

#include <typeinfo>

namespace PanelMVC::Patterns {

Notification::Notification(const std::string& name, const void* body, const std::string& type)
    : name(name), body(body), type(type) {}

const std::string& Notification::getName() const {
  return name;
}

void Notification::setBody(const void* newBody) {
  body = newBody;
}

const void* Notification::getBody() const {
  return body;
}

void Notification::setType(const std::string& newType) {
  type = newType;
}

const std::string& Notification::getType() const {
  return type;
}

std::string Notification::toString() const {
  return "Notification Name: " + getName() + "\nBody: " + typeid(body).name() + "\nType: " + type;
}

void Notification::toString(std::string& out) const {
  out = toString();
}

}  // namespace PanelMVC::Patterns
