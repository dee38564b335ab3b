#pragma once

#include <cstdint>
#include <string>

namespace velto::ProductsPanel {

// The payload whose application can be launched after the install.
struct LaunchablePayloadInfo {
  std::string launchPath;  // the path of the application; may hold tokens such as "[INSTALLDIR]"
  std::int32_t is64Bit = 0;
  std::string payloadId;
};

}  // namespace velto::ProductsPanel
