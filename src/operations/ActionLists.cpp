#include "operations/ActionLists.h"

#include "core/host/ProcessMessageManager.h"
#include "yelmutils/XMLParser.h"
#include "yelmutils/XmlBuilder.h"
#include "yelmutils/XmlNode.h"

namespace velto::ProductsPanel {

namespace {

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

Actions fetchActions(const std::string& actionList, bool isInstalled) {
  const std::string request = YELMUtils::buildXml(
      "data",
      {{"actionListID", actionList}, {"phase", isInstalled ? "PostInstall" : "PreInstall"}});
  return getActionsMapfromXML(GetMessageManager()->sendSyncMessageToApplet(
      "K7Container_BL", "1.0", "GetActionsForId", request));
}

bool isLaunch(const Action& action) {
  return action == Action("Launch", "true");
}

}  // namespace velto::ProductsPanel
