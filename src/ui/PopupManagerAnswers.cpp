#include <algorithm>
#include <string_view>
#include <utility>

#include "clients/Analytics.h"
#include "clients/ContainerClientWrapper.h"
#include "core/base/ManagerServices.h"
#include "core/base/NotificationDataVO.h"
#include "global/GlobalSessionProxy.h"
#include "platform/Enumerations.h"
#include "sessions/SessionRegistries.h"
#include "sessions/SingleProductSession.h"
#include "ui/BaseErrorVo.h"
#include "ui/ErrorUtilsClass.h"
#include "ui/PopupManager.h"
#include "ui/PopupVo.h"
#include "ui/WebLinks.h"
#include "updates/SingleUpdateSession.h"
#include "yelmutils/Log.h"
#include "yelmutils/ProcessUtils.h"
#include "yelmutils/XmlBuilder.h"

namespace velto::ProductsPanel {

using YELMUtils::XmlElement;

namespace {

constexpr char kComponent[] = "PopupManager";

// The name for each `PopupVo::Style` except ERROR_POPUP.
constexpr const char* kStyleNames[] = {"FullAppUpdateConfirmation",
                                       "ConflictingProcess",
                                       "PII",
                                       "PrevVersionConfirmation",
                                       "UninstallPreferences",
                                       "FullAppUpdateConfirmationWithAdvancedOptions"};
static_assert(std::size(kStyleNames) == platform::valueCount<PopupVo::Style> - 1);

struct ButtonName {
  std::string_view name;
  PopupButton PopupVo::*button;
};
constexpr ButtonName kButtons[] = {{"primary", &PopupVo::primaryButton},
                                   {"secondary", &PopupVo::secondaryButton},
                                   {"tertiary", &PopupVo::tertiaryButton}};

const char* boolText(bool value) {
  return value ? "true" : "false";
}

// --- Documents ---

void addBody(const XmlElement& data, const PopupVo& popup) {
  if (popup.bodyTextArr.empty()) {
    data.add("bodyText", popup.bodyText, {{"type", popup.bodyTextType}});
    return;
  }
  const XmlElement paragraphs = data.add("bodyTextArr", popup.bodyText);
  int index = 0;
  for (const std::string& paragraph : popup.bodyTextArr) {
    paragraphs.add("bodyText", paragraph, {{"index", std::to_string(index++)}});
  }
}

void addOptions(const XmlElement& data, const PopupVo& popup) {
  if (popup.optionsArr.empty()) return;
  const XmlElement options = data.add("optionsArr", popup.bodyText);
  int index = 0;
  for (const CheckBoxOption& option : popup.optionsArr) {
    options.add("option", option.text,
                {{"index", std::to_string(index++)},
                 {"checked", option.checked ? "1" : "0"},
                 {"show", boolText(option.show)},
                 {"isEditable", boolText(option.isEditable)}});
  }
}

void addHyperlinks(const XmlElement& data, const PopupVo& popup) {
  const XmlElement links = data.add("hyperlinks");
  for (const linkParameter& link : popup.hyperlinks) {
    links.add(
        "hyperlink", link.text,
        {{"type", "text"}, {"targetType", ErrorUtilsClass::getStringForLinkType(link.linkType)}});
  }
}

std::string describeDialog(const PopupVo& popup, const std::string& context) {
  YELMUtils::XmlBuilder document("<data/>");
  const XmlElement data = document.root();
  data.add("popupContext", context);
  data.add("isModal", boolText(popup.isModal));
  data.add("showIcon", boolText(popup.showIcon));
  data.add("style", kStyleNames[popup.style]);
  data.add("title", popup.title, {{"type", popup.titleType}});
  addBody(data, popup);
  for (const auto& [name, button] : kButtons) {
    data.add(std::string(name) + "Button", (popup.*button).text, {{"type", "text"}});
  }
  addOptions(data, popup);
  addHyperlinks(data, popup);
  return document.text();
}

void describeError(YELMUtils::XmlBuilder& object, const PopupVo& popup,
                   const std::string& context) {
  object.add("context", context)
      .add("isModal", boolText(popup.isModal))
      .add("showIcon", boolText(popup.showIcon))
      .add("alertIconType", popup.alertIconType);
  for (const auto& [name, button] : kButtons) {
    object.add(std::string(name) + "ButtonZstrID", (popup.*button).text);
  }
  ErrorUtilsClass::AddErrorVoRelatedXmlNodes(object.root(), popup.errorVo.get());
}

// --- The link ---

void reportConflictLink(const PopupVo& popup) {
  constexpr char kProcessNames[] = "VORQ_APPS_PANEL_CONFLICTINGPROCESS_DIALOG_PROCESSNAME_PVALUE";
  ETSInfoVO event;
  event.eventName = "VORQ_APPS_PANEL_CONFLICTINGPROCESS_DIALOG";
  event.conflictDialogAction = "LearnMore";
  if (const SingleUpdateSession* updates = SingleUpdateSession::find(popup.owner)) {
    event.eventSubCode = "Update";
    event.extraAttributes[kProcessNames] = updates->conflictingProcessNames;
  } else if (const SingleProductSession* session = SingleProductSession::find(popup.owner)) {
    event.eventSubCode = session->zvWorkflow == ZV_UNINSTALL_WORKFLOW ? "Uninstall" : "Install";
    event.extraAttributes[kProcessNames] = session->conflictingProcessList;
  }
  sendAnalyticsEvent(event);
}

void reportBlockedUpdateLink(const BlockingInstallVO& block) {
  const std::string dialog = block.updateAllData ? "VORQ_APPS_PANEL_DRAVANEUPDATEALL_Dialog"
                                                 : "VORQ_APPS_PANEL_DRAVANEUPDATE_Dialog";
  ETSInfoVO event;
  event.eventName = dialog;
  event.eventSubCode = "Incompatible";
  event.productSession = block.productSession;
  event.extraAttributes[dialog + "_ACTION_PVALUE"] = "LearnMore";
  sendAnalyticsEvent(event);
}

void reportUpdateLink(const PopupVo& popup) {
  const PendingNotification& confirmation = popup.primaryButton.notification;
  if (const BlockingInstallVO* block = confirmation.bodyFor(
          notifications::ProductUtilitiesCommand::BLOCK_DIALOG_OK_CLICKED_COMMAND)) {
    reportBlockedUpdateLink(*block);
    return;
  }
  const bool isUpdateAll = confirmation.isFor(
      notifications::UpdateAllCommand::HANDLE_UPDATE_ALL_CURRENT_VERSIONS_CONFIRMED_COMMAND);
  ETSInfoVO event;
  event.eventName = "VORQ_APPS_PANEL_AppUpDateToLatest_Dialog";
  event.extraAttributes = {{"VORQ_APPS_PANEL_APPUPDATETOLATEST_DIALOG_ACTION_PVALUE", "LearnMore"},
                           {"VORQ_APPS_PANEL_APPUPDATETOLATEST_DIALOG_SOURCE_PVALUE",
                            isUpdateAll ? "UpdateAllButton" : "UpdateButton"}};
  event.productSession = SingleProductSession::find(popup.owner);
  sendAnalyticsEvent(event);
}

// Opens the address of the popup's link, when the link has no notification.
void followLink(const PopupVo& popup) {
  SingleProductSession* session = SingleProductSession::find(popup.owner);
  const std::string address = popup.hyperlinks.empty() ? "" : popup.hyperlinks.front().target;
  switch (popup.style) {
    case PopupVo::FULL_APP_UPDATE_CONFIRMATION:
      if (session != nullptr) session->appUpdateLearnMoreClicked = true;
      if (isWebAddress(address)) YELMUtils::ProcessUtils::OpenURL(address);
      break;
    case PopupVo::CONFLICTING_PROCESS:
      reportConflictLink(popup);
      openURL(address);
      break;
    case PopupVo::PRIVACY_NOTICE:
      if (session != nullptr) session->privacyNoticeLearnMoreClicked = true;
      openURL(address);
      break;
    case PopupVo::FULL_APP_UPDATE_CONFIRMATION_WITH_ADVANCED_OPTIONS:
      reportUpdateLink(popup);
      openURL(address);
      break;
    default:
      openURL(popup.errorVo->errorLink.target);
  }
}

}  // namespace

void PopupManager::show(const PopupVo& popup, const std::string& context) {
  ManagerServices& manager = managerServices();
  if (!popup.isStyled()) {
    YELMUtils::XmlBuilder object("<object/>");
    describeError(object, popup, context);
    manager.sendPropertyChangeEventToUI("productsAppPopup", std::move(object));
    return;
  }
  manager.getContainerBL()->mustDisableQuit(&popup);
  manager.sendMessageToUI("ShowPopup", describeDialog(popup, context),
                          {.name = "dialog/" + context, .isWhole = true});
  manager.getContainerBL()->showContainerWindow();
}

void PopupManager::receiveAnswer(const NotificationDataVO* message) {
  PANEL_LOG(Trace, kComponent, "RECEIVE_POPUP_EVENT_FROM_UI command received.");
  if (message == nullptr) {
    PANEL_LOG(Warning, kComponent, "Notification Data is NULL!");
    return;
  }
  YELMUtils::XMLParser change;
  change.initWithXMLString(message->messageData);
  const std::string arguments = "//propertyChange/data/applet/CommandLineArguments/";
  std::string context;
  std::string clicked;
  change.stringValueForXQuery(arguments + "context", context);
  change.stringValueForXQuery(arguments + "buttonClicked", clicked);

  GlobalSessionData& state = findProxy<GlobalSessionProxy>()->globalSessionData;
  const auto found = state.popupsByContext.find(context);
  if (found == state.popupsByContext.end()) {
    PANEL_LOG(Warning, kComponent,
              "Could not find context for popup button click event received from UI!");
    return;
  }
  PopupVo& popup = *found->second;
  if (void* options = change.getNodeForXQuery(arguments + "optionsArr")) {
    change.getXMLStringOfNode(options, popup.optionsAnswer);
  }
  answer(popup, context, clicked);
}

void PopupManager::answer(const PopupVo& popup, const std::string& context,
                          const std::string& clicked) {
  if (clicked == "link") {
    popup.linkButton.notification.empty() ? followLink(popup)
                                          : notify(popup.linkButton.notification);
    return;
  }
  const auto button = std::ranges::find(kButtons, clicked, &ButtonName::name);
  if (button == std::end(kButtons)) {
    close(popup, {});
    return;
  }
  const PopupButton& pressed = popup.*button->button;
  if (pressed.isHelp && isAnswerAwaited(popup.owner)) {
    if (!isReleaseComing()) show(popup, context);  // the click has closed it
    notify(pressed.notification);
    return;
  }
  if (popup.style == PopupVo::FULL_APP_UPDATE_CONFIRMATION_WITH_ADVANCED_OPTIONS &&
      &pressed == &popup.tertiaryButton && isAnswerAwaited(popup.owner)) {
    // The dialog stays open.
    managerServices().getContainerBL()->enableQuit(&popup);
    notify(pressed.notification);
    return;
  }
  if (popup.style == PopupVo::PRIVACY_NOTICE && &pressed == &popup.secondaryButton) {
    for (const auto& other : findProxy<GlobalSessionProxy>()->globalSessionData.popups) {
      if (other->style == PopupVo::PRIVACY_NOTICE) other->isDeclined = true;
    }
  }
  close(popup, pressed.notification);
}

}  // namespace velto::ProductsPanel
