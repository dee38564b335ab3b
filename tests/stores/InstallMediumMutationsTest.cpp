/*
 * Turns one XML text into an installer medium on disk, damages it in many ways and checks that
 * XJInstallerMedia still hands out nothing but well-formed XML. The fixture writes the text as a
 * Setup.xml and as rows of Media_db.db, then keeps what a read of the intact medium gives. One
 * test mutates the text, the other the bytes of the database file. Both read the medium after each
 * mutation, put the valid content back at the end and expect the kept result again.
 */
#include "dbcore/Statement.h"
#include "stores/XJInstallerMedia.h"
#include "tests/stores/Medium.h"
#include "tests/support/Mutations.h"

namespace velto::ProductsPanel {
namespace {

using YELMUtils::XMLParser;

// What is on a medium: its manifest, and the rows of its database. Each payload holds its installer
// information.
constexpr char kMedium[] = R"(<medium signature="{App}">
<Setup>
  <Languages><Language>en_US</Language><Language>de_DE</Language></Languages>
  <PayloadsOverrideInfo><DefaultSelectionInfo>
    <Payload name="Extras" family="Suite" selectionState="deselected"/>
  </DefaultSelectionInfo></PayloadsOverrideInfo>
</Setup>
<Payloads PayloadID="{App}" payload_family="Suite" payload_name="App" payload_type="normal">
  <PayloadInfo>
    <Languages><Language>en_US</Language></Languages>
    <InstallDestinationMetadata relocatableSize="4096" sysDriveSize="10"/>
    <AppLaunch path="[INSTALLDIR]/App.app"/>
  </PayloadInfo></Payloads>
<Payloads PayloadID="{Core}" payload_family="Suite" payload_name="Core" payload_type="normal">
  <PayloadInfo>
    <Languages languageIndependent="1"/>
    <UIParent><UIParentProductInfo>
      <ProductName>App</ProductName><Family>Suite</Family>
    </UIParentProductInfo></UIParent>
  </PayloadInfo></Payloads>
<Payloads PayloadID="{Extras}" payload_family="Suite" payload_name="Extras" payload_type="normal">
  <PayloadInfo><Languages languageIndependent="1"/></PayloadInfo></Payloads>
<Payloads PayloadID="{German}" payload_family="Suite" payload_name="German" payload_type="langPack">
  <PayloadInfo><Languages><Language>de_DE</Language></Languages></PayloadInfo></Payloads>
<Payloads PayloadID="{Fix}" payload_family="Suite" payload_name="Fix" payload_type="patch">
  <PayloadInfo><Languages languageIndependent="1"/></PayloadInfo></Payloads>
<Payloads PayloadID="{Bridge}" payload_family="Suite" payload_name="Bridge" payload_type="normal">
  <PayloadInfo>
    <Languages languageIndependent="1"/>
    <BuildInfo><Property name="ProcessorFamily">x64</Property></BuildInfo>
    <ThirdPartyComponent/>
    <UICustomization><Property name="ZORBEngineInstallArgs">
      <arg key="mode" value="silent"/>
    </Property></UICustomization>
  </PayloadInfo></Payloads>
<DependencyData PayloadID="{App}" type="critical" product_family="Suite" product_name="Core"/>
<DependencyData PayloadID="{App}" type="recommended" product_family="Suite" product_name="Extras"/>
<DependencyData PayloadID="{App}" type="conflict" PayloadIDb="{Old}"/>
<DependencyData PayloadID="{German}" type="langPack" product_family="Suite" product_name="App"/>
<DependencyData PayloadID="{Fix}" type="patch" PayloadIDb="{App}"/>
<DependencyData PayloadID="{Bridge}" type="required" product_family="Suite" product_name="Core"/>
</medium>)";

// write() changes rows through the open connection, while read() opens the medium anew with an
// XJInstallerMedia of its own, so it sees just what is committed. The order of the members counts:
// path is built from medium and must be declared after it.
class InstallMediumMutations : public testing::Test {
 protected:
  InstallMediumMutations() {
    database.open(path, dbcore::kOpenReadWrite, 0);
    // write() commits for each mutation that parses, and waiting for the disk every time would
    // slow the test down.
    run("PRAGMA synchronous = OFF");
    run("PRAGMA page_size = 512");  // so that less of the file is empty
    // An existing database keeps its page size until it is rebuilt, so the smaller pages come into
    // effect here.
    run("VACUUM");
    write(kMedium);
    installed = readOnAllMachines();
    // read() answers an unreadable medium with an empty text. Without this check, a medium that
    // never worked would compare equal to itself at the end of the tests.
    EXPECT_THAT(installed, testing::HasSubstr("<Payload veltoCode=\"{Bridge}\">"));
  }

