#include <atomic>
#include <thread>

#include "tests/catalog/ResolveFixture.h"

namespace velto::ProductsPanel {
namespace {

using ProductsContainerThreads = test::ResolveFixture;

TEST_F(ProductsContainerThreads, AnswerTheHostWhileTheModelIsRebuilt) {
  installedCodes = {"{DRAW-EN}"};
  std::atomic<int> answers = 0;
  constexpr int kEnough = 50;
  std::thread host([&] {
    while (answers < kEnough) {
      std::vector<BaseProduct::InstalledProdInfo> records;
      for (const char* code : {"DRAW", "PLAN"}) rows.getInstalledProductInfo(code, records);
      for (const auto& record : records) {
        EXPECT_THAT(record.additionalInfo.at("displayName") + " " + record.version,
                    testing::AnyOf("Draw & paint 15.0", "Plan 20.1"));
      }
      rows.isAnySessionActive();
      if (rows.isEmpty()) continue;
      const auto row = rows.getRowSnapshot("DRAW_15.0");
      if (!row) continue;
      EXPECT_EQ(row->displayName, "Draw & paint");
      if (!row->rowXml.empty()) ++answers;
    }
  });
  while (answers < kEnough) {
    rows.resetProductData();
    test::readCatalogue(panel, test::kFullCatalogue);
    resolveAll();
    std::map<std::string, std::vector<ProductSessionData*>> sections;
    rows.getAllApplicableProductsToShowOnUI(sections);
    YELMUtils::XmlBuilder list("<objects/>");
    for (const auto& [section, shown] : sections) {
      for (ProductSessionData* row : shown) row->getProductRowUIXml(section, true, list.root());
    }
    // Another view comes while the host may copy the first.
    ProductSessionData* const draw = rows.findRow({"DRAW", "15.0"});
    const RowClaim install(draw->workers, RowWork::INSTALL);
    draw->updateDownloadingVo(10, {.updateHeaderBar = false});
  }
  host.join();
}

}  // namespace
}  // namespace velto::ProductsPanel
