#pragma once

#include <string>

namespace velto::ProductsPanel {

class CoreHelper;

// Talks to another component of the client. The host loads the component at the start, and unloads
// it at the end.
class LayerBase {
 public:
  // Loads and unloads the component with `loader`, which isn't owned.
  LayerBase(const std::string& appletID, const std::string& appletVersion, CoreHelper* loader);
  virtual ~LayerBase() = default;

  // Asks the host to load the component. False when the host doesn't name the loaded instance.
  [[nodiscard]] bool loadLayer();
  // Tells the component to close, and asks the host to unload it. False when the host doesn't name
  // the unloaded instance.
  bool unloadLayer();

  // Sends a message to the component, and returns the reply.
  std::string sendMessageSync(const std::string& message, const std::string& payload);
  // Sends a message to the component without waiting. The result comes later, as a host message.
  void sendMessageAsync(const std::string& message, const std::string& payload);

 private:
  const std::string appletID;
  const std::string appletVersion;
  CoreHelper* const loader;
};

}  // namespace velto::ProductsPanel
