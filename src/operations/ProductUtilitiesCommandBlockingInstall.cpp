#include <algorithm>
#include <string>
#include <utility>

#include "catalog/ProductSessionData.h"
#include "clients/Analytics.h"
#include "operations/BlockingInstallVO.h"
#include "operations/ProductUtilitiesCommand.h"
#include "sessions/SingleProductSession.h"
#include "ui/PopupBuilder.h"
#include "updates/UpdateAllSessionData.h"
#include "yelmutils/StringUtils.h"

// An installed version is too old for the update of its product.
namespace velto::ProductsPanel {

namespace {

void sendAnalyticsForBlockingDialog(const BlockingInstallVO& request, const char* action) {
  const std::string name = request.updateAllData ? "VORQ_APPS_PANEL_DRAVANEUPDATEALL_Dialog"
                                                 : "VORQ_APPS_PANEL_DRAVANEUPDATE_Dialog";
  ETSInfoVO event;
  event.eventName = name;
  event.eventSubCode = "Incompatible";
  event.productSession = request.productSession;
  event.extraAttributes[name + "_ACTION_PVALUE"] = action;
  sendAnalyticsEvent(event);
}

}  // namespace

void ProductUtilitiesCommand::showBlockingPopup(const BlockingInstallVO* request) {
  if (request == nullptr) return;
  const BaseProduct& product = *request->productSessionData->baseProduct;
  std::string title = panelText("CannotInstall");
  StringUtils::ReplaceFirst(title, "{0}", product.displayName);
  std::string body = panelText("CompatibilityBlockMessage");
  StringUtils::FillPlaceholder(body, 0, product.displayName);
  StringUtils::ReplaceFirst(body, "{1}", product.family);
  auto dialog =
      makeDialog(PopupVo::FULL_APP_UPDATE_CONFIRMATION_WITH_ADVANCED_OPTIONS, title, body);
  const PendingNotification confirm{
      notifications::ProductUtilitiesCommand::BLOCK_DIALOG_OK_CLICKED_COMMAND, request};
  dialog->primaryButton = dialogButton(
      request->updateAllData ? "$$$/VORQ/AppsPanel/SkipAndConinue" : "$$$/VORQ/AppsPanel/OKButton",
      confirm);
  dialog->secondaryButton = dialogButton(
      "$$$/VORQ/AppsPanel/BackButton",
      {notifications::ProductUtilitiesCommand::BLOCK_DIALOG_BACK_CLICKED_COMMAND, request});
  addDialogLink(*dialog, "$$$/VORQ/AppsPanel/CurrVerUpdateConfirmDialogLearnMore",
                panelText("CurrVerUpdateConfirmDialogLearnMoreURL"));
  if (UpdateAllSessionData* run = request->updateAllData) {
    showPopup(std::move(dialog), run->number,
              {notifications::UpdateAllCommand::HANDLE_UPDATE_ALL_CURRENT_VERSIONS_CANCELED_COMMAND,
               run});
  } else {
    showPopup(std::move(dialog), request->productSession->number, confirm);
  }
}

void ProductUtilitiesCommand::blockingDialogOKClicked(const BlockingInstallVO* request) {
  if (request == nullptr) return;
  sendAnalyticsForBlockingDialog(*request, request->updateAllData ? "Skip" : "OK");
  if (request->updateAllData) {
    auto& products = request->updateAllData->products;
    const auto blocked = std::ranges::find(products, request->productSessionData);
    if (blocked != products.end()) products.erase(blocked);
    notify(notifications::UpdateAllCommand::HANDLE_UPDATE_ALL_CURRENT_VERSIONS_CONFIRMED_COMMAND,
           request->updateAllData);
  } else {
    request->productSession->cancel();
  }
}

void ProductUtilitiesCommand::blockingDialogBackClicked(const BlockingInstallVO* request) {
  if (request == nullptr) return;
  sendAnalyticsForBlockingDialog(*request, "Back");
  if (request->updateAllData) {
    notify(notifications::UpdateAllCommand::HANDLE_UPDATE_ALL_CURRENT_VERSIONS_COMMAND, request);
  } else {
    resume(request->productSession, CHECK_FOR_APP_UPDATE_PROMPT, ZV_SHOW_APP_UPDATE_PROMPT_STATE);
  }
}

}  // namespace velto::ProductsPanel
