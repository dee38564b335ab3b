#pragma once

#include "panelmvc/Interfaces.h"

namespace PanelMVC::Patterns {

// The base class of everything that sends notifications through a core. Sending throws a
// std::runtime_error until the object has been registered with a core.
class Notifier : public virtual Interfaces::INotifier {
 public:
  static constexpr char MULTITON_MSG[] = "Multiton key for this Notifier not yet initialized!";

  void sendNotification(const std::string& notificationName, const void* body,
                        const std::string& type) override;
  void initializeNotifier(const std::string& key) override;
  const std::string& getMultitonKey() const override;

  // Returns the facade of the core with which this object is registered. If that core no longer
  // exists, makes it again. Throws a std::runtime_error before the object is registered. The panel
  // doesn't call this.
  Interfaces::IFacade* getFacade() const;

 private:
  std::string multitonKey;
};

}  // namespace PanelMVC::Patterns
