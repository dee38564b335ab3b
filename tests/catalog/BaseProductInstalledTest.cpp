#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "catalog/BaseProduct.h"
#include "clients/JobDocument.h"
#include "tests/catalog/Catalogue.h"
#include "tests/support/InstalledProducts.h"
#include "tests/support/Markup.h"
#include "tests/support/Panel.h"

namespace velto::ProductsPanel {
namespace {

using test::languageSet;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pair;

using Record = BaseProduct::InstalledProdInfo;

// The installed-products database is a real one; the interface layer is scripted.
class BaseProductInstalledTest : public testing::Test {
 protected:
  // The records of DRAW 2.0 with these language sets, after those that are there already.
  void ask(const std::string& languageSets) {
    ProductsContainer& rows = *panel.session.productsContainer;
    rows.resetProductData();
    test::readCatalogue(
        panel, test::channel("qzm", test::product("DRAW", "2.0", {},
                                                  test::platform("OSX10-64", languageSets))));
    const std::size_t before = records.size();
    const int added = rows.getInstalledProductInfo("DRAW", records);
    EXPECT_EQ(added, records.size() - before);
  }
  std::vector<std::string> paths() const {
    std::vector<std::string> paths;
    for (const Record& record : records) paths.push_back(record.appLaunchPath);
    return paths;
  }

  test::Panel panel;
  std::vector<Record> records;
};

TEST_F(BaseProductInstalledTest, AsksTheDatabaseAboutNewerPackages) {
  const std::string sets = languageSet("packageType=\"zvPackage\"") +
                           languageSet("packageType=\"zvPackage\"", "fr_FR") +
                           languageSet("productCode=\"{A}\"", "de_DE");
  ask(sets);
  const std::string folder =
      test::installProduct(panel.machine, "DRAW", "2.0",
                           {{ProductMetaInfoKey::Platform, "OSX10-64"},
                            {ProductMetaInfoKey::AppLaunch, "[installdir]/Draw.app"}});
  ask(sets);
  ask(sets);
  // One that has the path already doesn't take this record's place.
  EXPECT_THAT(paths(), ElementsAre("", folder + "/Draw.app", folder + "/Draw.app"));
  for (const Record& record : records) {
    EXPECT_EQ(record.version, "2.0");
    EXPECT_EQ(record.isActive, "");
    EXPECT_THAT(record.additionalInfo, ElementsAre(Pair("displayName", "DRAW 2.0")));
  }
  EXPECT_THAT(panel.host.messages(), IsEmpty());
}

TEST_F(BaseProductInstalledTest, AsksOnceAboutAllCodesOfTheOldestInstaller) {
  const std::string application = panel.machine.write("Applications/Draw", "");
  panel.host.answer("getLaunchPathForZORBProductCodes",
                    "<output><launchPath>" + application + "</launchPath></output>");
  const std::string sets =
      languageSet("productCode=\"{A}\"", "en_US", test::additionalProductCode("{Y}")) +
      languageSet("productCode=\"{B}\"", "fr_FR", test::additionalProductCode("{X}"));
  ask(sets);
  ASSERT_THAT(panel.host.messageNames(), ElementsAre("getLaunchPathForZORBProductCodes"));
  EXPECT_EQ(test::markup(panel.host.messages()[0].xmlData),
            "<dlmargs><productCode>{A}</productCode><additionalProductCodes>"
            "<productCode>{B}</productCode><productCode>{X}</productCode>"
            "<productCode>{Y}</productCode></additionalProductCodes></dlmargs>");
  EXPECT_THAT(paths(), ElementsAre(application));
}

TEST_F(BaseProductInstalledTest, AsksAboutEachOtherPackage) {
  panel.host.answer("getIfNonZorbProdInstalled", [](const MessageObject& message) {
    const std::string code = JobReply(message.xmlData).value("//msiProductCode");
    return code == "NONE" ? "<result><installed>false</installed></result>"
                          : "<result><installed>true</installed><installDir>/" + code +
                                "</installDir></result>";
  });
  const auto package = [](const std::string& code, const std::string& locale) {
    return languageSet("packageType=\"msiPackage\" packageCode=\"" + code + "\"", locale);
  };
  ask(package("C", "en_US") + package("NONE", "de_DE") + package("A", "fr_FR") +
      package("C", "it_IT") +
      languageSet("packageType=\"msiPackage\" packageCode=\"C\" bundleId=\"b\"", "es_ES"));
  EXPECT_THAT(paths(), ElementsAre("/A", "/C"));
  ask(package("NONE", "en_US"));
  EXPECT_THAT(paths(), ElementsAre("/A", "/C", ""));
}

}  // namespace
}  // namespace velto::ProductsPanel
