#pragma once

#include <libxml/tree.h>

#include <string>

namespace YELMUtils {

// What XMLParser and XmlNode read from a node of the XML library.

inline const char* chars(const xmlChar* text) {
  return reinterpret_cast<const char*>(text);
}

// With its prefix, if it has one.
std::string nameOf(const xmlNode* node);
// All text inside the node.
bool textOf(const xmlNode* node, std::string& out);
std::string textOf(const xmlNode* node);
// The node as it is written.
void markupOf(xmlNode* node, std::string& out);

}  // namespace YELMUtils
