/*
 * Decides how a session goes on after a cancel, an error or a retry. What each step means depends
 * on the session's state: stateOf() tells where a cancel leads, and where a retry resumes. Both
 * error handlers show the error through showError(), but a retryable one leaves the session at
 * rest, while a fatal one goes on to cancel the operation. handleErrorRetry() then either resumes
 * the same session or closes it with retryAfterFatalError set, on which finalizeSession() starts a
 * new one. errorState and lastProgressType together carry the outcome from the error to the retry.
 */
#include <algorithm>
#include <utility>

#include "catalog/InstalledProducts.h"
#include "catalog/ProductSessionData.h"
#include "catalog/ProductsContainer.h"
#include "clients/Analytics.h"
#include "clients/ContainerClientWrapper.h"
#include "core/base/ManagerServices.h"
#include "global/GlobalDataProxy.h"
#include "sessions/ConflictRequest.h"
#include "sessions/SingleProductSession.h"
#include "sessions/ZVProductSessionStateManager.h"
#include "ui/ErrorKinds.h"
#include "yelmutils/Log.h"
#include "yelmutils/StringUtils.h"

namespace velto::ProductsPanel {

namespace {

constexpr char kComponent[] = "ZVProductSessionStateManager";

// "Download", "Install" or "Both": what an install was busy with. Empty for neither.
std::string interruptedWork(const SingleProductSession& session) {
  // Download at 60 and install at 40 give "Both", 100 and 40 give "Install", and 60 and 0 give
  // "Download". With 100 and 0 nothing was under way, and the result is empty.
  const bool isInstalling = session.installPercent > 0 && session.installPercent < 100;
  if (session.lastDownloadPercent > 99) return isInstalling ? "Install" : "";
  return isInstalling ? "Both" : "Download";
}

void sendCancelEvents(SingleProductSession* session, bool isAtWork) {
  if (session->zvWorkflow == ZV_UPDATE_WORKFLOW) {
    // An update that is cancelled during its download sends two events, this one and the one for
    // the install.
    if (session->lastDownloadPercent <= 99) {
      sendAnalyticsEvent("VORQ_APPS_UPDATE_DL_CANCEL", session);
    }
    sendAnalyticsEvent("VORQ_APPS_UPDATE_INSTALL_CANCEL", session);
  } else if (session->zvWorkflow == ZV_INSTALL_WORKFLOW && isAtWork) {
    ETSInfoVO event;
    event.eventName = "VORQ_APPS_ZV_CANCEL";
    event.eventSubCode = interruptedWork(*session);
    event.productSession = session;
    if (!event.eventSubCode.empty()) sendAnalyticsEvent(event);
  }
}

// Has the install use the folder that the user has chosen by now. But a "Setup" that goes on with
// its work keeps the old one. So returns true if "Setup" would go on although the user was told to
// choose another folder, and has done so.
bool isFolderReplaced(SingleProductSession* session) {
  // Reads the mark and clears it, so one error about the folder counts for one retry only.
  const bool waitedForFolder = std::exchange(session->reloadInstallLocation, false);
  const bool goesOn = session->zvState == ZV_PERFORMING_PRODUCT_OPERATIONS_STATE &&
                      session->setupExecInterface.isOperating();
  if (session->zvWorkflow != ZV_INSTALL_WORKFLOW || (goesOn && !waitedForFolder)) return false;
  // The call comes first because it has an effect of its own: the row has to take the new folder
  // even if "Setup" isn't at work and the result is false.
  return session->row()->takeInstallLocation() && goesOn;
}

// Whether the user has chosen another language for the install. The session can't change to it,
// since the row keeps its language set as long as the session lasts.
bool isLanguageReplaced(const SingleProductSession& session) {
  const std::string chosen = session.row()->chosenLanguage();
  // An empty choice means that the user hasn't picked a language, which is no change.
  return session.zvWorkflow == ZV_INSTALL_WORKFLOW && !chosen.empty() &&
         chosen != session.row()->installLanguage();
}

}  // namespace

void ZVProductSessionStateManager::cancel(SingleProductSession* session) {
  // finalizeSession() would otherwise start a new session after the cancel, if the user had asked
  // for a retry before.
  session->retryAfterFatalError = false;
  session->userAction = SessionUserAction::CANCEL;
  if (session->zvState == ZV_CLOSING_PRODUCT_SESSION_STATE) {
    // The session only waits for the end of its native session.
    session->hasFatalError = false;
    return;
  }
  if (session->zvState == ZV_CHECKING_FOR_CONFLICTING_PROCESS_STATE) {
    sendConflictCheckEvent(session->conflictingProcessData, "Cancel");
  }
  // The stage has to be read before cancelOperation(), which may move the session to another
  // state.
  sendCancelEvents(session, stateOf(session).stage >= Stage::AT_WORK);
  cancelOperation(session);
}

void ZVProductSessionStateManager::cancelOperation(SingleProductSession* session) {
  const Cancellation way = stateOf(session).cancellation;
  if (way.isShown) session->updateCancellingStatus();
  // A state without a source sends no event for a cancelled removal.
  if (way.uninstallSource != nullptr && session->zvWorkflow == ZV_UNINSTALL_WORKFLOW) {
    sendAnalyticsEvent("VORQ_APPS_UNINSTALL_CANCEL", session,
                       {{"VORQ_APPS_UNINSTALL_CANCEL_SOURCE_PVALUE", way.uninstallSource}});
  }
  stopOperation(session);
}

void ZVProductSessionStateManager::stopOperation(SingleProductSession* session) {
  // Read before the state changes, since the answer belongs to the state in which the cancel
  // arrived.
  const ZVProductSessionState next = stateOf(session).cancellation.next;
  if (next == ZV_PRODUCT_OPERATIONS_CANCELING_STATE) {
    // Set before the command goes out, so that a reply finds the session already in the cancelling
    // state.
    session->setZVProductState(next);
    controlProductOperation(session, "ZVPIM_DO_CANCEL");
  } else {
    runFrom(session, next);
  }
}

void ZVProductSessionStateManager::handleRetryableError(SingleProductSession* session,
                                                        const std::string& message,
                                                        ZVErrortype type, int code) {
  // Nobody would see the error: the install that has asked for this removal goes on without it.
  if (session->zvWorkflow == ZV_UNINSTALL_WORKFLOW && session->isOlderVersionUninstall) {
    cancelOperation(session);
    return;
  }
  session->setErrorState(ProductSessionErrorState::RETRYABLE);
  showError(session, message, type, code);
  // showError() may have changed RETRYABLE to WAITING, as it does for a missing network. Such a
  // session keeps its place in the queue.
  if (session->errorState != ProductSessionErrorState::WAITING) restInError(session);
}

void ZVProductSessionStateManager::handleFatalError(SingleProductSession* session,
                                                    const std::string& message, ZVErrortype type,
                                                    int code) {
  // The removal of an older version on behalf of an install shows no error here either, but it is
  // still cancelled below.
  if (session->zvWorkflow != ZV_UNINSTALL_WORKFLOW || !session->isOlderVersionUninstall) {
    session->setErrorState(ProductSessionErrorState::FATAL);
    if (type == ZVErrortype::PACKAGE_OPERATION) session->lastProgressType = ZVProgressType::FAILED;
    showError(session, message, type, code);
    // Has to be set before the cancel, which may close the session: restoreRow() leaves the error
    // of an install on the row only while this mark is set.
    session->hasFatalError = true;
  }
  cancelOperation(session);
}

void ZVProductSessionStateManager::showError(SingleProductSession* session,
                                             const std::string& message, ZVErrortype type,
                                             int code) {
  session->retryAfterFatalError = false;
  // Reset before populateErrorDetails(), which sets it again if a prompt takes the place of the
  // error.
  session->isUserAsked = false;
  // The request is also handed to a new session on a retry, so the cleared mark goes along with
  // it.
  session->request.areProcessesChecked = false;
  GenericFatalErrorVo error;
  error.customerSupportLink =
      managerServices().getLocalizedString("$$$/VORQ/AppsPanel/Common/ZVErrorLink");
  populateErrorDetails(session, error, message, type, code);
  if (!session->isUserAsked) session->row()->updateErrorFromBaseVO(error, true);
  session->allowQuit();
  managerServices().getContainerBL()->enableSignOut();
  // Tested only now, because populateErrorDetails() may have changed the state. A waiting session
  // keeps its job in the header bar.
  if (session->errorState != ProductSessionErrorState::WAITING) {
    notify(notifications::HeaderBarManager::REMOVE_FROM_HEADER_BAR_QUEUE, &session->headerBarJob);
  }
}

void ZVProductSessionStateManager::restInError(SingleProductSession* session) {
  session->dequeueFromDownloadQueue();
  // A removal of the product may have waited until this update stops.
  notify(
      notifications::ProcessInputDownloadRequestsCommand::PROCESS_INPUT_DOWNLOAD_REQUEST_COMMAND);
}

void ZVProductSessionStateManager::handleErrorRetry(SingleProductSession* session) {
  // Nothing has failed, so there is nothing to retry.
  if (session->errorState == ProductSessionErrorState::NONE &&
      session->lastProgressType == ZVProgressType::NONE) {
    return;
  }
  ContainerClientWrapper* container = managerServices().getContainerBL();
  // Takes back what showError() has allowed, since work is about to go on.
  container->disableSignOut();
  container->resetPINNavigationAndNotitificationError(false);
  // Whether the work has ended, or is about to end. Then only a new session can try again.
  const bool isWindingDown = session->errorState != ProductSessionErrorState::NONE &&
                             stateOf(session).retry == ZV_CLOSE_PRODUCT_SESSION_STATE;
  if (session->lastProgressType == ZVProgressType::NONE) {
    switch (session->errorState) {
      case ProductSessionErrorState::FATAL:
        session->lastProgressType = ZVProgressType::FAILED;
        break;
      case ProductSessionErrorState::NONE:
      case ProductSessionErrorState::RETRYABLE:
      case ProductSessionErrorState::WAITING:
        // A session that has failed before "Setup" began its work still has its turn.
        session->lastProgressType = ZVProgressType::FAILED_RETRYABLE;
        // Makes restartStateMachine() run the session directly instead of sending it to the back
        // of the queue.
        session->setErrorState(ProductSessionErrorState::WAITING);
        break;
    }
  }
  if (isWindingDown || session->lastProgressType == ZVProgressType::FAILED) {
    // Tells finalizeSession() to start a new session once this one has closed.
    session->retryAfterFatalError = true;
    session->row()->updateWaitingDownloadVo();
    // The native session may be closing already, and closes only once.
    if (session->zvState != ZV_CLOSING_PRODUCT_SESSION_STATE) {
      runFrom(session, ZV_CLOSE_PRODUCT_SESSION_STATE);
    }
  } else if (session->lastProgressType == ZVProgressType::FAILED_RETRYABLE) {
    PANEL_LOG(Trace, kComponent,
              "handleErrorRetry: Retry event for recoverable error, curr state = %d",
              session->zvState);
    // The folder is checked first because that check also hands the new folder to the row, which
    // is needed even when the session simply resumes.
    if (isFolderReplaced(session) || isLanguageReplaced(*session)) {
      startOperationAnew(session);
    } else {
      restartStateMachine(session);
    }
  } else {
    PANEL_LOG(Warning, kComponent,
              "handleErrorRetry: Received 'retry' action for invalid ZV progress state %d",
              static_cast<int>(session->lastProgressType));
  }
}

// Has a new session start the work again, once "Setup" has undone what it has begun.
void ZVProductSessionStateManager::startOperationAnew(SingleProductSession* session) {
  session->setErrorState(ProductSessionErrorState::NONE);
  session->lastProgressType = ZVProgressType::NONE;
  session->retryAfterFatalError = true;
  // The user has changed the folder or the language, so the new session should try the same build
  // again, not an older one.
  session->fallbackOnRetry = false;
  session->row()->updateWaitingDownloadVo();
  // Called directly rather than through cancelOperation(), which could show the row as cancelling
  // and send a cancel event.
  stopOperation(session);
}

void ZVProductSessionStateManager::restartStateMachine(SingleProductSession* session) {
  // The old state is kept because it decides below whether the session has to queue, and by then
  // the session itself says NONE.
  const ProductSessionErrorState error = session->setErrorState(ProductSessionErrorState::NONE);
  session->enqueueInHeaderBar();
  const ZVProductSessionState next = stateOf(session).retry;
  if (next != session->zvState) session->setZVProductState(next);
  session->lastProgressType = ZVProgressType::NONE;
  session->isSetupRestarted = false;
  session->row()->updateWaitingDownloadVo();
  // The stage is that of the state just set. After a RETRYABLE error the session has left the
  // queue in restInError() and must line up again, unless the new state comes before its turn.
  // After WAITING it runs at once.
  if (error != ProductSessionErrorState::WAITING && stateOf(session).stage != Stage::BEFORE_TURN) {
    session->enqueueInDownloadQueue();
  } else {
    session->run();
  }
}

bool ZVProductSessionStateManager::checkForFallbackToNextBuild(SingleProductSession* session,
                                                               int code) {
  const ProductSessionData* row = session->row();
  const BaseProduct& product = *row->baseProduct;
  const FeatureContainer& features = findProxy<GlobalDataProxy>()->featureContainer;
  // An older build is offered only if nothing of the product is installed, neither this version
  // nor an earlier patch, and only while the feature is enabled.
  if (!QZMGlobalCommonUtils::installedPackage(product, "").empty() ||
      !productsContainer().getInstalledVersionForZVProduct(row).empty() ||  // an earlier patch
      (session->isPreviousVersionInstall &&
       productsContainer().patchInstalledForZVProduct(row) != nullptr) ||
      features.GetFeatureState(FeatureContainer::ZV_ERROR_CODES) == FeatureContainer::DISABLED) {
    return false;
  }
  const std::string feature = features.GetFeatureData(FeatureContainer::ZV_ERROR_CODES);
  YELMUtils::XMLParser entry;
  std::string data;
  if (feature.empty() || !entry.initWithXMLString(feature) ||
      !entry.stringValueForXQuery("//feature-entry/data", data)) {
    return false;
  }
  YELMUtils::XMLParser list;
  std::vector<std::string> codes;
  if (!list.initWithXMLString(data)) return false;
  list.stringValueListForXQuery("//error-codes/error-code", codes, nullptr);
  // An empty list matches nothing, and so gives false.
  return std::ranges::any_of(codes, [code](const std::string& text) {
    return StringUtils::NativeStringToInt(text) == code;
  });
}

}  // namespace velto::ProductsPanel
