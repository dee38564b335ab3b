#include "catalog/UpdatesPreference.h"

#include "yelmutils/XMLParser.h"
#include "yelmutils/XmlNode.h"

namespace velto::ProductsPanel {

using YELMUtils::XmlNode;

bool UpdatesPreference::setPreference(const std::string& preferencesXml) {
  YELMUtils::XMLParser document;
  if (!document.initWithXMLString(preferencesXml)) return false;
  for (const XmlNode preferences : XmlNode(document).descendants("Preferences")) {
    for (const XmlNode channel : preferences.items("ChannelsEnabled", "Channel")) {
      const std::string id = channel.attribute("ChannelID");
      const std::string enabled = channel.attribute("enabled");
      if (!id.empty() && !enabled.empty()) channelEnabled[id] = enabled == "1";
    }
  }
  return true;
}

bool UpdatesPreference::isChannelSuppressed(const std::string& channelID) const {
  const auto channel = channelEnabled.find(channelID);
  return channel != channelEnabled.end() && !channel->second;
}

}  // namespace velto::ProductsPanel
