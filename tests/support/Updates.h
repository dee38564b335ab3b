#pragma once

#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "catalog/UpdatesContainer.h"
#include "tests/support/PanelState.h"
#include "yelmutils/XMLParser.h"

namespace test {

// One entry of the updater's document, named by its id, with the channels that recommend it.
inline std::string update(const std::string& refID, const std::vector<std::string>& channelIDs,
                          const std::string& elements = "") {
  std::string recommendations;
  for (const std::string& id : channelIDs) {
    recommendations += "<Recommendation><ChannelID>" + id + "</ChannelID></Recommendation>";
  }
  return "<UpdateRef RefID=\"" + refID + "\"><DisplayName default=\"en_US\"><en_US>" + refID +
         "</en_US></DisplayName><Description default=\"en_US\"><en_US>Fixes</en_US></Description>" +
         elements + "<RecommendationList>" + recommendations + "</RecommendationList></UpdateRef>";
}

// What the interface layer says of a channel that is for one product. With the payload type "STI"
// its updates have a row of their own.
inline std::string channelReply(const std::string& productCode,
                                const std::string& payloadType = "") {
  return "<output><hasLEIDorIcon>true</hasLEIDorIcon><topLevelVeltoCodes><veltoCode>" +
         productCode + "</veltoCode></topLevelVeltoCodes><payloadDisplayName>Viewer" +
         "</payloadDisplayName><payloadType>" + payloadType + "</payloadType></output>";
}

// Adds the entries to the updates that are offered.
inline void offerUpdates(PanelState& panel, const std::string& entries) {
  YELMUtils::XMLParser document;
  ASSERT_TRUE(document.initWithXMLString("<Updates>" + entries + "</Updates>"));
  for (const YELMUtils::XmlNode update : YELMUtils::XmlNode(document).children("UpdateRef")) {
    panel.session.updatesContainer->addUpdateInfo(update, &panel.session);
  }
}

// Offers one that is for the row.
inline void offerUpdate(PanelState& panel, velto::ProductsPanel::ProductSessionData& row,
                        const std::string& refID, const std::string& elements = "") {
  offerUpdates(panel, update(refID, {}, elements));
  row.updateData.applicableRefIDs.insert(refID);
}

// Takes the entries in the place of the earlier ones, as an updates run does.
inline void replaceUpdates(PanelState& panel, const std::string& entries) {
  panel.session.updatesContainer->resetUpdatesData();
  offerUpdates(panel, entries);
  panel.session.productsContainer->createAllStandAlondProducts(&panel.session);
}

}  // namespace test
