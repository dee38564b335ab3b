#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Does the work of a session's current state, if the interface layer installs the session's
// product. `ProductSessionStateManager` decides which state comes next. Removals are driven by
// `ProductSessionUninstallManager` alone.
class ProductSessionWorkflowManager : public BaseCommand {
 public:
  ProductSessionWorkflowManager();

 private:
  void run(const SessionWorkflowRequest* request);
};

}  // namespace velto::ProductsPanel
