#include <string>
#include <utility>
#include <vector>

#include "catalog/ProductSessionData.h"
#include "clients/Analytics.h"
#include "clients/ContainerBars.h"
#include "clients/ContainerClientWrapper.h"
#include "clients/JobDocument.h"
#include "core/base/ManagerServices.h"
#include "sessions/ConflictRequest.h"
#include "ui/ErrorKinds.h"
#include "ui/PopupBuilder.h"
#include "updates/SingleUpdateSession.h"
#include "updates/UpdateInstallCommands.h"
#include "updates/UpdateSessionSteps.h"
#include "yelmutils/Log.h"
#include "yelmutils/StringUtils.h"

// Errors that stop the install of an update, or hold it up until the user answers.
namespace velto::ProductsPanel {

namespace {

constexpr char kComponent[] = "UpdateInstallCommands";

// Asks the user to close the applications. The installer waits for the answer.
void handleConflictingProcessError(SingleUpdateSession* session, const std::string& list) {
  const std::vector<std::string> names = fetchProcessNames(list);
  session->conflictingProcessNames = StringUtils::CombineStrings(names, ",");
  session->conflictingProcessList = list;
  for (const std::string& name : names) session->conflictingProcessList += "-" + name + "\n";

  session->isRetryableErrorShown = true;
  auto dialog = makeConflictDialog(
      conflictDialogTitle(session->productSessionData, ZV_UPDATE_WORKFLOW), names);
  dialog->primaryButton = dialogButton(
      "$$$/VORQ/AppsPanel/Continue",
      {notifications::UpdateErrorHandlingCommands::PRODUCT_CONFLICTING_RETRY_BUTTON_CLICKED,
       session});
  const PendingNotification cancel{
      notifications::UpdateErrorHandlingCommands::PRODUCT_CONFLICTING_CANCEL_BUTTON_CLICKED,
      session};
  dialog->tertiaryButton = dialogButton("$$$/VORQ/AppsPanel/Cancel", cancel);

  ETSInfoVO event;
  event.eventName = "VORQ_APPS_UPDATE_ERROR";
  event.errorType = "InstallationError";
  event.errorInfo = session->conflictingProcessList;
  event.updateSession = session;
  sendAnalyticsEvent(event);
  session->productSessionData->updateStatusBarProgress(HeaderBarData::FINISHED);
  showPopup(std::move(dialog), session->number, cancel);
}

// The installer misses only some recommended components, so the update counts as installed.
void noteIncompleteUpdate(SingleUpdateSession* session) {
  if (session->state != SingleUpdateSession::INSTALLING &&
      session->state != SingleUpdateSession::CANCELLING_INSTALL) {
    return;
  }
  session->isProductUpdated = true;
  session->incompleteUpdate = session->GetCurrentSingleUpdateForInstall();
}

void failInstall(SingleUpdateSession* session, const std::string& text) {
  UpdateInstallErrorVo error(session);
  error.processInstallErrors(text);
  ETSInfoVO event;
  event.errorType = "InstallationError";
  event.errorCode = error.errorCode;
  failUpdateSession(session, error, event);
}

}  // namespace

void UpdateInstallCommands::handleUpdateInstallError(UpdateSessionDataVo* data) {
  if (!isOpen(data, kComponent)) return;
  SingleUpdateSession* session = data->session;
  JobReply result(data->text);
  const std::string type = result.value("//output/errorType");
  const bool isConflict = type == "ConflictingProcessError";
  if (type == "MoreDetailsInstallCompleteError") noteIncompleteUpdate(session);
  if (session->state == SingleUpdateSession::INSTALLING) {
    if (!isConflict) {
      failInstall(session, data->text);
    } else if (!session->isRetryableErrorShown) {  // otherwise the dialog is open already
      handleConflictingProcessError(session, result.value("//output/conflicting_process"));
    }
  } else if (session->state == SingleUpdateSession::CANCELLING_INSTALL) {
    if (isConflict) {
      notify(notifications::UpdateInstallCommands::CANCEL_CURRENT_UPDATE_INSTALL, session);
    } else {
      PANEL_LOG(Warning, kComponent,
                "Ignoring installation error as user has cancelled the installation");
    }
    closeCancelledSession(session);
  } else {
    PANEL_LOG(Warning, kComponent, "Ignoring installation error as we are in %d state",
              session->state);
  }
  managerServices().getContainerBL()->enableSignOut();
}

}  // namespace velto::ProductsPanel
