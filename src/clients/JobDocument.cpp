#include "clients/JobDocument.h"

#include "yelmutils/XmlBuilder.h"

namespace velto::ProductsPanel {

JobDocument::JobDocument(const std::string& text) {
  if (text.empty() || !xml.initWithXMLString(text)) xml.initWithXMLString("<dlmargs/>");
  xml.getRootNode(root);
}

JobDocument::JobDocument(const std::string& sessionKey, const std::string& operation)
    : JobDocument() {
  add("SessionKey", sessionKey).add("operation", operation);
}

JobDocument& JobDocument::add(const std::string& name, const std::string& value) {
  xml.addChildToNode(name, value, root);
  return *this;
}

JobDocument& JobDocument::addList(const std::string& name, const std::string& itemName,
                                  const std::vector<std::string>& items) {
  void* list = addGroup(name);
  for (const std::string& item : items) xml.addChildToNode(itemName, item, list);
  return *this;
}

void* JobDocument::addGroup(const std::string& name) {
  void* group = nullptr;
  xml.addChildToNode(name, "", root, group);
  return group;
}

std::string JobDocument::text() {
  std::string text;
  xml.getXMLString(text);
  return text;
}

JobReply::JobReply(const std::string& reply) {
  xml.initWithXMLString(reply);
}

bool JobReply::isError() {
  std::string result;
  return xml.stringValueForXQuery("//output/result", result) && result != "success";
}

bool JobReply::has(const std::string& query) {
  return xml.nodeExistsXQuery(query);
}

std::string JobReply::value(const std::string& query) {
  std::string value;
  xml.stringValueForXQuery(query, value);
  return value;
}

std::vector<std::string> JobReply::values(const std::string& query) {
  std::vector<std::string> values;
  xml.stringValueListForXQuery(query, values, nullptr);
  return values;
}

std::string errorDocument(const std::string& sessionKey, const std::string& errorType) {
  return YELMUtils::buildXml("output", {{"SessionKey", sessionKey}, {"errorType", errorType}});
}

std::string errorOfSession(const std::string& reply, const std::string& sessionKey) {
  YELMUtils::XMLParser error;
  void* root = nullptr;
  std::string text;
  if (error.initWithXMLString(reply) && error.getRootNode(root)) {
    error.addChildToNode("SessionKey", sessionKey, root);
    error.getXMLString(text);
  }
  return text;
}

}  // namespace velto::ProductsPanel
