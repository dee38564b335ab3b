#include "stores/SystemInformation.h"

#include <optional>
#include <variant>

#include "yelmutils/StringUtils.h"
#include "yelmutils/XMLParser.h"

namespace velto::ProductsPanel {
namespace {

struct Source {
  const char* query;
  std::variant<std::string SystemInformation::*, std::int64_t SystemInformation::*,
               std::int32_t SystemInformation::*, bool SystemInformation::*>
      field;
  std::optional<bool> onWindows = {};  // read only there, or only elsewhere
};

constexpr Source kSources[] = {
    {"/result/sys_drive", &SystemInformation::systemDrive},
    {"/result/volumename", &SystemInformation::volumeName},
    {"/result/system_ram", &SystemInformation::systemRam},
    {"/result/screen_resolution/screen_width", &SystemInformation::screenWidth},
    {"/result/screen_resolution/screen_height", &SystemInformation::screenHeight},
    {"/result/os_version/os_name", &SystemInformation::osName, true},
    {"/result/os_version/os_major_version", &SystemInformation::osMajorVersion},
    {"/result/os_version/os_minor_version", &SystemInformation::osMinorVersion},
    {"/result/os_version/os_servicepack", &SystemInformation::servicePack},
    {"/result/os_version/os_is64", &SystemInformation::is64Bit},
    {"/result/os_version/os_is_server", &SystemInformation::isServer, false},
    {"/result/sys_features/MMXSupported", &SystemInformation::mmxSupported},
    {"/result/sys_features/AltiVecSupported", &SystemInformation::altiVecSupported},
    {"/result/sys_features/PAESupported", &SystemInformation::paeSupported},
    {"/result/sys_features/SSESupported", &SystemInformation::sseSupported},
    {"/result/sys_features/SSE2Supported", &SystemInformation::sse2Supported},
    {"/result/sys_features/ThreeDNOW", &SystemInformation::threeDNowSupported},
};

void read(const std::string& text, std::string& field) {
  field = text;
}
void read(const std::string& text, std::int64_t& field) {
  field = StringUtils::NativeStringToLong(text);
}
void read(const std::string& text, std::int32_t& field) {
  field = StringUtils::NativeStringToInt(text);
}
void read(const std::string& text, bool& field) {
  if (text == "1") field = true;
}

}  // namespace

bool SystemInformation::setSystemInfo(const std::string& reply) {
  YELMUtils::XMLParser document;
  if (!document.initWithXMLString(reply)) return false;
  for (const Source& source : kSources) {
    if (source.onWindows.value_or(isWindows) != isWindows) continue;
    std::string text;
    if (!document.stringValueForXQuery(source.query, text) || text.empty()) continue;
    std::visit([&](auto field) { read(text, this->*field); }, source.field);
  }
  return true;
}

}  // namespace velto::ProductsPanel
