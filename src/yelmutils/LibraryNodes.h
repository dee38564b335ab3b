#pragma once

#include <libxml/tree.h>

#include <string>

namespace YELMUtils {

// Functions with which XMLParser and XmlNode read a node of the XML library.

// Returns the XML library's text as an ordinary one, without copying it.
inline const char* chars(const xmlChar* text) {
  return reinterpret_cast<const char*>(text);
}

// Returns the node's name, with its prefix if it has one. The node must not be null.
std::string nameOf(const xmlNode* node);
// Reads all text inside the node, which must not be null. Returns false when that fails.
bool textOf(const xmlNode* node, std::string& out);
// Returns all text inside the node, which must not be null.
std::string textOf(const xmlNode* node);
// Sets `out` to the node's markup: its tags with all that is inside. The node must not be null.
void markupOf(xmlNode* node, std::string& out);

}  // namespace YELMUtils
