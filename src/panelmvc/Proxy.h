#pragma once

#include "panelmvc/Interfaces.h"
#include "panelmvc/Notifier.h"

namespace PanelMVC::Patterns {

// The base class of proxies. A proxy holds data that commands share, and is registered under its
// name. It doesn't own what `data` points to.
class Proxy : public virtual Interfaces::IProxy, public Notifier {
 public:
  static constexpr char NAME[] = "Proxy";

  Proxy(const std::string& proxyName, const void* data);
  Proxy(const Proxy&) = default;
  // Copies the name and the pointer to the data. The key of the core stays as it is.
  Proxy& operator=(const Proxy& other);

  const std::string& getProxyName() const override;
  void setData(const void* data) override;
  const void* getData() const override;
  void onRegister() override;
  void onRemove() override;

 private:
  std::string proxyName;
  const void* data;
};

}  // namespace PanelMVC::Patterns
