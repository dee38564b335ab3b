#pragma once

#include "core/base/BaseCommand.h"
#include "sessions/SessionTypes.h"

namespace velto::ProductsPanel {

class ProductSessionData;

// Does what a product session needs besides the install or the removal itself: asks the user, gets
// administrator rights and the deployment lock, reads downloaded files, and launches what was
// installed. The session's state machine asks for most of this, and goes on with the result.
class ProductUtilitiesCommand : public BaseCommand {
 public:
  ProductUtilitiesCommand();

 private:
  // Has the session go on after a question: in `zvState` if "Setup" does its work, otherwise in
  // `state`.
  static void resume(SingleProductSession* session, ProductSessionState state,
                     ZVProductSessionState zvState);

  // --- Files, lock, and the end of the native session (…SessionFiles.cpp) ---

  static void parseProductManifest(SingleProductSession* session);
  static void parseProductProxyFile(SingleProductSession* session);
  static void parseProductValidationFile(const DownloadAssetContainer* asset);
  static void acquireDeploymentLock(SingleProductSession* session);
  static void releaseDeploymentLock(SingleProductSession* session);
  static void closeDLMSession(SingleProductSession* session);
  static void cleanExtractedFolder(const DownloadAssetContainer* asset);

  // --- Rights (…Elevation.cpp) ---

  static void acquireAdminPriviledge(SingleProductSession* session);

  // --- Questions before an install, in their order ---

  // The privacy notice (…PrivacyNotice.cpp)

  static void handlePreInstallWarning(SingleProductSession* session);
  static void showPII(SingleProductSession* session);
  static void piiResponse(SingleProductSession* session, bool isContinued);

  // Replacing an installed version, and going back to an older one (…UpdatePrompts.cpp)

  static void checkForAppUpdatePrompt(SingleProductSession* session);
  static void AppUpdateConfirmed(SingleProductSession* session);
  static void AppUpdateCancelled(SingleProductSession* session);
  // Saves the user's answer to the question whether installs keep the versions that they replace,
  // and has the sessions go on that have waited for it. The panel doesn't ask this: the
  // notifications that lead here are never sent.
  static void updateAppUpdatePreference(bool isKept);
  static void showPrevVersionPrompt(SingleProductSession* session);
  static void handlePrevVersionConfirmation(SingleProductSession* session, bool isConfirmed);

  // Updating to the current version (…CurrentVersion.cpp)

  static void showCurrVersionUpdateConfirmationDialog(SingleProductSession* session);
  static void showCurrVersionPopUpDialog(SingleProductSession* session);
  static void currVersionUpdateDialogConfirmed(SingleProductSession* session);
  static void currVersionUpdateDialogCanceled(SingleProductSession* session);
  static void currVersionUpdateDialogAdvOptionsClicked(SingleProductSession* session);

  // An installed version that is too old to be updated (…BlockingInstall.cpp)

  static void showBlockingPopup(const BlockingInstallVO* request);
  static void blockingDialogOKClicked(const BlockingInstallVO* request);
  static void blockingDialogBackClicked(const BlockingInstallVO* request);

  // --- Launching, and what an install was asked to do besides (…Launch.cpp, …Actions.cpp) ---

  static void launchApp(ProductSessionData* row);
  static void performInsallActions(ProductSessionData* row, bool isInstalled);

  // --- The question before a removal (…UninstallPreferences.cpp) ---

  static void showAppPreferencesDialog(SingleProductSession* session);
  static void keepPreferences(SingleProductSession* session, bool isKept);
  static void cancelUninstall(SingleProductSession* session);
};

}  // namespace velto::ProductsPanel
