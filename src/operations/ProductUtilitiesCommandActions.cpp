#include <map>
#include <string>
#include <utility>

#include "catalog/ProductSessionData.h"
#include "core/base/ManagerServices.h"
#include "core/host/ProcessMessageManager.h"
#include "operations/ProductUtilitiesCommand.h"
#include "yelmutils/XMLParser.h"
#include "yelmutils/XmlBuilder.h"
#include "yelmutils/XmlNode.h"

// What the request for an install wants done before or after it. The container keeps these lists.
namespace velto::ProductsPanel {

namespace {

// Name and value by sequence, which is a text: 10 comes before 2.
using Actions = std::map<std::string, std::pair<std::string, std::string>>;

Actions getActionsMapfromXML(const std::string& reply) {
  Actions actions;
  YELMUtils::XMLParser list;
  void* root = nullptr;
  if (reply.empty() || !list.initWithXMLString(reply) || !list.getRootNode(root)) return actions;
  int count = 0;
  void* const children = list.getChildrenNodeList(root, &count);
  for (int i = 0; i < count; ++i) {
    const YELMUtils::XmlNode action(list.getNodeAtIndexFromNodeList(children, i));
    actions[action.attribute("sequence")] = {action.attribute("name"), action.text()};
  }
  return actions;
}

}  // namespace

void ProductUtilitiesCommand::performInsallActions(ProductSessionData* row, bool isInstalled) {
  if (row == nullptr) return;
  const std::string request =
      YELMUtils::buildXml("data", {{"actionListID", row->requestSource},
                                   {"phase", isInstalled ? "PostInstall" : "PreInstall"}});
  const Actions actions = getActionsMapfromXML(GetMessageManager()->sendSyncMessageToApplet(
      "K7Container_BL", "1.0", "GetActionsForId", request));
  for (const auto& [sequence, action] : actions) {
    const auto& [name, value] = action;
    if (isInstalled && name == "Launch" && value == "true") {
      notify(notifications::ProductUtilitiesCommand::LAUNCH_APP_COMMAND, row);
    } else if (!isInstalled && name == "SetCategory") {
      managerServices().SendFilterChangeToUI(value);
    }
  }
}

}  // namespace velto::ProductsPanel
