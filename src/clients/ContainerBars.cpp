#include "clients/ContainerBars.h"

namespace velto::ProductsPanel {
namespace {

using ImageType = StatusBarData::ImageType;
using ActionType = StatusBarData::ActionType;
using TrayIconType = TrayNotificationData::NotificationIconType;
using IconType = NotificationIconData::NotificationIconType;
using HeaderBarState = HeaderBarData::HeaderBarState;
using PinType = PinData::PinType;

constexpr ValueTexts<ImageType> kImageTypes = {
    {ImageType::NONE, "none"},
    {ImageType::SPINNER, "spinner"},
    {ImageType::PAUSE, "pause"},
};

constexpr ValueTexts<ActionType> kActionTypes = {
    {ActionType::NONE, "none"},
    {ActionType::PAUSE, "pause"},
    {ActionType::RESUME, "resume"},
    {ActionType::TEXT, "text"},
};

constexpr ValueTexts<TrayIconType> kTrayIconTypes = {
    {TrayIconType::INFO, "info"},
    {TrayIconType::WARNING, "warning"},
    {TrayIconType::ERROR, "error"},
    {TrayIconType::APP, "app"},
};

constexpr ValueTexts<IconType> kIconTypes = {
    {IconType::NORMAL, "normal"},       {IconType::SYNC, "sync"},
    {IconType::SYNCERROR, "syncerror"}, {IconType::SYNCPAUSED, "syncpaused"},
    {IconType::OFFLINE, "offline"},
};

constexpr ValueTexts<PinType> kPinTypes = {
    {PinType::NONE, "none"},
    {PinType::ERROR, "error"},
};

constexpr ValueTexts<HeaderBarState> kHeaderBarStates = {
    {HeaderBarState::UNSET, "0"},
    {HeaderBarState(1), "1"},
    {HeaderBarState::IN_PROGRESS, "2"},
    {HeaderBarState::FINISHED, "3"},
};

PayloadFields fieldsOf(StatusBarData& bar) {
  return {
      {"message", bar.message},
      {"progress", bar.progress},
      {"actionText", bar.actionText},
      {"imageType", bar.imageType, kImageTypes},
      {"actionType", bar.actionType, kActionTypes},
      {"onActionMessage", bar.onActionMessage},
      {"context", bar.context},
      {"ActionReceiverClientInfo", bar.actionReceiver},
  };
}

PayloadFields fieldsOf(TrayNotificationData& notification) {
  return {
      {"iconType", notification.iconType, kTrayIconTypes},
      {"title", notification.title},
      {"message", notification.message},
      {"onActionMessage", notification.onActionMessage},
      {"context", notification.context},
      {"contextHasLocalizationInfo", notification.contextHasLocalizationInfo},
      {"ActionReceiverClientInfo", notification.actionReceiver},
  };
}

PayloadFields fieldsOf(DockData& dock) {
  return {{"showCount", dock.showCount}, {"count", dock.count}};
}

PayloadFields fieldsOf(HeaderBarData& bar) {
  return {
      {"progress", bar.progress},     {"showButton", bar.showButton},
      {"buttonText", bar.buttonText}, {"glowIcon", bar.glowIcon},
      {"color", bar.color},           {"headerBarState", bar.headerBarState, kHeaderBarStates},
  };
}

PayloadFields fieldsOf(NotificationIconData& icon) {
  return {{"iconType", icon.iconType, kIconTypes},
          {"showCount", icon.showCount},
          {"count", icon.count}};
}

PayloadFields fieldsOf(PinData& pin) {
  return {{"type", pin.type, kPinTypes}, {"index", pin.index}};
}

}  // namespace

StatusBarData::StatusBarData(const std::string& xml) {
  readPayload(xml, "StatusBar", fieldsOf(*this));
}

std::string StatusBarData::toXmlString() const {
  StatusBarData bar = *this;
  return writePayload("StatusBar", fieldsOf(bar));
}

StatusBarData::ImageType StatusBarData::getImageTypeFromString(const std::string& text) {
  return valueOf(text, kImageTypes);
}

std::string StatusBarData::getStringOfImageType(ImageType type) {
  return textOf(type, kImageTypes);
}

StatusBarData::ActionType StatusBarData::getActionTypeFromString(const std::string& text) {
  return valueOf(text, kActionTypes);
}

std::string StatusBarData::getStringOfActionType(ActionType type) {
  return textOf(type, kActionTypes);
}

TrayNotificationData::TrayNotificationData(const std::string& xml) {
  readPayload(xml, "TrayNotificationData", fieldsOf(*this));
}

std::string TrayNotificationData::toXmlString() const {
  TrayNotificationData notification = *this;
  return writePayload("TrayNotificationData", fieldsOf(notification));
}

TrayNotificationData::NotificationIconType TrayNotificationData::getIconTypeFromString(
    const std::string& text) {
  return valueOf(text, kTrayIconTypes);
}

std::string TrayNotificationData::getStringOfIconType(NotificationIconType type) {
  return textOf(type, kTrayIconTypes);
}

DockData::DockData(const std::string& xml) {
  readPayload(xml, "Dock", fieldsOf(*this));
}

std::string DockData::toXmlString() const {
  DockData dock = *this;
  return writePayload("Dock", fieldsOf(dock));
}

HeaderBarData::HeaderBarData(const std::string& xml) {
  YELMUtils::XMLParser document;
  void* root = nullptr;
  if (!document.initWithXMLString(xml) || !document.getRootNode(root)) return;
  data = document.getMapFromNode(root);
  readPayload(document, "HeaderBar", fieldsOf(*this));
}

std::string HeaderBarData::toXmlString() const {
  HeaderBarData bar = *this;
  PayloadFields fields;
  for (auto& [name, text] : bar.data) fields.emplace_back(name, text);
  for (const PayloadField& field : fieldsOf(bar)) fields.push_back(field);
  return writePayload("HeaderBar", fields);
}

const std::string& HeaderBarData::getData(const std::string& name) const {
  static const std::string none;
  const auto found = data.find(name);
  return found == data.end() ? none : found->second;
}

NotificationIconData::NotificationIconData(const std::string& xml) {
  readPayload(xml, "NotificationIconData", fieldsOf(*this));
}

std::string NotificationIconData::toXmlString() const {
  NotificationIconData icon = *this;
  return writePayload("NotificationIconData", fieldsOf(icon));
}

NotificationIconData::NotificationIconType NotificationIconData::getIconTypeFromString(
    const std::string& text) {
  return valueOf(text, kIconTypes);
}

std::string NotificationIconData::getStringOfIconType(NotificationIconType type) {
  return textOf(type, kIconTypes);
}

PinData::PinData(const std::string& xml) {
  readPayload(xml, "PinData", fieldsOf(*this));
}

std::string PinData::toXmlString() const {
  PinData pin = *this;
  return writePayload("PinData", fieldsOf(pin));
}

PinData::PinType PinData::getPinTypeFromString(const std::string& text) {
  return valueOf(text, kPinTypes);
}

std::string PinData::getStringOfPinType(PinType type) {
  return textOf(type, kPinTypes);
}

}  // namespace velto::ProductsPanel
