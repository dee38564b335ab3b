#include <algorithm>
#include <vector>

#include "catalog/LocalizedProduct.h"
#include "catalog/ProductSessionData.h"
#include "catalog/ProductsContainer.h"
#include "catalog/Versions.h"
#include "ui/RefreshProductsArrayListCommand.h"
#include "yelmutils/Log.h"
#include "yelmutils/StringUtils.h"
#include "yelmutils/XmlBuilder.h"

// The older versions that can still be installed.
namespace velto::ProductsPanel {

using YELMUtils::XmlElement;

namespace {

constexpr char kComponent[] = "RefreshProductsArrayListCommand";
// Separates the items in one text.
constexpr char kSeparator[] = "{|}";

using Rows = std::vector<ProductSessionData*>;

// Whether the product's other versions can't be installed beside this one.
bool blocksOtherVersions(const ProductSessionData* row) {
  const bool isInUse = row->isInstalled || row->isWorkflowActive();
  switch (row->packageType()) {
    case DeploymentType::MSI_PACKAGE:
    case DeploymentType::APPLE_PACKAGE:
    case DeploymentType::APPLICATION:
      return isInUse;
    case DeploymentType::ZORB:
      return isInUse && row->baseProduct->upgradesOlderVersion;
    default:
      return row->localizedProduct == nullptr;
  }
}

bool canBeOffered(const ProductSessionData* row) {
  const BaseProduct& product = *row->baseProduct;
  if (!row->isProductApplicable() || row->isInternalSharedComponent() ||
      row->isExternalSharedComponent() || row->isHiddenPreviousVersion() ||
      !product.isShownInPreviousVersion || row->isWorkflowActive()) {
    return false;
  }
  if (row->isInstalled) return row->isPatchApplied || !row->unlistedVersion.empty();
  return !row->isLatestVersion() || row->isEOLProduct();
}

// Adds one row, with all offered versions in its menu. `product` is the version that gives the row
// its name and its other texts.
void addRow(const BaseProduct& product, const Rows& offered, const XmlElement& objects) {
  std::vector<std::string> labels;
  std::string contexts;
  for (const ProductSessionData* row : offered) {
    const std::string& version = row->baseProduct->version;
    labels.insert(labels.end(), {row->baseProduct->brandingName(), version});
    contexts += product.sapCode + "_" + version + kSeparator;
  }

  const XmlElement object = objects.addGroup(
      "object",
      {{"context", product.sapCode}, {"section", "newapp"}, {"productName", product.family}});
  if (!product.familySubHeading.empty()) object.add("subheading", product.familySubHeading);
  object.add("productVersion", product.version);
  object.add("productIconPath", product.iconPath);
  object.add("productLinkText", "MoreInformation");
  object.add("productLinkURL", product.productInfoPage);
  object.add("sortorder", product.sortIndex);
  object.add("categories").add("category", "PreviousVersion", {{"sortOrder", product.sortIndex}});
  object.add("mode", "install");
  object.add("previousVersionsLabel", StringUtils::CombineStrings(labels, kSeparator));
  object.add("previousVersionsContext", contexts);
  PANEL_LOG(Detail, kComponent, "List of products in current family - (%s)", contexts.c_str());
}

}  // namespace

void RefreshProductsArrayListCommand::getPrevVerisonObjectXml(const XmlElement& objects) {
  PANEL_LOG(Detail, kComponent, "Preparing object xml for previous Versions");
  for (const auto& [sapCode, rows] : productsContainer().getAllProdsSapAndSessInfo()) {
    const bool isBlocked = std::ranges::any_of(rows, blocksOtherVersions);
    Rows offered;
    for (ProductSessionData* row : rows) {
      row->isOfferedAsPreviousVersion = !isBlocked && canBeOffered(row);
      if (row->isOfferedAsPreviousVersion) offered.push_back(row);
    }
    if (offered.empty()) continue;
    // The highest offered version describes the row. If its number is no real one, the product's
    // highest version does.
    const bool hasVersion = compareVersions(offered.front()->baseProduct->version, "0") > 0;
    addRow(*(hasVersion ? offered : rows).front()->baseProduct, offered, objects);
  }
}

}  // namespace velto::ProductsPanel
