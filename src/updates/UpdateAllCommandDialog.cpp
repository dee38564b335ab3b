#include <algorithm>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "catalog/ProductSessionData.h"
#include "clients/Analytics.h"
#include "global/GlobalSessionProxy.h"
#include "operations/BlockingInstall.h"
#include "ui/PopupBuilder.h"
#include "updates/UpdateAllCommand.h"
#include "updates/UpdateAllSessionData.h"
#include "yelmutils/StringUtils.h"

// The dialog that confirms an "update all", and what follows from its options.
namespace velto::ProductsPanel {

namespace {

bool canRemoveVersions(const UpdateAllSessionData& run) {
  const InstallRequest consent{.answeredQuestions = {InstallQuestion::UPDATE_OPTIONS},
                               .presetOptions = {{DialogOption::REMOVE_OLD, true}}};
  return std::ranges::any_of(run.products, [&](const ProductSessionData* row) {
    return !row->versionsToRemove(consent).empty();
  });
}

// Adds a check box. If the dialog is shown again, the box is as the user left it.
void addCheckBox(UpdateAllSessionData* run, PopupVo& dialog, const KnownDialogOption& known,
                 const CurrentVersionDialogOption& wanted) {
  const auto answer = run->dialogOptions.find(known.option);
  const bool isChecked = answer == run->dialogOptions.end() ? wanted.defaultValue : answer->second;
  const bool isShown =
      wanted.show && (known.option != DialogOption::REMOVE_OLD || canRemoveVersions(*run));
  dialog.optionsArr.push_back({isChecked, isShown, wanted.isEditable, panelText(known.text)});
  run->dialogBoxes.push_back(known.option);
}

// Adds the check boxes that the catalogue wants, in its order. If it says nothing, adds all that
// the panel knows.
void addCheckBoxes(UpdateAllSessionData* run, PopupVo& dialog,
                   const std::vector<CurrentVersionDialogOption>& wanted) {
  if (wanted.empty()) {
    for (const KnownDialogOption& known : kDialogOptions) addCheckBox(run, dialog, known, {});
  }
  for (const CurrentVersionDialogOption& entry : wanted) {
    for (const KnownDialogOption& known : kDialogOptions) {
      if (entry.name == known.name) addCheckBox(run, dialog, known, entry);
    }
  }
}

void sendDialogEvent(const char* action, std::map<std::string, std::string> attributes = {}) {
  attributes["VORQ_APPS_PANEL_APPUPDATETOLATEST_DIALOG_ACTION_PVALUE"] = action;
  attributes["VORQ_APPS_PANEL_APPUPDATETOLATEST_DIALOG_SOURCE_PVALUE"] = "UpdateAllButton";
  sendAnalyticsEvent("VORQ_APPS_PANEL_AppUpDateToLatest_Dialog", nullptr, attributes);
}

}  // namespace

void UpdateAllCommand::showUpdateAllConfirmationDialog(UpdateAllSessionData* run) {
  const auto* global = findProxy<GlobalSessionProxy>();
  std::string title = panelText("CurrVerUpdateAllConfirmDialogTitle");
  StringUtils::ReplaceFirst(title, "{0}", global->getPrimaryFFCChannelName());
  auto dialog = makeCurrentVersionDialog(title, "CurrVerUpdateAllConfirmDialogBodyText");
  dialog->primaryButton = dialogButton(
      "$$$/VORQ/AppsPanel/Update",
      {notifications::UpdateAllCommand::HANDLE_UPDATE_ALL_CURRENT_VERSIONS_CONFIRMED_COMMAND, run});
  const PendingNotification cancel{
      notifications::UpdateAllCommand::HANDLE_UPDATE_ALL_CURRENT_VERSIONS_CANCELED_COMMAND, run};
  dialog->secondaryButton = dialogButton("$$$/VORQ/AppsPanel/Cancel", cancel);
  dialog->tertiaryButton =
      dialogButton("$$$/VORQ/AppsPanel/AdvancedOptions",
                   {notifications::UpdateAllCommand::HANDLE_UPDATE_ALL_ADV_OPTIONS_COMMAND, run});
  addCheckBoxes(run, *dialog, global->getCurrVersionUpdateDialogDataForUpdateAll().options);
  run->confirmationPopup = dialog.get();
  showPopup(std::move(dialog), run->number, cancel);
}

// What the catalogue leaves unchecked is off for all products. What it checks is left to what the
// catalogue says about each product.
void UpdateAllCommand::takeCatalogueOptions(UpdateAllSessionData* run) {
  const auto* global = findProxy<GlobalSessionProxy>();
  for (const auto& entry : global->getCurrVersionUpdateDialogDataForUpdateAll().options) {
    for (const KnownDialogOption& known : kDialogOptions) {
      if (entry.name == known.name && !entry.defaultValue) run->dialogOptions[known.option] = false;
    }
  }
}

void UpdateAllCommand::readAnswer(UpdateAllSessionData* run) {
  const PopupVo* dialog = std::exchange(run->confirmationPopup, nullptr);
  if (dialog == nullptr) return;
  run->isConfirmed = true;
  // A box that the user left as it was may be missing in the answer.
  for (std::size_t place = 0; place < run->dialogBoxes.size(); ++place) {
    const CheckBoxOption& box = dialog->optionsArr[place];
    if (box.show || !box.checked) run->dialogOptions[run->dialogBoxes[place]] = box.checked;
  }
  for (const auto& [place, isChecked] : readDialogOptions(dialog->optionsAnswer)) {
    if (place < 0 || place >= std::ssize(run->dialogBoxes)) continue;
    run->dialogOptions[run->dialogBoxes[static_cast<std::size_t>(place)]] = isChecked;
  }
}

bool UpdateAllCommand::checkIfBlockInstallation(UpdateAllSessionData* run) {
  for (ProductSessionData* row : run->products) {
    if (row->isProdInUpdateMode() || row->baseProduct->baseCompatibleVersions.empty()) continue;
    run->blockingInstall = {.productSessionData = row, .updateAllData = run};
    if (blockInstallationIfRequired(&run->blockingInstall)) return true;
  }
  return false;
}

void UpdateAllCommand::handleUpdateAllAdvOptionsClicked() {
  sendDialogEvent("AdvOptions");
}

void UpdateAllCommand::sendUpdateAllDialogConfirmedAnalytics(const UpdateAllSessionData& run) {
  std::vector<std::string> options;
  for (const KnownDialogOption& known : kDialogOptions) {
    const auto answer = run.dialogOptions.find(known.option);
    if (answer != run.dialogOptions.end() && answer->second) {
      options.emplace_back(known.analyticsName);
    }
  }
  std::vector<std::string> olderVersions;
  for (const auto& app : run.olderVersionApps) {
    olderVersions.push_back(app.sapCode + "_" + app.version);
  }
  sendDialogEvent("Update",
                  {{"VORQ_APPS_PANEL_APPUPDATETOLATEST_DIALOG_OPTIONS_PVALUE",
                    "{" + StringUtils::CombineStrings(options, ",") + "}"},
                   {"VORQ_APPS_PANEL_APPUPDATETOLATEST_DIALOG_PREVIOUSVERSIONSTOUNINSTALL_PVALUE",
                    StringUtils::CombineStrings(olderVersions, ",")}});
}

void UpdateAllCommand::sendUpdateAllDialogCanceledAnalytics() {
  sendDialogEvent("Cancel");
}

}  // namespace velto::ProductsPanel
