#include "updates/UpdateSessionMiscCommands.h"

#include <algorithm>
#include <iterator>
#include <string>
#include <vector>

#include "catalog/ProductSessionData.h"
#include "catalog/ProductsContainer.h"
#include "clients/ElevationManagerClient.h"
#include "clients/JobDocument.h"
#include "clients/ProductsAppIL.h"
#include "core/base/ManagerServices.h"
#include "sessions/SessionRegistries.h"
#include "updates/SingleUpdateSession.h"
#include "updates/UpdateSessionSteps.h"
#include "yelmutils/Log.h"

namespace velto::ProductsPanel {

namespace {

constexpr char kComponent[] = "UpdateSessionMiscCommands";

bool isPending(const ProductSessionData* row) {
  return !row->isWorkflowActive() && (!row->isUpdateCompleted || row->isProdanAppUpdate()) &&
         !productsContainer().isBeingRemoved(row) &&
         !productsContainer().isProductBeingRemoved(row);
}

// Leaves out the versions that will be removed without a question for a newer one that is brought:
// they need no update before that.
void leaveOutRemoved(std::vector<ProductSessionData*>& rows) {
  std::vector<ProductSessionData*> removed;
  for (const ProductSessionData* row : rows) {
    if (productsContainer().updateAvailableForZVProduct(row)) continue;  // the patch comes instead
    std::ranges::copy(row->versionsToRemove({}), std::back_inserter(removed));
  }
  productsContainer().leaveOut(removed, rows);
}

void startUpdate(ProductSessionData* row) {
  if (productsContainer().updateAvailableForZVProduct(row)) return;
  if (row->isProdanAppUpdate()) {
    row->requestingClient = "VORQ";
    requestInstall(row);
    return;
  }
  UpdateStateMachineVo request;
  request.productSessionData = row;
  notify(notifications::InitUpdateSessionCommand::INIT_UPDATE_SESSION, &request);
}

}  // namespace

UpdateSessionMiscCommands::UpdateSessionMiscCommands() {
  using namespace notifications::UpdateSessionMiscCommands;
  on(ACQUIRE_ELEVATION_TO_UPDATE_SIGNAL, &UpdateSessionMiscCommands::handleAcquireElevationCommand);
  on(CLOSE_UPDATE_SESSION, &UpdateSessionMiscCommands::closeUpdateSession);
  on(UPDATE_QUIT_BUTTON_YES_NOTIFICATION, [] {});
  on(UPDATE_ALL_NOTIFICATION, &UpdateSessionMiscCommands::handleUpdateAll);
  on(CANCEL_UPDATE_ALL_NOTIFICATION, &UpdateSessionMiscCommands::handleCancelUpdateAll);
}

void UpdateSessionMiscCommands::handleAcquireElevationCommand(SingleUpdateSession* session) {
  if (!isOpen(session, kComponent)) return;
  const std::string reply = managerServices().getElevationClient()->launchLumoraHelper();
  const Elevation elevation = readElevationReply(reply);
  if (elevation == Elevation::GRANTED) {
    session->SetUpdateSessionState(SingleUpdateSession::CHECK_CONFLICTING_PROCESSES,
                                   SingleUpdateSession::UPDATE_ERROR_NONE);
    runSession(session);
    return;
  }
  PANEL_LOG(Warning, kComponent, "Failed to launch RUV helper!");
  if (elevation == Elevation::REFUSED) {
    notify(notifications::UpdateSessionStateManager::UPDATE_SESSION_CANCEL_CLICKED_NOTIFICATION,
           session->addNotificationBody());
  } else {
    notify(notifications::UpdateErrorHandlingCommands::HANDLE_UPDATE_ERROR_NOTIFICATION,
           elevationError(reply, session->sessionKey).c_str());
  }
}

void UpdateSessionMiscCommands::closeUpdateSession(SingleUpdateSession* session) {
  if (!isOpen(session, kComponent)) return;
  interfaceLayer().sendMessageAsync("closeSessionAsync",
                                    JobDocument().add("SessionKey", session->sessionKey).text());
}

void UpdateSessionMiscCommands::handleUpdateAll() {
  // The click came too late. Signing out or quitting would have to wait until the user has answered
  // the question for administrator rights.
  if (areAllEnding()) return;
  std::vector<ProductSessionData*> rows;
  productsContainer().getUpdateModeProdSessions(rows, false);
  std::erase_if(rows, [](const ProductSessionData* row) { return !isPending(row); });
  leaveOutRemoved(rows);
  if (rows.empty()) {
    PANEL_LOG(Info, kComponent, "No product has available pending updates");
    return;
  }
  const std::string reply = managerServices().getElevationClient()->launchLumoraHelper();
  if (readElevationReply(reply) != Elevation::GRANTED) {
    PANEL_LOG(Warning, kComponent, "Failed to launch RUV helper for update all!");
    return;
  }
  for (ProductSessionData* row : rows) startUpdate(row);
}

void UpdateSessionMiscCommands::handleCancelUpdateAll() {
  findProxy<AllUpdateSessionsProxy>()->forEachActive([](SingleUpdateSession& session) {
    session.userAction = SessionUserAction::CANCEL;
    runSession(&session);
  });
}

}  // namespace velto::ProductsPanel
