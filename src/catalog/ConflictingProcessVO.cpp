/*
 * Copies a row's identifying values into a question about processes, and clears the parts of a
 * search that describe its dialog and results.
 */
#include "catalog/ConflictingProcessVO.h"

#include "catalog/CatalogueXml.h"
#include "catalog/LocalizedProduct.h"
#include "catalog/ProductSessionData.h"

namespace velto::ProductsPanel {

ConflictingProcessVO::_singleAppData::_singleAppData(const ProductSessionData* row)
    : sapCode(row->baseProduct->sapCode),
      version(row->baseProduct->version),
      platform(row->baseProduct->platformId),
      languageSet(row->localizedProduct->name),
      buildType(packageTypeName(row->packageType())) {}

void ConflictingProcessVO::reset() {
  // The owner, the affected products and the usage event keep their values.
  successNotification = cancelNotification = linkClickNotification = {};
  dialogMessage.clear();
  listOnlyBody = false;
}

}  // namespace velto::ProductsPanel
