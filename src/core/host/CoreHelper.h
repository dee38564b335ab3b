#pragma once

#include <string>

namespace velto::ProductsPanel {

// Asks the host to load and unload other components of the client, which the host calls applets.
class CoreHelper {
 public:
  // Asks the host to load the component. Returns the host's reply, an XML text that names the
  // loaded instance.
  std::string loadNativeApplet(const std::string& appletID, const std::string& appletVersion);
  // Asks the host to unload the component. Returns the host's reply, an XML text that names the
  // unloaded instance.
  std::string unloadNativeApplet(const std::string& appletID, const std::string& appletVersion);
  // Returns the XML text that names the component in the messages "LoadApplet" and "UnloadApplet".
  std::string createLoadUnloadXMLData(const std::string& appletID,
                                      const std::string& appletVersion);
};

// Writes the data into a file, and replaces what was there. When that fails, returns false and
// leaves the old file as it was. The panel doesn't call this.
[[nodiscard]] bool utilCreateFileWithData(const void* data, int length, const std::string& path);
// Does nothing, since utilCreateFileWithData() leaves nothing to be written. Always returns true.
// The panel doesn't call this.
inline bool utilFlushFileBuffers(const std::string&) {
  return true;
}

}  // namespace velto::ProductsPanel
