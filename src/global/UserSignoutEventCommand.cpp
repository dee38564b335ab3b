#include "global/UserSignoutEventCommand.h"

#include "global/GlobalDataProxy.h"
#include "global/GlobalSessionProxy.h"

namespace velto::ProductsPanel {

UserSignoutEventCommand::UserSignoutEventCommand() {
  on(notifications::UserSignoutEventCommand::USER_SIGNOUT_COMMAND, &UserSignoutEventCommand::run);
}

void UserSignoutEventCommand::run() {
  auto* data = findProxy<GlobalDataProxy>();
  if (data == nullptr) return;
  data->isSignedIn = false;
  data->lastUserGuid = data->currentUser.getProfile().userGuid;
  // The user may have opened the dialog for a folder before his profile came. The client names him
  // at the latest when he signs out.
  if (data->folderDialogUser.get().empty()) data->folderDialogUser.set(data->lastUserGuid);
  data->resetCurrentUserProfile();
  if (auto* session = findProxy<GlobalSessionProxy>()) session->forgetUser();
  // These commands find nothing on offer any more, and take back all notifications.
  using namespace notifications::SendAvailableUpdatesNotificationCommand;
  notify(SEND_NEW_VERSION_UPDATES_NOTIFICATION_COMMAND);
  notify(SEND_AVAILABLE_UPDATES_NOTIFICATION_COMMAND);
}

}  // namespace velto::ProductsPanel
