#pragma once

#include <string>
#include <vector>

#include "yelmutils/XmlBuilder.h"

namespace velto::ProductsPanel {

// A request to the interface layer. Its arguments stand in the order in which they were added:
//
//   JobDocument("K", "userAction").add("userAction", "cancel").text()
class JobDocument : public YELMUtils::XmlBuilder {
 public:
  JobDocument() : JobDocument(std::string()) {}
  // Continues the request in the text. Begins a new one when the text isn't XML.
  explicit JobDocument(const std::string& xml) : XmlBuilder(xml, "<dlmargs/>") {}

  // Begins a request for work in a native session. `operation` names the work.
  JobDocument(const std::string& sessionKey, const std::string& operation);
};

// A reply of the interface layer or the elevation manager.
class JobReply {
 public:
  explicit JobReply(const std::string& reply);

  bool isXml() const { return xml.isInitialized(); }
  // Whether the reply reports a failure. A reply without "//output/result", or an empty one,
  // doesn't.
  bool isError();
  // Whether the reply has what the XPath query looks for.
  bool has(const std::string& query);
  // Returns the text that the XPath query finds. Empty when there is none.
  std::string value(const std::string& query);
  // Returns all texts that the XPath query finds.
  std::vector<std::string> values(const std::string& query);

  YELMUtils::XMLParser& document() { return xml; }

 private:
  YELMUtils::XMLParser xml;
};

// Writes an error that the panel itself has found in a session, in the form that the interface
// layer uses.
std::string errorDocument(const std::string& sessionKey, const std::string& errorType);
// Returns a failed reply with the session's key added, so that the error handlers find the session.
// Empty when the reply isn't XML.
std::string errorOfSession(const std::string& reply, const std::string& sessionKey);

}  // namespace velto::ProductsPanel
