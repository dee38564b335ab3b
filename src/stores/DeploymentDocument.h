#pragma once

#include <string>

#include "yelmutils/XMLParser.h"

namespace velto::ProductsPanel {

// The document that tells the native deployment layer what to install or to remove: properties of
// the whole run, then payloads with one action each.
//
//   DeploymentDocument document;
//   document.addProperty("installLanguage", "en_US");
//   document.addPayload(code, "install");
//   document.getXMLString(text);
class DeploymentDocument : public YELMUtils::XMLParser {
 public:
  // Without properties and payloads.
  DeploymentDocument();
  // One that was written earlier. When the text isn't well-formed there is no document, and nothing
  // can be added.
  explicit DeploymentDocument(const std::string& text);

  bool addProperty(const std::string& name, const std::string& value);
  // The action is "install", "donotinstall" or "remove".
  bool addPayload(const std::string& veltoCode, const std::string& action);
  // For a product that has no payload codes.
  bool addPayload(const std::string& action);

 private:
  void* appendPayload(const std::string& action);  // null when there is no document
};

}  // namespace velto::ProductsPanel
