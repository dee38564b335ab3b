#include "sessions/ReferencedProducts.h"

#include <map>
#include <string>

#include "catalog/ProductSessionData.h"
#include "catalog/ProductsContainer.h"
#include "core/base/Notify.h"
#include "sessions/SingleProductSession.h"

namespace velto::ProductsPanel {

void HandleReferenceAppsIfAny(const SingleProductSession* session, const ProductSessionData* row,
                              InstallSequence sequence) {
  if (session == nullptr || row == nullptr) return;
  const auto& references = row->baseProduct->referencedProducts;
  const auto found = references.find(sequence);
  if (found == references.end()) return;
  // `olderVersions` isn't passed on: the catalogue says for each product which older versions are
  // removed.
  InstallRequest request{.presetOptions = session->request.presetOptions,
                         .isReferencedInstall = true};
  request.presetOptions[DialogOption::IMPORT_PREFERENCES] = session->importPreferences();
  for (const ProductKey& key : found->second) {
    ProductSessionData* referenced = productsContainer().findRow(key);
    if (referenced == nullptr || !referenced->isMissing() || referenced->isWorkflowActive()) {
      continue;
    }
    requestInstall(referenced, request);
  }
}

}  // namespace velto::ProductsPanel
