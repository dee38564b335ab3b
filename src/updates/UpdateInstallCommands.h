#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Has the interface layer install the updates of a session, one after the other, and handles what
// it reports.
class UpdateInstallCommands : public BaseCommand {
 public:
  UpdateInstallCommands();
  void execute(const INotification& notification) override;

 private:
  static const Handler<UpdateInstallCommands> kHandlers[];

  void startUpdateInstall(const INotification& notification);
  void cancelCurrentUpdateInstall(const INotification& notification);
  void continueUpdateInstall(const INotification& notification);
  void acquireDeploymentLock(const INotification& notification);
  void releaseDeploymentLock(const INotification& notification);
  void handleUpdateInstallProgress(const INotification& notification);
  // (UpdateInstallCommandsErrors.cpp)
  void handleUpdateInstallError(const INotification& notification);
};

}  // namespace velto::ProductsPanel
