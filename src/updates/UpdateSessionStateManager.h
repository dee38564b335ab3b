#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

struct UpdateSessionDataVo;

// Decides how an update session goes on, by its state and by what the interface layer reports or
// the user answers. `UpdateSessionStateWorker` does the work that belongs to a state.
class UpdateSessionStateManager : public BaseCommand {
 public:
  UpdateSessionStateManager();

 private:
  struct Event;
  static const Event kEvents[];
  static void handle(const Event& event, UpdateSessionDataVo* data);

  static void run(UpdateSessionDataVo* data);
  static void passConflictCheck(UpdateSessionDataVo* data);
  static void cancel(UpdateSessionDataVo* data);
  static void completeDownload(UpdateSessionDataVo* data);
  static void takeDeploymentLock(UpdateSessionDataVo* data);
  static void completeInstall(UpdateSessionDataVo* data);
  static void completeCancel(UpdateSessionDataVo* data);
  // Ends the session whose native session was closed. Deletes it, and `data` with it.
  static void handleSessionClosed(UpdateSessionDataVo* data);
  static void openConflictHelp(UpdateSessionDataVo* data);
};

}  // namespace velto::ProductsPanel
