/*
 * Checks how a row collects the updates meant for its product codes, and what it can still tell
 * about them later. Updates reach a row through channels: the host says which product a channel is
 * for, and the row keeps the reference IDs and the channels that match. The texts are looked up in
 * the shared UpdatesContainer when they are asked for, so they follow changes there, while the
 * count stays as it was until the row is initialised again.
 */
#include "catalog/ProductUpdateSessionData.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "catalog/RecommendingProductsInfo.h"
#include "tests/support/InterfaceLayer.h"
#include "tests/support/Panel.h"
#include "tests/support/Updates.h"

namespace velto::ProductsPanel {
namespace {

using test::update;
using testing::ElementsAre;
using testing::IsEmpty;
using Texts = std::vector<std::string>;

class ProductUpdateSessionDataTest : public testing::Test {
 protected:
  // Each channel is for the product with the code of its last letter. OWN-A has a row of its own.
  ProductUpdateSessionDataTest() {
    panel.host.answer("getApplicableVeltoCodes", [](const MessageObject& request) {
      // The answer is cut from the request: the character before the closing tag is the product
      // code, so X-A gives A. Channel names must therefore end in a code of one letter.
      const std::size_t end = request.xmlData.find("</recommendingChannel>");
      const bool hasOwnRow = request.xmlData.find("OWN") != std::string::npos;
      return test::channelReply(request.xmlData.substr(end - 1, 1), hasOwnRow ? "STI" : "");
    });
    // R1 comes through two channels and must count once. R2 is the one that needs a restart. R4 is
    // for A too, but its channel has a row of its own, so a plain row for A must not take it.
    test::replaceUpdates(panel, update("R1", {"X-A", "Z-A"}) +
                                    update("R2", {"X-A"}, "<NeedsReboot>1</NeedsReboot>") +
                                    update("R3", {"Y-B"}) + update("R4", {"OWN-A"}));
  }

  Texts channelIDs() const {
    Texts ids;
    for (const RecommendingProductsInfo* channel : data.includedChannels) {
      ids.push_back(channel->channelID);
    }
    return ids;
  }

