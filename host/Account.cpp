#include "host/Account.h"

#include "yelmutils/XmlBuilder.h"

namespace host {

std::string Account::proxyDocument() const {
  const std::string user = proxyUser.get();
  if (user.empty()) return "";
  return YELMUtils::buildXml("proxy-preferences",
                             {{"proxy-user", user}, {"proxy-password", proxyPassword.get()}});
}

std::string Account::featureDocument() const {
  if (features.empty()) return "";
  YELMUtils::XmlBuilder document("<feature-response/>");
  for (const auto& [name, feature] : features) {
    const YELMUtils::XmlElement entry = document.root().add(
        "feature-entry", "",
        {{"id", "com.velto.yelm." + name}, {"state", feature.isOn ? "ON" : "OFF"}});
    if (!feature.data.empty()) entry.add("data", feature.data);
  }
  return document.text();
}

}  // namespace host
