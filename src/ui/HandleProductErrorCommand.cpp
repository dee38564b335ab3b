/*
 * Leads a product session from a reported error to an error in its row, and back to work when an
 * answer comes. Error notifications pass through takeFailedSession and isBeingClosed and are
 * parsed into an error object, whose errCategory selects the new error state and decides whether
 * the session gives up its place in the queue. The error state links the two halves: when Retry
 * comes from the row, hasKeptTurn derives from it whether retry may run the session at once. A
 * session may have closed before an answer arrives, so the handlers look it up before they let it
 * go on.
 */
#include "ui/HandleProductErrorCommand.h"

#include <string>
#include <utility>

#include "catalog/ProductSessionData.h"
#include "clients/Analytics.h"
#include "clients/ContainerClientWrapper.h"
#include "clients/JobDocument.h"
#include "core/base/ManagerServices.h"
#include "global/GlobalSessionProxy.h"
#include "global/ProductsAppConfiguration.h"
#include "platform/Clock.h"
#include "sessions/ConflictRequest.h"
#include "sessions/SessionRegistries.h"
#include "sessions/SingleProductSession.h"
#include "ui/ErrorKinds.h"
#include "ui/ProxyDialogueVo.h"
#include "yelmutils/Log.h"

namespace velto::ProductsPanel {

namespace {

namespace Answers = notifications::HandleProductErrorCommand;

constexpr char kComponent[] = "HandleErrorCommand";

bool isUninstall(const SingleProductSession* session) {
  return session->zvWorkflow == ZV_UNINSTALL_WORKFLOW;
}

// --- Downloads ---

ETSInfoVO errorEvent(SingleProductSession* session, const char* errorType,
                     const BaseErrorVo& error) {
  ETSInfoVO event;
  event.eventName = "VORQ_ERROR";
  event.errorType = errorType;
  event.errorCode = error.errCode;
  event.productSession = session;
  return event;
}

void sendDownloadErrorAnalyticsEvent(SingleProductSession* session, const DownloadErrorVo& error) {
  ETSInfoVO event = errorEvent(session, "DownloadError", error);
  if (!session->currentServerFilePath.empty()) {
    event.extraAttributes["Error_Subcode_Download_Detail"] = session->currentServerFilePath;
  }
  sendAnalyticsEvent(event);
}

void showProxyDialogue(SingleProductSession* session) {
  // The notification for Cancel comes first and the one for going on second. Both carry the
  // session, so that the answer finds its way back to it.
  requestProxyCredentials({{Answers::PRODUCT_PROXY_ERROR_CANCEL_CLICKED_COMMAND, session},
                           {Answers::PRODUCT_PROXY_RETRY_BUTTON_CLICKED_COMMAND, session},
                           session->number});
}

// Waits, and then tries again as if the user had chosen Retry.
void tryNetworkConnectivity(SingleProductSession* session) {
  // The session may change during the wait, so both checks have to come after it.
  platform::sleepMs(ProductsAppConfiguration::autoRecoverNetworkRetryInterval);
  if (session->dlmState == CLOSING_QZM_SESSION_STATE || !session->rowClaim.isHeld()) {
    PANEL_LOG(Info, kComponent,
              "tryNetworkConnectivity : Session is getting closed or has been closed. So, ignoring "
              "the network retrying option");
    return;
  }
  // Goes on only if the session still waits for the network. If the user has chosen Retry in the
  // meantime, for example, retry has set the state to NONE, and a second attempt must not start
  // beside the first.
  if (session->errorState != ProductSessionErrorState::WAITING) return;
  PANEL_LOG(Detail, kComponent, "Trying for network connectivity after some seconds");
  notify(notifications::HandleProductErrorCommand::PRODUCT_RETRY_BUTTON_SIMULATED_CLICKED_COMMAND,
         session);
}

// Tells whether a session may continue without queueing again. RETRYABLE is set where
// handleDownloadError leaves the job in the queue. The other states give false even if the job is
// still there, as after an automatically recoverable download error or a recoverable extraction
// error; retry copes with that by removing the job before it adds it again.
bool hasKeptTurn(ProductSessionErrorState error) {
  switch (error) {
    case ProductSessionErrorState::RETRYABLE:
      return true;
    case ProductSessionErrorState::NONE:
    case ProductSessionErrorState::FATAL:
    case ProductSessionErrorState::WAITING:
      return false;
  }
  return false;
}

// The user may have chosen another install location because of the error.
void readNewPrefIfNeeded(SingleProductSession* session) {
  // The exchange clears the request as it reads it, so one error makes the row take the location
  // over once, and later retries leave it alone.
  if (std::exchange(session->reloadInstallLocation, false)) session->row()->takeInstallLocation();
}

void prepareRetry() {
  ContainerClientWrapper* container = managerServices().getContainerBL();
  container->disableSignOut();
  container->resetPINNavigationAndNotitificationError(false);
}

// Whether the session is still open. If it isn't, logs the notification that came too late.
bool isOpen(const SingleProductSession* session, Signal<SingleProductSession> signal) {
  if (findOpenSession(session) != nullptr) return true;
  PANEL_LOG(Warning, kComponent, "NULL received in %s", signal.name);
  return false;
}

}  // namespace

HandleProductErrorCommand::HandleProductErrorCommand() {
  using namespace notifications::HandleProductErrorCommand;
  on(HANDLE_ERROR_NOTIFICATION_COMMAND, &HandleProductErrorCommand::handleErrorNotification);
  on(PRODUCT_DOWNLOAD_ERROR_COMMAND, &HandleProductErrorCommand::processProductDownloadError);
  on(PRODUCT_RETRY_BUTTON_SIMULATED_CLICKED_COMMAND,
     &HandleProductErrorCommand::retryAutomatically);
  on(PRODUCT_CONFLICTING_RETRY_BUTTON_CLICKED_COMMAND,
     &HandleProductErrorCommand::retryAfterConflict);
  on(PRODUCT_RETRY_BUTTON_CLICKED_COMMAND, &HandleProductErrorCommand::retryRow);
  on(EXTRACTION_ERROR_NOTIFICATION_COMMAND,
     &HandleProductErrorCommand::processProductExtractionError);
  on(PRODUCT_INSTALL_ERROR_HANDLE_COMMAND, &HandleProductErrorCommand::handleProductInstallError);
  on(PRODUCT_PROXY_RETRY_BUTTON_CLICKED_COMMAND, &HandleProductErrorCommand::retryWithProxy);
  on(PRODUCT_PROXY_ERROR_CANCEL_CLICKED_COMMAND, &HandleProductErrorCommand::cancelProxy);
  on(PRE_INSTALL_WARNING_CANCEL_NOTIFICATION_COMMAND,
     &HandleProductErrorCommand::handleWarningCancel);
  on(PRE_INSTALL_WARNING_CONFIRMATION_NOTIFICATION_COMMAND,
     &HandleProductErrorCommand::handleWarningConfirmation);
  on(PRODUCT_CONFLICTING_CANCEL_CLICKED_COMMAND, &HandleProductErrorCommand::cancelAfterConflict);
  // Cancelling the error itself needs no work here: the session keeps its state, and the empty
  // handler just accepts the notification.
  on(PRODUCT_ERROR_CANCEL_CLICKED_COMMAND, [] {});
}

void HandleProductErrorCommand::execute(const INotification& notification) {
  BaseCommand::execute(notification);
  // This session may have been the last one that kept the user from signing out.
  managerServices().getContainerBL()->enableSignOut();
}

// --- What every error does ---

SingleProductSession* HandleProductErrorCommand::takeFailedSession(const char* document) {
  // Null stands for a missing document as well as for an unknown session. Callers rely on this:
  // once they have a session, they use the document without checking it for null.
  SingleProductSession* session = document ? findSessionOfResult(document) : nullptr;
  if (session == nullptr) {
    PANEL_LOG(Warning, kComponent, "No error shown. Could not get session from sessionKey.");
    return nullptr;
  }
  // Happens before the callers check whether the session is being closed, so a closing session
  // leaves the header bar too.
  notify(notifications::HeaderBarManager::REMOVE_FROM_HEADER_BAR_QUEUE, &session->headerBarJob);
  return session;
}

bool HandleProductErrorCommand::isBeingClosed(const SingleProductSession* session) {
  return session->dlmState == CLOSE_QZM_SESSION_STATE ||
         session->dlmState == CLOSING_QZM_SESSION_STATE;
}

// Sets neither the error state nor the place in the queue. Both depend on the category of the
// error, so the callers take care of them.
void HandleProductErrorCommand::showError(SingleProductSession* session, BaseErrorVo& error) {
  session->isUserAsked = false;
  session->request.areProcessesChecked = false;
  session->row()->updateErrorFromBaseVO(error, true);
  session->allowQuit();
}

void HandleProductErrorCommand::leaveQueue(SingleProductSession* session) {
  // The session's job may have its turn, or still wait for it. This notification removes it in both
  // cases.
  notify(notifications::SessionJobQueueCmds::REMOVE_JOB_FROM_SESSION_QUEUE, &session->downloadJob);
}

// --- Errors ---

void HandleProductErrorCommand::handleErrorNotification(const char* text) {
  SingleProductSession* session = takeFailedSession(text);
  if (session == nullptr) return;
  if (isBeingClosed(session)) {
    PANEL_LOG(Warning, kComponent,
              "Session is closing down. So, ignoring fatal errors in this case");
    return;
  }
  const std::string document = text;
  GenericFatalErrorVo error;
  if (isUninstall(session)) {
    // This event goes out before the category is looked at, so it is sent even if the error is
    // then ignored because of its category.
    if (JobReply(document).value("//errorType") == "AdminPrivilegeFailed") {
      sendAnalyticsEvent(
          "VORQ_APPS_UNINSTALL_ERROR", session,
          {{"Error_Type", "Uninstallation Error"}, {"Error_Code", ""}, {"Error_Subcode", ""}});
    }
    error.initGenericFatalError(document, "UninstallErrorType");
    error.setTitleZstrID("UninstallErrors/uninstallFailed");
  } else if (session->isUpdateExperienceMode()) {
    error.initGenericFatalError(document, "UpdateInstallErrorType");
    error.setTitleZstrID("ErrorUpdateFailed");
  } else {
    error.initGenericFatalError(document, "GlobalErrorType");
    error.setTitleZstrID("InstallErrors/installFailed");
  }

  const std::string& category = error.errCategory;
  const bool canRetry = category == BaseErrorVo::errRecoverableCategory ||
                        category == BaseErrorVo::errFatalWithRetryCategory;
  // An error of any other category changes nothing in the session and isn't shown in the row.
  if (!canRetry && category != BaseErrorVo::errFatalWithoutCancelCategory &&
      category != BaseErrorVo::errFatalCategory) {
    return;
  }
  // Retry continues a removal at the step that has failed. Anything else begins again.
  if (!isUninstall(session)) {
    session->cleanExtractedFolders();
    session->resetSessionData();
  }
  // FATAL is set even if the error can be retried. When Retry comes from the row, hasKeptTurn then
  // gives false, and the session queues again if its state needs a turn.
  session->setErrorState(ProductSessionErrorState::FATAL);
  showError(session, error);
  // Only a removal that can be retried keeps its place. An install gives it up in any case,
  // because it begins again: with errRecoverableCategory, a removal stays in the queue and an
  // install leaves it.
  if (!canRetry || !isUninstall(session)) leaveQueue(session);
}

void HandleProductErrorCommand::processProductDownloadError(const char* text) {
  SingleProductSession* session = takeFailedSession(text);
  if (session == nullptr) return;
  if (isBeingClosed(session)) {
    PANEL_LOG(Warning, kComponent,
              "Session is closing down. So, ignoring download errors in this case");
    return;
  }
  DownloadErrorVo error;
  error.productContext = session->row()->viewContext;
  error.processGdeErrXml(text);
  error.setTitleZstrID(session->isUpdateExperienceMode() ? "ErrorUpdateFailed"
                                                         : "InstallErrors/installFailed");
  handleDownloadError(session, error);
}

// The category alone decides what happens; one that isn't named here has no effect. The proxy and
// fatal branches give up the place in the queue, while the automatically recoverable and
// recoverable ones keep it.
void HandleProductErrorCommand::handleDownloadError(SingleProductSession* session,
                                                    DownloadErrorVo& error) {
  const std::string& category = error.errCategory;
  if (category == DownloadErrorVo::proxyErrCategory) {
    showProxyDialogue(session);
    // Other sessions get their turn while the user is looking for his password. That is why
    // retryWithProxy doesn't ask to continue in place. The error state isn't changed here.
    leaveQueue(session);
  } else if (category == BaseErrorVo::errAutoRecoverableCategory) {
    // Compares with the state before the call. While automatic attempts go on, the state is
    // already WAITING, so the row shows the error at the first failure and isn't redrawn at each
    // further one.
    if (session->setErrorState(ProductSessionErrorState::WAITING) !=
        ProductSessionErrorState::WAITING) {
      PANEL_LOG(Detail, kComponent, "auto recoverable error has come");
      session->isErrorShown = true;
      showError(session, error);
    }
    // Counts the failures since the counter was last reset. With a maximum of 3, the first three
    // failures raise it to 1, 2 and 3 and may each lead to a new attempt. The fourth finds 3,
    // shows the error again, starts no attempt and sets the counter back to 0.
    if (session->autoNetworkRetryCount <
        ProductsAppConfiguration::autoRecoverNetworkMaxRetiesCount) {
      ++session->autoNetworkRetryCount;
      if (ProductsAppConfiguration::shouldAutoRecoverNetwork) tryNetworkConnectivity(session);
    } else {
      PANEL_LOG(Detail, kComponent, "auto recoverable error converted to recoverable error");
      showError(session, error);
      session->autoNetworkRetryCount = 0;
    }
  } else if (category == BaseErrorVo::errRecoverableCategory) {
    // The job stays in the queue, and RETRYABLE records that, so Retry in the row can run the
    // session at once.
    session->setErrorState(ProductSessionErrorState::RETRYABLE);
    // Makes retry put the row back to its previous view.
    session->isErrorShown = true;
    showError(session, error);
  } else if (category == BaseErrorVo::errFatalWithRetryCategory ||
             category == BaseErrorVo::errFatalWithoutCancelCategory ||
             category == BaseErrorVo::errFatalCategory) {
    // Comes before the reset, since the event takes the server path of the failed download from
    // the session.
    sendDownloadErrorAnalyticsEvent(session, error);
    session->resetDLMSession();
    session->setErrorState(ProductSessionErrorState::FATAL);
    showError(session, error);
    leaveQueue(session);
  }
}

void HandleProductErrorCommand::processProductExtractionError(const char* text) {
  SingleProductSession* session = takeFailedSession(text);
  if (session == nullptr) return;
  if (isBeingClosed(session)) {
    PANEL_LOG(Info, kComponent,
              "Session is closing down. So, ignoring extraction errors in this case");
    return;
  }
  ExtractionErrorVo error;
  error.productContext = session->row()->viewContext;
  error.processErrXml(text, session->isUpdateExperienceMode());
  handleExtractionError(session, error);
}

void HandleProductErrorCommand::handleExtractionError(SingleProductSession* session,
                                                      ExtractionErrorVo& error) {
  // Sent for every category, before the session is changed.
  ETSInfoVO event = errorEvent(session, "ExtractionError", error);
  sendAnalyticsEvent(event);
  // There is no filter for unknown categories here: whatever isn't recoverable is handled as
  // final.
  const bool canRetry = error.errCategory == BaseErrorVo::errRecoverableCategory;
  if (canRetry) {
    // Retry then begins with the preparation of the extraction, and the download session isn't
    // reset.
    session->setDLMState(PRE_EXTRACT_STATE);
  } else {
    session->resetDLMSession();
  }
  session->setErrorState(ProductSessionErrorState::FATAL);
  showError(session, error);
  // After a recoverable error the job stays in the queue, although the state is FATAL. If Retry
  // has to queue, it replaces that job.
  if (!canRetry) leaveQueue(session);
}

// --- Answers ---

void HandleProductErrorCommand::retryAutomatically(SingleProductSession* session) {
  prepareRetry();
  // Runs the session directly and not through retry, so the row isn't reverted and the state isn't
  // set to NONE here. handleDownloadError can thus recognise a repeated network failure by the
  // state WAITING.
  if (findOpenSession(session) != nullptr) session->run();
}

void HandleProductErrorCommand::retryAfterConflict(SingleProductSession* session) {
  prepareRetry();
  if (!isOpen(session, Answers::PRODUCT_CONFLICTING_RETRY_BUTTON_CLICKED_COMMAND)) return;
  sendInstallerConflictEvent(session, "Retry");
  if (isUninstall(session)) {
    session->run();
  } else {
    // A conflict doesn't take an install out of the queue, so the install still has its turn and
    // continues in place.
    retry(session, true);
  }
}

void HandleProductErrorCommand::retryRow(const char* viewContext) {
  SingleProductSession* session =
      findProxy<ProductsSessionProxy>()->getAppropriateSessionProxyForViewVo(
          viewContext ? viewContext : "");
  if (session == nullptr) {
    PANEL_LOG(Warning, kComponent, "NULL received in handleRetryButtonClick");
    return;
  }
  // Ignores a Retry without an error to answer, such as a second click: the first one has already
  // set the state to NONE.
  if (session->errorState == ProductSessionErrorState::NONE) return;
  prepareRetry();
  // The state has to be read before retry, which resets it.
  retry(session, hasKeptTurn(session->errorState));
}

void HandleProductErrorCommand::retryWithProxy(SingleProductSession* session) {
  if (!isOpen(session, Answers::PRODUCT_PROXY_RETRY_BUTTON_CLICKED_COMMAND)) return;
  prepareRetry();
  retry(session, false);
}

// The session continues in the state in which it has stopped. If that state needs no place in the
// queue, it does so at once, too.
void HandleProductErrorCommand::retry(SingleProductSession* session, bool isInPlace) {
  // Must come before the session runs or queues, so that the new attempt uses the location the
  // user has chosen.
  readNewPrefIfNeeded(session);
  // The view is reverted only if an error was recorded as shown. Clearing the flag keeps a later
  // retry from reverting the row once more.
  if (std::exchange(session->isErrorShown, false)) session->row()->revertBackToPrevView();
  session->enqueueInHeaderBar();
  session->setErrorState(ProductSessionErrorState::NONE);
  // When a session begins again, it looks for a beta version again, like the first time.
  if (session->dlmState == SHOW_PII_STATE && refuseBesideBetaVersion(session)) return;
  // Example: after a fatal download error isInPlace is false. If the session's state needs a turn,
  // the row shows that it waits and the job is queued; if not, the session runs here.
  if (isInPlace || !interruptionOf(session->dlmState).isQueued) {
    session->run();
    return;
  }
  session->row()->updateWaitingDownloadVo();
  // The job may still be in the queue, for instance after a recoverable extraction error. Removing
  // it first keeps it from being there twice.
  leaveQueue(session);
  notify(notifications::SessionJobQueueCmds::ADD_JOB_IN_SESSION_QUEUE, &session->downloadJob);
}

void HandleProductErrorCommand::cancelAfterConflict(SingleProductSession* session) {
  if (!isOpen(session, Answers::PRODUCT_CONFLICTING_CANCEL_CLICKED_COMMAND)) return;
  sendInstallerConflictEvent(session, "Cancel");
  cancel(session);
}

void HandleProductErrorCommand::cancelProxy(SingleProductSession* session) {
  if (isOpen(session, Answers::PRODUCT_PROXY_ERROR_CANCEL_CLICKED_COMMAND)) cancel(session);
}

void HandleProductErrorCommand::cancel(SingleProductSession* session) {
  // Cleared first, so that the cancel starts from a session without an error.
  session->setErrorState(ProductSessionErrorState::NONE);
  session->cancel();
}

}  // namespace velto::ProductsPanel
