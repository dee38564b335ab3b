#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

struct UpdateSessionDataVo;

// Does the work that belongs to the state of an update session: sends the command that asks the
// interface layer or the user. If the session was cancelled, first stops what the state has
// started, and puts the session into another state.
class UpdateSessionStateWorker : public BaseCommand {
 public:
  UpdateSessionStateWorker();

 private:
  void run(UpdateSessionDataVo* data);
  static void checkForConflictingProcess(UpdateSessionDataVo* data);
};

}  // namespace velto::ProductsPanel
