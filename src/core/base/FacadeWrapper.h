#pragma once

#include <string>

#include "panelmvc/Facade.h"

namespace velto::ProductsPanel {

// The facade of the plug-in's one core. Every notification passes through it and is logged by name.
class FacadeWrapper : public PanelMVC::Patterns::Facade {
 public:
  static constexpr char KEY[] = "FacadeWrapper";

  // Makes the facade when there is none: at start-up, before a second thread runs.
  static FacadeWrapper* getInstance();

  void sendNotification(const std::string& name, const void* body,
                        const std::string& type) override;
  // Null when the proxy isn't registered.
  PanelMVC::Interfaces::IProxy* retrieveProxyIfExists(const std::string& name) const;

 private:
  FacadeWrapper();
};

}  // namespace velto::ProductsPanel
