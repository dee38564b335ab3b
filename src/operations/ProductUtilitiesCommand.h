#pragma once

#include "core/base/BaseCommand.h"
#include "sessions/SessionTypes.h"

namespace velto::ProductsPanel {

class ProductSessionData;

// What surrounds the work of a product session: the questions before an install or a removal,
// administrator rights, the deployment lock, the files that were downloaded, and the launch of what
// was installed.
class ProductUtilitiesCommand : public BaseCommand {
 public:
  ProductUtilitiesCommand();
  void execute(const INotification& notification) override;

 private:
  struct Operation;
  static const Operation kOperations[];

  // Has the session go on after a question: in the first state, or when "Setup" installs its
  // product in the second.
  static void resume(SingleProductSession* session, ProductSessionState state,
                     ZVProductSessionState zvState);
  static void cancel(SingleProductSession* session);

  // --- Files, lock, and the end of the native session (…SessionFiles.cpp) ---

  static void parseProductManifest(const INotification& notification);
  static void parseProductProxyFile(const INotification& notification);
  static void parseProductValidationFile(const INotification& notification);
  static void acquireDeploymentLock(const INotification& notification);
  static void releaseDeploymentLock(const INotification& notification);
  static void closeDLMSession(const INotification& notification);
  static void cleanExtractedFolder(const INotification& notification);

  // --- Rights (…Elevation.cpp) ---

  static void acquireAdminPriviledge(const INotification& notification);

  // --- Questions before an install, in their order ---

  // …PrivacyNotice.cpp
  static void handlePreInstallWarning(const INotification& notification);
  static void showPII(const INotification& notification);
  static void piiResponse(const INotification& notification, bool isContinued);
  // …UpdatePrompts.cpp
  static void checkForAppUpdatePrompt(const INotification& notification);
  static void AppUpdateConfirmed(const INotification& notification);
  static void AppUpdateCancelled(const INotification& notification);
  static void updateAppUpdatePreference(bool isKept);
  static void showPrevVersionPrompt(const INotification& notification);
  static void handlePrevVersionConfirmation(const INotification& notification, bool isConfirmed);
  // …CurrentVersion.cpp
  static void showCurrVersionUpdateConfirmationDialog(const INotification& notification);
  static void showCurrVersionPopUpDialog(SingleProductSession* session);
  static void currVersionUpdateDialogConfirmed(const INotification& notification);
  static void currVersionUpdateDialogCanceled(const INotification& notification);
  static void currVersionUpdateDialogAdvOptionsClicked(const INotification& notification);
  // …BlockingInstall.cpp
  static void showBlockingPopup(const INotification& notification);
  static void blockingDialogOKClicked(const INotification& notification);
  static void blockingDialogBackClicked(const INotification& notification);

  // --- Launching, and what an install was asked to do besides (…Launch.cpp, …Actions.cpp) ---

  static void launchApp(const INotification& notification);
  static void performInsallActions(const INotification& notification, bool isInstalled);

  // --- The question before a removal (…UninstallPreferences.cpp) ---

  static void showAppPreferencesDialog(const INotification& notification);
  static void keepPreferences(const INotification& notification, bool isKept);
  static void cancelUninstall(const INotification& notification);
};

}  // namespace velto::ProductsPanel
