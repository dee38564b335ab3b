#pragma once

#include "panelmvc/InstanceMap.h"
#include "panelmvc/Interfaces.h"

namespace PanelMVC {

// The observers that the framework made, each under its address.
class ObserverMap : public InstanceMap<Interfaces::IObserver> {
 public:
  void insert(Interfaces::IObserver* observer);
  // Null when the observer isn't the framework's.
  Interfaces::IObserver* remove(Interfaces::IObserver* observer);
};

// The two steps behind the functions below.
void createCache();
void cleanCache();

}  // namespace PanelMVC

// Controllers, models, views and facades stand under the key of their core.
extern PanelMVC::ObserverMap panelmvc_observer_instance_map;
extern PanelMVC::InstanceMap<PanelMVC::Interfaces::IController> panelmvc_controller_instance_map;
extern PanelMVC::InstanceMap<PanelMVC::Interfaces::IModel> panelmvc_model_instance_map;
extern PanelMVC::InstanceMap<PanelMVC::Interfaces::IView> panelmvc_view_instance_map;
extern PanelMVC::InstanceMap<PanelMVC::Interfaces::IFacade> panelmvc_facade_instance_map;

// The framework's start and end. The end deletes every facade with its core, but no command, proxy
// or mediator. Both may be called again, and neither throws a std::exception.
void constructPanelMVC();
void destructPanelMVC();
