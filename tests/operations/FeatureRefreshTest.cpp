/*
 * Checks what a refresh of the feature states makes of the host's reply. An entry sets the state
 * of its feature, an empty reply leaves the known states alone, and a well-formed reply without
 * entries forgets them.
 */
#include <gtest/gtest.h>

#include "operations/FeatureRefresh.h"
#include "tests/support/Panel.h"

namespace velto::ProductsPanel {
namespace {

TEST(FeatureRefresh, KeepsWhatIsKnownWithoutAnAnswer) {
  test::Panel panel;
  const FeatureContainer& features = panel.data.featureContainer;
  const char kName[] = "com.velto.yelm.dxv.v1.zvApps.DRAW";
  panel.host.answer("fetchFESData", std::string("<feature-response><feature-entry id=\"") + kName +
                                        "\" state=\"OFF\"/></feature-response>");
  refreshFESData();
  EXPECT_EQ(features.GetFeatureState(kName), FeatureContainer::DISABLED);
  const MessageObject request = panel.host.messages().back();
  EXPECT_EQ(request.targetID, "K7Container_BL");
  EXPECT_EQ(request.xmlData, "");
  EXPECT_FALSE(request.isAsync);

  panel.host.answer("fetchFESData", "");
  refreshFESData();
  // Still the state from the first reply: no answer is not the same as an answer without features.
  EXPECT_EQ(features.GetFeatureState(kName), FeatureContainer::DISABLED);
  panel.host.answer("fetchFESData", "<feature-response/>");
  refreshFESData();
  EXPECT_EQ(features.GetFeatureState(kName), FeatureContainer::ABSENT);
}

}  // namespace
}  // namespace velto::ProductsPanel
