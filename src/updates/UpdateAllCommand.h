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
  ~UpdateAllCommand() override;
  void execute(const INotification& notification) override;

 private:
  static const Handler<UpdateAllCommand> kHandlers[];

  void handleUpdateCurrentVersionProducts(const INotification& notification);
  void handleUpdatePreviousVersionProducts(const INotification& notification);
  void handleUpdateAllCurrentVersionsConfirmed(const INotification& notification);
  void handleConflictingProcessVerified(const INotification& notification);
  void handleUpdateAllCurrentVersionsCanceled(const INotification& notification);
  void handleConflictingProcessCanceled(const INotification& notification);
  void handleConflictingProcessLinkClicked(const INotification& notification);
  void handleUpdateAllAdvOptionsClicked(const INotification& notification);

  UpdateAllSessionData* beginRun(bool isCurrentVersion);
  // The run of the notification, null when it has ended.
  UpdateAllSessionData* runOf(const INotification& notification) const;
  void endRun(UpdateAllSessionData* run);
  void forget(const UpdateAllSessionData* run);

  // --- The dialog (UpdateAllCommandDialog.cpp) ---

  static void showUpdateAllConfirmationDialog(UpdateAllSessionData* run);
  // Takes over what the user checked. Does nothing without an answer.
  static void readAnswer(UpdateAllSessionData* run);
  // True while the user is asked about a product whose installed version is too old.
  static bool checkIfBlockInstallation(UpdateAllSessionData* run);
  static void sendUpdateAllDialogConfirmedAnalytics(const UpdateAllSessionData& run);
  static void sendUpdateAllDialogCanceledAnalytics();

  // Those that wait for an answer.
  std::vector<std::unique_ptr<UpdateAllSessionData>> runs;
};

}  // namespace velto::ProductsPanel
