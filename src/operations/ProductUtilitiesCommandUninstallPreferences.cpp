#include <string>
#include <utility>

#include "catalog/InstalledProducts.h"
#include "catalog/ProductSessionData.h"
#include "operations/ProductUtilitiesCommand.h"
#include "sessions/SessionRegistries.h"
#include "sessions/SingleProductSession.h"
#include "ui/PopupBuilder.h"
#include "yelmutils/Log.h"
#include "yelmutils/StringUtils.h"

// Asks the user whether the removal deletes the product's own preferences, too.
namespace velto::ProductsPanel {

void ProductUtilitiesCommand::showAppPreferencesDialog(SingleProductSession* session) {
  if (findOpenSession(session) == nullptr) {
    PANEL_LOG(Warning, "ProductUtilitiesCommand", "NULL recieved in showAppPreferencesDialog");
    return;
  }
  std::string title = panelText("AppPreferences");
  StringUtils::ReplaceFirst(title, "{0}",
                            QZMGlobalCommonUtils::productOnMachine(session->row()).displayName);
  auto dialog =
      makeDialog(PopupVo::UNINSTALL_PREFERENCES, title, panelText("AppPreferencesMessage"));
  dialog->primaryButton =
      dialogButton("$$$/VORQ/AppsPanel/KeepPreferences",
                   {notifications::ProductUtilitiesCommand::UNINSTALL_KEEP_PREFS_COMMAND, session});
  dialog->secondaryButton = dialogButton(
      "$$$/VORQ/AppsPanel/removePreferences",
      {notifications::ProductUtilitiesCommand::UNINSTALL_REMOVE_PREFS_COMMAND, session});
  const PendingNotification cancel{notifications::ProductUtilitiesCommand::UNINSTALL_CANCEL_COMMAND,
                                   session};
  dialog->tertiaryButton = dialogButton("$$$/VORQ/AppsPanel/Cancel", cancel);
  showPopup(std::move(dialog), session->number, cancel);
}

void ProductUtilitiesCommand::keepPreferences(SingleProductSession* session, bool isKept) {
  if (findOpenSession(session) == nullptr) return;
  session->keepUserPreferences = isKept;
  if (session->machine == SessionMachine::REMOVAL) {
    session->uninstallStep = UninstallStep::CHECK_CONFLICTING_PROCESSES;
  }
  session->run();
}

void ProductUtilitiesCommand::cancelUninstall(SingleProductSession* session) {
  if (findOpenSession(session) != nullptr) session->cancel();
}

}  // namespace velto::ProductsPanel
