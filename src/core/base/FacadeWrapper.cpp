#include "core/base/FacadeWrapper.h"

#include <exception>

#include "yelmutils/Log.h"

namespace velto::ProductsPanel {

FacadeWrapper::FacadeWrapper() : Facade(this, KEY) {}

FacadeWrapper* FacadeWrapper::getInstance() {
  // A new facade belongs to the framework, under its key.
  if (!hasCore(KEY)) return new FacadeWrapper;
  return dynamic_cast<FacadeWrapper*>(Facade::getInstance(KEY));
}

void FacadeWrapper::sendNotification(const std::string& name, const void* body,
                                     const std::string& type) {
  PANEL_LOG(Trace, "FacadeWrapper", "sendNotification: %s", name.c_str());
  Facade::sendNotification(name, body, type);
}

PanelMVC::Interfaces::IProxy* FacadeWrapper::retrieveProxyIfExists(const std::string& name) const {
  try {
    return retrieveProxy(name);
  } catch (const std::exception&) {
    return nullptr;
  }
}

}  // namespace velto::ProductsPanel
