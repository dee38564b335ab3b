#pragma once

#include <string>

#include "panelmvc/Facade.h"

namespace velto::ProductsPanel {

// The facade of the plug-in's one core. All notifications are sent through it, and it logs their
// names.
class FacadeWrapper : public PanelMVC::Patterns::Facade {
 public:
  static constexpr char KEY[] = "FacadeWrapper";

  // Returns the facade, and makes it when there is none. It is never deleted. The first call
  // belongs to the start-up, before a second thread runs.
  static FacadeWrapper* getInstance();

  void sendNotification(const std::string& name, const void* body,
                        const std::string& type) override;
  // Returns the proxy with this name, or null when none is registered.
  PanelMVC::Interfaces::IProxy* retrieveProxyIfExists(const std::string& name) const;

 private:
  FacadeWrapper();
};

}  // namespace velto::ProductsPanel
