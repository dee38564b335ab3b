#include "ui/RefreshProductsArrayListCommand.h"

#include <map>
#include <string>
#include <utility>
#include <vector>

#include "catalog/ProductSessionData.h"
#include "catalog/ProductsContainer.h"
#include "core/base/ManagerServices.h"
#include "core/base/NotificationBodies.h"
#include "global/GlobalDataProxy.h"
#include "global/GlobalSessionProxy.h"
#include "sessions/SessionRegistries.h"
#include "updates/UpdateDescriptions.h"
#include "yelmutils/Log.h"
#include "yelmutils/XmlBuilder.h"

namespace velto::ProductsPanel {

using YELMUtils::XmlBuilder;
using YELMUtils::XmlElement;

namespace {

using Sections = std::map<std::string, std::vector<ProductSessionData*>>;

// Returns the category's name in the user's language, or else in English.
std::string categoryName(const channelSpecificInfo& channel, const std::string& locale,
                         const std::string& key) {
  const auto& names = channel.categoryLocalizedNames;
  auto name = names.find({locale, key});
  if (name == names.end()) name = names.find({"en_US", key});
  return name == names.end() ? "" : name->second;
}

// Adds the categories by which the user can filter the list. Those of the first catalogue channel
// count for all.
void addCategories(XmlBuilder& list) {
  const XmlElement categories = list.addGroup("categoriesInfo");
  const auto* session = findProxy<GlobalSessionProxy>();
  if (session->catalogueChannels.empty()) return;
  const channelSpecificInfo& channel = session->catalogueChannels.begin()->second;
  for (const auto& [key, filterOrder] : channel.categoryFilterOrder) {
    YELMUtils::XmlFields attributes{{"name", key}, {"filterOrder", filterOrder}};
    std::erase_if(attributes, [](const auto& attribute) { return attribute.second.empty(); });
    categories.add("category", categoryName(channel, session->getCurrentOSLocale(), key),
                   attributes);
  }
}

// Adds the sections with their rows. Returns the element that contains the rows.
XmlElement addProducts(XmlBuilder& list, const Sections& sections, bool withBusyRows) {
  const XmlElement installedCounts = list.addGroup("subsectionInstalledCount");
  const XmlElement objects = list.addGroup("objects");
  for (const auto& [section, rows] : sections) {
    int installedCount = 0;
    for (ProductSessionData* row : rows) {
      const bool isBusy = row->isWorkflowShown();
      if (isBusy && !withBusyRows) continue;
      const bool isListed = !row->getProductRowUIXml(section, true, objects).empty();
      if (isListed && !isBusy && row->subSection == "installed") ++installedCount;
    }
    installedCounts.add(section, std::to_string(installedCount));
  }
  return objects;
}

// Says which earlier messages this list replaces. Without the busy rows it replaces only the
// others. The first list contains something that no later one repeats, so at least one window has
// to get it.
ViewSubject subjectOf(bool isFullRefresh, bool isFirst) {
  return {.name = isFullRefresh ? "list" : "list/resting rows", .isWhole = true, .isOwed = isFirst};
}

// Whether the run has found out about all products. Before that, an empty list doesn't mean that
// there are none.
bool areAllProductsKnown() {
  return findProxy<GlobalSessionProxy>()->currentGlobalState >=
         GlobalSessionProxy::SHOW_ALL_PRODUCTS_INFO_STATE;
}

}  // namespace

RefreshProductsArrayListCommand::RefreshProductsArrayListCommand() {
  on(notifications::RefreshProductsArrayListCommand::REFRESH_PRODUCTS_ARRAY_LIST_COMMAND,
     &RefreshProductsArrayListCommand::run);
}

void RefreshProductsArrayListCommand::run(const ProductListRefreshBody* body) {
  // The user signs out: the spinner stays.
  if (findProxy<ProductsSessionProxy>()->isQuittingAll) return;
  // The error of a failed run stays: its button is the only way to go on.
  if (findProxy<GlobalSessionProxy>()->currentStateStatus == GlobalSessionProxy::FAILED) return;
  const auto [isFullRefresh, notifyAvailableUpdates] = body ? *body : ProductListRefreshBody();
  // Since something was installed or another language chosen, other updates may be on offer. Their
  // descriptions are still missing.
  if (areAllProductsKnown()) {
    QZMGlobalCommonUtils::downloadZVUpdateDescriptions({.awaitsProfile = false});
  }
  if (notifyAvailableUpdates) {
    using namespace notifications::SendAvailableUpdatesNotificationCommand;
    notify(SEND_NEW_VERSION_UPDATES_NOTIFICATION_COMMAND);
    notify(SEND_AVAILABLE_UPDATES_NOTIFICATION_COMMAND);
  }
  Sections sections;
  productsContainer().getAllApplicableProductsToShowOnUI(sections);
  if (sections.empty() && !areAllProductsKnown()) return;  // the spinner stays

  auto* data = findProxy<GlobalDataProxy>();
  data->hasCurrentVersionUpdates = false;
  XmlBuilder list("<productsInfo/>");
  list.add("databaseInfo", "");
  const bool isFirst = !std::exchange(data->isShowFilterVersionSent, true);
  if (isFirst) list.add("showFilterVersion", "");
  list.addGroup("actionDetails").add(isFullRefresh ? "RefreshAll" : "UpdateProducts");
  addAppropriateBannerData(list);
  addCategories(list);
  getPrevVerisonObjectXml(addProducts(list, sections, isFullRefresh));
  addUpdateAllRow(list);
  addProcessingSectionInfo(list);

  if (kLogMessageFnPtr.load() != nullptr) {  // without a log, the long text needn't be written
    PANEL_LOG(Detail, "ShowProdArray", "The ui xml is %s", list.text().c_str());
  }
  managerServices().sendPropertyChangeEventToUI("productsAppListChanged", std::move(list),
                                                subjectOf(isFullRefresh, isFirst));
}

}  // namespace velto::ProductsPanel
