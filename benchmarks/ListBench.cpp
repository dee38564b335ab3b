// The list of products as the user interface gets it, from the catalogue's rows, beside the XML
// library that builds and writes the same document.

#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "benchmarks/Comparison.h"
#include "benchmarks/ListDocument.h"
#include "benchmarks/Panel.h"
#include "catalog/ProductSessionData.h"
#include "catalog/ProductsContainer.h"

namespace bench {
namespace {

using namespace velto::ProductsPanel;

constexpr int kProducts = 5000;

// Makes the row of an installed product.
std::unique_ptr<ProductSessionData> makeRow(const std::string& code) {
  auto product = std::make_unique<BaseProduct>();
  product->sapCode = code;
  product->version = "10.0";
  product->displayName = "Product number " + code + " & more";
  product->iconPath = "/Library/Caches/icons/" + code + "/48x48.png";
  product->tutorialPage = "https://pages.test/tutorials/" + code;
  product->categories = {{"10", "Photos"}};
  product->deploymentType = DeploymentType::ZORB;
  // The row is made from the plain pointer before the product moves into it. After the move,
  // product is null, while the object itself stays at the same address.
  auto row = std::make_unique<ProductSessionData>(product.get());
  row->candidateProducts.push_back(std::move(product));
  row->productMode = ProductMode::INSTALLED;
  row->viewContext = code + "_10.0";
  row->launchPath = "/Applications/" + code + ".app";
  row->setCurrentProdViewMode(ProductViewMode::INSTALLED);
  return row;
}

// usePanel() empties the container first, so it holds exactly the rows P0 to P4999 however often
// this is called.
void makeRows() {
  usePanel();
  for (int i = 0; i < kProducts; ++i) {
    const std::string code = "P" + std::to_string(i);
    productsContainer().addProdInfo("qzm", {code, "10.0"}, makeRow(code));
  }
}

std::size_t sendList() {
  // Has to exist before the refresh, since it is what receives the list. Its size starts at 0 and
  // stays so if no list arrives.
  const View view;
  refreshList();
  return view.lastSize;
}

// Reads the same rows from the container, but fills in as constants what is equal for all of them:
// the build type, the link's text and that they are installed.
std::size_t writeByHand() {
  std::vector<ListedProduct> products;
  for (const ProductSessionData* row : productsContainer().getAllRows()) {
    const BaseProduct& product = *row->baseProduct;
    products.push_back({product.sapCode, product.version, product.displayName, product.iconPath,
                        product.sortIndex, "ZORB", "ViewTutorials", product.tutorialPage, true});
  }
  return writeList(products);
}

}  // namespace

std::vector<Comparison> listComparisons() {
  return {{"List: 5,000 products", 2.5, [] {
             // The rows are made once, and both sides only read them from the container. That is
             // why neither resets it.
             makeRows();
             return Sides{sendList, writeByHand};
           }}};
}

}  // namespace bench
