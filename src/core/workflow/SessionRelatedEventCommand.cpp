/*
 * Turns notifications about sessions into calls on two registries, one for product sessions and
 * one for update sessions. Quitting and plain cancelling share cancelAll(); a quit also sets the
 * quitting flags and puts back the requests that are still wanted. The close handler lifts the ban
 * on signing out that the start handler has set, then starts postponed work. Failed sessions are
 * cleared by one overload of cancelIfFailed() for each session type, since the two types are
 * cancelled by different means.
 */
#include "core/workflow/SessionRelatedEventCommand.h"

#include <functional>

#include "catalog/ProductSessionData.h"
#include "clients/CommunicationManager.h"
#include "clients/ContainerClientWrapper.h"
#include "core/base/GlobalMessageHandler.h"
#include "core/base/ManagerServices.h"
#include "global/GlobalDataProxy.h"
#include "global/GlobalSessionProxy.h"
#include "operations/PanelRefresh.h"
#include "sessions/SessionRegistries.h"
#include "sessions/SingleProductSession.h"
#include "ui/RowActions.h"
#include "updates/SingleUpdateSession.h"
#include "yelmutils/Log.h"

namespace velto::ProductsPanel {

namespace {

constexpr char kComponent[] = "SessionRelatedEventCommand";

// The two session types keep their row in different places. These overloads let one generic lambda
// in cancelAll() handle both.
ProductSessionData* rowOf(const SingleProductSession& session) {
  return session.row();
}
ProductSessionData* rowOf(const SingleUpdateSession& session) {
  return session.productSessionData;
}

// Whether the session's install has to be done later, when the user who is signing out has come
// back.
bool isStillWanted(const SingleProductSession& session) {
  if (!session.isGoingOn() || session.isOver()) return false;
  // The user has seen that it failed. It is tried again only if the client was launched for this
  // install, which can then be done for the next user.
  if (session.hasFailed() && !isProductInstallMode()) return false;
  // The user may have cancelled the session or closed the window, and the worker hasn't handled
  // that message yet.
  const auto* worker = CommunicationManager::getInstance()->getGlobalMessageHandler();
  // The text includes the "<" of the closing tag, so that a waiting click on context "a12" isn't
  // taken for one on "a1".
  return findProxy<GlobalDataProxy>()->closingViews == 0 &&
         !worker->isClickWaiting("<context>" + session.row()->viewContext + "<");
}

// With `isQuitting` false, the flags are left as they are, not cleared.
void cancelAll(bool isQuitting) {
  auto* products = findProxy<ProductsSessionProxy>();
  auto* updates = findProxy<AllUpdateSessionsProxy>();
  // Set even when no session is open, since a click that waits could start one.
  if (isQuitting) products->isQuittingAll = updates->isQuittingAll = true;
  // Comes before the early return below, so that clicks are dropped even when no session is open.
  findProxy<GlobalSessionProxy>()->globalSessionData.forgetRequests(
      std::mem_fn(&QZMInputParams::isClick));
  if (findProxy<AllSessionsDataProxy>()->areAllSessionsClosed()) {
    PANEL_LOG(Trace, kComponent, "All apps sessions are already closed.");
    return;
  }
  // Has to come before the cancelling: isStillWanted() judges by the session's present state,
  // which the cancelling is about to change.
  if (isQuitting) {
    products->forEachActive([](const SingleProductSession& session) {
      if (isStillWanted(session)) session.request.putBack();
    });
  }
  const auto cancel = [](const auto& session) { handleCancelClickAction(rowOf(session)); };
  products->forEachActive(cancel);
  updates->forEachActive(cancel);
}

void cancelIfFailed(SingleProductSession& session) {
  if (session.hasFailed()) session.cancel();
}

void cancelIfFailed(SingleUpdateSession& session) {
  if (!session.hasFailed()) return;
  // An update session isn't cancelled directly. The notification carries the session's own body,
  // which tells the receiver which one is meant.
  notify(notifications::UpdateSessionStateManager::UPDATE_SESSION_CANCEL_CLICKED_NOTIFICATION,
         session.addNotificationBody());
}

}  // namespace

SessionRelatedEventCommand::SessionRelatedEventCommand() {
  using namespace notifications::SessionRelatedEventCommand;
  on(SESSION_START_NOTIFICATION_CMD, &SessionRelatedEventCommand::handleSessionStartNotification);
  on(SESSION_CLOSE_NOTIFICATION_CMD, &SessionRelatedEventCommand::handleSessionCloseNotification);
  on(SESSIONS_QUIT_INITIATE_CMD, &SessionRelatedEventCommand::handleQuitAllSessionsNotification);
  on(SESSIONS_CANCEL_INITIATE_CMD,
     &SessionRelatedEventCommand::handleCancelAllSessionsNotification);
  on(CLOSE_ERROR_STATE_SESSIONS_CMD, &SessionRelatedEventCommand::cancelAllErrorStateSessions);
  on(SIGN_OUT_COMPLETE_NOTIFICATION, [] {});
}

void SessionRelatedEventCommand::handleSessionStartNotification() {
  PANEL_LOG(Trace, kComponent, "SESSION_START_NOTIFICATION_CMD command received.");
  managerServices().getContainerBL()->disableSignOut();
}

void SessionRelatedEventCommand::handleSessionCloseNotification() {
  PANEL_LOG(Trace, kComponent, "SESSION_CLOSE_NOTIFICATION_CMD command received.");
  // Comes first because a request handled at the end may start a session, which disables signing
  // out again. Enabling it after that would undo the ban while the new session is open.
  managerServices().getContainerBL()->enableSignOut();
  QZMGlobalCommonUtils::startPostponedRefresh();
  beginPostponedRemovals();
  notify(
      notifications::ProcessInputDownloadRequestsCommand::PROCESS_INPUT_DOWNLOAD_REQUEST_COMMAND);
}

void SessionRelatedEventCommand::handleQuitAllSessionsNotification() {
  PANEL_LOG(Trace, kComponent, "SESSIONS_QUIT_INITIATE_CMD command received.");
  cancelAll(true);
}

void SessionRelatedEventCommand::handleCancelAllSessionsNotification() {
  PANEL_LOG(Trace, kComponent, "SESSIONS_CANCEL_INITIATE_CMD command received.");
  cancelAll(false);
}

// `refresh` must not be null. With the scope PRODUCTS, a failed product session stays open if its
// `reloadInstallLocation` is set; with another scope it is cancelled too. Failed update sessions
// are cancelled whatever the scope is.
void SessionRelatedEventCommand::cancelAllErrorStateSessions(const RefreshRequest* refresh) {
  const bool isForProducts = refresh->scope == RefreshScope::PRODUCTS;
  findProxy<ProductsSessionProxy>()->forEachActive([isForProducts](SingleProductSession& session) {
    if (!isForProducts || !session.reloadInstallLocation) cancelIfFailed(session);
  });
  findProxy<AllUpdateSessionsProxy>()->forEachActive(
      [](SingleUpdateSession& session) { cancelIfFailed(session); });
}

}  // namespace velto::ProductsPanel