  void run(const std::string& sql, const std::vector<std::string>& values = {}) {
    dbcore::Statement(database, sql, values).step();
  }
  // The column names are the keys of the row. For a mutated text those are whatever attribute
  // names the damage left, hence the quotes.
  void insert(const std::string& table, const dbcore::ColumnTexts& row) {
    run("INSERT INTO " + table + dbcore::insertPart(row, "`"), dbcore::textsOf(row));
  }

  // Puts that on the medium, as far as its tables take it.
  void write(const std::string& content) {
    XMLParser document;
    // A mutation that is no longer XML leaves the medium as the last well-formed one made it.
    if (!document.initWithXMLString(content)) return;
    std::string text;
    document.getXMLStringOfNode(document.getNodeForXQuery("/medium/Setup"), text);
    medium.write("payloads/Setup.xml", text);

    // The old rows go and the new ones come in one transaction, so a mutation costs one commit,
    // and nothing of the one before it stays in these tables.
    run("BEGIN");
    for (const char* table : {"Payloads", "SuitePayloads", "PayloadData", "DependencyData"}) {
      run(std::string("DELETE FROM ") + table);
    }
    // From here on text holds the signature. It becomes the ProductID of the product and, further
    // down, that of the links in SuitePayloads, which would otherwise lead to no product.
    document.stringValueForXQuery("/medium/@signature", text);
    run("UPDATE Suites SET ProductID = ?", {text});
    int count = 0;
    void* rows = document.getNodeListForXQuery("/medium/*[@PayloadID]", &count);
    for (int i = 0; i < count; ++i) {
      void* node = document.getNodeAtIndexFromNodeList(rows, i);
      const auto row = document.getAttrsMapOfNode(node);
      std::string table, info;
      // The element's name is the table's: <DependencyData PayloadID="{Fix}" type="patch"
      // PayloadIDb="{App}"/> becomes a row of DependencyData with three columns filled.
      document.getNodeTag(node, table);
      insert(table, row);
      if (!document.getNodeXMLString(node, info)) continue;
      // at() finds its key, because the query above takes only elements that have this attribute.
      const std::string& code = row.at("PayloadID");
      insert("SuitePayloads", {{"ProductID", text}, {"PayloadID", code}});
      insert("PayloadData", {{"PayloadID", code}, {"key", "PayloadInfo"}, {"value", info}});
    }
    run("COMMIT");
  }

  // The documents that the deployment layer gets, each of which has to be well-formed.
  std::string read(bool is64Bit) {
    // Strings the launch path, one document per language and the arguments together, so that a
    // single comparison covers them. A medium that can't be read is a valid outcome here and gives
    // an empty text.
    systemInfo.is64Bit = is64Bit;
    XJInstallerMedia media(medium.path, &preferences, &systemInfo);
    if (media.fetchMediaInfo() != XJInstallerMedia::SUCCESS) return "";
    LaunchablePayloadInfo launched;
    media.getLaunchablePayload(launched);
    std::string documents = launched.launchPath;
    for (const std::string& language : media.languageList) {
      std::string document;
      EXPECT_TRUE(media.generateDeploymentFileForLang(language, "/Applications", document));
      EXPECT_TRUE(XMLParser().initWithXMLString(document)) << document;
      documents += document;
    }
    // This fills deploymentArguments, so it has to come before they are read.
    media.createDEArgsXML();
    const std::string arguments = media.deploymentArguments.getArgumentsXML(true);
    EXPECT_TRUE(XMLParser().initWithXMLString(arguments)) << arguments;
    return documents + arguments;
  }
  std::string readOnAllMachines() { return read(true) + read(false); }

  const test::Medium medium;
  const std::string path = medium / "payloads/Media_db.db";
  dbcore::Connection database;
  const XJInstallerMediaPreferences preferences{false, true, true};
  SystemInformation systemInfo;
  std::string installed;  // from the valid medium
};

TEST_F(InstallMediumMutations, StrangeContent) {
  // What a damaged text should lead to is not known, so the result is dropped; the checks are
  // those within read().
  test::forEachMutation(kMedium, 300, [this](const std::string& damaged) {
    write(damaged);
    readOnAllMachines();
  });
  write(kMedium);
  EXPECT_EQ(readOnAllMachines(), installed);
}

TEST_F(InstallMediumMutations, DamagedDatabase) {
  const std::string valid = test::contentOf(path);
  // The file is replaced as a whole from here on. An open connection would keep locks and cached
  // pages that belong to the old content.
  database.close();
  test::forEachMutation(valid, 300, [this](const std::string& damaged) {
    medium.write("payloads/Media_db.db", damaged);
    readOnAllMachines();
  });
  medium.write("payloads/Media_db.db", valid);
  EXPECT_EQ(readOnAllMachines(), installed);
}

}  // namespace
}  // namespace velto::ProductsPanel
