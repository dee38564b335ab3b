#pragma once

#include "panelmvc/Interfaces.h"

namespace PanelMVC::Patterns {

// The base class of everything that sends notifications. When it is registered it is told the key
// of its core; before that, sending throws a std::runtime_error.
class Notifier : public virtual Interfaces::INotifier {
 public:
  static constexpr char MULTITON_MSG[] = "Multiton key for this Notifier not yet initialized!";

  void sendNotification(const std::string& notificationName, const void* body,
                        const std::string& type) override;
  void initializeNotifier(const std::string& key) override;
  const std::string& getMultitonKey() const override;

  // Returns the facade of the core with which this object is registered. Never null: makes the core
  // when there is none. Throws a std::runtime_error before the object is registered.
  Interfaces::IFacade* getFacade() const;

 private:
  std::string multitonKey;
};

}  // namespace PanelMVC::Patterns
