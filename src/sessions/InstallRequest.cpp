#include "sessions/InstallRequest.h"

#include <utility>

#include "catalog/ProductSessionData.h"
#include "core/base/Notify.h"

namespace velto::ProductsPanel {

void InstallRequest::join(const InstallRequest& other) {
  origins.insert(origins.end(), other.origins.begin(), other.origins.end());
  actionLists.insert(other.actionLists.begin(), other.actionLists.end());
}

void requestInstall(ProductSessionData* row, InstallRequest request) {
  row->nextRequest = std::move(request);
  notify(notifications::InitializeProductSessionCommand::INIT_DOWNLOAD_WORKFLOW_COMMAND, row);
}

void performActions(Signal<ProductSessionData> phase, ProductSessionData* row,
                    const std::set<std::string>& actionLists) {
  for (const std::string& actionList : actionLists) {
    row->requestSource = actionList;
    notify(phase, row);
    row->requestSource.clear();
  }
}

bool willLaunch(const std::set<std::string>& actionLists) {
  return actionLists.contains("QZPP") || actionLists.contains("QZ-UI");
}

}  // namespace velto::ProductsPanel
