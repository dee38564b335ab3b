#include "sessions/InstallRequest.h"

#include <utility>

#include "catalog/ProductSessionData.h"
#include "core/base/Notify.h"

namespace velto::ProductsPanel {

void requestInstall(ProductSessionData* row, InstallRequest request) {
  row->nextRequest = std::move(request);
  notify(notifications::InitializeProductSessionCommand::INIT_DOWNLOAD_WORKFLOW_COMMAND, row);
}

void performActions(Signal<ProductSessionData> phase, ProductSessionData* row,
                    const std::string& actionList) {
  if (actionList.empty()) return;
  const std::string served = std::exchange(row->requestSource, actionList);
  notify(phase, row);
  row->requestSource = served;
}

}  // namespace velto::ProductsPanel
