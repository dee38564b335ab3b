// The list of products as the user interface gets it, from the catalogue's rows, beside the XML
// library that builds and writes the same document.

#include <libxml/parser.h>
#include <libxml/tree.h>

#include <memory>
#include <string>
#include <string_view>
#include <utility>

#include "benchmarks/Comparison.h"
#include "benchmarks/Panel.h"
#include "catalog/ProductSessionData.h"
#include "catalog/ProductsContainer.h"
#include "core/base/NotificationBodies.h"
#include "core/base/NotificationNames.h"
#include "panelmvc/Notification.h"
#include "tests/support/FakeManager.h"
#include "ui/RefreshProductsArrayListCommand.h"

namespace bench {
namespace {

using namespace velto::ProductsPanel;

// What stands around the rows.
constexpr std::string_view kFrame =
    "<productsInfo><databaseInfo/><actionDetails><RefreshAll/></actionDetails>"
    "<bannerInfo><isVisible>false</isVisible></bannerInfo><categoriesInfo/>"
    "<subsectionInstalledCount><previous-version>1000</previous-version></subsectionInstalledCount>"
    "<objects/><updateAllRow><isVisible>false</isVisible><titleText/><buttonText/><linkText/>"
    "<buttonMessage>updateAllQZ2015ButtonClicked</buttonMessage>"
    "<linkMessage>updateAllQZ2015LearnMoreClicked</linkMessage></updateAllRow><processingSections>"
    "<section><sub_section_name>updates</sub_section_name>"
    "<section_name>current-version</section_name><enable>false</enable></section>"
    "<section><sub_section_name>updates</sub_section_name>"
    "<section_name>previous-version</section_name><enable>false</enable></section>"
    "</processingSections></productsInfo>";

// An installed product.
std::unique_ptr<ProductSessionData> makeRow(const std::string& code) {
  auto product = std::make_unique<BaseProduct>();
  product->sapCode = code;
  product->version = "10.0";
  product->displayName = "Product number " + code + " & more";
  product->iconPath = "/Library/Caches/icons/" + code + "/48x48.png";
  product->tutorialPage = "https://pages.test/tutorials/" + code;
  product->categories = {{"10", "Photos"}};
  product->deploymentType = DeploymentType::ZORB;
  auto row = std::make_unique<ProductSessionData>(product.get());
  row->candidateProducts.push_back(std::move(product));
  row->productMode = ProductMode::INSTALLED;
  row->viewContext = code + "_10.0";
  row->launchPath = "/Applications/" + code + ".app";
  row->setCurrentProdViewMode(ProductViewMode::INSTALLED);
  return row;
}

// Other comparisons empty the model.
void useRows() {
  usePanel();
  if (!productsContainer().isEmpty()) return;
  for (int i = 0; i < 1000; ++i) {
    const std::string code = "P" + std::to_string(i);
    productsContainer().addProdInfo("qzm", {code, "10.0"}, makeRow(code));
  }
  findProxy<GlobalDataProxy>()->isShowFilterVersionSent = true;
}

std::size_t sendList() {
  useRows();
  test::FakeManager manager;
  const ProductListRefreshBody body{.notifyAvailableUpdates = false};
  RefreshProductsArrayListCommand().execute(PanelMVC::Patterns::Notification(
      notifications::RefreshProductsArrayListCommand::REFRESH_PRODUCTS_ARRAY_LIST_COMMAND.name,
      &body, ""));
  return manager.propertyChanges.at(0).second.size();
}

const xmlChar* chars(const char* text) {
  return reinterpret_cast<const xmlChar*>(text);
}

void buildRow(xmlNode* list, const ProductSessionData& row) {
  const BaseProduct& product = *row.baseProduct;
  xmlNode* object = xmlNewChild(list, nullptr, chars("object"), nullptr);
  const auto add = [object](const char* name, const char* text) {
    xmlNewTextChild(object, nullptr, chars(name), chars(text));
  };
  add("context", row.viewContext.c_str());
  add("section", "previous-version");
  add("subSection", "installed");
  add("productName", product.displayName.c_str());
  add("productVersion", product.version.c_str());
  add("productIconPath", product.iconPath.c_str());
  add("sortorder", product.sortIndex.c_str());
  add("buildType", "ZORB");
  xmlNode* categories = xmlNewChild(object, nullptr, chars("categories"), nullptr);
  xmlNode* category = xmlNewTextChild(categories, nullptr, chars("category"), chars("Photos"));
  xmlNewProp(category, chars("sortOrder"), chars("10"));
  add("productLinkText", "ViewTutorials");
  add("productLinkURL", product.tutorialPage.c_str());
  add("mode", "uptodate");
  add("manageoptions", "Uninstall{|}1");
  add("uninstallFeatureDisabled", "False");
  add("isLaunchable", "True");
}

std::size_t writeWithLibrary() {
  useRows();
  xmlDoc* document =
      xmlReadMemory(kFrame.data(), static_cast<int>(kFrame.size()), nullptr, nullptr, 0);
  xmlNode* objects = xmlDocGetRootElement(document)->children;
  while (!xmlStrEqual(objects->name, chars("objects"))) objects = objects->next;
  for (const ProductSessionData* row : productsContainer().getAllRows()) {
    buildRow(objects, *row);
  }
  xmlChar* text = nullptr;
  int size = 0;
  xmlDocDumpFormatMemoryEnc(document, &text, &size, "UTF-8", 1);
  xmlFree(text);
  xmlFreeDoc(document);
  return static_cast<std::size_t>(size);
}

}  // namespace

std::vector<Comparison> listComparisons() {
  return {{"List: 1,000 products", 4, sendList, writeWithLibrary}};
}

}  // namespace bench
