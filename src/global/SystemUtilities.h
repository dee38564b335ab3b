#pragma once

#include <string>

namespace YELMUtils {
class XMLParser;
}

namespace velto::ProductsPanel {

// What the interface layer tells about the machine. Asked for until it has told.
class SystemUtilities {
 public:
  // Takes the reply to "getSystemStatistics". What it lacks stays as it was.
  void populateSystemInfo(YELMUtils::XMLParser& result);
  bool isKnown() const { return !statisticsXml.empty(); }
  bool IsSystem64Bit() const { return is64Bit; }
  bool IsWindows() const { return isWindowsOS; }

  bool is64Bit = false;
  bool isWindowsOS = false;
  // Whether the installer's arguments are put in quotes.
  bool quoteArguments = false;
  std::string osVersionString;
  std::string systemRam;
  std::string systemDrive;
  // The whole reply.
  std::string statisticsXml;
};

namespace QZMGlobalCommonUtils {

// Whether the catalogue's builds for that platform run on the machine.
bool isPlatformApplicable(const std::string& platform, const SystemUtilities& system);

}  // namespace QZMGlobalCommonUtils

}  // namespace velto::ProductsPanel
