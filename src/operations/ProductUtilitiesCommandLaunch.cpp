#include <string>

#include "catalog/ProductSessionData.h"
#include "clients/Analytics.h"
#include "global/TextUtilities.h"
#include "operations/ProductUtilitiesCommand.h"
#include "yelmutils/FileUtils.h"
#include "yelmutils/Log.h"
#include "yelmutils/ProcessUtils.h"

namespace velto::ProductsPanel {

namespace {

constexpr char kComponent[] = "ProductUtilitiesCommand";

using YELMUtils::ProcessUtils;

// Whether a file has this path. The folder of an application can't be launched, only the file in
// it.
bool isFile(const std::string& path) {
  bool isFolder = false;
  return !path.empty() && YELMUtils::FileUtils::PathExists(path, isFolder) && !isFolder;
}

bool launchFile(const std::string& path, unsigned long& error) {
  constexpr bool kWaitForExit = false;
  constexpr bool kBringToFront = true;
  unsigned long exitStatus = 0;
  return ProcessUtils::LaunchProcess(path, {}, error, kWaitForExit, exitStatus, kBringToFront);
}

// Launches the installed application. `error` stays 0 when there is none, and when nobody knows why
// the launch has failed.
void launch(ProductSessionData* row, unsigned long& error) {
  bool isLaunched = false;
  if (isFile(row->launchPath)) {
    const bool isInBundle = !GlobalCommonUtils::getDotAppPathFromPath(row->launchPath).empty();
    isLaunched = isInBundle ? ProcessUtils::LaunchAppViaOpen(row->launchPath, {})
                            : launchFile(row->launchPath, error);
  } else {
    PANEL_LOG(Warning, kComponent,
              "Current available launch path is invalid, Retrying as app may have been moved.");
    row->populateLaunchAppInfo();
    if (!isFile(row->launchPath)) {
      PANEL_LOG(Warning, kComponent,
                "Ignoring Launch App event as we dont have a valid launch path - %s",
                row->launchPath.c_str());
      return;
    }
    isLaunched = launchFile(row->launchPath, error);
  }
  const char* name = row->baseProduct->displayName.c_str();
  if (isLaunched) {
    PANEL_LOG(Info, kComponent, "Launched product - %s", name);
  } else {
    PANEL_LOG(Warning, kComponent, "LaunchProcess returned error code - %lu while launching %s",
              error, name);
  }
}

}  // namespace

void ProductUtilitiesCommand::launchApp(ProductSessionData* row) {
  if (row == nullptr) return;
  if (row->isProdanAppUpdate()) {
    row = row->getLatestPrevVersionforAppUpdate();
    if (row == nullptr) {
      PANEL_LOG(Warning, kComponent,
                "Ignoring Launch App event as we could not get ProductSessionData from App Update");
      return;
    }
  }
  unsigned long error = 0;
  if (row->isOnMachine()) {
    launch(row, error);
  } else {
    PANEL_LOG(Warning, kComponent,
              "Ignoring Launch App event as Product is not in installed or update mode.");
  }

  ETSInfoVO event;
  event.eventName = "VORQ_LAUNCHAPP";
  event.productId = row->baseProduct->sapCode;
  event.productVersion = row->installedVersion();
  event.productLanguage = row->installLanguage();
  event.launchSource = willLaunch({row->requestSource}) ? "AutoLaunch" : "AppsPanel";
  if (error != 0) event.errorCode = std::to_string(error);
  sendAnalyticsEvent(event);
}

}  // namespace velto::ProductsPanel
