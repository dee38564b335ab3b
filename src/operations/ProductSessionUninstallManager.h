#pragma once

#include <string>

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

class SingleProductSession;
enum class UninstallStep;

// Removes a product that the interface layer installed. A session's `uninstallStep` says how far it
// is; each step either leads to the next, or waits for an answer.
class ProductSessionUninstallManager : public BaseCommand {
 public:
  ProductSessionUninstallManager();

 private:
  // --- The steps (ProductSessionUninstallManager.cpp) ---

  static void runStep(SingleProductSession* session);
  static void handleConflictingProcessSuccess(SingleProductSession* session);
  static void handleConflictingLinkClick(SingleProductSession* session);
  // Goes on with that step.
  static void runFrom(SingleProductSession* session, UninstallStep step);
  static void waitInQueue(SingleProductSession* session);

  // --- What the installer reports, and another try (…Results.cpp) ---

  static void handleProductUninstallProgress(const std::string& text);
  static void handleRetryClick(SingleProductSession* session);
  static void abortCurrentUninstallation(const SingleProductSession* session);

  // --- Cancelling, and the end (…End.cpp) ---

  static void handleEndRequest(SingleProductSession* session);
  static void handleUninstallCancel(SingleProductSession* session);
  // Deletes the session.
  static void handleSessionClosed(SingleProductSession* session);
};

}  // namespace velto::ProductsPanel
