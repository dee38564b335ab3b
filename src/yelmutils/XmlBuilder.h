#pragma once

#include <string>
#include <utility>
#include <vector>

namespace YELMUtils {

using XmlFields = std::vector<std::pair<std::string, std::string>>;

// The text without what an XML document can't hold: control characters and bytes that are no UTF-8.
std::string xmlText(const std::string& text);

// The text as it stands between tags or in a quoted attribute.
std::string escapeXml(const std::string& text);
// Back again, for a text that was cut out of a document's source.
std::string unescapeXml(const std::string& markup);

// A flat document: the root element, and in it one element for each field, in order.
std::string buildXml(const std::string& root, const XmlFields& fields);

}  // namespace YELMUtils
