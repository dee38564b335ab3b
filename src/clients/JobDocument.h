#pragma once

#include <string>
#include <vector>

#include "yelmutils/XmlBuilder.h"

namespace velto::ProductsPanel {

// A request to the interface layer, as an XML document. Its arguments stand in the order in which
// they were added. This one asks for a check for updates in the native session with the key "KEY":
//
//   JobDocument("KEY", "checkForUpdates").add("skipCFU", "true").text()
class JobDocument : public YELMUtils::XmlBuilder {
 public:
  JobDocument() : JobDocument(std::string()) {}
  // Continues the request in the XML text. Begins a new one when the text isn't XML.
  explicit JobDocument(const std::string& xml) : XmlBuilder(xml, "<dlmargs/>") {}

  // Begins a request for work in the native session with this key, which must not be empty.
  // `operation` names the work, such as "startDownload". A request that needs no native session
  // begins with `JobDocument()`.
  JobDocument(const std::string& sessionKey, const std::string& operation);
};

// Reads a reply of the interface layer or the elevation manager, an XML text.
class JobReply {
 public:
  explicit JobReply(const std::string& reply);

  bool isXml() const { return xml.isInitialized(); }
  // Whether the reply reports a failure: it has an element "//output/result" whose text isn't
  // "success". False when the reply has no such element, or isn't XML.
  bool isError();
  // Whether the reply has what the XPath query looks for, such as "//output/tempPath".
  bool has(const std::string& query);
  // Returns the first text that the XPath query finds. Empty when there is none.
  std::string value(const std::string& query);
  // Returns all texts that the XPath query finds.
  std::vector<std::string> values(const std::string& query);

  YELMUtils::XMLParser& document() { return xml; }

 private:
  YELMUtils::XMLParser xml;
};

// Describes an error that the panel itself has found in a session. Returns an XML text in the form
// of the interface layer's errors. `sessionKey` is the native session's key, and `errorType` the
// kind of the error, such as "mediaCorrupt".
std::string errorDocument(const std::string& sessionKey, const std::string& errorType);
// Adds the native session's key to a reply that reports a failure, so that the error handlers find
// the session. Returns the new XML text. Empty when the reply isn't XML.
std::string errorOfSession(const std::string& reply, const std::string& sessionKey);

}  // namespace velto::ProductsPanel
