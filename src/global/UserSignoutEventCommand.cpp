#include "global/UserSignoutEventCommand.h"

#include "clients/CommunicationManager.h"
#include "core/base/GlobalMessageHandler.h"
#include "global/GlobalDataProxy.h"
#include "global/GlobalSessionProxy.h"

namespace velto::ProductsPanel {

UserSignoutEventCommand::UserSignoutEventCommand() {
  on(notifications::UserSignoutEventCommand::USER_SIGNOUT_COMMAND, &UserSignoutEventCommand::run);
}

void UserSignoutEventCommand::run() {
  auto* data = findProxy<GlobalDataProxy>();
  if (data == nullptr) return;
  auto* session = findProxy<GlobalSessionProxy>();
  // If the worker hasn't dealt with the sign-out before this one, the requests that it has taken up
  // since are for that earlier user.
  const auto* worker = CommunicationManager::getInstance()->getGlobalMessageHandler();
  if (session != nullptr && worker->isMessageWaiting("SignedOut")) session->forgetUser();
  data->isSignedIn = false;
  data->lastUserGuid = data->currentUser.getProfile().userGuid;
  // The user may have opened the dialog for a folder before his profile came. The client names him
  // at the latest when he signs out.
  if (data->folderDialogUser.get().empty()) data->folderDialogUser.set(data->lastUserGuid);
  data->resetCurrentUserProfile();
  if (session != nullptr) session->forgetUser();
  // These commands find nothing on offer any more, and take back all notifications.
  using namespace notifications::SendAvailableUpdatesNotificationCommand;
  notify(SEND_NEW_VERSION_UPDATES_NOTIFICATION_COMMAND);
  notify(SEND_AVAILABLE_UPDATES_NOTIFICATION_COMMAND);
}

}  // namespace velto::ProductsPanel
