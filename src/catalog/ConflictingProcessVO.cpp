#include "catalog/ConflictingProcessVO.h"

#include "catalog/LocalizedProduct.h"
#include "catalog/ProductSessionData.h"
#include "core/base/Notify.h"
#include "global/GlobalDataProxy.h"

namespace velto::ProductsPanel {

ConflictingProcessVO::_singleAppData::_singleAppData(const ProductSessionData* row)
    : sapCode(row->baseProduct->sapCode),
      version(row->baseProduct->version),
      platform(row->baseProduct->platformId),
      languageSet(row->localizedProduct->name) {
  const auto& names = findProxy<GlobalDataProxy>()->stringToEnumContainer->deploymentTypeNames;
  if (const auto name = names.find(row->packageType()); name != names.end()) {
    buildType = name->second;
  }
}

void ConflictingProcessVO::reset() {
  successNotification.clear();
  cancelNotification.clear();
  linkClickNotification.clear();
  dialogMessage.clear();
  listOnlyBody = false;
}

}  // namespace velto::ProductsPanel
