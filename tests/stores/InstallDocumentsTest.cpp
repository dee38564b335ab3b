/*
 * Checks the XML that installation code writes and reads. Deployment documents and arguments are
 * compared with the exact text, so order, indentation and escaping count. The setup manifest and
 * the system information are read from small samples, some of whose values are empty or spelled
 * differently and must be passed over.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "stores/DEArguments.h"
#include "stores/DeploymentDocument.h"
#include "stores/SetupManifest.h"
#include "stores/SystemInformation.h"
#include "tests/support/TemporaryFolder.h"

namespace velto::ProductsPanel {
namespace {

using testing::ElementsAre;

// The second document starts from the text of the first. Its property is added last but written
// before the payloads, and its '<' is escaped.
TEST(DeploymentDocument, AnEarlierOneCanBeExtended) {
  DeploymentDocument first;
  EXPECT_TRUE(first.addPayload("", "install"));
  // With one argument the payload has an action but no code, so the attribute is left out. An
  // empty code, as above, still writes it.
  EXPECT_TRUE(first.addPayload("remove"));
  std::string text;
  ASSERT_TRUE(first.getXMLString(text));

  DeploymentDocument second(text);
  EXPECT_TRUE(second.addProperty("proxyFile", "a < b"));
  ASSERT_TRUE(second.getXMLString(text));
  EXPECT_EQ(text,
            "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n"
            "<Deployment>\n"
            "  <Properties>\n"
            "    <Property name=\"proxyFile\">a &lt; b</Property>\n"
            "  </Properties>\n"
            "  <Payloads>\n"
            "    <Payload veltoCode=\"\">\n"
            "      <Action>install</Action>\n"
            "    </Payload>\n"
            "    <Payload>\n"
            "      <Action>remove</Action>\n"
            "    </Payload>\n"
            "  </Payloads>\n"
            "</Deployment>\n");

  // The element isn't closed, so the text can't be parsed, and each later addition reports
  // failure.
  DeploymentDocument broken("<Deployment>");
  EXPECT_FALSE(broken.addProperty("name", "value"));
  EXPECT_FALSE(broken.addPayload("code", "install"));
}

TEST(DEArguments, QuotesTheWholeArgument) {
  DEArguments arguments;
  EXPECT_EQ(arguments.getArgumentsXML(false),
            "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n<deployArgs/>\n");
  // Arguments come out sorted by name, not in the order added, and the second value for "a"
  // replaces the first. The flag puts quotes around the whole a=1, not just the value.
  arguments.addArgument("b", "2");
  arguments.addArgument("a", "0");
  arguments.addArgument("a", "1");
  EXPECT_EQ(arguments.getArgumentValue("a"), "1");
  EXPECT_EQ(arguments.getArgumentValue("c"), "");
  EXPECT_EQ(arguments.getArgumentsXML(true),
            "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n"
            "<deployArgs>\n"
            "  <arg>\"a=1\"</arg>\n"
            "  <arg>\"b=2\"</arg>\n"
            "</deployArgs>\n");
}

TEST(SetupManifest, IsFoundInAnySpelling) {
  const test::TemporaryFolder medium;
  EXPECT_FALSE(SetupManifest().init(SetupManifest::pathOnMedium(medium.path)));
  // The file is found although its ending is in capitals. Values are stricter: 'Deselected' with a
  // capital doesn't count, and the empty language is dropped.
  medium.write("payloads/setup.XML",
               "<Setup><Languages><Language>en_US</Language><Language/></Languages>"
               "<PayloadsOverrideInfo><DefaultSelectionInfo>"
               "<Payload name='Fonts' family='Suite' selectionState='deselected'/>"
               "<Payload name='Core' family='Suite' selectionState='Deselected'/>"
               "</DefaultSelectionInfo></PayloadsOverrideInfo></Setup>");
  SetupManifest manifest;
  ASSERT_TRUE(manifest.init(SetupManifest::pathOnMedium(medium.path)));
  EXPECT_THAT(manifest.languages, ElementsAre("en_US"));
  EXPECT_TRUE(manifest.isPayloadDeselectedByDefault("Fonts", "Suite"));
  EXPECT_FALSE(manifest.isPayloadDeselectedByDefault("Core", "Suite"));
}

TEST(SystemInformation, ReadsTheStatistics) {
  SystemInformation info;
  // Set beforehand to show what reading leaves alone: the empty service pack keeps 6, and a 0 for
  // MMX doesn't clear the flag.
  info.servicePack = 6;
  info.mmxSupported = true;
  ASSERT_TRUE(info.setSystemInfo(
      "<result><os_version><os_name>macOS</os_name><os_major_version>10</os_major_version>"
      "<os_servicepack/><os_is64>1</os_is64><os_is_server>true</os_is_server></os_version>"
      "<sys_drive>/</sys_drive><system_ram>8589934592</system_ram>"
      "<sys_features><MMXSupported>0</MMXSupported><SSESupported>1</SSESupported></sys_features>"
      "</result>"));
  EXPECT_EQ(info.osName, "");
  EXPECT_EQ(info.osMajorVersion, 10);
  EXPECT_EQ(info.servicePack, 6);
  // A flag is set by 1; the word true, given for the server, doesn't set it.
  EXPECT_TRUE(info.is64Bit);
  EXPECT_FALSE(info.isServer);
  EXPECT_EQ(info.systemDrive, "/");
  // This is 2 to the power of 33, so the field must hold more than 32 bits.
  EXPECT_EQ(info.systemRam, 8589934592);
  EXPECT_TRUE(info.mmxSupported);
  EXPECT_TRUE(info.sseSupported);
  EXPECT_FALSE(info.setSystemInfo("<result>"));
}

}  // namespace
}  // namespace velto::ProductsPanel
