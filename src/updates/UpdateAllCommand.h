#pragma once

#include <memory>
#include <vector>

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

class UpdateAllSessionData;

// Updates all products of the current version, or all previous versions, at once. A run confirms
// once, asks for rights once, looks once for processes in the way of all, and then starts a session
// for each product.
class UpdateAllCommand : public BaseCommand {
 public:
  UpdateAllCommand();

 private:
  void handleUpdateCurrentVersionProducts(const BlockingInstallVO* blocked);
  void handleUpdatePreviousVersionProducts();
  void handleUpdateAllCurrentVersionsConfirmed(UpdateAllSessionData* run);
  void handleConflictingProcessVerified(UpdateAllSessionData* run);
  void handleUpdateAllCurrentVersionsCanceled(UpdateAllSessionData* run);
  void handleConflictingProcessCanceled(UpdateAllSessionData* run);
  void handleConflictingProcessLinkClicked();
  void handleUpdateAllAdvOptionsClicked();

  UpdateAllSessionData* beginRun(bool isCurrentVersion);
  // False when it has ended: questions are answered late.
  static bool isOpen(const UpdateAllSessionData* run);
  void endRun(UpdateAllSessionData* run);
  void forget(const UpdateAllSessionData* run);

  // --- The dialog (UpdateAllCommandDialog.cpp) ---

  static void showUpdateAllConfirmationDialog(UpdateAllSessionData* run);
  // Takes over what the user checked. Does nothing without an answer.
  static void readAnswer(UpdateAllSessionData* run);
  // In place of an answer, when nobody is asked.
  static void takeCatalogueOptions(UpdateAllSessionData* run);
  // True while the user is asked about a product whose installed version is too old.
  static bool checkIfBlockInstallation(UpdateAllSessionData* run);
  static void sendUpdateAllDialogConfirmedAnalytics(const UpdateAllSessionData& run);
  static void sendUpdateAllDialogCanceledAnalytics();
};

}  // namespace velto::ProductsPanel
