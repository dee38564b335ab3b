#pragma once

#include "panelmvc/Interfaces.h"
#include "panelmvc/Notifier.h"

namespace PanelMVC::Patterns {

// The base class of mediators. A mediator stands for a piece of the user interface, its view
// component, which it doesn't own, and handles the notifications whose names it lists. The panel
// doesn't use this class.
class Mediator : public virtual Interfaces::IMediator, public Notifier {
 public:
  static constexpr char NAME[] = "Mediator";

  Mediator(const std::string& mediatorName, const void* viewComponent);
  Mediator(const Mediator&) = default;
  // Copies the name and the view component. The key of the core stays as it is.
  Mediator& operator=(const Mediator& other);

  const std::string& getMediatorName() const override;
  const void* getViewComponent() const override;
  void setViewComponent(const void* viewComponent) override;
  // Returns an empty list. A subclass that handles notifications returns their names in a
  // `PlainNameList`, always the same ones.
  Interfaces::NameList listNotificationInterests() const override;
  void handleNotification(const Interfaces::INotification& notification) override;
  void onRegister() override;
  void onRemove() override;

 private:
  std::string mediatorName;
  const void* viewComponent;
};

}  // namespace PanelMVC::Patterns
