/*
 * Sends small requests to the user interface and prepares the text of one error. The spinner and
 * the scrolling share sendListAction(), which wraps an action in the markup of a product list
 * change. The tab is shown through a message to another applet instead.
 */
#include "core/base/ManagerServices.h"
#include "core/host/ProcessMessageManager.h"
#include "global/QZMGlobalCommonUtils.h"
#include "ui/BaseErrorVo.h"
#include "yelmutils/XmlBuilder.h"

namespace velto::ProductsPanel {

namespace {

// Tells the product list to do something with the rows that it has. `more` is markup.
void sendListAction(const std::string& action, const std::string& more) {
  // Both parts go into the markup unescaped, so `action` must be a valid element name, and callers
  // must escape any text within `more`, as autoScrollProduct() does.
  managerServices().sendPropertyChangeEventToUI(
      "productsAppListChanged", "<productsInfo><databaseInfo/><actionDetails><" + action +
                                    "/></actionDetails>" + more + "</productsInfo>");
}

}  // namespace

void QZMGlobalCommonUtils::showSpinner() {
  sendListAction("ShowSpinner", "");
}

void QZMGlobalCommonUtils::autoScrollProduct(const std::string& context) {
  sendListAction("autoScrollProduct",
                 "<prodContext>" + YELMUtils::escapeXml(context) + "</prodContext>");
}

void QZMGlobalCommonUtils::showSelfTab() {
  ProcessMessageManager* manager = GetMessageManager();
  manager->sendSyncMessageToApplet("K7Container_BL", "1.0", "ShowTab",
                                   YELMUtils::buildXml("data", {{"TabId", manager->appletID}}));
}

void QZMGlobalCommonUtils::setConflictingProcessList(const std::vector<std::string>& first,
                                                     const std::vector<std::string>& second,
                                                     BaseErrorVo* error) {
  // One entry with default values goes ahead of the names. Entries that `error` already holds stay
  // in front of it.
  error->errorDescList.emplace_back();
  // Each name becomes an entry of its own with a hyphen as prefix, those of `first` before those
  // of `second`. Duplicates aren't removed.
  for (const auto* names : {&first, &second}) {
    for (const std::string& name : *names) {
      error->errorDescList.push_back({.valueParameter = BaseErrorVo::createDescriptionParamer(
                                          " " + name, descriptionParameter::TEXT),
                                      .prefixParameter = BaseErrorVo::createDescriptionParamer(
                                          "Hyphen", descriptionParameter::ZSTR)});
    }
  }
}

}  // namespace velto::ProductsPanel
