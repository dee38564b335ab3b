#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

struct UpdateSessionDataVo;

// Does the work that belongs to the state of an update session: sends the command that asks the
// interface layer or the user. A session that was cancelled is ended instead. That stops its
// download, but an update that is being installed is finished first, unless its installer waits
// until the user has closed some applications.
class UpdateSessionStateWorker : public BaseCommand {
 public:
  UpdateSessionStateWorker();

 private:
  void run(UpdateSessionDataVo* data);
  static void checkForConflictingProcess(UpdateSessionDataVo* data);
};

}  // namespace velto::ProductsPanel
