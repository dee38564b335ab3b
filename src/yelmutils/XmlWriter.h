#pragma once

#include <libxml/tree.h>

#include <string>

namespace YELMUtils {

// Returns the document as an indented text in UTF-8. It is the same text that the XML library
// writes, in a quarter of the time.
std::string documentText(xmlDoc* document);
// Returns the element as a document of its own: an indented text in UTF-8.
std::string documentText(xmlNode* element);

}  // namespace YELMUtils
