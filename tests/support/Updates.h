#pragma once

#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "catalog/UpdatesContainer.h"
#include "tests/support/PanelState.h"
#include "yelmutils/XMLParser.h"

namespace test {

// Returns an entry of the updater's document. The update is named after its id, and has these
// channels.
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

// Returns what the interface layer says about a channel that is for one product. With the payload
// type "STI", its updates have a row of their own.
inline std::string channelReply(const std::string& productCode,
                                const std::string& payloadType = "") {
  return "<output><hasLEIDorIcon>true</hasLEIDorIcon><topLevelVeltoCodes><veltoCode>" +
         productCode + "</veltoCode></topLevelVeltoCodes><payloadDisplayName>Viewer" +
         "</payloadDisplayName><payloadType>" + payloadType + "</payloadType></output>";
}

// Adds these entries to the updates on offer.
inline void offerUpdates(PanelState& panel, const std::string& entries) {
  YELMUtils::XMLParser document;
  ASSERT_TRUE(document.initWithXMLString("<Updates>" + entries + "</Updates>"));
  for (const YELMUtils::XmlNode update : YELMUtils::XmlNode(document).children("UpdateRef")) {
    panel.session.updatesContainer->addUpdateInfo(update, &panel.session);
  }
}

// Adds an update for this row to those on offer.
inline void offerUpdate(PanelState& panel, velto::ProductsPanel::ProductSessionData& row,
                        const std::string& refID, const std::string& elements = "") {
  offerUpdates(panel, update(refID, {}, elements));
  row.updateData.applicableRefIDs.insert(refID);
}

// Replaces the updates on offer by these entries, as an updates run does.
inline void replaceUpdates(PanelState& panel, const std::string& entries) {
  panel.session.updatesContainer->resetUpdatesData();
  offerUpdates(panel, entries);
  panel.session.productsContainer->createAllStandAlondProducts(&panel.session);
}

}  // namespace test
