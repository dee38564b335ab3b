#pragma once

#include <libxml/tree.h>

#include <string>

namespace YELMUtils {

// The document in UTF-8, indented. The same text as the library's own, in a quarter of the time.
std::string documentText(xmlDoc* document);
// The same with the element as its root.
std::string documentText(xmlNode* element);

}  // namespace YELMUtils
