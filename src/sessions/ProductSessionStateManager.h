#pragma once

#include <string>

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

class SingleProductSession;
struct UpdateAfterInstallCompleteVo;

// What happens to a session whose product the interface layer installs: results, the user's
// answers, its turn in the queue. Each event brings the session into its next state, and has
// `ProductSessionWorkflowManager` do that state's work.
class ProductSessionStateManager : public BaseCommand {
 public:
  ProductSessionStateManager();

 private:
  // --- Download and install (ProductSessionStateManager.cpp) ---

  static void resume(SingleProductSession* session);
  static void handleDownloadPrepared(SingleProductSession* session, const char* result);
  static void handleDownloadComplete(SingleProductSession* session);
  static void handleExtractionComplete(SingleProductSession* session, const char* result);
  static void handleDeploymentLock(SingleProductSession* session);
  // Installs what is next: first the removals that make way, then the product.
  static void startNextRun(SingleProductSession* session);
  static void cancel(SingleProductSession* session);
  static void openConflictHelp(SingleProductSession* session);
  static void runDriver(SingleProductSession* session, const std::string& result = "");

  // --- After the install, and the end (ProductSessionStateManagerCompletion.cpp) ---

  static void executeInstallCompleteWork(SingleProductSession* session, const char* result);
  static void handleOlderVersionUninstalled(SingleProductSession* session);
  static void handleRepairComplete(SingleProductSession* session);
  static void handleUpdatesChecked(SingleProductSession* session);
  static void handleUpdatesApplied(SingleProductSession* session,
                                   const UpdateAfterInstallCompleteVo* updates);
  static void closeCurrentSession(SingleProductSession* session);
  static void doWorkForSessionCloseNotification(SingleProductSession* session);
};

}  // namespace velto::ProductsPanel
