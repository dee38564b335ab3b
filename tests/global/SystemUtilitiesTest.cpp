#include "global/SystemUtilities.h"

#include <gtest/gtest.h>

#include "tests/support/Markup.h"

namespace velto::ProductsPanel {
namespace {

TEST(SystemUtilities, KeepsWhatALaterReplyLacks) {
  const struct {
    const char* reply;
    bool is64Bit;
    const char* version;
    const char* ram;
    const char* drive;
  } replies[] = {
      {"<result><os_version><os_is64>true</os_is64></os_version></result>", false, "", "", ""},
      {"<result><os_version><os_is64>1</os_is64></os_version><os_versionstring>10.11.6"
       "</os_versionstring><sys_drive>/</sys_drive><system_ram>8192</system_ram></result>",
       true, "10.11.6", "8192", "/"},
      {"<result><os_version><os_is64>0</os_is64></os_version><os_versionstring/></result>", true,
       "10.11.6", "8192", "/"},
  };
  SystemUtilities system;
  for (const auto& [reply, is64Bit, version, ram, drive] : replies) {
    YELMUtils::XMLParser document;
    ASSERT_TRUE(document.initWithXMLString(reply));
    system.populateSystemInfo(document);
    EXPECT_EQ(system.IsSystem64Bit(), is64Bit) << reply;
    EXPECT_EQ(system.osVersionString, version);
    EXPECT_EQ(system.systemRam, ram);
    EXPECT_EQ(system.systemDrive, drive);
    EXPECT_EQ(test::markup(system.statisticsXml), test::markup(reply));
  }
}

}  // namespace
}  // namespace velto::ProductsPanel
