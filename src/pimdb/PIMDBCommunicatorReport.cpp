#include <map>

#include "pimdb/PIMDBCommunicator.h"
#include "yelmutils/XMLParser.h"

namespace PIMWrapper {
namespace {

using Identity = std::pair<std::string, std::string>;  // code or name, and version
using MetaInfo = std::vector<std::pair<std::string, std::string>>;

// What the report tells: the products that have packages.
struct Contents {
  std::map<Identity, MetaInfo> products;
  std::map<Identity, std::map<Identity, MetaInfo>> packages;  // by product
};

// Adds an element for each key. A key that isn't a valid name for an element is left out.
void addMetaInfo(YELMUtils::XMLParser& document, const MetaInfo& entries, void* parent) {
  for (const auto& [key, value] : entries) document.addChildToNode(key, value, parent);
}

void addProducts(YELMUtils::XMLParser& document, const Contents& contents, void* root) {
  for (const auto& [product, itsPackages] : contents.packages) {
    void *productNode = nullptr, *packagesNode = nullptr;
    document.addChildToNode("ProductInfo", "", root, productNode);
    document.addChildToNode("SAPCode", product.first, productNode);
    document.addChildToNode("version", product.second, productNode);
    const auto metaInfo = contents.products.find(product);
    if (metaInfo != contents.products.end()) addMetaInfo(document, metaInfo->second, productNode);
    document.addChildToNode("Packages", "", productNode, packagesNode);
    for (const auto& [package, itsMetaInfo] : itsPackages) {
      void* packageNode = nullptr;
      document.addChildToNode("Package", "", packagesNode, packageNode);
      document.addChildToNode("PackageName", package.first, packageNode);
      document.addChildToNode("PackageVersion", package.second, packageNode);
      addMetaInfo(document, itsMetaInfo, packageNode);
    }
  }
}

}  // namespace

PIMDBWrapperStatus PIMDBCommunicator::getProductInfo(const char* sapCode,
                                                     const char* productVersion, const char*,
                                                     char** report) {
  QueryMap conditions;
  insertIntoQueryMap(conditions, sapCode, sapCode ? productVersion : nullptr, ZV_PROCESSOR_NONE);
  PIMDBWrapperStatus failure = PIMDB_SUCCESS;
  const auto forEachRow = [&](const Query& query, const auto& use) {
    const auto [status, rows] = select(query, conditions);
    keepFailure(failure, status);
    std::vector<std::string> row;
    for (int i = 0; rows.getRecordAtIndex(i, row); ++i) use(row);
  };

  Contents contents;
  static constexpr Query kProductQuery = {
      {"SAPCode", "ProductVersion", "Key", "Value"}, "product_installation_meta_info", nullptr};
  forEachRow(kProductQuery, [&](const auto& row) {
    contents.products[{row[0], row[1]}].emplace_back(row[2], row[3]);
  });

  static constexpr Query kPackageQuery = {
      {"SAPCode", "ProductVersion", "PackageName", "PackageVersion"},
      "package_installation_info",
      nullptr};
  forEachRow(kPackageQuery, [&](const auto& row) {
    contents.packages[{row[0], row[1]}].try_emplace({row[2], row[3]});
  });
  static constexpr Query kPackageMetaQuery = {
      {"SAPCode", "ProductVersion", "PackageName", "PackageVersion", "Key", "Value"},
      "package_installation_meta_info",
      nullptr};
  forEachRow(kPackageMetaQuery, [&](const auto& row) {
    const auto product = contents.packages.find({row[0], row[1]});
    if (product == contents.packages.end()) return;
    const auto package = product->second.find({row[2], row[3]});
    if (package != product->second.end()) package->second.emplace_back(row[4], row[5]);
  });
  if (failure != PIMDB_SUCCESS) return failure;

  YELMUtils::XMLParser document;
  void* root = nullptr;
  if (!document.initWithXMLString("<ProductsInfo></ProductsInfo>")) {
    if (logger) logger->logMessage("", "Error Description : XML initWithXMLString failed");
    return PIMDB_REPORT_FAILED;
  }
  if (!document.getRootNode(root) || root == nullptr) {
    if (logger) {
      logger->logMessage("", "Error Description : XML is not initialized. Could not get root node");
    }
    return PIMDB_REPORT_FAILED;
  }
  addProducts(document, contents, root);
  std::string text;
  if (!document.getXMLString(text)) return PIMDB_REPORT_FAILED;
  if (report != nullptr) *report = memoryPool.copy(text);
  return PIMDB_SUCCESS;
}

}  // namespace PIMWrapper
