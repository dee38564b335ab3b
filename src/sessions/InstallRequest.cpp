#include "sessions/InstallRequest.h"

#include <utility>

#include "catalog/InstalledProducts.h"
#include "catalog/ProductSessionData.h"
#include "clients/JobDocument.h"
#include "core/base/Notify.h"
#include "global/GlobalSessionProxy.h"
#include "global/ProductsAppConfiguration.h"
#include "sessions/SingleProductSession.h"
#include "yelmutils/Log.h"

namespace velto::ProductsPanel {

bool InstallRequest::takeProcessCheck() {
  return std::exchange(areProcessesChecked, false) && promptsBefore == PasswordPrompt::count();
}

void InstallRequest::join(const InstallRequest& other) {
  origins.insert(origins.end(), other.origins.begin(), other.origins.end());
  actionLists.insert(other.actionLists.begin(), other.actionLists.end());
}

void InstallRequest::putBack() const {
  auto& waiting = findProxy<GlobalSessionProxy>()->globalSessionData.inputDownloadRequests;
  waiting.insert(waiting.end(), origins.begin(), origins.end());
}

void requestInstall(ProductSessionData* row, InstallRequest request) {
  row->nextRequest = std::move(request);
  notify(notifications::InitializeProductSessionCommand::INIT_DOWNLOAD_WORKFLOW_COMMAND, row);
}

bool refuseBesideBetaVersion(SingleProductSession* session) {
  const BaseProduct& product = *session->row()->baseProduct;
  if (product.sapCode != "TRVN" || product.removeConflicts) return false;
  const std::vector<std::string> codes = ProductsAppConfiguration::betaVersionVeltoCodes;
  for (const std::string& code : codes) {
    if (!QZMGlobalCommonUtils::isProdInstalled(code)) continue;
    PANEL_LOG(Warning, "InitializeProductSessionCommand",
              "Beta version is installed on the machine for morvish - %s", code.c_str());
    notify(notifications::HandleProductErrorCommand::HANDLE_ERROR_NOTIFICATION_COMMAND,
           errorDocument(session->sessionId(), "betaVersionInstalled").c_str());
    return true;
  }
  return false;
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
