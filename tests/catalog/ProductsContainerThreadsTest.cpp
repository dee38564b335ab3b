#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <atomic>
#include <thread>

#include "catalog/ProductsContainer.h"
#include "catalog/ResolveCommands.h"
#include "panelmvc/Notification.h"
#include "tests/catalog/Catalogue.h"
#include "tests/support/InterfaceLayer.h"
#include "tests/support/Panel.h"

namespace velto::ProductsPanel {
namespace {

namespace Resolver = notifications::ResolveInstallLanguageForProductSession;

TEST(ProductsContainerThreads, TheHostMayAskWhileTheModelIsRebuilt) {
  test::Panel panel;
  ProductsContainer& rows = *panel.session.productsContainer;
  panel.session.productSessionPreferences.installLanguage.set("en_US");
  panel.host.answer("getIfProdInstalledInLang", test::kInstalled);
  ResolveInstallLanguageForProductSession resolver;
  auto* facade = FacadeWrapper::getInstance();
  facade->registerCommand(Resolver::RESOLVE_INSTALL_LANGUAGE_FOR_SINGLE_PRODUCT_COMMAND, &resolver);
  facade->registerCommand(Resolver::RESOLVE_DEPENDENCIES_FOR_SINGLE_PRODUCT_COMMAND, &resolver);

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
    ResolveAllProductsInTheListCommand().execute(PanelMVC::Patterns::Notification("", nullptr, ""));
    std::map<std::string, std::vector<ProductSessionData*>> sections;
    rows.getAllApplicableProductsToShowOnUI(sections);
    for (const auto& [section, shown] : sections) {
      for (ProductSessionData* row : shown) row->getProductRowUIXml(section, true);
    }
    // Another view comes while the host may copy the first.
    ProductSessionData* const draw = rows.findRow({"DRAW", "15.0"});
    draw->isWorkflowActive = true;
    draw->updateDownloadingVo(10, true, false);
  }
  host.join();
  for (const char* name : {Resolver::RESOLVE_INSTALL_LANGUAGE_FOR_SINGLE_PRODUCT_COMMAND,
                           Resolver::RESOLVE_DEPENDENCIES_FOR_SINGLE_PRODUCT_COMMAND}) {
    facade->removeCommand(name);
  }
}

}  // namespace
}  // namespace velto::ProductsPanel
