#include "panelmvc/Proxy.h"

namespace PanelMVC::Patterns {

Proxy::Proxy(const std::string& proxyName, const void* data) : proxyName(proxyName), data(data) {}

Proxy& Proxy::operator=(const Proxy& other) {
  proxyName = other.proxyName;
  data = other.data;
  return *this;
}

const std::string& Proxy::getProxyName() const {
  return proxyName;
}

void Proxy::setData(const void* newData) {
  data = newData;
}

const void* Proxy::getData() const {
  return data;
}

void Proxy::onRegister() {}

void Proxy::onRemove() {}

}  // namespace PanelMVC::Patterns
