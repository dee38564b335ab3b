#include "catalog/ProductSessionData.h"
#include "core/base/ManagerServices.h"
#include "operations/ActionLists.h"
#include "operations/ProductUtilitiesCommand.h"

namespace velto::ProductsPanel {

void ProductUtilitiesCommand::performInsallActions(ProductSessionData* row, bool isInstalled) {
  if (row == nullptr) return;
  for (const auto& [sequence, action] : fetchActions(row->requestSource, isInstalled)) {
    if (isInstalled && isLaunch(action)) {
      notify(notifications::ProductUtilitiesCommand::LAUNCH_APP_COMMAND, row);
    } else if (!isInstalled && action.first == "SetCategory") {
      managerServices().SendFilterChangeToUI(action.second);
    }
  }
}

}  // namespace velto::ProductsPanel