  test::Panel panel;
  UpdatesContainer& updates = *panel.session.updatesContainer;
  ProductUpdateSessionData data;
};

TEST_F(ProductUpdateSessionDataTest, TakesTheUpdatesThatAreForTheProduct) {
  // One object serves all cases, so each call must replace what the one before had found; the
  // empty results at the end depend on that. IDs and channels come out sorted, whatever the order
  // of the codes.
  const struct {
    Texts productCodes;
    Texts refIDs;
    Texts channelIDs;
  } cases[] = {
      {{"A"}, {"R1", "R2"}, {"X-A", "Z-A"}},
      {{"C", "B"}, {"R3"}, {"Y-B"}},
      {{"B", "A"}, {"R1", "R2", "R3"}, {"X-A", "Y-B", "Z-A"}},
      {{"C"}, {}, {}},
      {{}, {}, {}},
  };
  for (const auto& [codes, refIDs, expectedChannels] : cases) {
    data.initProductUpdateSession(&updates, codes);
    EXPECT_EQ(Texts(data.applicableRefIDs.begin(), data.applicableRefIDs.end()), refIDs);
    EXPECT_EQ(data.applicableUpdateCount, static_cast<int>(refIDs.size()));
    EXPECT_EQ(channelIDs(), expectedChannels);
  }
}

TEST_F(ProductUpdateSessionDataTest, ARestartIsNeededForWhatIsOnOffer) {
  // Going from A back to B must clear the flag, because R2 is no longer on offer.
  data.initProductUpdateSession(&updates, {"B"});
  EXPECT_FALSE(data.needsReboot);
  data.initProductUpdateSession(&updates, {"A"});
  EXPECT_TRUE(data.needsReboot);
  data.initProductUpdateSession(&updates, {"B"});
  EXPECT_FALSE(data.needsReboot);
  data.initProductUpdateSession(&updates, {"A"});
  data.resetupdatesData();
  EXPECT_FALSE(data.needsReboot);
  EXPECT_EQ(data.applicableUpdateCount, 0);
  EXPECT_THAT(data.applicableRefIDs, IsEmpty());
  EXPECT_THAT(data.includedChannels, IsEmpty());
}

TEST_F(ProductUpdateSessionDataTest, AStandAloneRowHasItsOwnChannelOnly) {
  EXPECT_EQ(data.getProdViewContextForStandAloneProducts(), "");
  data.initProductUpdateSessionForStandAloneProd(
      updates.getRecommendingProductsMap().at("OWN-A").get());
  EXPECT_EQ(data.getProdViewContextForStandAloneProducts(), "OWN-A");
  EXPECT_EQ(data.applicableUpdateCount, 0);
  // R1 and R2 are for A as well, but this row looks no further than its own channel, which leaves
  // R4. Each call counts afresh, so B alone brings the count back to 0 while the channel stays.
  data.addApplicableUpdates({"B", "A"});
  EXPECT_THAT(data.applicableRefIDs, ElementsAre("R4"));
  EXPECT_EQ(data.applicableUpdateCount, 1);
  data.addApplicableUpdates({"B"});
  EXPECT_EQ(data.applicableUpdateCount, 0);
  EXPECT_THAT(channelIDs(), ElementsAre("OWN-A"));
}

TEST_F(ProductUpdateSessionDataTest, TellsWhatTheUpdatesAre) {
  const test::LogCapture log;
  data.initProductUpdateSession(&updates, {"A"});
  // The old entry must be gone afterwards: the list is filled anew, not added to.
  Texts texts{"old"};
  data.getIncludedUpdatesInfo(texts);
  EXPECT_THAT(texts, ElementsAre("R1: Fixes", "R2: Fixes"));
  data.logIncludedUpdates("DRAW");
  EXPECT_TRUE(log.has(30,
                      "ProductUpdateSessionData::logIncludedUpdates .This product DRAW has updates "
                      "refIDs R1,R2,"));

  // A row keeps its count while the next run reads the updates anew.
  test::replaceUpdates(panel, update("R2", {}));
  // R1 has left the container, so it is logged and passed over, and R2 is still found by its ID.
  data.getIncludedUpdatesInfo(texts);
  EXPECT_THAT(texts, ElementsAre("R2: Fixes"));
  EXPECT_EQ(data.applicableUpdateCount, 2);
  EXPECT_TRUE(log.has(40,
                      "Inside ProductUpdateSessionData::getIncludedUpdatesInfo. No Updateinfo "
                      "found for R1 refID"));
}

// One update is installed, and the next one is at work.
TEST_F(ProductUpdateSessionDataTest, OnlyTheRowThatIsUpdatedNamesWhatIsInstalled) {
  ProductUpdateSessionData other;
  data.initProductUpdateSession(&updates, {"A"});
  other.initProductUpdateSession(&updates, {"A"});
  // R1 is marked while it is still in the container. The mark belongs to this row, so the other
  // one, which had the same updates, stops naming R1 at once.
  data.keepNaming("R1");
  updates.removeUpdate("R1");
  Texts texts;
  data.getIncludedUpdatesInfo(texts);
  EXPECT_THAT(texts, ElementsAre("R1: Fixes", "R2: Fixes"));
  other.getIncludedUpdatesInfo(texts);
  EXPECT_THAT(texts, ElementsAre("R2: Fixes"));
  data.nameOnlyOffered();
  data.getIncludedUpdatesInfo(texts);
  EXPECT_THAT(texts, ElementsAre("R2: Fixes"));
}

TEST_F(ProductUpdateSessionDataTest, ReadsTheUpdatesOfAnInstalledProductAnew) {
  panel.host.answer("getIfProdInstalledInLang", test::kInstalled);
  // This replaces the fixture's answer, as the product here has the code {A}.
  panel.host.answer("getApplicableVeltoCodes", test::channelReply("{A}"));
  ProductSessionData* row = panel.addRow("AAAA", "1.0");
  row->localizedProduct->productCode = "{A}";
  // A stale code, which the first resolve must clear when it reads what is installed.
  row->installedPackageCodes = {"removed"};
  row->isUpdateCompleted = true;
  QZMGlobalCommonUtils::resolveUpdatesForActiveSession(row);
  EXPECT_THAT(row->installedCodes, ElementsAre("{A}"));
  EXPECT_THAT(row->installedPackageCodes, IsEmpty());
  EXPECT_EQ(row->productMode, ProductMode::INSTALLED) << "there is no update";
  EXPECT_TRUE(row->isUpdateCompleted);

  test::offerUpdates(panel, test::update("AAAA/1.0.1", {"ALPHA"}));
  // Counted after the updates are offered, so that the comparison covers the second resolve alone.
  const std::size_t questions = panel.host.messages().size();
  QZMGlobalCommonUtils::resolveUpdatesForActiveSession(row);
  EXPECT_EQ(panel.host.messages().size(), questions) << "the row knows what is installed";
  EXPECT_EQ(row->productMode, ProductMode::UPDATE);
  // A finished update stays finished until there is another one to install.
  EXPECT_FALSE(row->isUpdateCompleted);
}

}  // namespace
}  // namespace velto::ProductsPanel
