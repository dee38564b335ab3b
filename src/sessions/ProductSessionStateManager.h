#pragma once

#include <string>

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

class SingleProductSession;

// What happens to a session whose product the interface layer installs: results, the user's
// answers, its turn in the queue. Each event brings the session into its next state, and has
// `ProductSessionWorkflowManager` do that state's work.
class ProductSessionStateManager : public BaseCommand {
 public:
  ProductSessionStateManager();
  void execute(const INotification& notification) override;

 private:
  struct Event;
  static const Event kEvents[];

  // --- Download and install (ProductSessionStateManager.cpp) ---

  static void resume(SingleProductSession* session, const INotification&);
  static void handleDownloadPrepared(SingleProductSession* session, const INotification&);
  static void handleDownloadComplete(SingleProductSession* session, const INotification&);
  static void handleExtractionComplete(SingleProductSession* session, const INotification&);
  static void handleDeploymentLock(SingleProductSession* session, const INotification&);
  // Installs what is next: first the removals that make way, then the product.
  static void startNextRun(SingleProductSession* session, const INotification&);
  static void cancel(SingleProductSession* session, const INotification&);
  static void openConflictHelp(SingleProductSession* session, const INotification&);
  static void runDriver(SingleProductSession* session, const std::string& result = "");

  // --- After the install, and the end (ProductSessionStateManagerCompletion.cpp) ---

  static void executeInstallCompleteWork(SingleProductSession* session, const INotification&);
  static void handleOlderVersionUninstalled(SingleProductSession* session, const INotification&);
  static void handleRepairComplete(SingleProductSession* session, const INotification&);
  static void handleUpdatesChecked(SingleProductSession* session, const INotification&);
  static void handleUpdatesApplied(SingleProductSession* session, const INotification&);
  static void closeCurrentSession(SingleProductSession* session, const INotification&);
  static void doWorkForSessionCloseNotification(SingleProductSession* session,
                                                const INotification&);
};

}  // namespace velto::ProductsPanel
