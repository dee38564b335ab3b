#pragma once

#include <functional>
#include <list>
#include <string>
#include <utility>

#include "core/base/FacadeWrapper.h"
#include "panelmvc/Mediator.h"
#include "panelmvc/NameList.h"
#include "panelmvc/SimpleCommand.h"

namespace test {

using Handler = std::function<void(const PanelMVC::Interfaces::INotification&)>;

// Sends a notification by its name, with any body. This is for tables of names, and for bodies that
// the notification's type forbids.
inline void send(const std::string& name, const void* body = nullptr) {
  velto::ProductsPanel::FacadeWrapper::getInstance()->sendNotification(name, body, "");
}

// Returns the notification's body. The test has to know its type.
template <typename Body>
Body* bodyAs(const PanelMVC::Interfaces::INotification& notification) {
  return static_cast<Body*>(const_cast<void*>(notification.getBody()));
}

// A command that calls a function of the test.
class Command : public PanelMVC::Patterns::SimpleCommand {
 public:
  explicit Command(Handler handler) : handler(std::move(handler)) {}
  void execute(const PanelMVC::Interfaces::INotification& notification) override {
    handler(notification);
  }

 private:
  const Handler handler;
};

// A mediator that calls a function of the test.
class Mediator : public PanelMVC::Patterns::Mediator {
 public:
  Mediator(const std::string& name, std::list<std::string> interests, Handler handler)
      : PanelMVC::Patterns::Mediator(name, nullptr),
        interests(std::move(interests)),
        handler(std::move(handler)) {}

  PanelMVC::Interfaces::NameList listNotificationInterests() const override {
    return std::make_unique<PanelMVC::Patterns::PlainNameList>(interests);
  }
  void handleNotification(const PanelMVC::Interfaces::INotification& notification) override {
    handler(notification);
  }
  void onRegister() override { ++registrations; }
  void onRemove() override { --registrations; }

  int registrations = 0;  // how often it is registered at the moment

 private:
  const std::list<std::string> interests;
  const Handler handler;
};

}  // namespace test
