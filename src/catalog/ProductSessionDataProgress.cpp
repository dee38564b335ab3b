/*
 * Turns the steps of a download, installation or uninstall into the row's current view and into
 * messages for the header bar. Steps in progress go through showStage(), for a text, or
 * showPercentage(), for a number, and both fill the view that showProgress() returns. A view has
 * to be filled before setProdViewAsPerCurrentMode() sends it. Messages for the bar go through
 * updateStatusBarProgress(), which drops those of a row that the bar doesn't belong to.
 */
#include <algorithm>

#include "catalog/ProductSessionData.h"
#include "catalog/ProductsContainer.h"
#include "clients/ContainerBars.h"
#include "clients/ContainerClientWrapper.h"
#include "core/base/ManagerServices.h"
#include "core/base/Notify.h"
#include "global/GlobalDataProxy.h"
#include "global/GlobalSessionProxy.h"
#include "ui/BaseProdViewMode.h"
#include "yelmutils/StringUtils.h"
#include "yelmutils/XmlBuilder.h"

// What a row, and the header bar for it, show while somebody works on its product.
namespace velto::ProductsPanel {

namespace {

// Lies below 0, so that after a stage even 0 percent counts as progress in updateUninstallingVo().
constexpr int kNoPercentage = -10;

// Returns the key of the header bar's text, without the panel's prefix.
const char* headerTextOf(HeaderBarActivity activity, bool isUpdate) {
  // Only installing has two wordings, so it leaves the switch and isUpdate decides. The caller
  // puts the product's name in place of {0}.
  switch (activity) {
    case HeaderBarActivity::EXTRACTING:
      return "StatusBarExtracting=Extracting {0}... ";
    case HeaderBarActivity::UNINSTALLING:
      return "StatusBarUninstalling=Uninstalling {0}... ";
    case HeaderBarActivity::REMOVING_OLD_VERSIONS:
      return "StatusBarRemoving";
    case HeaderBarActivity::INSTALLING:
      break;
  }
  return isUpdate ? "StatusBarUpdating=Updating {0} " : "StatusBarInstalling=Installing {0} ";
}

}  // namespace

// Has the row show progress. If it does so already, the view stays the same object, and keeps what
// the next step doesn't change.
ProdProgressMode& ProductSessionData::showProgress() {
  // The cast below is unchecked, so the mode has to be set first.
  setCurrentProdViewMode(ProductViewMode::PROGRESS);
  return static_cast<ProdProgressMode&>(*currentView);
}

// Shows a text in place of a number. The activity is set for an uninstall but not reset otherwise,
// so a view that is reused stays marked as uninstalling through later stages.
void ProductSessionData::showStage(ProdProgressMode::Stage stage, const StageOptions& options) {
  // Has to be read before showProgress(), which puts the progress view in place of the error.
  const bool hadFailed = isErrorShown();
  ProdProgressMode& view = showProgress();
  view.percent = kNoPercentage;
  view.stage = stage;
  view.isCancelEnabled = options.isCancelEnabled;
  if (options.isUninstall) view.currentActivity = BaseProdViewMode::UNINSTALLING;
  if (options.send) setProdViewAsPerCurrentMode(false);
  if (hadFailed) relistOtherVersions();
}

// Updates the product list if another version is installed. That version needs a row of its own in
// the list while this row shows an error, and none afterwards. A version that is offered beside
// this one or instead of it may have to change its section.
void ProductSessionData::relistOtherVersions() const {
  const bool isAnyConcerned = std::ranges::any_of(
      productsContainer().versionsOf(this), [this](const ProductSessionData* other) {
        // The row can be among its own versions, and doesn't count.
        return other != this && (other->isOnMachine() || other->isAppUpdate || other->isNewVersion);
      });
  if (isAnyConcerned) {
    notify(notifications::RefreshProductsArrayListCommand::REFRESH_PRODUCTS_ARRAY_LIST_COMMAND);
  }
}

// The counterpart of showStage(): the number replaces the text. It sends the row on each call, so
// the callers filter out values that aren't progress.
void ProductSessionData::showPercentage(int percentage, bool cancelEnabled) {
  ProdProgressMode& view = showProgress();
  view.percent = percentage;
  view.stage = ProdProgressMode::NO_TEXT;
  view.isCancelEnabled = cancelEnabled;
  setProdViewAsPerCurrentMode(false);
}

// For stages that can't be cancelled any more. The bar is emptied although the row still shows the
// stage. While the app closes, the row keeps the view it has.
void ProductSessionData::showLastStage(ProdProgressMode::Stage stage) {
  if (findProxy<GlobalDataProxy>()->isAppClosing) return;
  showStage(stage, {.isCancelEnabled = false});
  clearHeaderBar();
}

// Any state but IN_PROGRESS gives an empty text and a still icon.
void ProductSessionData::clearHeaderBar() {
  updateStatusBarProgress(HeaderBarData::FINISHED);
}

// Leaves the header bar as it is.
void ProductSessionData::updateWaitingVo(const StageOptions& options) {
  showStage(ProdProgressMode::WAITING, options);
}

// If the row shows progress already, its percentage and stage survive.
void ProductSessionData::setDownloadingCancelButtonState(bool isEnabled) {
  showProgress().isCancelEnabled = isEnabled;
  setProdViewAsPerCurrentMode(false);
}

// The number may only rise, except that 0 starts it again. With 40 shown, 35 and 40 are dropped,
// 41 is shown, and so is 0. A dropped value doesn't reach the header bar either.
void ProductSessionData::updateDownloadingVo(int percentage, const ProgressOptions& options) {
  const int shown = showProgress().percent;
  if (percentage != 0 && percentage <= shown) return;
  showPercentage(percentage, options.isCancelEnabled);
  if (options.updateHeaderBar) updateStatusBarProgress(HeaderBarData::IN_PROGRESS, percentage);
}

// Here 0 has no special role: with 40 shown it is dropped. The activity is set before
// showPercentage(), because that sends the view.
void ProductSessionData::updateUninstallingVo(int percentage) {
  ProdProgressMode& view = showProgress();
  if (percentage <= view.percent) return;
  view.currentActivity = BaseProdViewMode::UNINSTALLING;
  showPercentage(percentage, false);
  updateStatusBarProgress(HeaderBarData::IN_PROGRESS, percentage, HeaderBarActivity::UNINSTALLING);
}

void ProductSessionData::updateExtractingVo(bool cancelEnabled) {
  showStage(ProdProgressMode::EXTRACTING, {.isCancelEnabled = cancelEnabled});
  // The 0 is there because a negative percentage would blank the bar. It isn't displayed.
  updateStatusBarProgress(HeaderBarData::IN_PROGRESS, 0, HeaderBarActivity::EXTRACTING);
}

void ProductSessionData::updateDownloadCancellingStatus() {
  showLastStage(ProdProgressMode::CANCELLING);
}

void ProductSessionData::updateUpdatesFinishingStatus() {
  showLastStage(ProdProgressMode::FINISHING);
}

// Without send the view is only prepared, but the header bar is cleared in either case.
void ProductSessionData::updateInstallationCompleteVo(bool withLaunchPath, bool send) {
  setCurrentProdViewMode(ProductViewMode::INSTALL_COMPLETE);
  static_cast<ProdInstallCompleteMode&>(*currentView).launchPath = withLaunchPath ? launchPath : "";
  if (send) setProdViewAsPerCurrentMode(false);
  clearHeaderBar();
}

// Unlike updateInstallationCompleteVo(), this doesn't touch the view's launch path.
void ProductSessionData::updateCompletedStatus() {
  setCurrentProdViewMode(ProductViewMode::INSTALL_COMPLETE);
  setProdViewAsPerCurrentMode(false);
  clearHeaderBar();
}

// Changes the caller's object too: its showScrim is false afterwards.
void ProductSessionData::updateErrorFromBaseVO(BaseErrorVo& error, bool flag) {
  setCurrentProdViewMode(ProductViewMode::ERROR);
  auto& view = static_cast<ProdErrorMode&>(*currentView);
  view.flag = flag;
  // The copy is made while showScrim still has its value, so the first sending has it and later
  // ones don't.
  view.error = error;
  // The panel is covered only once, and not each time that the row is sent.
  const bool showScrim = error.showScrim;
  error.showScrim = false;
  setProdViewAsPerCurrentMode(showScrim);
  view.error.showScrim = false;
  clearHeaderBar();
  managerServices().getContainerBL()->setPINNavigationAndNotificationError();
  if (isUninstallStarted()) offerNewerVersion();  // this version stays for now
  // Comes after offerNewerVersion(), which may mark another version as new or as an app update.
  // The check relies on these marks.
  relistOtherVersions();
}

// The bar belongs to the row whose viewContext equals headerBarSessionKey, so work on several
// products doesn't overwrite its text.
void ProductSessionData::updateStatusBarProgress(HeaderBarData::HeaderBarState state,
                                                 int percentage, HeaderBarActivity activity) {
  const auto& sessions = findProxy<GlobalSessionProxy>()->globalSessionData;
  if (findProxy<GlobalDataProxy>()->isAppClosing || viewContext != sessions.headerBarSessionKey) {
    return;
  }

  ManagerServices& manager = managerServices();
  std::string status, percentText;
  if (state == HeaderBarData::IN_PROGRESS && percentage >= 0) {
    // A row that replaces an older version can be in install mode, yet isAppUpdate makes the text
    // speak of updating.
    const char* key = headerTextOf(activity, isProdInUpdateMode() || isAppUpdate);
    status = manager.getLocalizedString(std::string("$$$/VORQ/AppsPanel/") + key);
  }
  const bool isAnimated = !status.empty();
  if (isAnimated) {
    StringUtils::ReplaceFirst(status, "{0}", baseProduct->displayName);
    percentText = manager.getLocalizedString("$$$/VORQ/AppsPanel/PercentProg=({0}%)");
    StringUtils::ReplaceFirst(percentText, "{0}", StringUtils::IntToNativeString(percentage));
  }
  // Replaces the number formatted above, as extracting reports no percentage.
  if (activity == HeaderBarActivity::EXTRACTING) percentText = " ";
  manager.sendMessageToUI(
      "UpdateHeaderBar",
      YELMUtils::buildXml("data", {{"headerText", status},
                                   {"headerPercentage", percentText},
                                   {"animateIcon", isAnimated ? "true" : "false"}}),
      {.name = "headerBar", .isWhole = true});
}

}  // namespace velto::ProductsPanel
