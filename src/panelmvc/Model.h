#pragma once

#include <map>
#include <string>

#include "panelmvc/Interfaces.h"
#include "panelmvc/Mutex.h"

namespace PanelMVC::Core {

// The proxies of a core, by name.
class Model : public virtual Interfaces::IModel {
 public:
  static constexpr char MULTITON_MSG[] =
      "Model instance for this Multiton key already constructed!";
  static constexpr char DEFAULT_KEY[] = "PanelMVC";

  // Throws when the key has a model.
  explicit Model(const std::string& key);
  ~Model() override;
  Model(const Model&) = delete;
  Model& operator=(const Model&) = delete;

  void registerProxy(Interfaces::IProxy* proxy) override;
  Interfaces::IProxy* retrieveProxy(const std::string& proxyName) const override;
  Interfaces::IProxy* removeProxy(const std::string& proxyName) override;
  bool hasProxy(const std::string& proxyName) const override;
  Interfaces::NameList listProxyNames() const override;

  // The key's model, made when there is none.
  static Interfaces::IModel* getInstance(const std::string& key);
  static void removeModel(const std::string& key);
  static Interfaces::IModel* find(const std::string& key);
  static bool insert(const std::string& key, Interfaces::IModel* model);

 protected:
  virtual void initializeModel();

  const std::string multitonKey;

 private:
  Interfaces::IProxy* findProxy(const std::string& proxyName) const;

  std::map<std::string, Interfaces::IProxy*> proxyMap;
  mutable FastMutex mapLock;
};

}  // namespace PanelMVC::Core
