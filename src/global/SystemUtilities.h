#pragma once

#include <string>

namespace YELMUtils {
class XMLParser;
}

namespace velto::ProductsPanel {

// Facts about this machine, as the interface layer tells them. Each run asks for them until they
// are known.
class SystemUtilities {
 public:
  // Reads the interface layer's reply to "getSystemStatistics". From then on the facts count as
  // known, so don't pass an error. Values that the reply lacks stay as they were.
  void populateSystemInfo(YELMUtils::XMLParser& result);
  bool isKnown() const { return !statisticsXml.empty(); }
  bool IsSystem64Bit() const { return is64Bit; }
  bool IsWindows() const { return isWindowsOS; }

  bool is64Bit = false;
  bool isWindowsOS = false;
  // Whether the arguments for the installer are put in quotes. Always false, since nothing sets it.
  bool quoteArguments = false;
  std::string osVersionString;
  std::string systemRam;
  std::string systemDrive;
  // The interface layer's whole reply to "getSystemStatistics", an XML document. Empty until it has
  // answered.
  std::string statisticsXml;
};

namespace QZMGlobalCommonUtils {

// Whether builds for this platform run on the machine: those for "osx10" and "osx" always, those
// for "osx10-64" if the machine has 64 bits, and others never. `platform` is the catalogue's name,
// in any letter case.
bool isPlatformApplicable(const std::string& platform, const SystemUtilities& system);

}  // namespace QZMGlobalCommonUtils

}  // namespace velto::ProductsPanel
