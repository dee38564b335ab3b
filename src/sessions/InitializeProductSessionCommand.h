#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Starts the install or the removal of one product: it decides whether that may begin, opens a
// session, and hands it to the machine that drives it.
class InitializeProductSessionCommand : public BaseCommand {
 public:
  InitializeProductSessionCommand();
  void execute(const INotification& notification) override;

 private:
  static const Handler<InitializeProductSessionCommand> kHandlers[];

  void initDownloadWorkflow(const INotification& notification);
  void initUninstallWorkflow(const INotification& notification);
};

}  // namespace velto::ProductsPanel
