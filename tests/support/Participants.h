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

// Sends by the text of the name, and whatever body: for tables of names, and for what no signal
// allows.
inline void send(const std::string& name, const void* body = nullptr) {
  velto::ProductsPanel::FacadeWrapper::getInstance()->sendNotification(name, body, "");
}

// What came with a notification. The test knows its type.
template <typename Body>
Body* bodyAs(const PanelMVC::Interfaces::INotification& notification) {
  return static_cast<Body*>(const_cast<void*>(notification.getBody()));
}

// Commands and mediators whose work is a lambda of the test.
class Command : public PanelMVC::Patterns::SimpleCommand {
 public:
  explicit Command(Handler handler) : handler(std::move(handler)) {}
  void execute(const PanelMVC::Interfaces::INotification& notification) override {
    handler(notification);
  }

 private:
  const Handler handler;
};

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

  int registrations = 0;

 private:
  const std::list<std::string> interests;
  const Handler handler;
};

}  // namespace test
