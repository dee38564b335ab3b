#include "clients/ContainerAlerts.h"

namespace velto::ProductsPanel {
namespace {

using ScrimType = AlertData::ScrimType;
using AlertIconType = AlertData::AlertIconType;
using AlertType = AlertWithListData::AlertType;
using ListIconType = AlertWithListData::AlertWithListIconType;
using AlertTextIcon = AlertWithListData::AlertTextIcon;

constexpr ValueTexts<ScrimType> kScrimTypes = {
    {ScrimType::NO_NETWORK, "no_network"},
    {ScrimType::MODAL, "modal"},
    {ScrimType::HIDE_MODAL, "hide_modal"},
    {ScrimType::HIDE_NO_NETWORK, "hide_no_network"},
    {ScrimType::SIGNIN, "signin"},
    {ScrimType::GENERIC, "generic"},
    {ScrimType::NO_NETWORK_RETRYAFTER, "no_network_retryafter"},
};

constexpr ValueTexts<AlertIconType> kAlertIconTypes = {
    {AlertIconType::PANEL, "panel"},
    {AlertIconType::WARN, "warn"},
};

constexpr ValueTexts<AlertType> kAlertTypes = {
    {AlertType::MODAL, "modal"},
    {AlertType::FLOAT, "float"},
    {AlertType::MODAL_NO_TITLE, "modal_noTitle"},
    {AlertType::MODAL_NO_TITLE_FLOAT, "modal_noTitle_float"},
};

constexpr ValueTexts<ListIconType> kListIconTypes = {
    {ListIconType::APPS_ERROR, "AppsError"},
    {ListIconType::FONTS_ERROR, "FontsError"},
    {ListIconType::FILES_ERROR, "FilesError"},
    {ListIconType::APP, "App"},
};

constexpr ValueTexts<AlertTextIcon> kTextIcons = {
    {AlertTextIcon::WARNING, "warning"},
    {AlertTextIcon::NONE, "none"},
};

PayloadFields fieldsOf(AlertData& alert) {
  return {
      {"showIcon", alert.showIcon},
      {"iconType", alert.iconType, kAlertIconTypes},
      {"titleText", alert.titleText},
      {"alertText", alert.alertText},
      {"isModal", alert.isModal},
      {"onActionMessage", alert.onActionMessage},
      {"context", alert.context},
      {"okText", alert.okText},
      {"cancelText", alert.cancelText},
      {"visibilityState", alert.visibilityState, kScrimTypes},
      {"ActionReceiverClientInfo", alert.actionReceiver},
  };
}

PayloadFields fieldsOf(AlertWithListData& alert) {
  return {
      {"type", alert.type, kAlertTypes},
      {"title", alert.title},
      {"heading", alert.heading},
      {"subHeading", alert.subHeading},
      {"picture", alert.picture},
      {"linkText", alert.linkText},
      {"iconType", alert.iconType, kListIconTypes},
      {"onActionMessage", alert.onActionMessage},
      {"sendViaMainThread", alert.sendViaMainThread},
      {"context", alert.context},
      {"ActionReceiverClientInfo", alert.actionReceiver},
      {"okText", alert.okText},
      {"cancelText", alert.cancelText},
      {"tertiatyButtonText", alert.tertiatyButtonText},
  };
}

PayloadFields fieldsOf(AlertWithListData::MessageDetails& row) {
  return {
      {"heading", row.heading},   {"subHeading", row.subHeading},
      {"linkText", row.linkText}, {"iconType", row.iconType, kTextIcons},
      {"context", row.context},   {"onActionMessage", row.onActionMessage},
  };
}

}  // namespace

AlertData::AlertData(const std::string& xml) {
  readPayload(xml, "AlertData", fieldsOf(*this));
}

std::string AlertData::toXmlString() const {
  AlertData alert = *this;
  return writePayload("AlertData", fieldsOf(alert));
}

AlertWithListData::AlertWithListData(const std::string& xml) {
  YELMUtils::XMLParser document;
  if (!document.initWithXMLString(xml)) return;
  readPayload(document, "AlertWithList", fieldsOf(*this));
  int count = 0;
  void* rows = document.getNodeListForXQuery("/AlertWithList/messages/message", &count);
  for (int i = 0; i < count; ++i) {
    const auto texts = document.getMapFromNode(document.getNodeAtIndexFromNodeList(rows, i));
    // A field that is missing in a message keeps its default, unlike one that is missing in the
    // alert itself.
    for (const PayloadField& field : fieldsOf(messages.emplace_back())) {
      const auto text = texts.find(field.element);
      if (text != texts.end()) field.set(text->second);
    }
  }
}

std::string AlertWithListData::toXmlString() const {
  AlertWithListData alert = *this;
  PayloadFields rows;
  for (MessageDetails& row : alert.messages) rows.emplace_back("message", fieldsOf(row));
  PayloadFields fields = fieldsOf(alert);
  fields.emplace_back("messages", rows);
  return writePayload("AlertWithList", fields);
}

AlertData::ScrimType AlertData::getScrimTypeFromString(const std::string& text) {
  return valueOf(text, kScrimTypes);
}

std::string AlertData::getStringOfScrimType(ScrimType type) {
  return textOf(type, kScrimTypes);
}

AlertData::AlertIconType AlertData::getAlertIconTypeFromString(const std::string& text) {
  return valueOf(text, kAlertIconTypes);
}

std::string AlertData::getStringOfAlertIconType(AlertIconType type) {
  return textOf(type, kAlertIconTypes);
}

AlertWithListData::AlertType AlertWithListData::getAlertTypeFromString(const std::string& text) {
  return valueOf(text, kAlertTypes);
}

std::string AlertWithListData::getStringOfAlertType(AlertType type) {
  return textOf(type, kAlertTypes);
}

AlertWithListData::AlertWithListIconType AlertWithListData::getIconTypeFromString(
    const std::string& text) {
  return valueOf(text, kListIconTypes);
}

std::string AlertWithListData::getStringOfIconType(AlertWithListIconType type) {
  return textOf(type, kListIconTypes);
}

AlertWithListData::AlertTextIcon AlertWithListData::getIconTextTypeFromString(
    const std::string& text) {
  return valueOf(text, kTextIcons);
}

std::string AlertWithListData::getStringOfIconTextType(AlertTextIcon type) {
  return textOf(type, kTextIcons);
}

}  // namespace velto::ProductsPanel
