#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Has the interface layer install the updates of a session, one after the other. Handles the
// progress and the errors that it reports. `UpdateSessionStateWorker` starts each install, and
// `UpdateSessionStateManager` is told when it is complete.
class UpdateInstallCommands : public BaseCommand {
 public:
  UpdateInstallCommands();

 private:
  void startUpdateInstall(SingleUpdateSession* session);
  void cancelCurrentUpdateInstall(SingleUpdateSession* session);
  void continueUpdateInstall(SingleUpdateSession* session);
  void acquireDeploymentLock(SingleUpdateSession* session);
  void releaseDeploymentLock(SingleUpdateSession* session);
  void handleUpdateInstallProgress(UpdateSessionDataVo* data);
  // Handles an error that the installer has reported: usually the row shows it, and the user can
  // retry, or he is asked to close applications that are in the way. If the row doesn't show the
  // error, the session ends, and `data` is deleted, too. Defined in
  // UpdateInstallCommandsErrors.cpp.
  void handleUpdateInstallError(UpdateSessionDataVo* data);
};

}  // namespace velto::ProductsPanel
