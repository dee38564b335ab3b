#pragma once

#include <string>

#include "yelmutils/XMLParser.h"

namespace velto::ProductsPanel {

// The XML document that tells the interface layer what to install or to remove. It has properties
// of the whole install or removal, and the payloads with one action each. They can be added in any
// order.
//
//   DeploymentDocument document;
//   document.addProperty("installLanguage", "en_US");
//   document.addPayload(code, "install");
//   document.getXMLString(text);
class DeploymentDocument : public YELMUtils::XMLParser {
 public:
  // Makes a document without properties and payloads.
  DeploymentDocument();
  // Reads a document that was written earlier. If the text isn't well-formed XML there is no
  // document, and nothing can be added.
  explicit DeploymentDocument(const std::string& text);

  // Adds a property of the whole install or removal, such as "installLanguage". Returns false when
  // there is no document.
  bool addProperty(const std::string& name, const std::string& value);
  // Adds a payload by its installer code. The action is "install", "donotinstall" or "remove".
  // Returns false when there is no document.
  bool addPayload(const std::string& veltoCode, const std::string& action);
  // Adds the payload of a product that has no installer code. The installer knows such a product by
  // the document's property "proxyFile", the path of a file that describes the package. The caller
  // adds the property with `addProperty`. The action is "install", "donotinstall" or "remove".
  // Returns false when there is no document.
  bool addPayload(const std::string& action);

 private:
  // Adds a payload with this action, and returns its element. Null when there is no document.
  void* appendPayload(const std::string& action);
};

}  // namespace velto::ProductsPanel
