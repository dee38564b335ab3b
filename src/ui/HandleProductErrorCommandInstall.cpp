/*
 * Handles what the installer reports about a session. handleProductInstallError first sorts out
 * sub-codes, which are merely stored in the session for the later failure, and failed removals of
 * an older version, which don't count as errors. A conflict with running processes opens a dialog
 * whose answers lead to retryAfterConflict and cancelAfterConflict. Any final failure sets the
 * error state, gives up the lock and the place in the queue, and appears in the row. The two
 * warning handlers continue or cancel a session that is still open.
 */
#include <utility>
#include <vector>

#include "catalog/ProductSessionData.h"
#include "clients/Analytics.h"
#include "clients/JobDocument.h"
#include "global/TextUtilities.h"
#include "sessions/ConflictRequest.h"
#include "sessions/SessionRegistries.h"
#include "sessions/SingleProductSession.h"
#include "ui/ErrorKinds.h"
#include "ui/HandleProductErrorCommand.h"
#include "ui/PopupBuilder.h"
#include "yelmutils/FileUtils.h"
#include "yelmutils/Log.h"

// The installer failed, or found processes in its way.
namespace velto::ProductsPanel {

namespace {

constexpr char kComponent[] = "HandleErrorCommand";

// Keeps the installer's sub-codes, which it reports before the failure itself. The usage event for
// the failure contains them.
void readSubCodes(SingleProductSession* session, JobReply& result) {
  std::string codes;
  YELMUtils::FileUtils::LoadContentOfFileAtPath(session->analyticsFilePath, codes);
  // The file takes precedence; the document is used when the file yields nothing.
  if (codes.empty()) codes = result.value("//error_sub_codes");
  const std::vector<std::string> parts = QZMGlobalCommonUtils::splitString(codes, "#@#");
  // The text "12#@#details" gives the sub-code "12" and the message "details"; anything after a
  // second separator is dropped. Without a separator the whole text is the sub-code, and the
  // message in the session stays as it was.
  session->errorSubCode = parts.size() < 2 ? codes : parts[0];
  if (parts.size() >= 2) session->lastErrorMessageXml = parts[1];
}

void sendInstallationErrorAnalyticsEvent(SingleProductSession* session,
                                         const InstallationErrorVo& error) {
  ETSInfoVO event;
  event.eventName = "VORQ_ERROR";
  event.errorType = "InstallationError";
  event.errorCode = std::to_string(error.deCode);
  event.errorSubcode = error.errorSubCode;
  event.productSession = session;
  if (!session->lastErrorMessageXml.empty()) {
    event.extraAttributes["Error_Subcode_Details"] = session->lastErrorMessageXml;
  }
  sendAnalyticsEvent(event);
}

void shownConflictingProcessPopUp(SingleProductSession* session, const InstallationErrorVo& error,
                                  const std::string& processList) {
  auto dialog = makeInstallerConflictDialog(session, error, fetchProcessNames(processList));
  dialog->primaryButton = dialogButton(
      "$$$/VORQ/AppsPanel/Continue",
      {notifications::HandleProductErrorCommand::PRODUCT_CONFLICTING_RETRY_BUTTON_CLICKED_COMMAND,
       session});
  // Used for the button and for the popup itself, so both end in cancelAfterConflict.
  const PendingNotification cancel{
      notifications::HandleProductErrorCommand::PRODUCT_CONFLICTING_CANCEL_CLICKED_COMMAND,
      session};
  dialog->secondaryButton = dialogButton("$$$/VORQ/AppsPanel/Cancel", cancel);
  showPopup(std::move(dialog), session->number, cancel);
}

}  // namespace

void HandleProductErrorCommand::handleProductInstallError(const char* document) {
  SingleProductSession* session = takeFailedSession(document);
  if (session == nullptr) return;
  // A removal that has ended has already given back its row.
  if (isBeingClosed(session) || !session->rowClaim.isHeld() ||
      session->errorState != ProductSessionErrorState::NONE) {
    PANEL_LOG(Info, kComponent,
              "handleProductInstallError: Session is closing down or already in error. So, "
              "ignoring installation errors in this case");
    return;
  }
  const std::string text = document;
  JobReply result(text);
  // Sub-codes aren't a failure yet. The error state must stay NONE here, or the check above would
  // drop the failure that follows.
  if (result.value("//errorType") == "DESubCodes") {
    readSubCodes(session, result);
    return;
  }
  const bool isUninstall = session->zvWorkflow == ZV_UNINSTALL_WORKFLOW;
  if (isUninstall && session->isOlderVersionUninstall) {
    // The older version stays, and the install that has asked for its removal goes on.
    session->uninstallStep = UninstallStep::FINISHED;
    notify(notifications::ProductSessionUninstallManager::END_UNINSTALL_WORKFLOW_COMMAND, session);
    return;
  }
  InstallationErrorVo error(session);
  error.productContext = session->row()->viewContext;
  if (isUninstall) {
    error.processUninstallErrors(text);
    error.setTitleZstrID("UninstallErrors/uninstallFailed");
  } else {
    error.processInstallErrors(text, session->isUpdateExperienceMode());
  }
  // Only ever set here and not cleared, since readNewPrefIfNeeded does that at the next retry.
  if (error.isInstallLocationError) session->reloadInstallLocation = true;

  const std::string& category = error.errCategory;
  if (category == BaseErrorVo::errRecoverableCategory) {
    // The result of an install may come twice: the second one is ignored. For a removal,
    // `ProductSessionUninstallManager` has done that already.
    if (std::exchange(session->isErrorShown, true) && !isUninstall) return;
    // The error state isn't set and the job stays in the queue, so an install can continue in
    // place after the dialog.
    session->lastConflictingProcesses = result.value("//conflicting_process");
    shownConflictingProcessPopUp(session, error, session->lastConflictingProcesses);
    return;
  }
  if (category != BaseErrorVo::errFatalWithRetryCategory &&
      category != BaseErrorVo::errFatalWithoutCancelCategory &&
      category != BaseErrorVo::errFatalCategory) {
    return;
  }
  // From here on, the check at the top drops further reports of this failure until a retry or a
  // cancel resets the state.
  session->setErrorState(ProductSessionErrorState::FATAL);
  if (!isUninstall) {
    session->dlmState = PRE_EXTRACT_STATE;  // a retry prepares the medium again
    session->cleanExtractedFolders();
  }
  // Given up before the error is shown, because the error may stay in the row for a long time.
  notify(notifications::ProductUtilitiesCommand::RELEASE_DEPLOYEMENT_LOCK_COMMAND, session);
  // A failed install is reported in each of the three categories, a failed removal only if it
  // can't be retried.
  if (!isUninstall || category != BaseErrorVo::errFatalWithRetryCategory) {
    sendInstallationErrorAnalyticsEvent(session, error);
  }
  showError(session, error);
  // Even a removal that can be retried gives up its place here, unlike in handleErrorNotification.
  leaveQueue(session);
  if (!isUninstall) return;
  // A program may have waited for the end of the removal, to open the product.
  notify(
      notifications::ProcessInputDownloadRequestsCommand::PROCESS_INPUT_DOWNLOAD_REQUEST_COMMAND);
}

void HandleProductErrorCommand::handleWarningConfirmation(SingleProductSession* session) {
  if (findOpenSession(session) == nullptr) {
    PANEL_LOG(Warning, kComponent, "NULL received in handleWarningConfirmation");
    return;
  }
  // Runs directly and not through retry, so the error state, the row's view and the place in the
  // queue aren't touched here.
  session->run();
}

void HandleProductErrorCommand::handleWarningCancel(SingleProductSession* session) {
  if (findOpenSession(session) == nullptr) {
    PANEL_LOG(Warning, kComponent, "NULL received in handleWarningCancel");
    return;
  }
  session->cancel();
}

}  // namespace velto::ProductsPanel
