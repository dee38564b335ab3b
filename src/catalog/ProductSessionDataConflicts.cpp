#include <algorithm>

#include "catalog/ProductSessionData.h"
#include "catalog/ProductsContainer.h"
#include "sessions/SessionTypes.h"

// Which applications have to be closed before somebody works on a row's product.
namespace velto::ProductsPanel {

namespace {

using Apps = std::vector<ConflictingProcessVO::_singleAppData>;

// Adds the row's application, unless it is in the list already. Ignores null and a row without a
// language set.
void add(const ProductSessionData* row, Apps& apps) {
  if (row == nullptr || !row->isLocalizedProdInfoAvailableForThisProdSess()) return;
  const ConflictingProcessVO::_singleAppData app(row);
  if (std::ranges::find(apps, app) == apps.end()) apps.push_back(app);
}

// Returns the row of the installed version that this row updates.
const ProductSessionData* updatedVersion(const ProductSessionData* row) {
  return productsContainer().rowOfInstalled(row, row->zvUpdatedVersion);
}

void addWithDependencies(const ProductSessionData* row, Apps& apps) {
  add(row, apps);
  for (const ProductKey& key : row->dependencies) {
    const ProductSessionData* dependency = productsContainer().findRow(key);
    if (dependency == nullptr) continue;
    if (dependency->isMissing() || dependency->isProdInUpdateMode()) add(dependency, apps);
    if (dependency->isProdInUpdateMode()) add(updatedVersion(dependency), apps);
  }
}

// Returns the row that stands for the installed version of this row's product. That is this row
// itself when the catalogue has only patches of the version.
const ProductSessionData* installedRow(const ProductSessionData* row) {
  const auto* installed = productsContainer().rowOfInstalled(row, row->installedVersion());
  return installed != nullptr ? installed : row;
}

void addForUninstall(const ProductSessionData* row, Apps& apps) {
  add(row->isZVProduct() && row->isProdInUpdateMode() ? installedRow(row) : row, apps);
  for (const ProductKey& key : row->dependencies) {
    const ProductSessionData* dependency = productsContainer().findRow(key);
    if (dependency == nullptr) continue;
    if (dependency->isInstalled || dependency->isProdInUpdateMode()) {
      add(installedRow(dependency), apps);
    }
  }
}

void addForInstall(const ProductSessionData* row, Apps& apps) {
  addWithDependencies(row, apps);
  // Some of these products are installed before the row's own, the others after it.
  for (const auto& [sequence, keys] : row->baseProduct->referencedProducts) {
    for (const ProductKey& key : keys) {
      const ProductSessionData* referenced = productsContainer().findRow(key);
      if (referenced != nullptr && referenced->isMissing() && !referenced->isWorkflowActive()) {
        addWithDependencies(referenced, apps);
      }
    }
  }
}

}  // namespace

bool ProductSessionData::populateConflictingDataForProductSession(ZVProductWorkflow workflow,
                                                                  Apps& apps) const {
  switch (workflow) {
    case ZV_UNINSTALL_WORKFLOW:
      addForUninstall(this, apps);
      break;
    case ZV_UPDATE_WORKFLOW:
      add(this, apps);
      add(updatedVersion(this), apps);
      addWithDependencies(this, apps);
      break;
    case ZV_INSTALL_WORKFLOW:
      addForInstall(this, apps);
      break;
  }
  return true;
}

}  // namespace velto::ProductsPanel
