/*
 * Collects the updates on offer for one row and keeps their ids, their count, whether one needs a
 * reboot, and the texts to show. Channels are included first, and addApplicableUpdates() then
 * derives the rest from them, so it has to run again after the channels change. Details of an
 * update are looked up by id in the session's updates container when needed, except for installed
 * updates, whose texts are kept here. At the end, a row's updates are resolved for a session,
 * which may switch the row to update mode.
 */
#include "catalog/ProductUpdateSessionData.h"

#include "catalog/LocalizedProduct.h"
#include "catalog/ProductSessionData.h"
#include "catalog/RecommendingProductsInfo.h"
#include "catalog/UpdateInfo.h"
#include "catalog/UpdatesContainer.h"
#include "core/base/Notify.h"
#include "global/GlobalSessionProxy.h"
#include "yelmutils/Log.h"

namespace velto::ProductsPanel {

namespace {

constexpr char kComponent[] = "ProductUpdateSessionData";

// The result can be null for an id without information, so callers have to check it.
const UpdateInfo* findUpdate(const std::string& refID) {
  return findProxy<GlobalSessionProxy>()->updatesContainer->getUpdateforRefID(refID);
}

std::string textOf(const UpdateInfo& update) {
  return update.displayName + ": " + update.description;
}

}  // namespace

void ProductUpdateSessionData::resetupdatesData() {
  applicableRefIDs.clear();
  applicableUpdateCount = 0;
  needsReboot = false;
  includedChannels.clear();
  installedUpdates.clear();
}

void ProductUpdateSessionData::initProductUpdateSession(
    UpdatesContainer* updates, const std::vector<std::string>& productCodes) {
  // Replaces the channels from an earlier call. The log below reads the first code, so the list
  // must not be empty if a channel is found.
  includedChannels = updates->getRegularChannelsFor(productCodes);
  for (const RecommendingProductsInfo* channel : includedChannels) {
    PANEL_LOG(Info, kComponent, "Recommending Channel - (%s) is included in the product (%s)",
              channel->channelID.c_str(), productCodes.front().c_str());
  }
  addApplicableUpdates({productCodes.begin(), productCodes.end()});
}

void ProductUpdateSessionData::initProductUpdateSessionForStandAloneProd(
    RecommendingProductsInfo* channel) {
  // The ids and the count are cleared but the channels aren't, so repeated calls gather several
  // channels in the row.
  applicableRefIDs.clear();
  applicableUpdateCount = 0;
  includedChannels.push_back(channel);
  PANEL_LOG(Info, kComponent,
            "Recommending Channel - %s is included in the standalone product list",
            channel->channelDisplayName.c_str());
}

void ProductUpdateSessionData::addApplicableUpdates(const std::set<std::string>& productCodes) {
  applicableRefIDs.clear();
  needsReboot = false;
  installedUpdates.clear();
  for (const RecommendingProductsInfo* channel : includedChannels) {
    if (channel->isChannelIncludedInInputProduct(productCodes)) addUpdatesOf(*channel);
  }
  // Stored once the set is complete, so another thread never reads a partial count from the loop.
  applicableUpdateCount = static_cast<int>(applicableRefIDs.size());
}

// An update that two channels recommend counts once.
void ProductUpdateSessionData::addUpdatesOf(const RecommendingProductsInfo& channel) {
  for (const std::string& refID : channel.updateRefIDs) {
    // If two channels list "DRAW/15.0.1", the second insertion fails and the count stays 1. An id
    // without information still counts, but can't ask for a reboot.
    if (!applicableRefIDs.insert(refID).second) continue;
    const UpdateInfo* update = findUpdate(refID);
    if (update != nullptr && update->needsReboot) needsReboot = true;
  }
}

void ProductUpdateSessionData::keepNaming(const std::string& refID) {
  // Stores the finished text, so it can still be shown when the container no longer has the
  // update. An unknown id stores nothing.
  if (const UpdateInfo* update = findUpdate(refID)) installedUpdates[refID] = textOf(*update);
}

void ProductUpdateSessionData::logIncludedUpdates(const std::string& productCode) const {
  std::string ids;
  for (const std::string& refID : applicableRefIDs) ids += refID + ",";
  PANEL_LOG(Info, kComponent,
            "ProductUpdateSessionData::logIncludedUpdates .This product %s has updates refIDs %s",
            productCode.c_str(), ids.c_str());
}

std::string ProductUpdateSessionData::getProdViewContextForStandAloneProducts() const {
  return includedChannels.empty() ? "" : includedChannels.front()->channelID;
}

void ProductUpdateSessionData::getIncludedUpdatesInfo(std::vector<std::string>& texts) const {
  texts.clear();
  // The texts follow the sorted order of the ids, not that of the channels.
  for (const std::string& refID : applicableRefIDs) {
    const auto installed = installedUpdates.find(refID);
    if (installed != installedUpdates.end()) {
      texts.push_back(installed->second);
    } else if (const UpdateInfo* update = findUpdate(refID)) {
      texts.push_back(textOf(*update));
    } else {
      // The update is left out of the texts though it is in the count, so there can be fewer texts
      // than applicableUpdateCount says.
      PANEL_LOG(Warning, kModuleName,
                "Inside ProductUpdateSessionData::getIncludedUpdatesInfo. No Updateinfo found for "
                "%s refID",
                refID.c_str());
    }
  }
}

void QZMGlobalCommonUtils::resolveUpdatesForActiveSession(ProductSessionData* row) {
  const std::string language = row->installLanguage();
  LocalizedProduct* languageSet = row->baseProduct->getLocalizedProductForLocale(language, false);
  // Product codes that the row already has are trusted, and the machine is asked only when there
  // are none. The package codes are cleared first so that old ones don't mix with the new result.
  if (languageSet && row->installedCodes.empty()) {
    row->installedPackageCodes.clear();
    languageSet->isProductInstalledOnMachine(language, row->installedCodes,
                                             row->installedPackageCodes);
  }
  row->populateUpdateSessionData(findProxy<GlobalSessionProxy>()->updatesContainer.get());
  // Without updates the row keeps its mode and its completion flag.
  if (row->updateData.applicableUpdateCount < 1) return;
  row->productMode = ProductMode::UPDATE;
  row->isUpdateCompleted = false;
}

}  // namespace velto::ProductsPanel
