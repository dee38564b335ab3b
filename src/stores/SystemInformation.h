#pragma once

#include <cstdint>
#include <string>

namespace velto::ProductsPanel {

// Facts about the machine, for the reader of install media. So far that only needs `is64Bit`.
struct SystemInformation {
  // Reads what the interface layer has answered to the request for system statistics, an XML
  // document. Values that are missing there stay as they are, and a true one never becomes false
  // again. Returns false, and changes nothing, when the answer isn't well-formed XML.
  bool setSystemInfo(const std::string& reply);

  bool isWindows = false;  // always false: nothing sets it
  std::int64_t systemRam = 0;
  std::int32_t screenWidth = 0;
  std::int32_t screenHeight = 0;
  bool is64Bit = false;
  std::int32_t servicePack = 0;
  bool altiVecSupported = false;
  bool mmxSupported = false;
  bool paeSupported = false;
  bool sseSupported = false;
  bool sse2Supported = false;
  bool threeDNowSupported = false;
  std::int32_t osMajorVersion = 0;
  std::int32_t osMinorVersion = 0;
  bool isServer = false;
  std::string osName;  // always empty: it is only read on Windows
  std::string systemDrive;
  std::string volumeName;
};

}  // namespace velto::ProductsPanel
