#pragma once

#include "panelmvc/Interfaces.h"

namespace PanelMVC::Patterns {

// The base of everything that sends notifications. It knows its core by the key that it gets when
// it is registered; before that, sending throws a std::runtime_error.
class Notifier : public virtual Interfaces::INotifier {
 public:
  static constexpr char MULTITON_MSG[] = "Multiton key for this Notifier not yet initialized!";

  void sendNotification(const std::string& notificationName, const void* body,
                        const std::string& type) override;
  void initializeNotifier(const std::string& key) override;
  const std::string& getMultitonKey() const override;

  // Never null: a core that doesn't exist yet is made.
  Interfaces::IFacade* getFacade() const;

 private:
  std::string multitonKey;
};

}  // namespace PanelMVC::Patterns
