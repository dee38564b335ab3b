#include "catalog/ProductSessionData.h"
#include "catalog/ProductsContainer.h"
#include "catalog/Versions.h"
#include "yelmutils/StringUtils.h"

// Which versions of a product take the place of others, as the catalogue says it. Everything here
// must come out the same in whatever order the rows are visited.
namespace velto::ProductsPanel {

namespace {

std::vector<std::string> split(const std::string& text, const char* separator) {
  std::vector<std::string> pieces;
  StringUtils::SplitStrings(pieces, text, separator);
  return pieces;
}

}  // namespace

void ProductsContainer::FillDependentVersionsforAppUpdate() {
  for (const auto& [key, row] : rowsByProduct) {
    // Such as "14.0,true": this older version may stay in the list.
    for (const std::string& value : row->baseProduct->uninstallVersions()) {
      std::vector<std::string> pieces = split(value, ",");
      pieces.resize(2);
      const ProductKey older{row->baseProduct->sapCode, pieces[0]};
      if (findRow(older) != nullptr) {
        row->uninstallSet.emplace(older, StringUtils::ToLower(pieces[1]) == "true");
      }
    }
  }
  for (const auto& [key, row] : rowsByProduct) {
    for (const auto& [older, staysListed] : row->uninstallSet) {
      if (staysListed) continue;
      // Whichever of its builds the row will take.
      for (const auto& candidate : findRow(older)->candidateProducts) {
        candidate->isShownInPreviousVersion = false;
      }
    }
  }
}

void ProductsContainer::FillDependentVersionsforNewVersion() {
  for (const auto& [key, row] : rowsByProduct) {
    for (const std::string& item : split(row->baseProduct->appUpdateVersions(), ",")) {
      const std::vector<std::string> bounds = split(item, "-");
      if (bounds.size() > 1) {
        // "14.0-" goes up to the version itself.
        const bool isOpen = bounds[1].empty();
        supersedeVersions(row.get(), bounds[0], isOpen ? row->baseProduct->version : bounds[1],
                          isOpen);
      } else if (findRow({row->baseProduct->sapCode, item}) != nullptr) {
        row->previousVersionsSet.emplace(row->baseProduct->sapCode, item);
      }
    }
  }
  for (const auto& [key, row] : rowsByProduct) setHighestNewerVersion(row.get());
}

void ProductsContainer::supersedeVersions(ProductSessionData* row, const std::string& lowest,
                                          const std::string& highest, bool excludeHighest) {
  const std::string& sapCode = row->baseProduct->sapCode;
  for (auto other = rowsByProduct.lower_bound({sapCode, ""});
       other != rowsByProduct.end() && other->first.first == sapCode; ++other) {
    const std::string& version = other->first.second;
    const int order = compareVersions(version, highest);
    if (compareVersions(lowest, version) <= 0 && (order < 0 || (order == 0 && !excludeHighest))) {
      row->previousVersionsSet.insert(other->first);
    }
  }
}

void ProductsContainer::setHighestNewerVersion(const ProductSessionData* row) {
  const BaseProduct& product = *row->baseProduct;
  for (const ProductKey& key : row->previousVersionsSet) {
    // A product without a code has versions too, but can't be looked up.
    ProductSessionData* older = findRow(key);
    if (older != nullptr && compareVersions(older->highestNewerVersion, product.version) < 0) {
      older->highestNewerSapCode = product.sapCode;
      older->highestNewerVersion = product.version;
    }
  }
}

}  // namespace velto::ProductsPanel
