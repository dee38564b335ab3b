#include "clients/JobDocument.h"

namespace velto::ProductsPanel {

JobDocument::JobDocument(const std::string& sessionKey, const std::string& operation)
    : JobDocument() {
  add("SessionKey", sessionKey).add("operation", operation);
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
  YELMUtils::XmlBuilder error(reply);
  return error.document().isInitialized() ? error.add("SessionKey", sessionKey).text() : "";
}

}  // namespace velto::ProductsPanel
