#include <algorithm>
#include <iterator>
#include <string>
#include <utility>
#include <vector>

#include "catalog/ProductSessionData.h"
#include "catalog/Versions.h"
#include "clients/Analytics.h"
#include "global/FeatureSwitches.h"
#include "operations/BlockingInstall.h"
#include "operations/ProductUtilitiesCommand.h"
#include "sessions/SessionRegistries.h"
#include "sessions/SingleProductSession.h"
#include "ui/PopupBuilder.h"
#include "yelmutils/StringUtils.h"

// The dialog before an update to the current version: what to take over, and what to remove.
namespace velto::ProductsPanel {

namespace {

bool isToBeConfirmed(const SingleProductSession& session) {
  const ProductSessionData& row = *session.row();
  // A version that replaces another one has a question of its own, in checkForAppUpdatePrompt().
  const bool isAskedHere =
      row.isProductaNewVersion() || (row.hasPredecessor() && !row.isProdanAppUpdate());
  return row.isCurrentVersionproduct() &&
         QZMGlobalCommonUtils::isCurrVersionUpdateWorkflowEnabled() && isAskedHere &&
         !session.isPreviousVersionInstall && session.isConfirmationWanted &&
         !session.request.isReferencedInstall &&
         !session.request.answeredQuestions.contains(InstallQuestion::UPDATE_OPTIONS);
}

// Whether the dialog gets the other title that the catalogue has. It is for updates which remove
// only versions in a certain range.
bool shouldOverrideCurrVersionDialogTitle(const SingleProductSession& session) {
  const CurrentVersionDialogData& data = session.row()->baseProduct->currentVersionDialogData;
  if (!data.isTitleOverrideEnabled) return false;
  const auto& [lowest, highest] = data.installedVersionRange;
  const auto olderVersions = session.row()->versionsToRemove(session.request);
  return std::ranges::all_of(olderVersions, [&](const ProductSessionData* older) {
    const std::string& version = older->baseProduct->version;
    return (lowest.empty() || compareVersions(version, lowest) >= 0) &&
           (highest.empty() || compareVersions(version, highest) <= 0);
  });
}

std::string titleOf(const SingleProductSession& session) {
  const BaseProduct& product = *session.row()->baseProduct;
  const CurrentVersionDialogData& data = product.currentVersionDialogData;
  if (!shouldOverrideCurrVersionDialogTitle(session)) {
    std::string title = panelText("CurrVerUpdateConfirmDialogTitle");
    StringUtils::ReplaceFirst(title, "{0}", product.displayName);
    return title;
  }
  std::string title = panelText(data.titleOverrideStringId);
  int index = 0;
  for (const std::string& value : data.titleOverrideValues) {
    const std::string placeholder = "{" + std::to_string(index++) + "}";
    if (value.empty() || !StringUtils::ReplaceFirst(title, placeholder, value)) break;
  }
  return title;
}

// Gives the session what the user has checked. Returns the names of the checked options for the
// usage event.
std::string readOptions(SingleProductSession* session, const std::string& answer) {
  DialogAnswers answers;
  std::vector<std::string> names;
  for (const auto& [place, isChecked] : readDialogOptions(answer)) {
    if (place < 0 || place >= std::ssize(kDialogOptions)) continue;
    const KnownDialogOption& box = kDialogOptions[place];
    answers[box.option] = isChecked;
    if (isChecked) names.emplace_back(box.analyticsName);
  }
  session->takeAnswers(answers);
  return "{" + StringUtils::CombineStrings(names, ",") + "}";
}

bool isBlocked(SingleProductSession* session) {
  ProductSessionData* row = session->row();
  if (row->baseProduct->baseCompatibleVersions.empty()) return false;
  session->blockingInstall = {.productSessionData = row, .productSession = session};
  return blockInstallationIfRequired(&session->blockingInstall);
}

std::string olderVersionsOf(SingleProductSession* session) {
  session->calculateOlderVersionsToUninstall();
  std::vector<std::string> versions;
  for (const ProductSessionData* older : session->olderVersions) {
    versions.push_back(older->baseProduct->sapCode + "_" + older->baseProduct->version);
  }
  return StringUtils::CombineStrings(versions, ",");
}

void sendAnswer(SingleProductSession* session, const char* action,
                std::map<std::string, std::string> attributes = {}) {
  attributes["VORQ_APPS_PANEL_APPUPDATETOLATEST_DIALOG_ACTION_PVALUE"] = action;
  attributes["VORQ_APPS_PANEL_APPUPDATETOLATEST_DIALOG_SOURCE_PVALUE"] = "UpdateButton";
  sendAnalyticsEvent("VORQ_APPS_PANEL_AppUpDateToLatest_Dialog", session, attributes);
}

}  // namespace

void ProductUtilitiesCommand::showCurrVersionUpdateConfirmationDialog(
    SingleProductSession* session) {
  if (findOpenSession(session) == nullptr) return;
  if (isToBeConfirmed(*session)) {
    showCurrVersionPopUpDialog(session);
    return;
  }
  resume(session, ACQUIRE_ADMIN_ELEVATION_STATE, ZV_INITIALIZE_SETUP);
}

void ProductUtilitiesCommand::showCurrVersionPopUpDialog(SingleProductSession* session) {
  session->proposeOptions();
  auto dialog = makeCurrentVersionDialog(titleOf(*session), "CurrVerUpdateConfirmDialogBodyText");
  dialog->primaryButton = dialogButton(
      "$$$/VORQ/AppsPanel/Update",
      {notifications::ProductUtilitiesCommand::CURRENT_VERSION_UPDATE_DIALOG_CONFIRMED_COMMAND,
       session});
  const PendingNotification cancel{
      notifications::ProductUtilitiesCommand::CURRENT_VERSION_UPDATE_DIALOG_CANCELED_COMMAND,
      session};
  dialog->secondaryButton = dialogButton("$$$/VORQ/AppsPanel/Cancel", cancel);
  const DialogAnswers& answers = session->request.presetOptions;
  for (const KnownDialogOption& known : kDialogOptions) {
    const CurrentVersionDialogOption box = session->row()->dialogOption(known.option);
    const auto answer = answers.find(known.option);
    dialog->optionsArr.push_back({answer == answers.end() ? box.defaultValue : answer->second,
                                  box.show, box.isEditable, panelText(known.text)});
  }
  if (std::ranges::any_of(dialog->optionsArr, &CheckBoxOption::show)) {
    dialog->tertiaryButton = dialogButton(
        "$$$/VORQ/AppsPanel/AdvancedOptions",
        {notifications::ProductUtilitiesCommand::CURRENT_VERSION_UPDATE_DIALOG_ADV_OPTIONS_COMMAND,
         session});
  }
  session->currentVersionDialog = dialog.get();
  showPopup(std::move(dialog), session->number, cancel);
}

void ProductUtilitiesCommand::currVersionUpdateDialogConfirmed(SingleProductSession* session) {
  if (findOpenSession(session) == nullptr) return;
  const PopupVo* dialog = std::exchange(session->currentVersionDialog, nullptr);
  const std::string options = readOptions(session, dialog ? dialog->optionsAnswer : "");
  if (isBlocked(session)) return;
  session->request.answeredQuestions.insert(InstallQuestion::UPDATE_OPTIONS);
  sendAnswer(session, "Update",
             {{"VORQ_APPS_PANEL_APPUPDATETOLATEST_DIALOG_OPTIONS_PVALUE", options},
              {"VORQ_APPS_PANEL_APPUPDATETOLATEST_DIALOG_PREVIOUSVERSIONSTOUNINSTALL_PVALUE",
               olderVersionsOf(session)}});
  resume(session, ACQUIRE_ADMIN_ELEVATION_STATE, ZV_INITIALIZE_SETUP);
}

void ProductUtilitiesCommand::currVersionUpdateDialogCanceled(SingleProductSession* session) {
  if (findOpenSession(session) == nullptr) return;
  session->currentVersionDialog = nullptr;
  sendAnswer(session, "Cancel");
  session->cancel();
}

void ProductUtilitiesCommand::currVersionUpdateDialogAdvOptionsClicked(
    SingleProductSession* session) {
  if (findOpenSession(session) != nullptr) {
    sendAnswer(session, "AdvOptions");
  }
}

}  // namespace velto::ProductsPanel
