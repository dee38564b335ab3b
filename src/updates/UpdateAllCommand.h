#pragma once

#include <memory>
#include <vector>

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

class UpdateAllSessionData;

// Updates all current versions, or all previous versions, at once. Gets administrator rights once,
// looks once for processes in the way of all the products, and then starts a session for each. One
// dialog asks the user about all current versions; about a previous version its own session asks.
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

  // Begins an "update all", for the current versions or for the previous ones, and returns its
  // record. `AllSessionsDataProxy` owns the record.
  UpdateAllSessionData* beginRun(bool isCurrentVersion);
  // Whether the "update all" still goes on. The answer to a question may come after its end.
  static bool isOpen(const UpdateAllSessionData* run);
  // Ends the "update all" and deletes its record. Unless sessions are still at work, the user may
  // sign out again.
  void endRun(UpdateAllSessionData* run);
  // Deletes the record of an "update all" and its dialogs.
  void forget(const UpdateAllSessionData* run);

  // --- The dialog (UpdateAllCommandDialog.cpp) ---

  static void showUpdateAllConfirmationDialog(UpdateAllSessionData* run);
  // Notes that the user has confirmed the "update all" in its dialog, and what he has checked
  // there. Does nothing when there was no dialog.
  static void readAnswer(UpdateAllSessionData* run);
  // Sets the options of an "update all", such as the removal of older versions, when no dialog asks
  // the user. The catalogue has a default for "update all" and one for each product. An option is
  // on for a product if both are on.
  static void takeCatalogueOptions(UpdateAllSessionData* run);
  // Whether the installed version of one of the products is too old to be updated. If so, a dialog
  // tells the user, and the "update all" waits for the answer.
  static bool checkIfBlockInstallation(UpdateAllSessionData* run);
  static void sendUpdateAllDialogConfirmedAnalytics(const UpdateAllSessionData& run);
  static void sendUpdateAllDialogCanceledAnalytics();
};

}  // namespace velto::ProductsPanel
