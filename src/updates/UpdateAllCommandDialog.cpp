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

struct Option {
  std::string_view name;  // in the catalogue
  DialogOption option;
  const char* text;
  DialogChoice UpdateAllSessionData::*choice;
  const char* analyticsName;
};
constexpr Option kOptions[] = {
    {"importPreferences", DialogOption::IMPORT_PREFERENCES,
     "CurrVerUpdateConfirmDialogPrevSettingOption", &UpdateAllSessionData::importSettingsChoice,
     "ImportPrefs"},
    {"removeOld", DialogOption::REMOVE_OLD, "CurrVerUpdateConfirmDialogOldVersionsOption",
     &UpdateAllSessionData::removeOldChoice, "RemovePrev"},
};

void addCheckBox(UpdateAllSessionData* run, PopupVo& dialog, const Option& option,
                 const CurrentVersionDialogOption& wanted) {
  const DialogChoice choice = run->*option.choice;
  const bool isChecked =
      choice == DialogChoice::NOT_ANSWERED ? wanted.defaultValue : choice == DialogChoice::CHECKED;
  dialog.optionsArr.push_back({isChecked, wanted.show, wanted.isEditable, panelText(option.text)});
  run->dialogBoxes.push_back(option.option);
}

// Those of the catalogue in its order, or else both.
void addCheckBoxes(UpdateAllSessionData* run, PopupVo& dialog,
                   const std::vector<CurrentVersionDialogOption>& wanted) {
  if (wanted.empty()) {
    for (const Option& option : kOptions) addCheckBox(run, dialog, option, {});
  }
  for (const CurrentVersionDialogOption& entry : wanted) {
    for (const Option& option : kOptions) {
      if (entry.name == option.name) addCheckBox(run, dialog, option, entry);
    }
  }
}

void take(UpdateAllSessionData* run, DialogOption answered, const std::string& value) {
  run->dialogOptions[answered] = value;
  for (const Option& option : kOptions) {
    if (option.option != answered) continue;
    run->*option.choice = value == "0" ? DialogChoice::UNCHECKED : DialogChoice::CHECKED;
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

void UpdateAllCommand::readAnswer(UpdateAllSessionData* run) {
  const PopupVo* dialog = std::exchange(run->confirmationPopup, nullptr);
  if (dialog == nullptr) return;
  // A box that the user left as it was may be missing in the answer.
  for (std::size_t place = 0; place < run->dialogBoxes.size(); ++place) {
    const auto& box = dialog->optionsArr[place];
    if (box.show) take(run, run->dialogBoxes[place], box.checked ? "1" : "0");
  }
  for (const auto& [place, value] : readDialogOptions(dialog->optionsAnswer)) {
    if (value.empty() || place < 0 || place >= static_cast<int>(run->dialogBoxes.size())) continue;
    take(run, run->dialogBoxes[static_cast<std::size_t>(place)], value);
  }
}

bool UpdateAllCommand::checkIfBlockInstallation(UpdateAllSessionData* run) {
  for (ProductSessionData* row : run->products) {
    if (row->baseProduct->baseCompatibleVersions.empty()) continue;
    BlockingInstallVO& request = run->blockingInstall;
    request = {};
    request.isUpdateAll = true;
    request.removeOldVersions = run->removeOldChoice == DialogChoice::CHECKED;
    request.productSessionData = row;
    request.updateAllData = run;
    request.removeOldChoice = run->removeOldChoice;
    request.importSettingsChoice = run->importSettingsChoice;
    if (blockInstallationIfRequired(&request)) return true;
  }
  return false;
}

void UpdateAllCommand::handleUpdateAllAdvOptionsClicked() {
  sendDialogEvent("AdvOptions");
}

void UpdateAllCommand::sendUpdateAllDialogConfirmedAnalytics(const UpdateAllSessionData& run) {
  std::vector<std::string> options;
  for (const Option& option : kOptions) {
    const auto answer = run.dialogOptions.find(option.option);
    if (answer != run.dialogOptions.end() && answer->second == "1") {
      options.emplace_back(option.analyticsName);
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
