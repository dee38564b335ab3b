#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

struct UpdateSessionDataVo;

// Does what the state of an update session asks for: it sends the command that talks to the
// interface layer or to the user. A cancel first undoes what the state has started, and chooses the
// state in which it goes on.
class UpdateSessionStateWorker : public BaseCommand {
 public:
  UpdateSessionStateWorker();

 private:
  void run(UpdateSessionDataVo* data);
  static void checkForConflictingProcess(UpdateSessionDataVo* data);
};

}  // namespace velto::ProductsPanel
