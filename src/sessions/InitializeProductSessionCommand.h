#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Starts the install or the removal of one product: it decides whether that may begin, opens a
// session, and hands it to the machine that drives it.
class InitializeProductSessionCommand : public BaseCommand {
 public:
  InitializeProductSessionCommand();

 private:
  void initDownloadWorkflow(ProductSessionData* row);
  // With a request, the row is an older version that makes way for an install.
  void initUninstallWorkflow(ProductSessionData* row, const OlderVersionUninstallRequest* request);
};

}  // namespace velto::ProductsPanel
