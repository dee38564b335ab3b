#include <string>
#include <utility>

#include "catalog/ProductSessionData.h"
#include "clients/Analytics.h"
#include "global/GlobalDataProxy.h"
#include "global/GlobalSessionProxy.h"
#include "global/PrefsManagerWrapper.h"
#include "operations/PrivacyNotice.h"
#include "operations/ProductUtilitiesCommand.h"
#include "sessions/SessionRegistries.h"
#include "sessions/SingleProductSession.h"
#include "ui/PanelView.h"
#include "ui/PopupBuilder.h"
#include "yelmutils/Log.h"
#include "yelmutils/XmlBuilder.h"

namespace velto::ProductsPanel {

namespace {

constexpr char kComponent[] = "ProductUtilitiesCommand";
constexpr char kDefaultAddress[] = "http://www.velto.invalid/go/qz_personalize";

std::string learnMoreAddress() {
  const auto& configuration = findProxy<GlobalDataProxy>()->localConfig;
  const std::string address = configuration
                                  ? YELMUtils::unescapeXml(configuration->getNamespaceProperty(
                                        "vorq.container", "piiLearnMoreURL", kDefaultAddress))
                                  : kDefaultAddress;
  return address + getPIILearnMoreURLSuffix(findProxy<GlobalSessionProxy>()->getCurrentOSLocale());
}

}  // namespace

// There is no such warning so far, so the session just goes on.
void ProductUtilitiesCommand::handlePreInstallWarning(SingleProductSession* session) {
  if (findOpenSession(session) != nullptr) session->run();
}

void ProductUtilitiesCommand::showPII(SingleProductSession* session) {
  if (findOpenSession(session) == nullptr) {
    PANEL_LOG(Warning, kComponent, "NULL recieved in showPII");
    return;
  }
  if (!session->row()->baseProduct->shouldShowPII() || isPIIAlreadyShown()) {
    resume(session, CHECK_FOR_APP_UPDATE_PROMPT, ZV_SHOW_APP_UPDATE_PROMPT_STATE);
    return;
  }
  session->setDLMState(SHOWING_PII_STATE);
  QZMGlobalCommonUtils::showSelfTab();
  auto dialog = makeDialog(PopupVo::PRIVACY_NOTICE, panelText("PIITitle=2014 Release of Lumora"),
                           panelText("PIIBodyText"));
  dialog->primaryButton =
      dialogButton("$$$/VORQ/AppsPanel/Continue",
                   {notifications::ProductUtilitiesCommand::PII_SCREEN_CONTINUED_COMMAND, session});
  const PendingNotification cancel{
      notifications::ProductUtilitiesCommand::PII_SCREEN_CANCEL_COMMAND, session};
  dialog->secondaryButton = dialogButton("$$$/VORQ/AppsPanel/Back", cancel);
  addDialogLink(*dialog, "$$$/VORQ/AppsPanel/Learnmore", learnMoreAddress());
  showPopup(std::move(dialog), session->number, cancel);
}

void ProductUtilitiesCommand::piiResponse(SingleProductSession* session, bool isContinued) {
  if (findOpenSession(session) == nullptr) {
    PANEL_LOG(Warning, kComponent, "piiResponse: notification body is NULL");
    return;
  }
  if (!isContinued) {
    session->cancel();
    return;
  }
  sendAnalyticsEvent("VORQ_UNAVOIDABLENOTICE_ACTION", session,
                     {{"VORQ_UnavoidableNotice_Action", "Continue"},
                      {"VORQ_UnavoidableNotice_LearnMore_Clicked",
                       session->privacyNoticeLearnMoreClicked ? "Yes" : "No"}});
  savePIIPreference();
  resume(session, CHECK_FOR_APP_UPDATE_PROMPT, ZV_SHOW_APP_UPDATE_PROMPT_STATE);
}

}  // namespace velto::ProductsPanel
