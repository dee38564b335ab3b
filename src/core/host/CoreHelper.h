#pragma once

#include <string>

namespace velto::ProductsPanel {

// Has the host load and unload other applets. Both answer its reply, which names the instance.
class CoreHelper {
 public:
  std::string loadNativeApplet(const std::string& appletID, const std::string& appletVersion);
  std::string unloadNativeApplet(const std::string& appletID, const std::string& appletVersion);
  // The payload of both.
  std::string createLoadUnloadXMLData(const std::string& appletID,
                                      const std::string& appletVersion);
};

// Writes the file whole or not at all.
[[nodiscard]] bool utilCreateFileWithData(const void* data, int length, const std::string& path);
// Nothing to do: the above leaves nothing behind.
inline bool utilFlushFileBuffers(const std::string&) {
  return true;
}

}  // namespace velto::ProductsPanel
