#pragma once

#include <cstdint>
#include <string>

namespace velto::ProductsPanel {

// The payload whose application is launched after the install.
struct LaunchablePayloadInfo {
  std::string launchPath;  // tokens such as "[INSTALLDIR]" still in it
  std::int32_t is64Bit = 0;
  std::string payloadId;
};

}  // namespace velto::ProductsPanel
