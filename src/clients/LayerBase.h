#pragma once

#include <string>

namespace velto::ProductsPanel {

class CoreHelper;

// The base class of objects that talk to another component of the client, such as `ProductsAppIL`.
// loadLayer() has the host load the component, and unloadLayer() has it unloaded.
class LayerBase {
 public:
  // Takes the component's name and version, such as "AppsPanel_IL" and "1.0". `loader` is the
  // object that asks the host to load the component. It is borrowed.
  LayerBase(const std::string& appletID, const std::string& appletVersion, CoreHelper* loader);
  virtual ~LayerBase() = default;

  // Asks the host to load the component, which doesn't start it yet: see
  // `ProductsAppIL::startApplet`. Returns false when that fails.
  [[nodiscard]] bool loadLayer();
  // Tells the component to close, and asks the host to unload it. Returns false when the host
  // doesn't confirm that.
  bool unloadLayer();

  // Sends a message to the component, and returns the reply. `payload` is the message's data, as
  // XML or empty.
  std::string sendMessageSync(const std::string& message, const std::string& payload);
  // Sends a message to the component without waiting. The result comes later, as a host message.
  // `payload` is the message's data, as XML or empty.
  void sendMessageAsync(const std::string& message, const std::string& payload);

 private:
  const std::string appletID;
  const std::string appletVersion;
  CoreHelper* const loader;
};

}  // namespace velto::ProductsPanel
