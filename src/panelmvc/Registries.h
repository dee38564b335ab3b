#pragma once

#include "panelmvc/InstanceMap.h"
#include "panelmvc/Interfaces.h"

namespace PanelMVC {

// The observers that the framework has made, each under its address.
class ObserverMap : public InstanceMap<Interfaces::IObserver> {
 public:
  // Hands the observer over to the framework, which deletes it when it is no longer needed.
  void insert(Interfaces::IObserver* observer);
  // Removes the observer, and returns it for the caller to delete. Null when the framework hasn't
  // made it.
  Interfaces::IObserver* remove(Interfaces::IObserver* observer);
};

// Makes all registries of the framework, as constructPanelMVC() does, but lets exceptions out.
void createCache();
// Deletes all that the framework owns, as destructPanelMVC() does, but lets exceptions out.
void cleanCache();

}  // namespace PanelMVC

// The registries. Controllers, models, `View`s and facades are registered under the key of their
// core.

extern PanelMVC::ObserverMap panelmvc_observer_instance_map;
extern PanelMVC::InstanceMap<PanelMVC::Interfaces::IController> panelmvc_controller_instance_map;
extern PanelMVC::InstanceMap<PanelMVC::Interfaces::IModel> panelmvc_model_instance_map;
extern PanelMVC::InstanceMap<PanelMVC::Interfaces::IView> panelmvc_view_instance_map;
extern PanelMVC::InstanceMap<PanelMVC::Interfaces::IFacade> panelmvc_facade_instance_map;

// Prepares the framework. It may be called again, and throws no std::exception.
void constructPanelMVC();
// Ends the framework: deletes every facade with its core, but no command, proxy or mediator. It may
// be called again, and throws no std::exception.
void destructPanelMVC();
