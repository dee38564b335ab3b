#include "localisation/LocalizationRequest.h"

#include "core/host/ProcessMessageManager.h"
#include "yelmutils/XMLParser.h"
#include "yelmutils/XmlBuilder.h"

namespace velto::ProductsPanel {

using YELMUtils::XMLParser;

namespace {

std::string documentOf(const LocalizationRequest& request,
                       const std::vector<std::string>& toLocalize) {
  return YELMUtils::XmlBuilder("<localize/>")
      .add("appletID", request.appletID)
      .add("appletVersion", request.appletVersion)
      .add("path", request.dictionaryPath)
      .addList("localizeData", "data", toLocalize)
      .text();
}

}  // namespace

std::vector<LocalizationRequest::Answer> LocalizationRequest::ask(
    ProcessMessageManager& sender, const std::vector<std::string>& toLocalize) const {
  XMLParser reply;
  std::vector<Answer> answers;
  if (!reply.initWithXMLString(sender.sendSyncMessageToApplet(
          "LocManager_CoreExt", "1.0", "LocalizeData", documentOf(*this, toLocalize)))) {
    return answers;
  }
  int count = 0;
  void* const nodes = reply.getNodeListForXQuery("//localizedData/data", &count);
  for (int i = 0; i < count; ++i) {
    void* const node = reply.getNodeAtIndexFromNodeList(nodes, i);
    Answer& answer = answers.emplace_back(reply.getAttrsMapOfNode(node)["toLocalize"]);
    reply.getNodeValueAtIndexFromNodeList(nodes, i, answer.text);
  }
  return answers;
}

std::string LocalizationRequest::ask(ProcessMessageManager& sender,
                                     const std::string& toLocalize) const {
  const std::vector<Answer> answers = ask(sender, std::vector{toLocalize});
  return answers.empty() ? std::string() : answers.front().text;
}

}  // namespace velto::ProductsPanel
