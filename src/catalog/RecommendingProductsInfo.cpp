#include "catalog/RecommendingProductsInfo.h"

#include <algorithm>

#include "catalog/UpdatesPreference.h"
#include "clients/JobDocument.h"
#include "clients/ProductsAppIL.h"
#include "global/GlobalSessionProxy.h"
#include "yelmutils/Log.h"

namespace velto::ProductsPanel {

namespace {

constexpr char kComponent[] = "RecommendingProductsInfo";
constexpr char kForAllProducts[] = "ALL";

}  // namespace

bool RecommendingProductsInfo::initRecommendingProd(const std::string& id,
                                                    GlobalSessionProxy* sessionProxy) {
  if (sessionProxy->updatesPreference->isChannelSuppressed(id)) {
    PANEL_LOG(Warning, kComponent, "updates preference says that channellID = %s is spressed",
              id.c_str());
    return false;
  }
  channelID = id;
  if (id == kForAllProducts) {
    PANEL_LOG(Warning, kComponent, "recommending channel with type ALL is found");
    return false;
  }
  JobDocument request;
  request.add("recommendingChannel", id)
      .add("tempPath", sessionProxy->globalSessionData.getSessionInfoForIcon().tempPath)
      .add("hiDPI", "true");
  const std::string reply =
      interfaceLayer().sendMessageSync("getApplicableVeltoCodes", request.text());
  if (ProductsAppIL::checkForErrorInNativeOutputResult(reply)) {
    PANEL_LOG(Error, kComponent,
              "Failed to get the applicable parent velto codes for the recommending channel - %s",
              id.c_str());
    return false;
  }
  return initProdInfoWithNativeXml(reply);
}

bool RecommendingProductsInfo::initProdInfoWithNativeXml(const std::string& reply) {
  PANEL_LOG(Detail, kComponent, "The native xml  for channel [ %s ] is %s", channelID.c_str(),
            reply.c_str());
  JobReply answer(reply);
  if (answer.value("/output/hasLEIDorIcon") != "true") return false;
  for (const std::string& code : answer.values("//topLevelVeltoCodes/veltoCode")) {
    parentProductCodes.insert(code);
  }
  channelDisplayName = answer.value("/output/payloadDisplayName");
  recommendingType = answer.value("/output/payloadType") == "STI" ? STAND_ALONE : REGULAR;
  return true;
}

bool RecommendingProductsInfo::isChannelIncludedInInputProduct(
    const std::set<std::string>& productCodes) const {
  return channelID == kForAllProducts ||
         std::ranges::any_of(parentProductCodes,
                             [&](const std::string& code) { return productCodes.contains(code); });
}

}  // namespace velto::ProductsPanel
