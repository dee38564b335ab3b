#include "panelmvc/Model.h"

#include <mutex>
#include <stdexcept>

#include "panelmvc/NameList.h"
#include "panelmvc/Registries.h"
#include "panelmvc/ThrowException.h"

namespace PanelMVC::Core {

using Interfaces::IModel;
using Interfaces::IProxy;

Model::Model(const std::string& key) : multitonKey(key) {
  initializeModel();
  if (!insert(key, this)) throw std::runtime_error(MULTITON_MSG);
}

Model::~Model() {
  panelmvc_model_instance_map.remove(multitonKey, this);
}

void Model::initializeModel() {}

void Model::registerProxy(IProxy* proxy) {
  proxy->initializeNotifier(multitonKey);
  {
    const std::lock_guard lock(mapLock);
    proxyMap.try_emplace(proxy->getProxyName(), proxy);
  }
  proxy->onRegister();
}

IProxy* Model::findProxy(const std::string& proxyName) const {
  const std::lock_guard lock(mapLock);
  return findIn(proxyMap, proxyName);
}

IProxy* Model::retrieveProxy(const std::string& proxyName) const {
  if (IProxy* proxy = findProxy(proxyName)) return proxy;
  throwException("Cannot find any proxy with name: [%s].", proxyName.c_str());
}

IProxy* Model::removeProxy(const std::string& proxyName) {
  IProxy* proxy = nullptr;
  {
    const std::lock_guard lock(mapLock);
    proxy = takeFrom(proxyMap, proxyName);
  }
  if (proxy != nullptr) proxy->onRemove();
  return proxy;
}

bool Model::hasProxy(const std::string& proxyName) const {
  return findProxy(proxyName) != nullptr;
}

Interfaces::NameList Model::listProxyNames() const {
  return Patterns::listKeys(proxyMap);
}

IModel* Model::getInstance(const std::string& key) {
  if (IModel* model = find(key)) return model;
  return std::make_unique<Model>(key).release();  // the constructor has registered it
}

void Model::removeModel(const std::string& key) {
  panelmvc_model_instance_map.remove(key);
}

IModel* Model::find(const std::string& key) {
  return panelmvc_model_instance_map.find(key);
}

bool Model::insert(const std::string& key, IModel* model) {
  return panelmvc_model_instance_map.insert(key, model);
}

}  // namespace PanelMVC::Core
