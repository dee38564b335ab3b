#include <atomic>
#include <thread>

#include "catalog/BaseProduct.h"
#include "clients/JobDocument.h"
#include "tests/catalog/Catalogue.h"
#include "tests/pimdb/PimDbFixture.h"
#include "tests/support/FakeManager.h"
#include "tests/support/Markup.h"
#include "tests/support/ScriptedHost.h"

namespace velto::ProductsPanel {
namespace {

using test::languageSet;
using testing::AllOf;
using testing::ElementsAre;
using testing::Field;
using testing::IsEmpty;
using testing::Pair;

using Record = BaseProduct::InstalledProdInfo;

// The installed-products database is a real one; the interface layer is scripted.
class BaseProductInstalledTest : public test::PimDbFixture {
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

  test::ScriptedHost host;
  const test::FakeManager manager;
  test::PanelState panel;
  std::vector<Record> records;
};

TEST_F(BaseProductInstalledTest, AsksTheDatabaseAboutNewerPackages) {
  const std::string sets = languageSet("packageType=\"zvPackage\"") +
                           languageSet("packageType=\"zvPackage\"", "fr_FR") +
                           languageSet("productCode=\"{A}\"", "de_DE");
  ask(sets);
  const std::string folder = install("DRAW", "2.0");
  const std::pair<ProductMetaInfoKey, const char*> entries[] = {
      {ProductMetaInfoKey::Platform, "OSX10-64"},
      {ProductMetaInfoKey::AppLaunch, "[installdir]/Draw.app"}};
  for (const auto& [key, value] : entries) {
    EXPECT_EQ(pimDbAddProductMetaInfo(test::Session(), "DRAW", "2.0", test::k64, key, value, false),
              0);
  }
  ask(sets);
  ask(sets);
  // One that has the path already doesn't take this record's place.
  EXPECT_THAT(paths(), ElementsAre("", folder + "/Draw.app", folder + "/Draw.app"));
  for (const Record& record : records) {
    EXPECT_EQ(record.version, "2.0");
    EXPECT_EQ(record.isActive, "");
    EXPECT_THAT(record.additionalInfo, ElementsAre(Pair("displayName", "DRAW 2.0")));
  }
  EXPECT_THAT(host.messages(), IsEmpty());
}

TEST_F(BaseProductInstalledTest, AsksOnceAboutAllCodesOfTheOldestInstaller) {
  const std::string application = machine.write("Applications/Draw", "");
  host.answer("getLaunchPathForZORBProductCodes",
              "<output><launchPath>" + application + "</launchPath></output>");
  const std::string sets =
      languageSet("productCode=\"{A}\"", "en_US", test::additionalProductCode("{Y}")) +
      languageSet("productCode=\"{B}\"", "fr_FR", test::additionalProductCode("{X}"));
  ask(sets);
  ASSERT_THAT(host.messageNames(), ElementsAre("getLaunchPathForZORBProductCodes"));
  EXPECT_EQ(test::markup(host.messages()[0].xmlData),
            "<dlmargs><productCode>{A}</productCode><additionalProductCodes>"
            "<productCode>{B}</productCode><productCode>{X}</productCode>"
            "<productCode>{Y}</productCode></additionalProductCodes></dlmargs>");
  EXPECT_THAT(paths(), ElementsAre(application));
}

TEST_F(BaseProductInstalledTest, AsksAboutEachOtherPackage) {
  host.answer("getIfNonZorbProdInstalled", [](const MessageObject& message) {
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

// The worker makes the rows anew with each refresh of the catalogue.
TEST(BaseProductInstalledThreads, AnswersTheHostWhileTheCatalogueIsRead) {
  const test::Machine machine;
  test::ScriptedHost host;
  const test::FakeManager manager;
  test::PanelState panel;
  const ProductsContainer& rows = *panel.session.productsContainer;
  std::atomic<bool> isDone = false;
  std::thread hostThread([&] {
    while (!isDone) {
      std::vector<Record> records;
      rows.getInstalledProductInfo("DRAW", records);
      for (const Record& record : records) {
        EXPECT_EQ(record.additionalInfo.at("displayName"), "DRAW " + record.version);
      }
    }
  });
  for (int i = 0; i < 50; ++i) {
    test::readCatalogue(
        panel, test::channel("qzm", test::product("DRAW", "1.0") + test::product("DRAW", "2.0")));
    panel.session.productsContainer->resetProductData();
  }
  isDone = true;
  hostThread.join();
}

}  // namespace
}  // namespace velto::ProductsPanel
