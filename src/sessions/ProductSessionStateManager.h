#pragma once

#include <string>

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

class SingleProductSession;
struct UpdateAfterInstallCompleteVo;

// Drives the sessions whose product the interface layer installs. Each event brings a session into
// its next state: a result, an answer of the user, or the session's turn in the queue. Then
// `ProductSessionWorkflowManager` does that state's work.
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
  // Has the interface layer start the installer once: to remove an installed product that is in the
  // way of the install or, when none is left, to install the session's own product. Called again
  // after each removal.
  static void startNextRun(SingleProductSession* session);
  static void cancel(SingleProductSession* session);
  static void openConflictHelp(SingleProductSession* session);
  // Has `ProductSessionWorkflowManager` do the work of the session's state. `result` is the
  // interface layer's last result, if that work needs it.
  static void runDriver(SingleProductSession* session, const std::string& result = "");

  // --- After the install, and the end (ProductSessionStateManagerCompletion.cpp) ---

  static void executeInstallCompleteWork(SingleProductSession* session, const char* result);
  static void handleOlderVersionUninstalled(SingleProductSession* session);
  static void handleRepairComplete(SingleProductSession* session);
  static void handleUpdatesChecked(SingleProductSession* session);
  static void handleUpdatesApplied(SingleProductSession* session,
                                   const UpdateAfterInstallCompleteVo* updates);
  static void closeCurrentSession(SingleProductSession* session);
  // Ends a product session whose native session the interface layer has closed. If another state
  // machine drives the session, that one is usually told to end it.
  static void doWorkForSessionCloseNotification(SingleProductSession* session);
};

}  // namespace velto::ProductsPanel
