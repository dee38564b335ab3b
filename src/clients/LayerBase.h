#pragma once

#include <string>

namespace velto::ProductsPanel {

class CoreHelper;

// The way to a companion applet of the host. It is loaded once, asked by named messages, and
// unloaded at the end.
class LayerBase {
 public:
  // The loader isn't owned.
  LayerBase(const std::string& appletID, const std::string& appletVersion, CoreHelper* loader);
  virtual ~LayerBase() = default;

  // Whether the host named an instance.
  [[nodiscard]] bool loadLayer();
  bool unloadLayer();

  // The reply.
  std::string sendMessageSync(const std::string& message, const std::string& payload);
  // The result comes later, as a host message.
  void sendMessageAsync(const std::string& message, const std::string& payload);

 private:
  const std::string appletID;
  const std::string appletVersion;
  CoreHelper* const loader;
};

}  // namespace velto::ProductsPanel
