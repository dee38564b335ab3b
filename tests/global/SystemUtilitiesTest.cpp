/*
 * Feeds a row of replies to one SystemUtilities and checks its fields after each, then tries
 * platform names on a 32-bit or a 64-bit system and looks for the log line of a refusal.
 */
#include "global/SystemUtilities.h"

#include <gtest/gtest.h>

#include "tests/support/LogCapture.h"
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
  // One object takes the replies in order, since the rows build on each other: the third has no
  // drive or memory and an empty version, so the values of the second must remain. The flag turns
  // true with "1", not with "true", and "0" doesn't clear it.
  SystemUtilities system;
  for (const auto& [reply, is64Bit, version, ram, drive] : replies) {
    YELMUtils::XMLParser document;
    ASSERT_TRUE(document.initWithXMLString(reply));
    system.populateSystemInfo(document);
    EXPECT_EQ(system.IsSystem64Bit(), is64Bit) << reply;
    EXPECT_EQ(system.osVersionString, version);
    EXPECT_EQ(system.systemRam, ram);
    EXPECT_EQ(system.systemDrive, drive);
    // Unlike the fields, this holds just the latest reply.
    EXPECT_EQ(test::markup(system.statisticsXml), test::markup(reply));
  }
}

TEST(SystemUtilities, KnowsThePlatformsOfThisSystem) {
  const struct {
    const char* platform;
    bool is64Bit;
    bool isApplicable;
  } cases[] = {
      {"osx10-64", true, true}, {"OSX10-64", false, false}, {"osx10", false, true},
      {"Osx", false, true},     {"osx10-32", true, false},  {"win64", true, false},
      {"", true, false},
  };
  for (const auto& [platform, is64Bit, isApplicable] : cases) {
    // A fresh capture for each row keeps the message of an earlier one from counting.
    const test::LogCapture log;
    SystemUtilities system;
    system.is64Bit = is64Bit;
    EXPECT_EQ(QZMGlobalCommonUtils::isPlatformApplicable(platform, system), isApplicable)
        << platform;
    // Two bools that must differ: a platform is either applicable or logged as refused.
    EXPECT_NE(log.has(40, std::string("platform: ") + platform + " is not valid on this OS."),
              isApplicable)
        << platform;
  }
}

}  // namespace
}  // namespace velto::ProductsPanel
