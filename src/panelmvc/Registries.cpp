#include "panelmvc/Registries.h"

#include <cstdint>
#include <cstdio>
#include <exception>

using PanelMVC::InstanceMap;
using PanelMVC::Interfaces::IObserver;

// They exist before any code runs. The plug-in never destroys them; another program does when it
// exits, after all that it built later, which may still ask. Emptied in reverse order, facades take
// their cores along, and views their observers.
constinit PanelMVC::ObserverMap panelmvc_observer_instance_map;
constinit InstanceMap<PanelMVC::Interfaces::IController> panelmvc_controller_instance_map;
constinit InstanceMap<PanelMVC::Interfaces::IModel> panelmvc_model_instance_map;
constinit InstanceMap<PanelMVC::Interfaces::IView> panelmvc_view_instance_map;
constinit InstanceMap<PanelMVC::Interfaces::IFacade> panelmvc_facade_instance_map;

namespace PanelMVC {
namespace {

std::string addressKey(const IObserver* observer) {
  char key[20] = {};
  std::snprintf(key, sizeof key, "%lx", reinterpret_cast<unsigned long>(observer));
  return key;
}

void reportFailure(void (*step)()) {
  try {
    step();
  } catch (const std::exception& error) {
    std::fputs(error.what(), stderr);
  }
}

}  // namespace

void ObserverMap::insert(IObserver* observer) {
  InstanceMap::insert(addressKey(observer), observer);
}

IObserver* ObserverMap::remove(IObserver* observer) {
  return InstanceMap::remove(addressKey(observer));
}

void createCache() {
  panelmvc_observer_instance_map.createCache();
  panelmvc_model_instance_map.createCache();
  panelmvc_controller_instance_map.createCache();
  panelmvc_view_instance_map.createCache();
  panelmvc_facade_instance_map.createCache();
}

void cleanCache() {
  panelmvc_facade_instance_map.cleanCache();
  panelmvc_view_instance_map.cleanCache();
  panelmvc_controller_instance_map.cleanCache();
  panelmvc_model_instance_map.cleanCache();
  panelmvc_observer_instance_map.cleanCache();
}

}  // namespace PanelMVC

void constructPanelMVC() {
  PanelMVC::reportFailure(PanelMVC::createCache);
}

void destructPanelMVC() {
  PanelMVC::reportFailure(PanelMVC::cleanCache);
}
