/*
 * Copies facts out of an XML reply into plain members, and uses the 64-bit flag to decide which
 * platform names fit the machine.
 */
#include "global/SystemUtilities.h"

#include "yelmutils/Log.h"
#include "yelmutils/StringUtils.h"
#include "yelmutils/XMLParser.h"

namespace velto::ProductsPanel {

void SystemUtilities::populateSystemInfo(YELMUtils::XMLParser& result) {
  result.getXMLString(statisticsXml);
  std::string is64BitText;
  result.stringValueForXQuery("//result/os_version/os_is64", is64BitText);
  // Only "1" sets the flag. Another value, or none, leaves it alone, so a later reply can't turn
  // it back to false.
  if (is64BitText == "1") {
    PANEL_LOG(Info, "SystemUtilities", "Current system is 64 bit");
    is64Bit = true;
  }
  const std::pair<const char*, std::string*> texts[] = {
      {"//result/os_versionstring", &osVersionString},
      {"//result/system_ram", &systemRam},
      {"//result/sys_drive", &systemDrive},
  };
  for (const auto& [query, member] : texts) {
    // The value goes through a local text so that an empty result doesn't overwrite what an
    // earlier reply supplied.
    std::string text;
    result.stringValueForXQuery(query, text);
    if (!text.empty()) *member = text;
  }
}

bool QZMGlobalCommonUtils::isPlatformApplicable(const std::string& platform,
                                                const SystemUtilities& system) {
  const std::string name = StringUtils::ToUpper(platform);
  // "osx10-64" on a machine not known to be 64-bit falls through to the warning.
  if (name == "OSX10" || name == "OSX" || (name == "OSX10-64" && system.IsSystem64Bit())) {
    return true;
  }
  PANEL_LOG(Warning, "QZMGlobalCommonUtils", "platform: %s is not valid on this OS.",
            platform.c_str());
  return false;
}

}  // namespace velto::ProductsPanel
