#include "catalog/ProductSessionData.h"
#include "clients/ContainerBars.h"
#include "clients/ContainerClientWrapper.h"
#include "core/base/ManagerServices.h"
#include "core/base/Notify.h"
#include "global/GlobalDataProxy.h"
#include "global/GlobalSessionProxy.h"
#include "ui/BaseProdViewMode.h"
#include "yelmutils/StringUtils.h"
#include "yelmutils/XmlBuilder.h"

// How a row, and the header bar for it, follow a workflow.
namespace velto::ProductsPanel {

namespace {

constexpr int kNoPercentage = -10;

bool isAppClosing() {
  return findProxy<GlobalDataProxy>()->isAppClosing;
}

}  // namespace

// The view stays, with what no step changes, while progress is shown.
ProdProgressMode& ProductSessionData::showProgress() {
  setCurrentProdViewMode(ProductViewMode::PROGRESS);
  return static_cast<ProdProgressMode&>(*currentView);
}

void ProductSessionData::showStage(unsigned stage, bool cancelEnabled, bool send, bool uninstall) {
  ProdProgressMode& view = showProgress();
  view.percent = kNoPercentage;
  view.stage = stage;
  view.isCancelEnabled = cancelEnabled;
  if (uninstall) view.currentActivity = BaseProdViewMode::UNINSTALLING;
  if (send) setProdViewAsPerCurrentMode(false);
}

void ProductSessionData::showPercentage(int percentage, bool cancelEnabled) {
  ProdProgressMode& view = showProgress();
  view.percent = percentage;
  view.stage = ProdProgressMode::NO_TEXT;
  view.isCancelEnabled = cancelEnabled;
  setProdViewAsPerCurrentMode(false);
}

void ProductSessionData::showLastStage(unsigned stage) {
  if (isAppClosing()) return;
  showStage(stage, false, true);
  clearHeaderBar();
}

void ProductSessionData::clearHeaderBar() {
  updateStatusBarProgress(HeaderBarData::FINISHED, -1, false, false, false);
}

void ProductSessionData::updateWaitingVo(bool send, bool uninstall, bool cancelEnabled) {
  showStage(ProdProgressMode::WAITING, cancelEnabled, send, uninstall);
}

void ProductSessionData::setDownloadingCancelButtonState(bool isEnabled) {
  showProgress().isCancelEnabled = isEnabled;
  setProdViewAsPerCurrentMode(false);
}

void ProductSessionData::updateDownloadingVo(int percentage, bool cancelEnabled,
                                             bool updateHeaderBar) {
  const int shown = showProgress().percent;
  if (percentage != 0 && percentage <= shown) return;
  showPercentage(percentage, cancelEnabled);
  if (updateHeaderBar) {
    updateStatusBarProgress(HeaderBarData::IN_PROGRESS, percentage, false, false, false);
  }
}

void ProductSessionData::updateUninstallingVo(int percentage, bool cancelEnabled) {
  ProdProgressMode& view = showProgress();
  if (percentage <= view.percent) return;
  view.currentActivity = BaseProdViewMode::UNINSTALLING;
  showPercentage(percentage, cancelEnabled);
  updateStatusBarProgress(HeaderBarData::IN_PROGRESS, percentage, false, true, false);
}

void ProductSessionData::updateExtractingVo(bool cancelEnabled) {
  showStage(ProdProgressMode::EXTRACTING, cancelEnabled, true);
  updateStatusBarProgress(HeaderBarData::IN_PROGRESS, 0, true, false, false);
}

void ProductSessionData::updateDownloadCancellingStatus() {
  showLastStage(ProdProgressMode::CANCELLING);
}

void ProductSessionData::updateUpdatesFinishingStatus() {
  showLastStage(ProdProgressMode::FINISHING);
}

void ProductSessionData::updateInstallationCompleteVo(bool withLaunchPath, bool send) {
  setCurrentProdViewMode(ProductViewMode::INSTALL_COMPLETE);
  static_cast<ProdInstallCompleteMode&>(*currentView).launchPath = withLaunchPath ? launchPath : "";
  if (send) setProdViewAsPerCurrentMode(false);
  clearHeaderBar();
}

void ProductSessionData::updateCompletedStatus() {
  setCurrentProdViewMode(ProductViewMode::INSTALL_COMPLETE);
  setProdViewAsPerCurrentMode(false);
  clearHeaderBar();
}

void ProductSessionData::updateErrorFromBaseVO(BaseErrorVo& error, bool flag) {
  setCurrentProdViewMode(ProductViewMode::ERROR);
  auto& view = static_cast<ProdErrorMode&>(*currentView);
  view.flag = flag;
  view.error = error;
  // A later send must not cover the panel again.
  const bool showScrim = error.showScrim;
  error.showScrim = false;
  setProdViewAsPerCurrentMode(showScrim);
  view.error.showScrim = false;
  clearHeaderBar();
  managerServices().getContainerBL()->setPINNavigationAndNotificationError();
}

void ProductSessionData::updateStatusBarProgress(int state, int percentage, bool isExtracting,
                                                 bool isUninstalling, bool isRemoving) {
  const auto& sessions = findProxy<GlobalSessionProxy>()->globalSessionData;
  if (isAppClosing() || viewContext != sessions.headerBarSessionKey) return;

  ManagerServices& manager = managerServices();
  std::string status, percentText;
  if (state == HeaderBarData::IN_PROGRESS && percentage >= 0) {
    const char* key = isExtracting     ? "StatusBarExtracting=Extracting {0}... "
                      : isUninstalling ? "StatusBarUninstalling=Uninstalling {0}... "
                      : isRemoving     ? "StatusBarRemoving"
                      : isProdInUpdateMode() || isAppUpdate ? "StatusBarUpdating=Updating {0} "
                                                            : "StatusBarInstalling=Installing {0} ";
    status = manager.getLocalizedString(std::string("$$$/VORQ/AppsPanel/") + key);
  }
  const bool isAnimated = !status.empty();
  if (isAnimated) {
    StringUtils::ReplaceFirst(status, "{0}", baseProduct->displayName);
    percentText = manager.getLocalizedString("$$$/VORQ/AppsPanel/PercentProg=({0}%)");
    StringUtils::ReplaceFirst(percentText, "{0}", StringUtils::IntToNativeString(percentage));
  }
  if (isExtracting) percentText = " ";
  manager.sendMessageToUI(
      "UpdateHeaderBar",
      YELMUtils::buildXml("data", {{"headerText", status},
                                   {"headerPercentage", percentText},
                                   {"animateIcon", isAnimated ? "true" : "false"}}));
}

}  // namespace velto::ProductsPanel
