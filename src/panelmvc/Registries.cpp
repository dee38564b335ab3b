#include "panelmvc/Registries.h"

#include <cstdint>
#include <cstdio>
#include <exception>

using PanelMVC::InstanceMap;
using PanelMVC::Interfaces::IObserver;

// The registries exist before any code runs. The plug-in never destroys them. Another program does
// when it exits, after everything that was made later and may still use them. They are destroyed in
// reverse order: so each facade can still delete its core, and each `View` its observers.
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
