#include "core/base/FacadeWrapper.h"

#include <exception>

#include "yelmutils/Log.h"

namespace velto::ProductsPanel {

FacadeWrapper::FacadeWrapper() : Facade(this, KEY) {}

FacadeWrapper* FacadeWrapper::getInstance() {
  PanelMVC::Interfaces::IFacade* facade = find(KEY);
  if (auto* wrapper = dynamic_cast<FacadeWrapper*>(facade)) return wrapper;
  delete facade;  // a plain one: somebody has sent a notification after destructPanelMVC()
  return new FacadeWrapper;  // the constructor registers it under KEY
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
