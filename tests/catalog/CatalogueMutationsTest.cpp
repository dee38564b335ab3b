/*
 * Damages the full catalogue in many ways and has the panel make its list from each result, to
 * show that the damage neither gives a broken list nor stays in the state.
 */
#include "core/base/Notify.h"
#include "tests/catalog/ResolveFixture.h"
#include "tests/support/Mutations.h"
#include "ui/RefreshProductsArrayListCommand.h"

namespace velto::ProductsPanel {
namespace {

class CatalogueMutations : public test::ResolveFixture {
 protected:
  CatalogueMutations() {
    FacadeWrapper::getInstance()->registerCommand("REFRESH_PRODUCTS_ARRAY_LIST_COMMAND", &refresh);
    installPackage("PLAN", "20.1");
    installedCodes = {"{DRAW-EN}", "{CORE}", "FONT-PACKAGE"};
  }

  // The panel's list, made from nothing but that catalogue.
  std::string listOf(YELMUtils::XMLParser& catalogue) {
    panel.session.resetProxyData();
    readCatalogue(catalogue);
    resolveAll();
    // The list is taken from the first change, so those made until now must go.
    panel.manager.propertyChanges.clear();
    notify(notifications::RefreshProductsArrayListCommand::REFRESH_PRODUCTS_ARRAY_LIST_COMMAND);
    return panel.manager.propertyChanges.empty() ? "" : panel.manager.propertyChanges[0].second;
  }
  std::string listOf(const std::string& catalogue) {
    YELMUtils::XMLParser document;
    return document.initWithXMLString(catalogue) ? listOf(document) : "";
  }

  RefreshProductsArrayListCommand refresh;
};

TEST_F(CatalogueMutations, GivesAListAndLeavesNothingBehind) {
  panel.data.systemInfo.is64Bit = true;
  panel.data.systemInfo.osVersionString = "10.11.6";
  listOf(test::kFullCatalogue);  // the first list has more
  const std::string list = listOf(test::kFullCatalogue);
  EXPECT_THAT(list, testing::HasSubstr("<context>PLAN_20.1</context>"));
  test::forEachMutation(test::kFullCatalogue, 1000, [this](const std::string& damaged) {
    YELMUtils::XMLParser document;
    const std::string shown = listOf(damaged);
    // Text that can't be parsed gives no list, which is fine; a list that is given must be valid
    // XML itself.
    EXPECT_TRUE(shown.empty() || document.initWithXMLString(shown)) << shown;
  });
  // Equal to the list from before the damage, so nothing read in between has been kept.
  EXPECT_EQ(listOf(test::kFullCatalogue), list);
}

}  // namespace
}  // namespace velto::ProductsPanel
