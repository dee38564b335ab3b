#pragma once

#include <string>
#include <vector>

#include "yelmutils/XmlBuilder.h"

namespace velto::ProductsPanel {

// A request to the interface layer: its arguments stand in the order in which they were added.
//
//   JobDocument("K", "userAction").add("userAction", "cancel").text()
class JobDocument : public YELMUtils::XmlBuilder {
 public:
  JobDocument() : JobDocument(std::string()) {}
  // Goes on with the request in the text, or begins a new one when it isn't XML.
  explicit JobDocument(const std::string& xml) : XmlBuilder(xml, "<dlmargs/>") {}
  // A job of a native session.
  JobDocument(const std::string& sessionKey, const std::string& operation);
};

// What the interface layer, or the elevation manager, answered.
class JobReply {
 public:
  explicit JobReply(const std::string& reply);

  bool isXml() const { return xml.isInitialized(); }
  // Whether it reports a failure. A reply without "//output/result", or none at all, doesn't.
  bool isError();
  bool has(const std::string& query);
  // Empty when there is no such node.
  std::string value(const std::string& query);
  std::vector<std::string> values(const std::string& query);

  YELMUtils::XMLParser& document() { return xml; }

 private:
  YELMUtils::XMLParser xml;
};

// An error of a session that the panel found itself, in the form of the interface layer's.
std::string errorDocument(const std::string& sessionKey, const std::string& errorType);
// A failed reply with the session's key added, by which the error handlers find the session. Empty
// when the reply isn't XML.
std::string errorOfSession(const std::string& reply, const std::string& sessionKey);

}  // namespace velto::ProductsPanel
