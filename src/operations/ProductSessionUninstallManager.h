#pragma once

#include <string>

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

class SingleProductSession;
enum class UninstallStep;

// Removes a product through the interface layer, also an older version that an install replaces.
// The session's `uninstallStep` says how far that is. Each step leads to the next one, or waits for
// an answer. `InitializeProductSessionCommand` starts the first. If an install has ordered the
// removal, it goes on when the removal has ended.
class ProductSessionUninstallManager : public BaseCommand {
 public:
  ProductSessionUninstallManager();

 private:
  // --- The steps (ProductSessionUninstallManager.cpp) ---

  static void runStep(SingleProductSession* session);
  static void handleConflictingProcessSuccess(SingleProductSession* session);
  static void handleConflictingLinkClick(SingleProductSession* session);
  // Puts the session into this step, and has it go on from there.
  static void runFrom(SingleProductSession* session, UninstallStep step);
  static void waitInQueue(SingleProductSession* session);

  // --- What the installer reports, and another try (…Results.cpp) ---

  static void handleProductUninstallProgress(const std::string& text);
  static void handleRetryClick(SingleProductSession* session);
  static void abortCurrentUninstallation(const SingleProductSession* session);

  // --- Cancelling, and the end (…End.cpp) ---

  static void handleEndRequest(SingleProductSession* session);
  static void handleUninstallCancel(SingleProductSession* session);
  // Deletes the session, after its native session was closed.
  static void handleSessionClosed(SingleProductSession* session);
};

}  // namespace velto::ProductsPanel
