#include "ui/PopupBuilder.h"

#include <string_view>
#include <utility>

#include "core/base/ManagerServices.h"
#include "core/base/Notify.h"
#include "core/base/QueueNotificationVo.h"
#include "sessions/SingleProductSession.h"
#include "ui/BaseErrorVo.h"
#include "yelmutils/StringUtils.h"
#include "yelmutils/XmlBuilder.h"
#include "yelmutils/XmlNode.h"

namespace velto::ProductsPanel {

namespace {

// The type of texts that are localised already.
constexpr char kTextType[] = "text";

std::string localize(const std::string& key) {
  return managerServices().getLocalizedString(key);
}

}  // namespace

std::string panelText(const std::string& id) {
  return localize("$$$/VORQ/AppsPanel/" + id);
}

std::unique_ptr<PopupVo> makeDialog(PopupVo::Style style, const std::string& title,
                                    const std::string& body) {
  auto dialog = std::make_unique<PopupVo>(std::make_unique<BaseErrorVo>());
  dialog->style = style;
  dialog->titleType = kTextType;
  dialog->title = title;
  dialog->bodyTextType = kTextType;
  dialog->bodyText = body;
  return dialog;
}

std::unique_ptr<PopupVo> makeCurrentVersionDialog(const std::string& title,
                                                  const std::string& paragraphId) {
  auto dialog = makeDialog(PopupVo::FULL_APP_UPDATE_CONFIRMATION_WITH_ADVANCED_OPTIONS, title, "");
  for (const char* number : {"0", "1", "2", "3"}) {
    dialog->bodyTextArr.push_back(panelText(paragraphId + number));
  }
  addDialogLink(*dialog, "$$$/VORQ/AppsPanel/CurrVerUpdateConfirmDialogLearnMore",
                panelText("CurrVerUpdateConfirmDialogLearnMoreURL"));
  return dialog;
}

PopupButton dialogButton(const std::string& textKey, const PendingNotification& notification) {
  return {localize(textKey), notification};
}

void addDialogLink(PopupVo& dialog, const std::string& textKey, const std::string& address) {
  if (address.empty()) return;
  dialog.hyperlinks.emplace_back(localize(textKey), address, linkParameter::URL);
  dialog.hyperlinks.back().textTypeName = kTextType;
}

std::unique_ptr<PopupVo> makeConflictDialog(const std::string& title,
                                            const std::vector<std::string>& processNames,
                                            bool listOnlyBody) {
  std::string request = panelText("InstallErrors/conflictingProcessErr");
  StringUtils::FillPlaceholder(request, 0, "");  // the list follows
  const std::string bullet = panelText("Hyphen") + " ";
  std::string body = listOnlyBody ? "" : request;
  // The user interface reads the body as markup.
  for (const std::string& name : processNames) {
    body += bullet + YELMUtils::escapeXml(name) + "<br>";
  }
  auto dialog = makeDialog(PopupVo::CONFLICTING_PROCESS, title.empty() ? request : title, body);
  dialog->alertIconType = PopupVo::ALERTICONTYPE_WARN;
  addDialogLink(*dialog, "$$$/VORQ/AppsPanel/LearnMore=Learn More", panelText("ConflictProcURL"));
  return dialog;
}

void fetchProcessNames(const std::string& list, std::vector<std::string>& blockNames,
                       std::vector<std::string>& warnNames) {
  constexpr std::string_view kBlock = "block:";
  constexpr std::string_view kWarn = "warn:";
  std::vector<std::string> entries;
  StringUtils::SplitStrings(entries, list, "{|}");
  for (const std::string& entry : entries) {
    if (entry.starts_with(kBlock)) blockNames.push_back(entry.substr(kBlock.size()));
    if (entry.starts_with(kWarn)) warnNames.push_back(entry.substr(kWarn.size()));
  }
}

std::vector<std::string> fetchProcessNames(const std::string& list) {
  std::vector<std::string> names;
  std::vector<std::string> warnNames;
  fetchProcessNames(list, names, warnNames);
  names.insert(names.end(), warnNames.begin(), warnNames.end());
  return names;
}

void showPopup(std::unique_ptr<PopupVo> popup, SessionNumber owner,
               const PendingNotification& refusal) {
  popup->owner = owner;
  popup->refusal = refusal;
  // While the dialog is open, the user may start applications that are in the way of the session.
  // So the session has to look for them again.
  if (auto* session = SingleProductSession::find(owner)) {
    session->request.areProcessesChecked = false;
  }
  notify(notifications::PopupManager::SHOW_POPUP_DIALOG, &popup);
}

std::map<int, bool> readDialogOptions(const std::string& optionsAnswer) {
  std::map<int, bool> options;
  YELMUtils::XMLParser answer;
  if (optionsAnswer.empty() || !answer.initWithXMLString(optionsAnswer)) return options;
  for (const YELMUtils::XmlNode option : YELMUtils::XmlNode(answer).items("data", "option")) {
    const auto read = [option](const char* name) {
      return option.hasAttribute(name) ? option.attribute(name) : option.child(name).text();
    };
    const std::string checked = read("checked");
    if (!checked.empty()) options[StringUtils::NativeStringToInt(read("index"))] = checked != "0";
  }
  return options;
}

}  // namespace velto::ProductsPanel
