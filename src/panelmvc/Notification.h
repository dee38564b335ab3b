#pragma once

#include "panelmvc/Interfaces.h"

namespace PanelMVC::Patterns {

class Notification : public virtual Interfaces::INotification {
 public:
  Notification(const std::string& name, const void* body, const std::string& type);

  const std::string& getName() const override;
  void setBody(const void* body) override;
  const void* getBody() const override;
  void setType(const std::string& type) override;
  const std::string& getType() const override;
  std::string toString() const override;
  void toString(std::string& out) const override;

 private:
  std::string name;
  const void* body;
  std::string type;
};

}  // namespace PanelMVC::Patterns
