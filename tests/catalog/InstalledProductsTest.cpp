/*
 * Checks the questions about what is installed on the machine. Most of them go to the interface
 * layer: the tests script a reply, call the function, and compare the answer and the document that
 * was sent. Whether a version has gone is judged by the database of installed products and by the
 * launch path instead, and the last two tests look only at the rows of the panel.
 */
#include "catalog/InstalledProducts.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "tests/support/InstalledProducts.h"
#include "tests/support/InterfaceLayer.h"
#include "tests/support/Markup.h"
#include "tests/support/Panel.h"

namespace velto::ProductsPanel {
namespace {

using test::markup;
using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pair;
namespace Utils = QZMGlobalCommonUtils;

class InstalledProductsTest : public testing::Test {
 protected:
  test::Panel panel;
};

TEST_F(InstalledProductsTest, AsksTheInterfaceLayer) {
  panel.host.answer("getIfProdInstalledInLang", test::kInstalled);
  EXPECT_TRUE(Utils::isProdInstalledInLang("{A}", "de_DE"));
  EXPECT_EQ(panel.host.lastDocument(),
            "<dlmargs><veltoCode>{A}</veltoCode><langCode>de_DE</langCode></dlmargs>");

  // This question has no scripted reply yet, and without one the product counts as not installed.
  // The reply given above belongs to the question with a language.
  EXPECT_FALSE(Utils::isProdInstalled("{A}"));
  panel.host.answer("getIfProdInstalled", test::kInstalled);
  EXPECT_TRUE(Utils::isProdInstalled("{A}"));
  EXPECT_FALSE(Utils::isProdPartiallyInstalled("{A}"));
  panel.host.answer("getIfProdPartiallyInstalled", test::kInstalled);
  EXPECT_TRUE(Utils::isProdPartiallyInstalled("{A}"));
  panel.host.answer("getProductInstalledDirectoryForProduct",
                    "<result><installDir>/D</installDir></result>");
  EXPECT_EQ(Utils::getProductInstalledDirectory("{A}"), "/D");
}

TEST_F(InstalledProductsTest, FindsAProductOfAnotherInstaller) {
  std::map<std::string, std::string> values;
  panel.host.answer("getIfNonZorbProdInstalled",
                    "<result><installed>true</installed><installDir>/D</installDir>"
                    "<installLocation>/D/A.app</installLocation></result>");
  EXPECT_TRUE(Utils::isNonZorbProdInstalled("P", "b.id", "1.0", "app"));
  // The map is optional and receives the other values of the reply; the calls further down leave
  // it out.
  EXPECT_EQ(Utils::getNonZorbProductInstalledDirectory("P", "b.id", "1.0", "app", &values), "/D");
  EXPECT_THAT(values, Contains(Pair("installLocation", "/D/A.app")));
  // Both functions must have asked with the same four fields.
  for (const MessageObject& message : panel.host.messages()) {
    EXPECT_EQ(markup(message.xmlData),
              "<dlmargs><msiProductCode>P</msiProductCode><bundleID>b.id</bundleID>"
              "<bundleVersion>1.0</bundleVersion><bundleExt>app</bundleExt></dlmargs>");
  }

  // The folder counts only if the reply says that the product is installed: /D is ignored when it
  // says false. An empty reply means the same as false.
  for (const char* reply :
       {"<result><installed>false</installed><installDir>/D</installDir></result>", ""}) {
    panel.host.answer("getIfNonZorbProdInstalled", reply);
    EXPECT_FALSE(Utils::isNonZorbProdInstalled("P", "", "", "")) << reply;
    EXPECT_EQ(Utils::getNonZorbProductInstalledDirectory("P", "", "", ""), "") << reply;
  }
}

TEST_F(InstalledProductsTest, AsksForPatchesOfTheOlderInstallersOnly) {
  // The reply would be yes from the start, so the first false below shows that the package type
  // alone decided, without a question.
  panel.host.answer("isPatchApplied", "<result><patchApplied>true</patchApplied></result>");
  LocalizedProduct languageSet("", nullptr);
  languageSet.productCode = "{A}";
  languageSet.packageType = DeploymentType::ZV_PACKAGE;
  EXPECT_FALSE(Utils::isPatchApplied(&languageSet));
  EXPECT_THAT(panel.host.messages(), IsEmpty());
  // The same language set with another package type is asked about.
  languageSet.packageType = DeploymentType::ZORB;
  EXPECT_TRUE(Utils::isPatchApplied(&languageSet));
  EXPECT_EQ(panel.host.lastDocument(), "<dlmargs><driverVeltoCode>{A}</driverVeltoCode></dlmargs>");
}

// The list says that version 1.1 is there.
TEST_F(InstalledProductsTest, KnowsWhetherAVersionHasGoneSinceTheListWasMade) {
  const struct {
    const char* description;
    DeploymentType packageType;
    // The version that the database has now, or null for none.
    const char* installedNow;
    bool isApplicationThere;
    // A later version, 1.2, counts as a patch in the place of 1.1, so nothing is gone. With 1.0
    // the listed version is gone although the application's path exists. For ZORB an existing path
    // proves nothing if no installer knows the product.
    bool isGone;
  } cases[] = {
      {"nothing has changed", DeploymentType::ZV_PACKAGE, "1.1", true, false},
      {"it was thrown away", DeploymentType::ZV_PACKAGE, nullptr, false, true},
      {"a patch has its place", DeploymentType::ZV_PACKAGE, "1.2", true, false},
      {"an earlier one has it", DeploymentType::ZV_PACKAGE, "1.0", true, true},
      {"only its folder is left", DeploymentType::ZORB, nullptr, true, true},
  };
  for (const auto& [description, packageType, installedNow, isApplicationThere, isGone] : cases) {
    // The description serves as the product's code, so that what one row installs in the database
    // isn't found for another.
    ProductSessionData* row = panel.addRow(description, "1.1", packageType);
    row->baseProduct->baseVersion = "1.0";
    row->isInstalled = true;
    row->launchPath = panel.machine / (isApplicationThere ? "Applications" : "Thrown away");
    // Comes after the row was marked as installed, as a change does that the list doesn't know of.
    if (installedNow != nullptr) test::installProduct(panel.machine, description, installedNow);
    EXPECT_EQ(Utils::isVersionGone(row), isGone) << description;
  }
}

// The interface layer had installed 1.0, and "Setup" has the patch installed beside it.
TEST_F(InstalledProductsTest, TakesNoPatchForAVersionOfAnotherInstaller) {
  ProductSessionData* row = panel.addRow("DRAW", "1.0", DeploymentType::ZORB);
  row->isInstalled = true;
  // Its base version is 1.0, so it looks like a patch of the row above. The package type differs,
  // though, so the database entry must not keep that row alive.
  panel.addRow("DRAW", "1.1", DeploymentType::ZV_PACKAGE)->baseProduct->baseVersion = "1.0";
  test::installProduct(panel.machine, "DRAW", "1.1");
  EXPECT_TRUE(Utils::isVersionGone(row));
}

// Only PRAV up to version 3.0 qualifies, and "3" is equal to "3.0". The versions are compared by
// number: as texts, "10.0" would come before "3.0" and be accepted.
TEST_F(InstalledProductsTest, KnowsTheProductThatIsAlwaysOfferedForInstall) {
  const struct {
    const char* sapCode;
    const char* version;
    bool isAlwaysInstall;
  } cases[] = {{"PRAV", "3.0", true},    {"PRAV", "2.5", true},  {"PRAV", "3", true},
               {"PRAV", "3.0.1", false}, {"AAAA", "3.0", false}, {"PRAV", "10.0", false}};
  for (const auto& [sapCode, version, isAlwaysInstall] : cases) {
    BaseProduct product;
    product.sapCode = sapCode;
    product.version = version;
    const ProductSessionData row(&product);
    EXPECT_EQ(Utils::isProductAlwaysInstall(&row), isAlwaysInstall) << sapCode << " " << version;
  }
}

TEST_F(InstalledProductsTest, ListsTheInstalledProducts) {
  std::string products;
  Utils::getCommaSeparatedInstalledProducts(products);
  // Without rows the list is empty.
  EXPECT_EQ(products, "");
  panel.addRow("BBBB", "2.0");
  // A row that is still offered for install is left out of the list.
  panel.addRow("AAAA", "1.0")->productMode = ProductMode::INSTALL;
  panel.addRow("CCCC", "3.0");
  Utils::getCommaSeparatedInstalledProducts(products);
  // The entries are joined by commas alone, with no comma at the end.
  EXPECT_EQ(products, "BBBB_2.0,CCCC_3.0");
}

}  // namespace
}  // namespace velto::ProductsPanel
