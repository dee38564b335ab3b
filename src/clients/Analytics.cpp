#include "clients/Analytics.h"

#include "core/base/Notify.h"
#include "yelmutils/XmlBuilder.h"

namespace velto::ProductsPanel {

void sendAnalyticsEvent(ETSInfoVO& event) {
  notify(notifications::SendAnalyticsCommand::SEND_ANALYTICS_COMMAND, &event);
}

void sendAnalyticsEvent(const std::string& name, SingleProductSession* session,
                        const std::map<std::string, std::string>& extraAttributes) {
  ETSInfoVO event;
  event.eventName = name;
  event.productSession = session;
  event.extraAttributes = extraAttributes;
  sendAnalyticsEvent(event);
}

namespace Analytics {

bool ETSEvent::addEventAttribute(const char* name, const char* value) {
  if (name == nullptr || value == nullptr) return false;
  attributes.emplace_back(name, value);
  return true;
}

bool ETSEvent::toXMLString(std::string& xml) const {
  YELMUtils::XmlBuilder event("<event/>");
  event.add("eventCode", eventCode);
  const std::pair<const char*, const std::string&> optional[] = {
      {"eventSubCode", eventSubCode},
      {"userGuid", userGuid},
      {"eventReqActionCode", eventReqActionCode},
      {"userTID", userTID},
      {"blob", blob},
  };
  for (const auto& [name, text] : optional) {
    if (!text.empty()) event.add(name, text);
  }
  const YELMUtils::XmlElement parameters = event.addGroup("eventParamData");
  for (const auto& [name, value] : attributes) {
    parameters.add("eventParam", value, {{"name", name}});
  }
  return event.document().getXMLString(xml);
}

}  // namespace Analytics

}  // namespace velto::ProductsPanel
