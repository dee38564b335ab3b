#pragma once

#include "panelmvc/InstanceMap.h"
#include "panelmvc/Interfaces.h"

namespace PanelMVC {

// The observers that the framework has made and has to delete, each under its address.
class ObserverMap : public InstanceMap<Interfaces::IObserver> {
 public:
  // Hands the observer over to the framework, which deletes it when it is no longer needed.
  void insert(Interfaces::IObserver* observer);
  // Ends the framework's ownership of the observer, and returns it for the caller to delete.
  // Returns null when the framework doesn't own it. Doesn't remove the observer from the `View`.
  Interfaces::IObserver* remove(Interfaces::IObserver* observer);
};

// Makes the maps of the framework's registries, unless they exist. Unlike constructPanelMVC(),
// throws when that fails.
void createCache();
// Deletes every core, as destructPanelMVC() does, but throws when that fails. Commands, proxies and
// mediators aren't deleted. The panel doesn't call this.
void cleanCache();

}  // namespace PanelMVC

// The registries. Controllers, models, `View`s and facades are registered under the key of their
// core.

extern PanelMVC::ObserverMap panelmvc_observer_instance_map;
extern PanelMVC::InstanceMap<PanelMVC::Interfaces::IController> panelmvc_controller_instance_map;
extern PanelMVC::InstanceMap<PanelMVC::Interfaces::IModel> panelmvc_model_instance_map;
extern PanelMVC::InstanceMap<PanelMVC::Interfaces::IView> panelmvc_view_instance_map;
extern PanelMVC::InstanceMap<PanelMVC::Interfaces::IFacade> panelmvc_facade_instance_map;

// Makes the maps of the framework's registries, unless they exist. This is optional: a registry
// also makes its map when it gets its first object. A failure isn't thrown, but printed on the
// standard error stream.
void constructPanelMVC();
// Ends the framework: deletes every core, but no command, proxy or mediator. Without this call, a
// core lives as long as the process. A failure isn't thrown, but printed on the standard error
// stream. The panel doesn't call this.
void destructPanelMVC();
