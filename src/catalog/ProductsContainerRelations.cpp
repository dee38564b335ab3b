#include "catalog/ProductSessionData.h"
#include "catalog/ProductsContainer.h"
#include "catalog/Versions.h"
#include "yelmutils/StringUtils.h"

// Which versions of a product replace others, or are offered beside them, as the catalogue says it.
// The outcome must be the same in whatever order the rows are visited.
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
    // A value such as "14.0,true" says that the user can still choose the older version from the
    // menu.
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
      // All builds of the older version are marked, since its row may use any of them.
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
        // A range without an end, such as "14.0-", goes up to the row's own version, which isn't in
        // it.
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
    // A product without a product code has versions, too, but `findRow` doesn't find them.
    ProductSessionData* older = findRow(key);
    if (older != nullptr && compareVersions(older->highestNewerVersion, product.version) < 0) {
      older->highestNewerSapCode = product.sapCode;
      older->highestNewerVersion = product.version;
    }
  }
}

}  // namespace velto::ProductsPanel
