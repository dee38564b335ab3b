// The list of the rows beside the XML library that builds and writes the same document.

#include <libxml/tree.h>

#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "benchmarks/Comparison.h"
#include "benchmarks/Panel.h"
#include "catalog/ProductSessionData.h"
#include "ui/BaseProdViewMode.h"
#include "yelmutils/XmlBuilder.h"

namespace bench {
namespace {

using namespace velto::ProductsPanel;
using Rows = std::vector<std::unique_ptr<ProductSessionData>>;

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
  // Takes the plain pointer while product still owns the object. The next line hands the ownership
  // to the row, which from then on keeps alive the product it was made from.
  auto row = std::make_unique<ProductSessionData>(product.get());
  row->candidateProducts.push_back(std::move(product));
  row->productMode = ProductMode::INSTALLED;
  row->viewContext = code + "_10.0";
  row->launchPath = "/Applications/" + code + ".app";
  row->setCurrentProdViewMode(ProductViewMode::INSTALLED);
  return row;
}

std::size_t writeRows(const Rows& rows) {
  // Makes the proxies at the first call, and afterwards only empties the container. The rows
  // measured here belong to the vector, so the reset does not touch them.
  usePanel();
  YELMUtils::XmlBuilder list("<objects/>");
  // Each row appends itself below the root, so the document has the order of the vector.
  for (const auto& row : rows) row->getProductRowUIXml("newapp", true, list.rootNode());
  // The document becomes text only here, so this call belongs to the measured work, like the dump
  // on the library's side.
  return list.text().size();
}

const xmlChar* chars(const char* text) {
  // Only the pointer's type changes. libxml2 expects the text behind it to be UTF-8.
  return reinterpret_cast<const xmlChar*>(text);
}

// Repeats by hand what a row from makeRow() should show. The constants hold only for such rows:
// installed, with a path to launch and with Photos as the single category. If makeRow() changes,
// they have to change too.
void buildRow(xmlNode* list, const ProductSessionData& row) {
  const BaseProduct& product = *row.baseProduct;
  xmlNode* object = xmlNewChild(list, nullptr, chars("object"), nullptr);
  const auto add = [object](const char* name, const char* text) {
    // The escaping variant is needed because the names contain "&", which xmlNewChild would take
    // for the start of an entity.
    xmlNewTextChild(object, nullptr, chars(name), chars(text));
  };
  add("context", row.viewContext.c_str());
  // The same section name that writeRows() passes to each row.
  add("section", "newapp");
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

std::size_t writeWithLibrary(const Rows& rows) {
  xmlDoc* document = xmlNewDoc(nullptr);
  xmlNode* list = xmlNewDocNode(document, nullptr, chars("objects"), nullptr);
  // xmlNewDocNode only notes the document in the node. This call puts the node into the tree, so
  // that it is written with the document and freed with it.
  xmlDocSetRootElement(document, list);
  for (const auto& row : rows) buildRow(list, *row);
  xmlChar* text = nullptr;
  int size = 0;
  xmlDocDumpFormatMemoryEnc(document, &text, &size, "UTF-8", 1);
  // The dump allocates this buffer for the caller, and xmlFreeDoc does not release it.
  xmlFree(text);
  xmlFreeDoc(document);
  return static_cast<std::size_t>(size);
}

}  // namespace

std::vector<Comparison> rowComparisons() {
  // Shared, because a vector of unique pointers cannot be copied into the functions. The rows are
  // made once, outside the measured work.
  const auto rows = std::make_shared<Rows>();
  for (int i = 0; i < 1000; ++i) rows->push_back(makeRow("P" + std::to_string(i)));
  return {{"Rows: a list of 1,000", 4, [=] { return writeRows(*rows); },
           [=] { return writeWithLibrary(*rows); }}};
}

}  // namespace bench
