#include <algorithm>

#include "catalog/ProductSessionData.h"
#include "clients/JobDocument.h"
#include "sessions/ConflictRequest.h"
#include "updates/SingleUpdateSession.h"

namespace velto::ProductsPanel {

std::string SingleUpdateSession::getStartUpdateDownloadNativeArguments() const {
  return JobDocument(sessionKey, "downloadUpdates")
      .addList("updates", "refid", {GetCurrentSingleUpdateForDownload()})
      .text();
}

std::string SingleUpdateSession::getStartUpdateInstallNativeArguments() const {
  return JobDocument(sessionKey, "installUpdates")
      .addList("updates", "refid", {GetCurrentSingleUpdateForInstall()})
      .text();
}

std::string SingleUpdateSession::getContinueUpdateInstallNativeArguments() const {
  return JobDocument(sessionKey, "userAction").add("userAction", "continue").text();
}

std::string SingleUpdateSession::getCancelUpdateDownloadNativeArguments() const {
  return JobDocument(sessionKey, "userAction").add("userAction", "cancel").text();
}

std::string SingleUpdateSession::getCancelUpdateInstallNativeArguments() const {
  return getCancelUpdateDownloadNativeArguments();
}

std::string SingleUpdateSession::getConflicingProcessInstallParamValue() const {
  const BaseProduct* product = productSessionData->baseProduct;
  const auto& conflicts = conflictingProcessVo.conflictsByApp;
  const auto found = std::ranges::find_if(conflicts, [&](const auto& entry) {
    return entry.first.sapCode == product->sapCode && entry.first.version == product->version;
  });
  return found == conflicts.end() ? "" : writeConflictFile(tempLocation, found->second);
}

}  // namespace velto::ProductsPanel
