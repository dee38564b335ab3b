#pragma once

#include <map>
#include <string>

#include "panelmvc/Interfaces.h"
#include "panelmvc/Mutex.h"

namespace PanelMVC::Core {

// Holds the proxies of a core, each under its name. A second one with the same name doesn't replace
// the first.
class Model : public virtual Interfaces::IModel {
 public:
  static constexpr char MULTITON_MSG[] =
      "Model instance for this Multiton key already constructed!";
  static constexpr char DEFAULT_KEY[] = "PanelMVC";

  // Makes the model of the core with this key, and registers it. Throws a std::runtime_error when
  // the core already has one.
  explicit Model(const std::string& key);
  ~Model() override;
  Model(const Model&) = delete;
  Model& operator=(const Model&) = delete;

  void registerProxy(Interfaces::IProxy* proxy) override;
  Interfaces::IProxy* retrieveProxy(const std::string& proxyName) const override;
  Interfaces::IProxy* removeProxy(const std::string& proxyName) override;
  bool hasProxy(const std::string& proxyName) const override;
  Interfaces::NameList listProxyNames() const override;

  // Returns the model of the core with this key, and makes it when there is none. The core's facade
  // owns it.
  static Interfaces::IModel* getInstance(const std::string& key);
  // Takes the model out of the registry. It still belongs to the core's facade, which deletes it.
  // The panel doesn't call this.
  static void removeModel(const std::string& key);
  // Returns the model of the core with this key. Null when there is none.
  static Interfaces::IModel* find(const std::string& key);
  // Registers the model under the key of its core, as the constructor does. Returns false, and
  // changes nothing, when the key already has one.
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
