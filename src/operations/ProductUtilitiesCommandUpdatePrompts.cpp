#include <initializer_list>
#include <string>
#include <utility>
#include <vector>

#include "catalog/InstalledProducts.h"
#include "catalog/LocalizedProduct.h"
#include "catalog/ProductSessionData.h"
#include "catalog/ProductsContainer.h"
#include "clients/Analytics.h"
#include "global/GlobalSessionProxy.h"
#include "global/UserPreferences.h"
#include "operations/ProductUtilitiesCommand.h"
#include "sessions/SessionRegistries.h"
#include "sessions/SingleProductSession.h"
#include "ui/PanelView.h"
#include "ui/PopupBuilder.h"
#include "yelmutils/Log.h"
#include "yelmutils/StringUtils.h"

// Asks the user whether the install may replace another version.
namespace velto::ProductsPanel {

namespace {

constexpr char kComponent[] = "ProductUtilitiesCommand";

using Texts = std::map<std::string, std::string>;

// Returns the first text that exists in the user's language or else in English.
std::string firstText(std::initializer_list<const Texts*> sources) {
  const std::string locale = findProxy<GlobalSessionProxy>()->getCurrentOSLocale();
  for (const Texts* texts : sources) {
    for (const std::string& language : {locale, std::string("en_US")}) {
      const auto text = texts->find(language);
      if (text != texts->end()) return text->second;
    }
  }
  return "";
}

std::string withName(std::string text, const BaseProduct& product) {
  StringUtils::ReplaceFirst(text, "{0}", product.displayName);
  return text;
}

// --- A version that replaces an older one ---

bool isToBeConfirmed(const SingleProductSession& session) {
  const ProductSessionData& row = *session.row();
  return row.isProdanAppUpdate() && row.baseProduct->fullAppUpdateDialogData.doNotShow != "true";
}

void showAppUpdatePrompt(SingleProductSession* session) {
  const ProductSessionData& row = *session->row();
  const BaseProduct& product = *row.baseProduct;
  const FullAppUpdateDialogData& texts = product.fullAppUpdateDialogData;
  const FullAppUpdateDialogData ofChannel =
      row.localizedProduct->channelInfo ? row.localizedProduct->channelInfo->fullAppUpdateDialogData
                                        : FullAppUpdateDialogData();
  auto dialog =
      makeDialog(PopupVo::FULL_APP_UPDATE_CONFIRMATION,
                 texts.dialogTitle.empty() ? product.displayName : texts.dialogTitle,
                 withName(firstText({&texts.dialogMessages, &ofChannel.dialogMessages}), product));
  dialog->primaryButton =
      dialogButton("$$$/VORQ/AppsPanel/Update=Update",
                   {notifications::ProductUtilitiesCommand::APP_UPDATE_CONFIRMED_COMMAND, session});
  const PendingNotification cancel{
      notifications::ProductUtilitiesCommand::APP_UPDATE_CANCELLED_COMMAND, session};
  dialog->tertiaryButton = dialogButton("$$$/VORQ/AppsPanel/Cancel=Cancel", cancel);
  const std::string link = firstText({&texts.learnMoreLinks});
  addDialogLink(*dialog, "$$$/VORQ/AppsPanel/LearnMore=Learn More",
                link.empty() ? product.productInfoPage : link);
  showPopup(std::move(dialog), session->number, cancel);
}

void sendAppUpdateAnswer(SingleProductSession* session, const char* answer) {
  const bool isLinkClicked = std::exchange(session->appUpdateLearnMoreClicked, false);
  sendAnalyticsEvent(
      "VORQ_APPS_UPDATE_INSTALLNEW_UNINSTALLOLD_PREFERNCES", nullptr,
      {{"VORQ_APPS_UPDATE_INSTALLNEW_UNINSTALLOLD_PREFERNCES_EXTENSION_PVALUE", answer},
       {"VORQ_APPS_UPDATE_INSTALLNEW_UNINSTALLOLD_PREFERNCES_EXTENSION_LMORE_PVALUE",
        isLinkClicked ? "Yes" : "No"}});
}

// --- A previous version ---

void sendPreviousVersionInstall(SingleProductSession* session, const std::string& prefix) {
  const ProductSessionData& row = *session->row();
  ETSInfoVO event;
  event.eventName = "VORQ_APPS_INSTALL_UPDATE_ARCHVER";
  event.productId = row.baseProduct->sapCode;
  event.productVersion = row.baseProduct->version;
  event.productLanguage = row.installLanguage();
  event.productSession = session;
  std::string installed = prefix;
  QZMGlobalCommonUtils::getCommaSeparatedInstalledProducts(installed);
  event.extraAttributes = {{"VORQ_Archive_ProdLst", installed},
                           {"VORQ_Archive_VersQZ", row.baseProduct->brandingName()},
                           {"YELM_WorkflowContext", "vorqinstall"}};
  sendAnalyticsEvent(event);
}

// Returns the installed versions that this one replaces.
std::string replacedVersions(const ProductSessionData& row) {
  std::vector<std::string> versions;
  for (const auto& [key, isKept] : row.uninstallSet) {
    const ProductSessionData* older = productsContainer().findRow(key);
    if (older != nullptr && older->isOnMachine()) versions.push_back(key.first + "_" + key.second);
  }
  return StringUtils::CombineStrings(versions, ",");
}

}  // namespace

void ProductUtilitiesCommand::checkForAppUpdatePrompt(SingleProductSession* session) {
  if (findOpenSession(session) == nullptr) {
    PANEL_LOG(Warning, kComponent, "NULL recieved in checkForAppUpdatePrompt");
    return;
  }
  const BaseProduct& product = *session->row()->baseProduct;
  const bool usesOtherDialog =
      product.fullAppUpdateDialogData.useCurrentVersionUpdateDialogData == "true";
  const InstallQuestion question =
      usesOtherDialog ? InstallQuestion::UPDATE_OPTIONS : InstallQuestion::REPLACES_VERSION;
  if (!isToBeConfirmed(*session) || session->request.answeredQuestions.contains(question) ||
      (usesOtherDialog && !session->isConfirmationWanted)) {
    resume(session, CHECK_FOR_PREV_VERSION_PROMPT, ZV_SHOW_PREV_VERSION_PROMPT_STATE);
    return;
  }
  if (usesOtherDialog) {
    PANEL_LOG(Info, kComponent,
              "checkForAppUpdatePrompt : Showing Current version dialog for App Update");
    showCurrVersionPopUpDialog(session);
    return;
  }
  session->setDLMState(SHOWING_APP_UPDATE_PROMPT);
  QZMGlobalCommonUtils::showSelfTab();
  showAppUpdatePrompt(session);
}

void ProductUtilitiesCommand::AppUpdateConfirmed(SingleProductSession* session) {
  if (findOpenSession(session) == nullptr) {
    PANEL_LOG(Warning, kComponent, "AppUpdateConfirmed: notification body is NULL");
    return;
  }
  session->request.answeredQuestions.insert(InstallQuestion::REPLACES_VERSION);
  sendAppUpdateAnswer(session, "Continue");
  resume(session, CHECK_FOR_PREV_VERSION_PROMPT, ZV_SHOW_PREV_VERSION_PROMPT_STATE);
}

void ProductUtilitiesCommand::AppUpdateCancelled(SingleProductSession* session) {
  if (findOpenSession(session) == nullptr) {
    PANEL_LOG(Warning, kComponent, "AppUpdateCancelled: notification body is NULL");
    return;
  }
  sendAppUpdateAnswer(session, "Cancel");
  session->cancel();
}

void ProductUtilitiesCommand::updateAppUpdatePreference(bool isKept) {
  const auto choice =
      isKept ? AppsProductSessionPreferences::RETAIN : AppsProductSessionPreferences::REMOVE;
  reportSave(QZMGlobalCommonUtils::saveOldVersionPref(choice));
  auto& lists = findProxy<GlobalSessionProxy>()->waitingProducts;
  const auto list = lists.extract("AppUpdatePromptWaitingQueue");
  if (list.empty() || list.mapped().empty()) return;

  // Sessions that have ended while they waited don't count any more.
  ETSInfoVO event;
  for (const WaitingProduct& waiting : list.mapped()) {
    SingleProductSession* session = findOpenSession(waiting.product);
    if (session == nullptr) continue;
    if (event.productSession == nullptr) event.productSession = session;
    session->run();
  }
  if (findOpenSession(event.productSession) == nullptr) return;
  event.eventName = "VORQ_APPS_INSTALL_UPDATE_PREFUPGRET";
  event.retainOldVersions = isKept;
  if (!isKept) {
    event.extraAttributes["VORQ_Pref_Upg_LstProds"] =
        replacedVersions(*event.productSession->row());
  }
  sendAnalyticsEvent(event);
}

void ProductUtilitiesCommand::showPrevVersionPrompt(SingleProductSession* session) {
  if (findOpenSession(session) == nullptr) return;
  if (!session->isPreviousVersionInstall ||
      session->request.answeredQuestions.contains(InstallQuestion::UNDOES_PATCH) ||
      !QZMGlobalCommonUtils::isNewerPatchInstalled(session->row())) {
    if (session->isPreviousVersionInstall) sendPreviousVersionInstall(session, "");
    resume(session, SHOW_CURRENT_VERSION_UPDATE_CONFIRMATION_DIALOG_STATE,
           ZV_SHOW_CURRENT_VERSION_UPDATE_CONFIRMATION_DIALOG_STATE);
    return;
  }
  const BaseProduct& product = *session->row()->baseProduct;
  auto dialog = makeDialog(PopupVo::PREV_VERSION_CONFIRMATION,
                           withName(panelText("Product/PrevVersionConfirm"), product),
                           withName(panelText("Product/PrevVersionConfirmDesc"), product));
  dialog->primaryButton = dialogButton(
      "$$$/VORQ/AppsPanel/Product/YesInstallThisVersion",
      {notifications::ProductUtilitiesCommand::PREV_VERSION_CONFIRM_YES_COMMAND, session});
  const PendingNotification keep{
      notifications::ProductUtilitiesCommand::PREV_VERSION_CONFIRM_NO_COMMAND, session};
  dialog->tertiaryButton = dialogButton("$$$/VORQ/AppsPanel/Product/NoKeepCurrentVersion", keep);
  showPopup(std::move(dialog), session->number, keep);
}

void ProductUtilitiesCommand::handlePrevVersionConfirmation(SingleProductSession* session,
                                                            bool isConfirmed) {
  if (findOpenSession(session) == nullptr) return;
  if (isConfirmed) {
    if (session->machine == SessionMachine::ZV) session->setRollbackStateForPatchVersions();
    session->request.answeredQuestions.insert(InstallQuestion::UNDOES_PATCH);
    sendPreviousVersionInstall(session, "DOTREVERT_");
    resume(session, SHOW_CURRENT_VERSION_UPDATE_CONFIRMATION_DIALOG_STATE,
           ZV_SHOW_CURRENT_VERSION_UPDATE_CONFIRMATION_DIALOG_STATE);
  } else {
    session->cancel();
  }
}

}  // namespace velto::ProductsPanel
