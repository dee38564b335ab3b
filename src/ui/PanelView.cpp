#include "ui/PanelView.h"

#include "core/base/ManagerServices.h"
#include "core/host/ProcessMessageManager.h"
#include "yelmutils/XmlBuilder.h"

namespace velto::ProductsPanel {

namespace {

// Tells the product list to do something with the rows that it has. `more` is markup.
void sendListAction(const std::string& action, const std::string& more,
                    const ViewSubject& subject) {
  managerServices().sendPropertyChangeEventToUI(
      "productsAppListChanged",
      YELMUtils::XmlBuilder("<productsInfo><databaseInfo/><actionDetails><" + action +
                            "/></actionDetails>" + more + "</productsInfo>"),
      subject);
}

}  // namespace

void QZMGlobalCommonUtils::showSpinner() {
  // The spinner replaces the list and the error of the whole panel.
  sendListAction("ShowSpinner", "", {.name = "list", .isWhole = true});
}

void QZMGlobalCommonUtils::autoScrollProduct(const std::string& context) {
  sendListAction("autoScrollProduct",
                 "<prodContext>" + YELMUtils::escapeXml(context) + "</prodContext>",
                 {.name = "list/scroll", .isWhole = true, .isForOneView = true});
}

void QZMGlobalCommonUtils::showSelfTab() {
  ProcessMessageManager* manager = GetMessageManager();
  manager->sendSyncMessageToApplet("K7Container_BL", "1.0", "ShowTab",
                                   YELMUtils::buildXml("data", {{"TabId", manager->appletID}}));
}

}  // namespace velto::ProductsPanel
